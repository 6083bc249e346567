/** The choice of why days are given. */
import type { GrantReason } from '@/common/rules/membership/adjustments';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { ADJUSTMENT_REASON_OPTIONS } from './adjustment-texts';

interface ReasonSelectProps {
  value: GrantReason;
  onChange: (reason: GrantReason) => void;
  /**
   * The explicit `undefined` lets a caller pass on an optional value of its own, also under
   * `exactOptionalPropertyTypes`.
   */
  disabled?: boolean | undefined;
}

/**
 * A controlled field: it keeps no choice itself. The cast to `GrantReason` holds as long as each
 * value in `ADJUSTMENT_REASON_OPTIONS` is one.
 */
export const ReasonSelect = ({ value, onChange, disabled }: ReasonSelectProps) => (
  <SelectField
    value={value}
    onValueChange={(reason) => onChange(reason as GrantReason)}
    disabled={disabled}
    placeholder="Selecciona el motivo"
  >
    {ADJUSTMENT_REASON_OPTIONS.map((option) => (
      <SelectItem key={option.value} value={option.value}>
        {option.label}
      </SelectItem>
    ))}
  </SelectField>
);
