/** A check box with a third state: some, but not all. */
import { Checkbox as Base } from '@base-ui/react/checkbox';
import { Check, Minus } from 'lucide-react';
import { mergeClassNames } from '../class-names';

export type CheckedState = boolean | 'indeterminate';

export interface CheckboxProps extends Omit<
  Base.Root.Props,
  'checked' | 'onCheckedChange' | 'indeterminate' | 'className'
> {
  /**
   * Left undefined, the box gets neither `checked` nor `indeterminate`, so Base keeps the state
   * itself.
   */
  checked?: CheckedState;
  /**
   * Receives a plain boolean: the third state is only ever set from outside, through `checked`.
   */
  onCheckedChange?: (checked: boolean) => void;
  className?: string;
}

/**
 * Splits the single `checked` value into the two props that Base expects: 'indeterminate' becomes
 * `checked: false` with `indeterminate: true`. These come after `rest`, so they win over it. The
 * icon follows the `checked` prop and not Base's state, so an uncontrolled box has the tick as its
 * only mark.
 */
export const Checkbox = ({ checked, onCheckedChange, className, ...rest }: CheckboxProps) => (
  <Base.Root
    {...rest}
    {...(checked !== undefined && { checked: checked === true, indeterminate: checked === 'indeterminate' })}
    onCheckedChange={(next) => onCheckedChange?.(next)}
    className={mergeClassNames(
      'inline-flex size-4 shrink-0 align-middle items-center justify-center rounded-sm border border-line-strong bg-control text-on-accent transition-colors',
      'data-checked:border-accent data-checked:bg-accent data-indeterminate:border-accent data-indeterminate:bg-accent',
      'aria-invalid:border-danger data-disabled:opacity-50',
      className,
    )}
  >
    <Base.Indicator className="flex">
      {checked === 'indeterminate' ? (
        <Minus aria-hidden className="size-3" strokeWidth={3.5} />
      ) : (
        <Check aria-hidden className="size-3" strokeWidth={3.5} />
      )}
    </Base.Indicator>
  </Base.Root>
);
