/** The pieces of a form inside a side panel. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export const SheetSectionTitle = ({ note, children }: { note?: ReactNode; children: ReactNode }) => (
  <h3 className="flex items-baseline justify-between gap-3 text-xs font-medium text-secondary">
    <span className="tracking-wide uppercase">{children}</span>
    {note && <span className="font-normal">{note}</span>}
  </h3>
);

/** A unit or symbol inside a field; the element around both is positioned. */
export const InputAffix = ({ side = 'end', children }: { side?: 'start' | 'end'; children: ReactNode }) => (
  <span
    aria-hidden
    className={mergeClassNames(
      'pointer-events-none absolute inset-y-0 flex h-10 items-center text-sm text-secondary',
      side === 'start' ? 'left-3' : 'right-3',
    )}
  >
    {children}
  </span>
);
