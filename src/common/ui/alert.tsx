/** A notice that stays on the page while what it tells is so. */
import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from './class-names';

/**
 * Icon, background and icon colour, in the order in which Alert unpacks them; as const keeps the
 * tuples, and the keys are the kinds that callers may pass.
 */
const KINDS = {
  info: [Info, 'bg-accent-soft', 'text-accent-tone'],
  success: [CircleCheck, 'bg-success-soft', 'text-success'],
  warning: [TriangleAlert, 'bg-warning-soft', 'text-warning'],
  danger: [CircleAlert, 'bg-danger-soft', 'text-danger'],
} as const;

export interface AlertProps {
  kind?: keyof typeof KINDS;
  title?: ReactNode;
  children?: ReactNode;
  /** Buttons at its end. */
  action?: ReactNode;
  /**
   * Merged after the base classes and the tint.
   */
  className?: string;
}

/**
 * Danger gets the role alert, which screen readers announce at once; the other kinds are a status,
 * read when the user is idle. Title, text and action each bring their wrapper along only when
 * given.
 */
export function Alert({ kind = 'info', title, children, action, className }: AlertProps) {
  // Icon needs its capital letter, or JSX would take it for an HTML tag.
  const [Icon, tint, tone] = KINDS[kind];
  return (
    <div
      role={kind === 'danger' ? 'alert' : 'status'}
      className={mergeClassNames('flex items-start gap-3 rounded-control px-3.5 py-2.5', tint, className)}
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
