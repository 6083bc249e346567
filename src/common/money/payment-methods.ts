/** How a sale was paid, in the words of the screens. */
export const PAYMENT_METHOD_LABELS = {
  CASH: 'Efectivo',
  CARD: 'Tarjeta',
  TRANSFER: 'Transferencia',
} as const;

export type PaymentMethod = keyof typeof PAYMENT_METHOD_LABELS;
