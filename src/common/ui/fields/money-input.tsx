/** An amount of money in cents. Shows the typed text as long as it means the field's value, otherwise the formatted value. */
import type { ComponentProps, ReactNode } from 'react';
import { type Cents, subtractCents } from '@/common/money/cents';
import { mergeClassNames } from '../class-names';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Input } from './input';
import { moneyText, parseMoneyText } from './money-text';
import { useTypedNumber } from './use-typed-number';

export interface MoneyInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'type'> {
  value: Cents | null | undefined;
  /** Null while the field holds no digit. */
  onChange: (cents: Cents | null) => void;
  error?: ReactNode;
  /** Keeps a leading minus sign, for a form that takes or refuses negative amounts. Otherwise it can't be typed. */
  signed?: boolean;
}

function centsOf(text: string): Cents | null {
  const cents = parseMoneyText(text);
  return cents && text.startsWith('-') ? subtractCents(0, cents) : cents;
}

export function MoneyInput({ value, onChange, className, error, signed, ...rest }: MoneyInputProps) {
  // Some owners keep a zero as null, or null as zero; "0." must stay on the way to "0.50".
  const meansValue = (text: string) => (centsOf(text) ?? 0) === (value ?? 0);
  const { field, typed, setTyped, forgetOnLeaving } = useTypedNumber(value, meansValue);
  const refs = useMergedRefs(field, rest.ref);

  return (
    <div className="relative w-full">
      <span
        aria-hidden
        className="pointer-events-none absolute inset-y-0 left-3 flex max-h-10 items-center text-secondary"
      >
        $
      </span>
      <Input
        placeholder="0.00"
        autoComplete="off"
        {...rest}
        ref={refs}
        error={error}
        inputMode="decimal"
        value={typed ?? moneyText(value)}
        onChange={(event) => {
          const sign = signed && event.target.value.startsWith('-') ? '-' : '';
          const text = sign + event.target.value.replace(/[^\d.,]/g, '');
          setTyped(text);
          onChange(centsOf(text));
        }}
        onBlur={(event) => {
          forgetOnLeaving(event);
          rest.onBlur?.(event);
        }}
        className={mergeClassNames('pl-7 text-right tabular-nums', className)}
      />
    </div>
  );
}
