/** What happened to a purchase order after a payment of it was registered, whose amount stays as it was. */
import { useFigure } from '@/common/access-guards/sensitive-value';
import { compareInstants } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { useRecord } from '@/common/replica/use-rows';
import { puedeHacerAccion } from '@/common/rules/purchase-orders/order-actions';
import { cantidadesDelRenglon, sumarRenglones, totalConEnvio } from '@/common/rules/purchase-orders/order-money';
import { resumenDePagos } from '@/common/rules/purchase-orders/order-payments';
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

/** No row for those who don't receive the order's costs. */
const BILL_SQL = `
  SELECT o.status, c.shipping_cost, c.shipping_cost_confirmed, (
    SELECT json_group_array(json_object('qtyRequested', l.qty_requested, 'qtyConfirmed', l.qty_confirmed,
      'qtyReceived', l.qty_received, 'unitCost', lc.unit_cost, 'unitCostConfirmed', lc.unit_cost_confirmed,
      'unitCostReceived', lc.unit_cost_received))
    FROM purchase_order_lines l LEFT JOIN purchase_order_line_costs lc ON lc.id = l.id
    WHERE l.order_id = o.id AND +l.deleted_at IS NULL
  ) AS lines, (
    SELECT json_group_array(json_object('amount', p.amount, 'status', p.status))
    FROM purchase_order_payments p WHERE p.purchase_order_id = o.id
  ) AS payments
  FROM purchase_orders o JOIN purchase_order_costs c ON c.id = o.id WHERE o.id = ? AND +o.deleted_at IS NULL`;

interface Bill {
  status: string;
  shippingCost: Pesos | null;
  shippingCostConfirmed: Pesos | null;
  /** As JSON. */
  lines: string;
  payments: string;
}

/** What the order's payments come to above what is owed for it. Null where the viewer may not know, or no one does. */
function useOverpayment(orderId: string | null): Pesos | null {
  const isShown = useFigure('resources.inventory.orders.amounts') === 'show';
  const { data: bill } = useRecord<Bill>(keys.ORDER_BILL(orderId ?? ''), BILL_SQL, [orderId], {
    enabled: Boolean(orderId) && isShown,
  });
  if (!bill || !isShown) return null;
  const totals = sumarRenglones((JSON.parse(bill.lines) as object[]).map(cantidadesDelRenglon));
  if (totals.renglonesSinPrecio > 0) return null;
  const payments = JSON.parse(bill.payments) as Parameters<typeof resumenDePagos>[1];
  return resumenDePagos(totalConEnvio(bill, totals), payments).pagadoDeMas;
}

/** Null also while the order is read, and where this computer doesn't have it. */
export function useOrderWarning({ id, purchaseOrderId, createdAt }: Expense): string | null {
  const { data: order } = useRecord<PaidOrder>(
    keys.PAID_ORDER(purchaseOrderId ?? '', id),
    PAID_ORDER_SQL,
    [purchaseOrderId, id],
    { enabled: Boolean(purchaseOrderId) },
  );
  const overpayment = useOverpayment(purchaseOrderId);
  if (!order) return null;
  const payable = puedeHacerAccion('pay', order);
  if (!payable.ok) return payable.mensaje;
  // Also when a price or the shipping turned out lower.
  if (overpayment !== null)
    return overpayment > 0
      ? `Con este pago, el pedido quedaría pagado de más por ${formatMoney(overpayment)}. Cancela este gasto y registra el pago de nuevo desde el pedido.`
      : null;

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
