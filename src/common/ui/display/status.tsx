/** The state of a thing in a list: the normal state is a dot and quiet text, only exceptions get a tinted label. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export type StatusTone = 'ok' | 'warning' | 'danger' | 'accent' | 'off';

const DOTS: Record<StatusTone, string> = {
  ok: 'text-success',
  warning: 'text-warning',
  danger: 'text-danger',
  accent: 'text-accent-tone',
  off: 'text-secondary',
};
const TINTS: Record<StatusTone, string> = {
  ok: 'bg-tint text-success',
  warning: 'bg-tint text-warning',
  danger: 'bg-tint text-danger',
  accent: 'bg-tint text-accent-tone',
  off: 'bg-tint text-secondary',
};

interface StatusProps {
  tone?: StatusTone;
  /** Tinted also in the normal state, where the state is the news (the head of a side panel). */
  tinted?: boolean;
  className?: string;
  children: ReactNode;
}

export function Status({ tone = 'ok', tinted, className, children }: StatusProps) {
  const exception = tinted ?? (tone === 'warning' || tone === 'danger');
  return (
    <span
      className={mergeClassNames(
        'inline-flex h-5 w-fit items-center gap-1.5 rounded-full text-xs font-medium whitespace-nowrap',
        exception ? ['px-2 in-[td]:-ml-2 in-[[role=gridcell]]:-ml-2', TINTS[tone]] : 'font-normal text-secondary',
        className,
      )}
    >
      <span aria-hidden className={mergeClassNames('size-1.5 shrink-0 rounded-full bg-current', DOTS[tone])} />
      {children}
    </span>
  );
}
