/** How a sale was paid, in the words of the screens. */
import type { PaymentMethod } from '@main/powersync/tables/enums';

export const PAYMENT_METHOD_LABELS: Readonly<Record<PaymentMethod, string>> = {
  CASH: 'Efectivo',
  CARD: 'Tarjeta',
  TRANSFER: 'Transferencia',
};
