/** A row of a form that is ticked as a whole: box, label and what is wrong with the choice. */
import { useId, type ReactNode } from 'react';
import { mergeClassNames } from '../class-names';
import { Checkbox, type CheckedState } from './checkbox';
import { ErrorLine } from './error-line';

export interface LabeledCheckboxProps {
  id?: string;
  /**
   * Like `onCheckedChange` it goes straight on to `Checkbox` in `box`: the row keeps no state of
   * its own.
   */
  checked?: CheckedState;
  onCheckedChange?: (checked: boolean) => void;
  label: ReactNode;
  /**
   * Anything truthy draws the border, sets `aria-invalid` and adds the line below; null or an
   * empty text leaves the row plain.
   */
  error?: ReactNode;
  disabled?: boolean;
  className?: string;
}

export function LabeledCheckbox({ id: givenId, label, error, disabled, className, ...box }: LabeledCheckboxProps) {
  const ownId = useId();
  // Box and label must share this id, or a click on the text wouldn't tick the box. The generated
  // one serves callers that give none.
  const id = givenId ?? ownId;
  return (
    <div className="w-full">
      <div
        className={mergeClassNames(
          'flex w-full items-start gap-2 rounded-control border border-transparent py-1.5',
          Boolean(error) && 'border-danger px-2.5',
          className,
        )}
      >
        <Checkbox {...box} id={id} disabled={disabled} aria-invalid={error ? true : undefined} className="mt-0.5" />
        <label htmlFor={id} className={mergeClassNames('flex-1 text-base', disabled && 'opacity-50')}>
          {label}
        </label>
      </div>
      <ErrorLine className="mt-1">{error}</ErrorLine>
    </div>
  );
}
