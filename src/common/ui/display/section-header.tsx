/** The numbered heading of a section of a long form. */
import type { ReactNode } from 'react';

/**
 * The icon and the line are hidden from screen readers. The number stands outside the `h2`, so the
 * heading's accessible name is the title alone.
 */
export const SectionHeader = ({ number, title, icon }: { number: ReactNode; title: string; icon: ReactNode }) => (
  <div className="flex items-center gap-3">
    <span className="flex size-8 shrink-0 items-center justify-center rounded-control bg-accent-soft font-bold text-accent-tone tabular-nums">
      {number}
    </span>
    <span aria-hidden className="text-secondary [&_svg]:size-4">
      {icon}
    </span>
    <h2 className="text-xs font-bold tracking-wider uppercase">{title}</h2>
    <span aria-hidden className="h-px flex-1 bg-line" />
  </div>
);
