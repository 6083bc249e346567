/** An amount of money in cents. Shows the typed text as long as it means the field's value, otherwise the formatted value. */
import { useLayoutEffect, useRef, useState, type ComponentProps, type ReactNode } from 'react';
import { type Cents, subtractCents } from '@/common/money/cents';
import { mergeClassNames } from '../class-names';
import { useMergedRefs } from '../hooks/use-merged-refs';
import { Input } from './input';
import { markText } from './marked-number';
import { moneyText, parseMoneyText } from './money-text';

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
  const [typed, setTyped] = useState<string | null>(null);
  // Some owners keep a zero as null, or null as zero; "0." must stay on the way to "0.50".
  const showsTyped = typed !== null && (centsOf(typed) ?? 0) === (value ?? 0);
  const field = useRef<HTMLInputElement>(null);
  const refs = useMergedRefs(field, rest.ref);

  // A value set from outside is marked like one found on focus, so that the next digit replaces it.
  useLayoutEffect(() => {
    if (!showsTyped && field.current === document.activeElement) markText(field.current);
  }, [showsTyped, value]);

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
        value={showsTyped ? typed : moneyText(value)}
        onChange={(event) => {
          const sign = signed && event.target.value.startsWith('-') ? '-' : '';
          const text = sign + event.target.value.replace(/[^\d.,]/g, '');
          setTyped(text);
          onChange(centsOf(text));
        }}
        onBlur={(event) => {
          // Not when only another window has come to the front.
          if (event.target !== document.activeElement) setTyped(null);
          rest.onBlur?.(event);
        }}
        className={mergeClassNames('pl-7 text-right tabular-nums', className)}
      />
    </div>
  );
}
