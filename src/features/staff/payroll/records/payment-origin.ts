/** Where the money of a payment came from, in words, and how much of it is paid. */
import { formatInZone, formatTime, parseDateTime } from '@/common/days/date-texts';
import { type Cents, fromCents, type Pesos, toCents } from '@/common/money/cents';
import { paidAmountByStatus, PAYROLL_METHOD_LABELS } from '@/common/rules/payroll/payment-texts';
import type { PaymentPayout, PaymentTramo, PayrollPaymentRow } from './payment-reads';

/** "9 mar" in the zone; empty for a text that is no instant. */
export function formatDayMonth(stored: string | null, zone: string): string {
  // A missing or unreadable instant ends as an empty text, which `joined` drops, so no separator
  // is left hanging.
  const instant = parseDateTime(stored);
  return instant ? formatInZone(instant, { day: 'numeric', month: 'short' }, zone) : '';
}

/** "9 mar 14:30" */
export const formatDayMonthTime = (stored: string | null, zone: string): string =>
  `${formatDayMonth(stored, zone)} ${formatTime(stored, zone)}`.trim();

/**
 * Keyed by plain strings, because the method arrives as text. A code that isn't listed is shown as
 * it is.
 */
const TRAMO_METHOD_LABELS: Record<string, string> = {
  CASH_REGISTER: 'Efectivo de caja',
  TRANSFER: 'Transferencia',
};
const TRAMO_ORIGIN_LABELS: Record<string, string> = { RECEPTION: 'Recepción', OWNER: 'Dueño' };

/**
 * Leaves out null, undefined, false and empty parts before joining. `joined('Caja', null)` gives
 * "Caja", and with no part left the result is an empty text.
 */
const joined = (...parts: (string | false | null | undefined)[]) => parts.filter(Boolean).join(' · ');

/**
 * Null stays null, so that `joined` can skip it. An unknown method comes back as its own code
 * instead of vanishing.
 */
export const payrollMethodLabel = (method: string | null): string | null =>
  method && ((PAYROLL_METHOD_LABELS as Record<string, string>)[method] ?? method);

type Payment = Pick<
  PayrollPaymentRow,
  'source' | 'paymentMethod' | 'paidByName' | 'paidAt' | 'payout' | 'status' | 'netAmount' | 'paidAmount'
>;

/**
 * The source decides, not the presence of a payout: a payment from the drawer can have a null
 * payout when its origin could not be read.
 */
const isFromDrawer = ({ source }: Pick<Payment, 'source'>) => source === 'CASH_REGISTER';

/**
 * A drawer payment names the cashier and the moment of its payout, and shrinks to "Efectivo desde
 * caja" without one. Other payments use their own method, payer and day.
 */
export function paymentOriginText(payment: Payment, zone: string): string {
  const { payout, paymentMethod, paidByName, paidAt } = payment;
  if (isFromDrawer(payment))
    return joined(
      'Efectivo desde caja',
      payout?.cashierName && `turno de ${payout.cashierName}`,
      payout && formatDayMonthTime(payout.paidAt, zone),
    );
  // With no method, no payer and no date, `joined` gives an empty text, and the fallback word
  // takes its place.
  return (
    joined(
      payrollMethodLabel(paymentMethod),
      paidByName && `registrado por ${paidByName}`,
      formatDayMonth(paidAt, zone),
    ) || 'Nómina'
  );
}

export const shortOriginLabel = (payment: Payment): string =>
  isFromDrawer(payment)
    ? joined('Caja', payment.payout?.cashierName)
    : joined('Nómina', payrollMethodLabel(payment.paymentMethod));

/**
 * The parentheses around the label matter: `+` binds tighter than `??`, so without them the
 * cashier would be added only to methods that have no label.
 */
export const tramoLine = ({ method, origin, cashierName, createdAt }: PaymentTramo, zone: string): string =>
  joined(
    (TRAMO_METHOD_LABELS[method] ?? method) +
      (method === 'CASH_REGISTER' && cashierName ? ` (turno de ${cashierName})` : ''),
    TRAMO_ORIGIN_LABELS[origin] ?? origin,
    formatDayMonth(createdAt, zone),
  );

/**
 * Subtracts in whole cents to avoid fractions: 1200.50 agreed against 1000 suggested is 120050 -
 * 100000 = 20050 cents, or 200.50. It is negative when less was agreed. Without a suggestion there
 * is nothing to compare, and it counts as no difference.
 */
const differenceOf = ({ totalAmount, suggestedAmount }: PaymentPayout): Cents =>
  suggestedAmount === null ? 0 : toCents(totalAmount) - toCents(suggestedAmount);

/** By how much a wage from the drawer differs from what the attendance gave; null when it doesn't. */
export function paymentPayoutDifference(payment: Payment): Pesos | null {
  const cents = isFromDrawer(payment) && payment.payout ? differenceOf(payment.payout) : 0;
  return cents === 0 ? null : fromCents(cents);
}

/** How much of the net is paid, and what is still owed. */
export function paymentProgress({ status, netAmount, paidAmount }: Payment) {
  const net = toCents(netAmount ?? 0);
  const paid = toCents(paidAmountByStatus(status, netAmount, paidAmount));
  // With a net of 1000 and 400 paid, 600 is pending and the percentage is 40. A cancelled payment
  // owes nothing, whatever was paid. A net of zero gives 0 percent instead of a division by zero,
  // and the percentage stops at 100.
  return {
    net: fromCents(net),
    paid: fromCents(paid),
    pending: status === 'CANCELLED' ? 0 : fromCents(net - paid),
    percent: net > 0 ? Math.min(100, (paid / net) * 100) : 0,
  };
}
