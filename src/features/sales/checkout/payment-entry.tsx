import { Banknote, Check, CreditCard, Landmark, type LucideIcon, X } from 'lucide-react';
import { type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { fromCents, type Pesos, subtractCents, sumMoney, toCents } from '@/common/money/cents';
import { PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { cashReceivedAndChange } from '@/common/rules/sales/sale-payments';
import { Button } from '@/common/ui/controls/button';
import { KeyHint } from '@/common/ui/controls/kbd';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { useAltKeys } from '@/common/ui/hooks/use-alt-keys';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
/** How the sale is paid: one method or several, what is still missing, and the change. */
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { isAmountFixed, type PaymentLine, type PaymentLines } from './payment-lines';

const PAYMENT_ENTRY_METHODS: Record<PaymentMethod, LucideIcon> = {
  CASH: Banknote,
  CARD: CreditCard,
  TRANSFER: Landmark,
};

const METHODS = Object.keys(PAYMENT_ENTRY_METHODS) as PaymentMethod[];

interface PaymentEntryProps {
  payments: PaymentLines;
  disabled: boolean;
  /** The cashier asked for it before it was there. */
  takesFocusRef: RefObject<boolean>;
  /** The amounts are entered: what remains is to charge. */
  onDone: () => void;
}

export function PaymentEntry({ payments, disabled, takesFocusRef, onDone }: PaymentEntryProps) {
  const { lines, add, remove, change } = payments;
  const unused = METHODS.filter((method) => lines.every((line) => line.method !== method));
  const isFixed = isAmountFixed(lines);
  // The cash comes last, where its change is read.
  const shown = lines.toSorted((a, b) => Number(a.method === 'CASH') - Number(b.method === 'CASH'));
  const section = useRef<HTMLElement>(null);
  const focusFirst = () => section.current?.querySelector<HTMLElement>('button:enabled, input:enabled')?.focus();
  useAltKeys({ C: focusFirst });
  useEffect(() => {
    if (takesFocusRef.current) focusFirst();
    takesFocusRef.current = false;
  }, [takesFocusRef]);
  return (
    <section
      ref={section}
      aria-label="Método de pago"
      aria-keyshortcuts="Alt+C"
      className="flex flex-col gap-1.5 border-t border-line px-4 pt-2 pb-2.5"
    >
      <h3 className="flex items-center gap-2 text-sm font-medium">
        Método de pago
        {lines.length === 0 && <span className="text-xs font-normal text-secondary">Requerido</span>}
        <span className="ml-auto">
          <KeyHint keys={['Alt', 'C']}>cobrar</KeyHint>
        </span>
      </h3>
      {unused.length > 0 && (
        <div className="flex gap-2">
          {unused.map((method) => {
            const Icon = PAYMENT_ENTRY_METHODS[method];
            return (
              <Button
                key={method}
                variant="neutral"
                disabled={disabled}
                icon={<Icon aria-hidden />}
                onClick={() => add(method)}
                className="flex-auto px-1.5 text-sm"
              >
                {PAYMENT_METHOD_LABELS[method]}
              </Button>
            );
          })}
        </div>
      )}
      {shown.map((line) => (
        <PaymentRow
          key={line.method}
          line={line}
          isFixed={isFixed}
          disabled={disabled}
          onChange={(amount) => change(line.method, amount)}
          onRemove={() => remove(line.method)}
          onDone={onDone}
        />
      ))}
    </section>
  );
}

interface PaymentRowProps {
  line: PaymentLine;
  isFixed: boolean;
  disabled: boolean;
  onChange: (amount: Pesos) => void;
  onRemove: () => void;
  onDone: () => void;
}

function PaymentRow({ line, isFixed, disabled, onChange, onRemove, onDone }: PaymentRowProps) {
  const { method, amount } = line;
  const field = useRef<HTMLInputElement>(null);
  const Icon = PAYMENT_ENTRY_METHODS[method];
  const label = PAYMENT_METHOD_LABELS[method];

  // At once: whoever presses "Efectivo" and types goes on typing.
  useEffect(() => {
    if (field.current?.disabled) onDone();
    else field.current?.focus();
    field.current?.scrollIntoView({ block: 'nearest' });
    // eslint-disable-next-line react/exhaustive-deps -- when the method is chosen, and never again
  }, []);

  return (
    <div className="flex items-center gap-2">
      <span className="flex w-28 shrink-0 items-center gap-2">
        <Icon aria-hidden className="size-4 text-secondary" />
        {label}
      </span>
      <MoneyInput
        ref={field}
        data-no-codes
        aria-label={`Importe en ${label.toLowerCase()}`}
        value={amount === 0 ? null : toCents(amount)}
        disabled={disabled || isFixed}
        onChange={(cents) => onChange(fromCents(cents ?? 0))}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          // Or the same Enter would press the button that gets the focus.
          event.preventDefault();
          onDone();
        }}
      />
      <Button
        variant="neutral"
        text
        disabled={disabled}
        aria-label={`Quitar ${label.toLowerCase()}`}
        icon={<X aria-hidden />}
        onClick={onRemove}
        className="w-9 px-0"
      />
    </div>
  );
}

interface PaidSummaryProps {
  payments: PaymentLines;
  total: Pesos;
}

/** Nothing before the first payment. */
export function PaidSummary({ payments: { lines }, total }: PaidSummaryProps) {
  if (lines.length === 0) return null;
  const paid = sumMoney(lines.map(({ amount }) => amount));
  const missing = subtractCents(toCents(total), toCents(paid));
  const { change = 0 } = cashReceivedAndChange(lines, total);
  return (
    <dl role="status" className="flex items-end justify-between rounded-control bg-recessed px-3 py-1.5 tabular-nums">
      <Figure label="Total a pagar">{cartMoney(total)}</Figure>
      <Figure label="Pagado" className={missing <= 0 ? 'text-success' : undefined}>
        {cartMoney(paid)}
      </Figure>
      {missing > 0 && (
        <Figure label="Faltante" className="text-danger">
          {cartMoney(fromCents(missing))}
        </Figure>
      )}
      {change > 0 && (
        <Figure label="Cambio" className="font-display text-xl font-semibold">
          {cartMoney(change)}
        </Figure>
      )}
      {missing === 0 && (
        <Figure label="Pago Completo" className="text-success">
          <Check aria-hidden className="my-0.5 ml-auto size-4" />
        </Figure>
      )}
    </dl>
  );
}

const Figure = ({
  label,
  className,
  children,
}: {
  label: string;
  className?: string | undefined;
  children: ReactNode;
}) => (
  <div className="last:text-right">
    <dt className="text-xs text-secondary">{label}</dt>
    <dd className={className}>{children}</dd>
  </div>
);
