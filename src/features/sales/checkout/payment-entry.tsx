/** How the sale is paid: one method or several, what is still missing, and the change. */
import { Banknote, Check, CreditCard, Landmark, type LucideIcon, X } from 'lucide-react';
import { type ReactNode, type Ref, useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { fromCents, type Pesos, subtractCents, sumMoney, toCents } from '@/common/money/cents';
import { PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { cashReceivedAndChange } from '@/common/rules/sales/sale-payments';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { KeyHint } from '@/common/ui/controls/kbd';
import { Alert } from '@/common/ui/feedback/alert';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { moneyText } from '@/common/ui/fields/money-text';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import type { PaymentMethod } from '@main/powersync/tables/enums';
import { isAmountFixed, methodThatPaysAlone, type PaymentLine, type PaymentLines } from './payment-lines';

/**
 * A Record over PaymentMethod, so that a method added to that type doesn't compile until it has an
 * icon here.
 */
const PAYMENT_ENTRY_METHODS: Record<PaymentMethod, LucideIcon> = {
  CASH: Banknote,
  CARD: CreditCard,
  TRANSFER: Landmark,
};

/**
 * Keeps the order of the keys above, which is the order of the buttons. Object.keys returns plain
 * strings, hence the cast.
 */
const METHODS = Object.keys(PAYMENT_ENTRY_METHODS) as PaymentMethod[];

interface PaymentEntryProps {
  payments: PaymentLines;
  total: Pesos;
  disabled: boolean;
  /** The amounts are entered: what remains is to charge. */
  onDone: () => void;
  /** A line went, and with it the button that had the focus. */
  onRemoved: () => void;
  ref: Ref<HTMLElement>;
}

/**
 * Keeps no state of its own: the buttons and rows call add, change and remove of the payments, and
 * the next render shows the lines that result. Control leaves through onDone when the entry is
 * finished and through onRemoved when a row is gone.
 */
export function PaymentEntry({ payments, total, disabled, onDone, onRemoved, ref }: PaymentEntryProps) {
  const { lines, add, remove, change } = payments;
  // Counts lines, not money: a method entered with an amount of 0 already ends the unpaid layout.
  const isUnpaid = lines.length === 0;
  // A method is either a button here or a row below, never both, so each can be chosen once.
  // Removing its row brings the button back.
  const unused = METHODS.filter((method) => lines.every((line) => line.method !== method));
  // The cash comes last, next to its change.
  const shown = lines.toSorted((a, b) => Number(a.method === 'CASH') - Number(b.method === 'CASH'));
  return (
    <section
      ref={ref}
      aria-label="Método de pago"
      aria-keyshortcuts="Alt+C"
      className="flex flex-col gap-1 border-t border-line px-4 py-1.5"
    >
      {/* After the first payment the other methods move up beside the heading. */}
      <div className="flex flex-wrap items-center gap-1">
        <h3
          className={mergeClassNames('flex min-h-6 grow items-center gap-2 text-sm font-medium', isUnpaid && 'w-full')}
        >
          Método de pago
          {isUnpaid && (
            <>
              <span className="mr-auto text-xs font-normal text-secondary">Requerido</span>
              <KeyHint keys={['Alt', 'C']}>cobrar</KeyHint>
            </>
          )}
        </h3>
        {unused.map((method) => {
          const Icon = PAYMENT_ENTRY_METHODS[method];
          return (
            <Button
              key={method}
              variant="neutral"
              size={isUnpaid ? 'normal' : 'small'}
              disabled={disabled}
              icon={<Icon aria-hidden />}
              onClick={() => add(method)}
              className={mergeClassNames('gap-1.5 px-2 text-sm', isUnpaid ? 'flex-auto' : 'h-7')}
            >
              {PAYMENT_METHOD_LABELS[method]}
            </Button>
          );
        })}
      </div>
      {shown.map((line) => (
        <PaymentRow
          key={line.method}
          line={line}
          followedTotal={lines.length === 1 ? total : null}
          disabled={disabled}
          isFixed={isAmountFixed(lines)}
          onChange={(amount, isTyped) => change(line.method, amount, isTyped)}
          onRemove={() => {
            // React would otherwise batch this update, and onRemoved would run while the row is
            // still in the document. Flushed first, the removal is on screen before the focus is
            // moved.
            flushSync(() => remove(line.method));
            onRemoved();
          }}
          onDone={onDone}
        />
      ))}
    </section>
  );
}

interface PaymentRowProps {
  line: PaymentLine;
  /** What the line pays until the cashier types another amount; null in a split payment. */
  followedTotal: Pesos | null;
  /**
   * True for a card or transfer that stands alone: its amount is kept at the total, so the field
   * is locked. A second method opens it again.
   */
  isFixed: boolean;
  disabled: boolean;
  onChange: (amount: Pesos, isTyped: boolean) => void;
  onRemove: () => void;
  onDone: () => void;
}

/**
 * Keyed by its method in the list, so a row mounts once when the method is chosen and keeps its
 * field while other rows come and go. The effect on mount relies on that.
 */
function PaymentRow({ line, followedTotal, isFixed, disabled, onChange, onRemove, onDone }: PaymentRowProps) {
  const { method, amount } = line;
  const field = useRef<HTMLInputElement>(null);
  const Icon = PAYMENT_ENTRY_METHODS[method];
  const label = PAYMENT_METHOD_LABELS[method];
  // Compared with the field's text on each change. With a total of 349.99 this is the text of
  // 34999 cents: when the field reports just that text, isTyped is false and the line goes on
  // following the total. In a split it is null, which no text equals, so every change counts as
  // typed.
  const totalText = followedTotal === null ? null : moneyText(toCents(followedTotal));

  // Without delay, so that digits typed right after "Efectivo" reach the field.
  useEffect(() => {
    // A disabled input can't take the focus. A lone card or transfer therefore has nothing to
    // enter and goes straight on to onDone, while cash or a second method waits for its digits in
    // the field.
    if (field.current?.disabled) onDone();
    else field.current?.focus();
    // With 'nearest' the page moves only when the row isn't fully in view.
    field.current?.scrollIntoView({ block: 'nearest' });
    // eslint-disable-next-line react/exhaustive-deps -- when the method is chosen, and never again
  }, []);

  // An amount of 0 is passed as null, so the field is empty rather than showing a zero, and an
  // emptied field is reported back as 0.
  return (
    <div className="flex items-center gap-2">
      <span className="flex w-28 shrink-0 items-center gap-2">
        <Icon aria-hidden className="size-4 text-secondary" />
        {label}
      </span>
      <MoneyInput
        ref={field}
        data-no-codes={totalText ?? true}
        aria-label={`Importe en ${label.toLowerCase()}`}
        value={amount === 0 ? null : toCents(amount)}
        disabled={disabled || isFixed}
        // After a scan the field gets its text back; the total's own text is not an amount that the cashier typed.
        onChange={(cents) => onChange(fromCents(cents ?? 0), field.current?.value !== totalText)}
        onKeyDown={(event) => {
          if (event.key !== 'Enter') return;
          // Or the same Enter would press the button that gets the focus.
          event.preventDefault();
          // Called whatever the amount is: the row doesn't check whether something is still
          // missing.
          onDone();
        }}
        className="h-8"
      />
      <Button
        variant="neutral"
        text
        disabled={disabled}
        aria-label={`Quitar ${label.toLowerCase()}`}
        icon={<X aria-hidden />}
        onClick={onRemove}
        className="size-8 px-0"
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
  // In cents and signed. For a total of 349.99, a payment of 200 leaves 14999, shown as missing. A
  // payment of 500 gives -15001: the paid figure turns green, but the sign of an exact payment
  // appears only at 0.
  const missing = subtractCents(toCents(total), toCents(paid));
  // Comes from the shared payment rule, not from a negative remainder. Where the rule gives no
  // change, the 0 keeps that figure hidden.
  const { change = 0 } = cashReceivedAndChange(lines, total);
  // Undefined with fewer than two lines. For a total of 349.99, typed cash of 500 beside a card of
  // 100 gives no warning, since the note pays the rest; with the card still at 0 the cash pays
  // alone and the warning shows.
  const paysAlone = methodThatPaysAlone(lines, total);
  return (
    <>
      {paysAlone && (
        <Alert kind="warning" className="gap-2 px-3 py-1">
          «{PAYMENT_METHOD_LABELS[paysAlone]}» ya cubre el total: baja su importe o quita el método que sobra.
        </Alert>
      )}
      {/* Around the list: with a role of its own it would be none. */}
      <div role="status">
        <dl className="flex items-end justify-between rounded-control bg-recessed px-3 py-1 tabular-nums">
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
            <Figure label="Cambio" className="font-display text-xl leading-5 font-semibold">
              {cartMoney(change)}
            </Figure>
          )}
          {missing === 0 && (
            <Figure label="Pago Completo" className="text-success">
              <Check aria-hidden className="my-0.5 ml-auto size-4" />
            </Figure>
          )}
        </dl>
      </div>
    </>
  );
}

/**
 * A div may group a term and its value inside a dl. The last figure shown is aligned right,
 * whichever the conditions above leave at the end.
 */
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
