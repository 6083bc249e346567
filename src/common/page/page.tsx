/** The root of a screen: its header and cards, one below the other. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../ui/class-names';

interface PageProps {
  /** As high as the window: for a list that scrolls inside its card. By default the whole page scrolls. */
  fill?: boolean;
  className?: string;
  children: ReactNode;
}

export const Page = ({ fill, className, children }: PageProps) => (
  <div
    data-fill={fill || undefined}
    className={mergeClassNames('flex min-w-0 flex-1 flex-col gap-3', fill && 'min-h-0', className)}
  >
    {children}
  </div>
);
