/** A number that is not money. Shows the typed text as long as it means the field's value, so that it can be emptied. */
import { useState } from 'react';
import { mergeClassNames } from '../class-names';
import { Input, type InputProps } from './input';

export interface NumberInputProps extends Omit<InputProps, 'value' | 'onChange' | 'type'> {
  value: number | null;
  onChange: (value: number | null) => void;
  /** What an empty field and a zero count as. Without it an empty field is null. */
  fallback?: number;
}

export function NumberInput({ value, onChange, fallback, className, ...rest }: NumberInputProps) {
  const [typed, setTyped] = useState<string | null>(null);
  const numberOf = (text: string) => {
    const number = text === '' ? null : Number(text);
    return fallback === undefined ? number : number || fallback;
  };
  return (
    <Input
      {...rest}
      type="number"
      value={typed !== null && numberOf(typed) === value ? typed : (value ?? '')}
      onChange={({ target }) => {
        setTyped(target.value);
        onChange(numberOf(target.value));
      }}
      onBlur={(event) => {
        // The browser keeps showing text that is no number, such as "5e", while it reports an empty field.
        if (event.target.validity.badInput) event.target.value = '';
        setTyped(null);
        rest.onBlur?.(event);
      }}
      className={mergeClassNames('tabular-nums', className)}
    />
  );
}
