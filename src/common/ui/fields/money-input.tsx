/** An amount of money in cents. Shows what is typed while it is typed, and the written-out amount at rest. */
import { useState, type ComponentProps, type ReactNode } from 'react';
import type { Cents } from '@/common/money/cents';
import { mergeClassNames } from '../class-names';
import { Input } from './input';
import { moneyText, parseMoneyText } from './money-text';

export interface MoneyInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: Cents | null | undefined;
  /** Null while the field holds no digit. */
  onChange: (cents: Cents | null) => void;
  error?: ReactNode;
}

export function MoneyInput({ value, onChange, className, error, ...rest }: MoneyInputProps) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <div className="relative w-full">
      <span aria-hidden className="pointer-events-none absolute top-0 left-3 flex h-10 items-center text-secondary">
        $
      </span>
      <Input
        placeholder="0.00"
        autoComplete="off"
        {...rest}
        error={error}
        inputMode="decimal"
        value={typed ?? moneyText(value)}
        onChange={(event) => {
          const text = event.target.value.replace(/[^\d.,]/g, '');
          setTyped(text);
          onChange(parseMoneyText(text));
        }}
        onFocus={(event) => {
          event.target.select();
          rest.onFocus?.(event);
        }}
        onBlur={(event) => {
          setTyped(null);
          rest.onBlur?.(event);
        }}
        className={mergeClassNames('pl-7 text-right tabular-nums', className)}
      />
    </div>
  );
}
