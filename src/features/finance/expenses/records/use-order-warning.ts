/** What happened to a purchase order after a payment of it was registered, whose amount stays as it was. */
import { compareInstants } from '@/common/days/timestamps';
import { useRecord } from '@/common/replica/use-rows';
import { puedeHacerAccion } from '@/common/rules/purchase-orders/order-actions';
import { countOf } from '@/common/text/counts';
import type { Expense } from '@main/powersync/tables/row-types';
import { expensesQueryKeys as keys } from './expense-queries';

interface PaidOrder {
  status: string;
  declinedAt: string | null;
  adjustedAt: string | null;
  receivedAt: string | null;
  /** Pieces that are no longer to be paid, of those that the gym asked for and of those that the supplier confirmed. */
  fewerThanAsked: number;
  fewerThanConfirmed: number;
}

/** Not the order's own time: a payment that came with the receipt may be stored as created a moment before that. */
const RECEIVED_AT = `(SELECT created_at FROM purchase_order_events WHERE order_id = o.id AND kind = 'RECEIVED')`;
const PRESENT = 'COALESCE(l.qty_received, l.qty_confirmed, l.qty_requested)';

/** Pieces, not amounts: most cashiers receive no costs. Fewer pieces change nothing for a payment of the shipping. */
const PAID_ORDER_SQL = `
  SELECT o.status, o.declined_at, o.adjusted_at, ${RECEIVED_AT} AS received_at,
    SUM(MAX(l.qty_requested - ${PRESENT}, 0)) AS fewer_than_asked,
    SUM(MAX(COALESCE(l.qty_confirmed, l.qty_requested) - ${PRESENT}, 0)) AS fewer_than_confirmed
  FROM purchase_orders o JOIN purchase_order_lines l ON l.order_id = o.id
  WHERE o.id = ? AND +o.deleted_at IS NULL AND +l.deleted_at IS NULL AND NOT EXISTS (
    SELECT 1 FROM purchase_order_events e WHERE e.order_id = o.id AND e.kind = 'PAYMENT'
      AND json_extract(e.data_public, '$.expenseId') = ? AND json_extract(e.data_public, '$.part') = 'SHIPPING')
  GROUP BY o.id`;

/** Null also while the order is read, and where this computer doesn't have it. */
export function useOrderWarning({ id, purchaseOrderId, createdAt }: Expense): string | null {
  const { data: order } = useRecord<PaidOrder>(
    keys.PAID_ORDER(purchaseOrderId ?? '', id),
    PAID_ORDER_SQL,
    [purchaseOrderId, id],
    { enabled: Boolean(purchaseOrderId) },
  );
  if (!order) return null;
  const payable = puedeHacerAccion('pay', order);
  if (!payable.ok) return payable.mensaje;

  const isSince = (instant: string | null) => compareInstants(instant, createdAt) > 0;
  const fewer = isSince(order.adjustedAt)
    ? order.fewerThanAsked
    : isSince(order.receivedAt)
      ? order.fewerThanConfirmed
      : 0;
  return fewer > 0
    ? `Desde que se registró este pago, el pedido quedó con ${countOf(fewer, 'pieza', 'piezas')} menos. Si ya no se debe todo el importe, cancela este gasto y registra el pago de nuevo desde el pedido.`
    : null;
}
