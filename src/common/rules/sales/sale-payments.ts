/** What the payments of a sale amount to: how it was paid, what is still owed, and the change given back. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { compareCents, fromCents, maxCents, minCents, type Pesos, sumCents, toCents } from '@/common/money/cents';
import type { PaymentMethod, PaymentStatus, SalePaymentMethod } from '@main/powersync/tables/enums';

export interface SalePayment {
  method: PaymentMethod;
  /** For cash what was handed over. */
  amount: Pesos;
  reference?: string | null;
}

/** MIXED for several methods, CASH for none. */
export function aggregatePaymentMethod(payments: readonly SalePayment[]): SalePaymentMethod {
  const [method = 'CASH', ...others] = new Set(payments.map((payment) => payment.method));
  return others.length > 0 ? 'MIXED' : method;
}

const paidCents = (payments: readonly SalePayment[]) => sumCents(payments.map(({ amount }) => toCents(amount)));

/** Only cash gives change: what a card or a transfer pays in excess stays charged. Empty when nothing was paid in cash. */
export function cashReceivedAndChange(
  payments: readonly SalePayment[],
  total: Pesos,
): { cashReceived?: Pesos; change?: Pesos } {
  const cash = paidCents(payments.filter(({ method }) => method === 'CASH'));
  if (cash <= 0) return {};
  const excess = maxCents(0, paidCents(payments) - toCents(total));
  return { cashReceived: fromCents(cash), change: fromCents(minCents(cash, excess)) };
}

/**
 * The payments as money that stays: change is no income, so it comes off the cash. Cash that was given back whole is no
 * payment; one entered as 0 stays, because it says how a pending sale is meant to be paid.
 */
export function withoutChange(payments: readonly SalePayment[], total: Pesos): SalePayment[] {
  let change = toCents(cashReceivedAndChange(payments, total).change ?? 0);
  return payments.flatMap((payment) => {
    if (payment.method !== 'CASH' || change === 0) return payment;
    const entered = toCents(payment.amount);
    const returned = minCents(change, entered);
    change -= returned;
    return returned === entered && returned > 0 ? [] : { ...payment, amount: fromCents(entered - returned) };
  });
}

export interface PaymentState {
  paymentStatus: PaymentStatus;
  paidAmount: Pesos;
  remainingAmount: Pesos;
}

/** Where a sale stands after payments of `paid` in all. */
export function paymentStateOf(total: Pesos, paid: Pesos): PaymentState {
  const [totalCents, cents] = [toCents(total), toCents(paid)];
  const covers = compareCents(cents, totalCents) >= 0;
  return {
    paymentStatus: covers ? 'paid' : cents > 0 ? 'partial' : 'pending',
    paidAmount: fromCents(cents),
    remainingAmount: fromCents(maxCents(0, totalCents - cents)),
  };
}

interface ReversedPayment {
  paymentMethod: string;
  amount: Pesos;
  /** When it was reversed. */
  deletedAt: string | null;
}

const SAME_MOMENT_MS = 1000;

/**
 * Those of a sale's reversed payments, the oldest first, whose cash went back to the customer. A payment that is reversed by
 * itself gives back its own; of those that go with their sale, at one moment, only the first does.
 */
export function cashGivenBack<Payment extends ReversedPayment>(reversed: readonly Payment[]): Payment[] {
  const cash = reversed.filter(({ paymentMethod, amount }) => paymentMethod === 'CASH' && amount > 0);
  const momentOf = ({ deletedAt }: Payment) => leerMarcaDeTiempo(deletedAt) ?? 0;
  return cash.filter(
    (payment, at) =>
      !cash.slice(0, at).some((earlier) => Math.abs(momentOf(payment) - momentOf(earlier)) <= SAME_MOMENT_MS),
  );
}
