/*
 * Lets a form hold a number or null: null shows as an empty field, and an entry that is not a
 * number comes back as null.
 */
import { Input, type InputProps } from '@/common/ui/fields/input';

interface NumberInputProps extends Omit<InputProps, 'value' | 'onChange' | 'type'> {
  value: number | null;
  /** Null while the field holds no number. */
  onChange: (value: number | null) => void;
}

export const NumberInput = ({ value, onChange, ...rest }: NumberInputProps) => (
  <Input
    {...rest}
    type="number"
    value={value ?? ''}
    onChange={({ target: { valueAsNumber } }) => onChange(Number.isNaN(valueAsNumber) ? null : valueAsNumber)}
  />
);
