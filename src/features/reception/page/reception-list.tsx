/** The look that the lists of reception share. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';

export const ReceptionList = ({ label, children }: { label: string; children: ReactNode }) => (
  <ul aria-label={label} className="flex flex-col divide-y divide-line">
    {children}
  </ul>
);

interface ReceptionRowProps {
  /** A picture or an icon. */
  lead: ReactNode;
  title: ReactNode;
  /** Beside the title. */
  badges?: ReactNode;
  details?: ReactNode;
  /** Figures and buttons, at the right. */
  end?: ReactNode;
  className?: string;
}

export const ReceptionRow = ({ lead, title, badges, details, end, className }: ReceptionRowProps) => (
  <li className={mergeClassNames('flex min-h-12 items-center gap-3 py-2', className)}>
    <span className="flex size-8 shrink-0 items-center justify-center [&>svg]:size-4 [&>svg]:text-secondary">
      {lead}
    </span>
    <div className="min-w-0 flex-1">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
        {/* The room around the text shows the focus ring of a link in it. */}
        <p className="-m-1 min-w-0 truncate p-1 font-medium">{title}</p>
        {badges}
      </div>
      {details && <div className="flex flex-wrap items-center gap-x-2 gap-y-0.5 text-sm text-secondary">{details}</div>}
    </div>
    {end && <div className="flex shrink-0 items-center gap-2">{end}</div>}
  </li>
);
