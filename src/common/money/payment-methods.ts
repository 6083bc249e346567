/** How a sale was paid, in the words of the screens. */
import { PAYMENT_METHODS, type PaymentMethod } from '@main/powersync/tables/enums';
import { isOneOf, labelOf } from '../text/codes';

export const PAYMENT_METHOD_LABELS: Readonly<Record<PaymentMethod, string>> = {
  CASH: 'Efectivo',
  CARD: 'Tarjeta',
  TRANSFER: 'Transferencia',
};

export const paymentMethodLabel = (method: string): string => labelOf(PAYMENT_METHOD_LABELS, method);

/**
 * What was paid by each method: first by those that every report names, then by any other that a newer server sent. Only
 * whole sales are "MIXED", so that a payment of that kind would count twice.
 */
export function sumsByMethod<Sum>(paidBy: readonly string[], sumOf: (method: string) => Sum) {
  const others = paidBy.filter((method) => method !== 'MIXED');
  const methods = new Set([...PAYMENT_METHODS, ...others]);
  return Object.fromEntries([...methods].map((method) => [method, sumOf(method)])) as Record<PaymentMethod, Sum>;
}

export const methodsOf = (sums: Readonly<Record<PaymentMethod, unknown>>): PaymentMethod[] =>
  Object.keys(sums) as PaymentMethod[];

/** Those that are unknown here, with their sums. */
export const otherMethodsOf = <Sum>(sums: Readonly<Record<PaymentMethod, Sum>>): [method: string, sum: Sum][] =>
  Object.entries(sums).filter(([method]) => !isOneOf(PAYMENT_METHODS, method));
