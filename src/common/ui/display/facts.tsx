/** What is known of one thing, as rows of name and value. */
import type { ComponentProps, ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export const Facts = ({ className, ...rest }: ComponentProps<'dl'>) => (
  <dl className={mergeClassNames('divide-y divide-line', className)} {...rest} />
);

export const Fact = ({ name, children }: { name: ReactNode; children: ReactNode }) => (
  <div className="flex min-h-10 items-center justify-between gap-4 py-1.5">
    <dt className="shrink-0 text-secondary">{name}</dt>
    <dd className="min-w-0 text-right tabular-nums">{children ?? '—'}</dd>
  </div>
);
