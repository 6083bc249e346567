/** The line under a control that says what is wrong with it. */
import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export function ErrorLine({ id, className, children }: { id?: string; className?: string; children: ReactNode }) {
  if (!children) return null;
  return (
    <p id={id} role="alert" className={mergeClassNames('flex items-start gap-1 text-xs text-danger', className)}>
      <CircleAlert aria-hidden className="mt-0.5 size-3 shrink-0" />
      <span>{children}</span>
    </p>
  );
}

/** A control with its own error under it; without an error nothing is added around the control. */
export function WithError({ error, children }: { error?: ReactNode; children: ReactNode }) {
  return error ? (
    <div className="w-full">
      {children}
      <ErrorLine className="mt-1">{error}</ErrorLine>
    </div>
  ) : (
    children
  );
}
