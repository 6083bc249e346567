/** What stands in the middle of a place that has nothing to show: icon, what is so, and what to do. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export interface NoticeProps {
  icon?: ReactNode;
  title: ReactNode;
  description?: ReactNode;
  /** Buttons. */
  action?: ReactNode;
  className?: string;
}

export const Notice = ({ icon, title, description, action, className }: NoticeProps) => (
  <div
    className={mergeClassNames(
      'm-auto flex max-w-sm flex-col items-center gap-1.5 p-6 text-center [&>svg]:size-5 [&>svg]:text-secondary',
      className,
    )}
  >
    {icon}
    <p className="mt-1 text-base font-semibold">{title}</p>
    {description && <p className="text-sm text-balance text-secondary">{description}</p>}
    {action && <div className="mt-2 flex gap-2">{action}</div>}
  </div>
);
