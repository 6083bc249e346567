/** The kinds of cart lines that a discount covers, as check boxes. */
import { APPLIES_TO_FLAGS, type AppliesToFlags, FLAG_LABELS } from '@/common/rules/sales/discount-rules';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';

/**
 * Draws one check box for each flag and reports a click as that flag with its new state. It stores
 * nothing, so a box changes only when the caller passes a new value. The locker label must come
 * after the spread to replace the shared one.
 */
export const APPLIES_TO_FORM_LABELS = { ...FLAG_LABELS, appliesToLockerRentals: 'Renta Lockers' };

interface AppliesToGridProps {
  value: AppliesToFlags;
  /**
   * Names one flag rather than a whole new set, so the caller can write just that field.
   */
  onChange: (flag: (typeof APPLIES_TO_FLAGS)[number], isOn: boolean) => void;
  hint: string;
  disabled: boolean;
}

export const AppliesToGrid = ({ value, onChange, hint, disabled }: AppliesToGridProps) => (
  <div role="group" aria-label="Aplica a" className="col-span-full grid grid-cols-3 gap-x-4">
    {APPLIES_TO_FLAGS.map((flag) => (
      <LabeledCheckbox
        key={flag}
        label={APPLIES_TO_FORM_LABELS[flag]}
        checked={value[flag]}
        disabled={disabled}
        onCheckedChange={(isOn) => onChange(flag, isOn)}
      />
    ))}
    <p className="col-span-full text-xs text-secondary">{hint}</p>
  </div>
);
