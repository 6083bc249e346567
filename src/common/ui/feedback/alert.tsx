/** A notice that stays on the page while what it tells is so. */
import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

const KINDS = {
  info: [Info, 'from-notice-soft to-notice-soft', 'text-notice'],
  success: [CircleCheck, 'from-success-soft to-success-soft', 'text-success'],
  warning: [TriangleAlert, 'from-warning-soft to-warning-soft', 'text-warning'],
  danger: [CircleAlert, 'from-danger-soft to-danger-soft', 'text-danger'],
} as const;

export interface AlertProps {
  kind?: keyof typeof KINDS;
  title?: ReactNode;
  children?: ReactNode;
  /** Buttons at its end. */
  action?: ReactNode;
  /** By default only a danger is announced at once. */
  role?: 'alert' | 'status';
  className?: string;
}

export function Alert({ kind = 'info', title, children, action, role, className }: AlertProps) {
  const [Icon, tint, tone] = KINDS[kind];
  return (
    <div
      role={role ?? (kind === 'danger' ? 'alert' : 'status')}
      // Its tint lies on the shade of cards: on the page itself, which shines in the accent, it would turn muddy.
      className={mergeClassNames(
        'flex items-start gap-3 rounded-control bg-card bg-linear-to-r px-3.5 py-2.5',
        tint,
        className,
      )}
    >
      <Icon aria-hidden className={mergeClassNames('mt-0.5 size-4 shrink-0', tone)} />
      <div className="min-w-0 flex-1">
        {title && <p className="font-medium">{title}</p>}
        {children && <div className="text-sm text-main/85">{children}</div>}
      </div>
      {action && <div className="flex shrink-0 gap-2 self-center">{action}</div>}
    </div>
  );
}
