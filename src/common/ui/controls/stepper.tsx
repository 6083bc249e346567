/** The progress of a task in steps; the caller decides the state of each. */
import { Check, Minus, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

/**
 * Stepper treats only "active" in a special way, with `aria-current` and a stronger label; the
 * others differ just in their badge. Nothing here limits how many steps are active, so that is up
 * to the caller.
 */
export type StepStatus = 'pending' | 'active' | 'done' | 'skipped' | 'error';

export interface Step {
  /**
   * React key of the list item, so it must be unique within one stepper. The number in the badge
   * comes from the position instead.
   */
  id: string;
  label: string;
  description?: string;
  status: StepStatus;
}

/**
 * A Record over the whole union, so a new status doesn't compile until it has its colours here.
 */
const LOOKS: Record<StepStatus, string> = {
  pending: 'border-line-strong bg-control text-secondary',
  active: 'border-accent bg-accent text-on-accent ring-4 ring-accent-soft',
  done: 'border-success/30 bg-success-soft text-success',
  skipped: 'border-warning/30 bg-warning-soft text-warning',
  error: 'border-danger/30 bg-danger-soft text-danger',
};
/**
 * Partial on purpose: "pending" and "active" have no mark, and StepBadge then falls back to its
 * children.
 */
const MARKS: Partial<Record<StepStatus, ReactNode>> = { done: <Check />, skipped: <Minus />, error: <X /> };

/**
 * A mark wins over the children: the third step shows 3 while pending or active, and a tick once
 * it is done. The whole badge is `aria-hidden`, number and mark alike.
 */
export const StepBadge = ({
  status,
  className,
  children,
}: {
  status: StepStatus;
  className?: string;
  children?: ReactNode;
}) => (
  <span
    aria-hidden
    className={mergeClassNames(
      'flex size-7 shrink-0 items-center justify-center rounded-full border text-sm font-bold tabular-nums [&_svg]:size-3.5',
      LOOKS[status],
      className,
    )}
  >
    {MARKS[status] ?? children}
  </span>
);

interface StepperProps {
  items: readonly Step[];
  orientation?: 'vertical' | 'horizontal';
  className?: string;
}

export function Stepper({ items, orientation = 'vertical', className }: StepperProps) {
  const vertical = orientation === 'vertical';
  return (
    <ol className={mergeClassNames('flex', vertical ? 'flex-col' : 'gap-3', className)}>
      {items.map(({ id, label, description, status }, index) => {
        // The last step has no line after it. In the vertical layout the other steps also get
        // bottom padding, which makes the text column taller and so stretches the line beside it
        // down to the next badge.
        const last = index === items.length - 1;
        const active = status === 'active';
        const name = mergeClassNames('text-base', active ? 'font-medium text-main' : 'text-secondary');
        return (
          <li
            key={id}
            aria-current={active ? 'step' : undefined}
            className={mergeClassNames('flex min-w-0 gap-3', !vertical && 'flex-1 items-center gap-2')}
          >
            {vertical ? (
              <>
                <div className="flex flex-col items-center">
                  <StepBadge status={status}>{index + 1}</StepBadge>
                  {!last && <span aria-hidden className="my-1.5 w-px flex-1 bg-line-strong" />}
                </div>
                <div className={last ? undefined : 'pb-5'}>
                  <p className={mergeClassNames(name, 'leading-7')}>{label}</p>
                  {description && <p className="text-sm text-secondary">{description}</p>}
                </div>
              </>
            ) : (
              <>
                <StepBadge status={status}>{index + 1}</StepBadge>
                <span className="min-w-0">
                  <span className={mergeClassNames(name, 'block truncate')}>{label}</span>
                  {description && <span className="block truncate text-xs text-secondary">{description}</span>}
                </span>
                {!last && <span aria-hidden className="h-px min-w-3 flex-1 bg-line-strong" />}
              </>
            )}
          </li>
        );
      })}
    </ol>
  );
}
