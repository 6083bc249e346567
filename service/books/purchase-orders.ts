/** Orders to suppliers: what they cost by the desk's own rules, the gym's steps, and the log that tells of each. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { type Pesos, toCents } from '@/common/money/cents';
import {
  estadosManualesSiguientes,
  PAGADO_DE_UN_CORTE_CERRADO,
  puedeHacerAccion,
  type PurchaseOrderAction,
} from '@/common/rules/purchase-orders/order-actions';
import {
  cantidadesDelRenglon,
  costoParaRecibir,
  costoRecibidoDelRenglon,
  envioDelPedido,
  pasaDelUmbral,
  pedidoMasEnvio,
  sumarRenglones,
  totalConEnvio,
  totalDeMercancia,
} from '@/common/rules/purchase-orders/order-money';
import { type ParteDelPago, resumenDePagos } from '@/common/rules/purchase-orders/order-payments';
import { productCosts, products, suppliers } from '@main/powersync/tables/products.tables';
import {
  purchaseOrderCosts,
  purchaseOrderEventAmounts,
  purchaseOrderEvents,
  purchaseOrderLineCosts,
  purchaseOrderLines,
  purchaseOrders,
} from '@main/powersync/tables/purchases.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import type { RowInput, RowOf } from '../core/rows';
import { addToOrderLog, type LogEntry } from './order-log';

export type OrderRow = RowOf<typeof purchaseOrders>;

/**
 * A line as it goes through the order's stages: requested, confirmed by the supplier, received.
 * Null in a later stage means that it has no answer yet, not zero.
 */
interface OrderLine {
  id: string;
  productId: string;
  productName: string;
  qtyRequested: number;
  qtyConfirmed: number | null;
  /**
   * Null until the order is received; 0 when it was received and none came. `markMissingPrices`
   * depends on the difference.
   */
  qtyReceived: number | null;
  unitCost: Pesos | null;
  unitCostConfirmed: Pesos | null;
  unitCostReceived: Pesos | null;
}

/**
 * The dates and the status come from the order, the money from its costs row. `puedeHacerAccion`
 * decides on this whole object.
 */
interface OrderState {
  status: string;
  sentAt: string | null;
  acceptedAt: string | null;
  declinedAt: string | null;
  adjustedAt: string | null;
  changesReviewedAt: string | null;
  /**
   * Null until the order is first sent. `send` writes it even for an order that needed no
   * approval, and `acceptNewTotal` raises it.
   */
  approvedTotal: Pesos | null;
  shippingCost: Pesos | null;
  shippingCostConfirmed: Pesos | null;
}

interface OrderPayment {
  id: string;
  amount: Pesos;
  status: string;
  part: ParteDelPago | null;
}

/**
 * The aliases must match the fields of `OrderLine`. The join is strict, so a line without its
 * costs row, which shares its id, would vanish from the totals; whoever adds a line must add both.
 */
export const linesOf = ({ store }: Bookkeeper, orderId: string) =>
  store.all<OrderLine>(
    `SELECT l.id, l.product_id AS productId, l.product_name AS productName, l.qty_requested AS qtyRequested,
       l.qty_confirmed AS qtyConfirmed, l.qty_received AS qtyReceived, c.unit_cost AS unitCost,
       c.unit_cost_confirmed AS unitCostConfirmed, c.unit_cost_received AS unitCostReceived
     FROM purchase_order_lines l JOIN purchase_order_line_costs c ON c.id = l.id
     WHERE l.order_id = ? AND l.deleted_at IS NULL ORDER BY l.position`,
    orderId,
  );

/** What the order costs and what is registered as paid, as they are now. */
export function accountOf(keeper: Bookkeeper, orderId: string) {
  // The order must exist together with its costs row, since the result is used without a check for
  // null.
  const { store } = keeper;
  const state = store.get<OrderState>(
    `SELECT o.status, o.sent_at AS sentAt, o.accepted_at AS acceptedAt, o.declined_at AS declinedAt,
       o.adjusted_at AS adjustedAt, o.changes_reviewed_at AS changesReviewedAt, c.approved_total AS approvedTotal,
       c.shipping_cost AS shippingCost, c.shipping_cost_confirmed AS shippingCostConfirmed
     FROM purchase_orders o JOIN purchase_order_costs c ON c.id = o.id WHERE o.id = ?`,
    orderId,
  )!;
  // Only the log knows which part of the order a payment covers.
  const payments = store.all<OrderPayment>(
    `SELECT e.id, e.amount, e.status, log.part FROM "EXPENSES" e
     LEFT JOIN (SELECT json_extract(data_public, '$.expenseId') AS expense, json_extract(data_public, '$.part') AS part
                FROM purchase_order_events WHERE order_id = ? AND kind = 'PAYMENT') log ON log.expense = e.id
     WHERE e.purchase_order_id = ? AND e.deleted_at IS NULL`,
    orderId,
    orderId,
  );
  // Totals are worked out from the lines at each call and not stored, so a caller that changes
  // lines or costs has to call again to see the effect.
  const totals = sumarRenglones(linesOf(keeper, orderId).map(cantidadesDelRenglon));
  const due = totalConEnvio(state, totals);
  return {
    state,
    totals,
    payments,
    due,
    goods: totalDeMercancia(state, totals),
    shipping: envioDelPedido(state),
    summary: resumenDePagos(due, payments),
    missesPrices: totals.renglonesSinPrecio > 0,
  };
}

export function requireAction(keeper: Bookkeeper, orderId: string, action: PurchaseOrderAction): void {
  // Reads the state from the store and not from the `OrderRow` that the caller holds, which may be
  // older than the last write.
  const answer = puedeHacerAccion(action, accountOf(keeper, orderId).state);
  if (!answer.ok) throw new Refusal(409, answer.mensaje, { code: answer.codigo });
}

/** From this total on an order needs an approval; null: none does. */
export const approvalThreshold = ({ store, session }: Bookkeeper): Pesos | null =>
  store.get<{ threshold: Pesos | null }>(
    'SELECT purchase_approval_threshold AS threshold FROM expense_policies WHERE gym_id = ? AND deleted_at IS NULL',
    session.gymId,
  )?.threshold ?? null;

const LOG = { events: purchaseOrderEvents, amounts: purchaseOrderEventAmounts };

/** Tells in the order's log what the caller did: a member of staff, or the supplier in its portal. */
export function logOrderEvent(keeper: Bookkeeper, order: OrderRow, entry: LogEntry): string {
  // The order must have a supplier that still exists. The caller counts as the supplier only if
  // the session's user is the one linked to it; otherwise null goes to the log in place of the
  // name.
  const supplier = keeper.store.find(suppliers, order.supplier_id!)!;
  const isSupplier = supplier.user_id === keeper.session.userId;
  return addToOrderLog(keeper, LOG, order, isSupplier ? supplier.name : null, entry);
}

/** Marks the lines that ask for their cost on receipt. Call it after any change of costs or quantities. */
export function markMissingPrices(keeper: Bookkeeper, orderId: string): void {
  for (const line of linesOf(keeper, orderId)) {
    // A line not yet received is missing its price when no cost is known for receiving it. Once
    // received, it is missing only if pieces came without a cost: 3 pieces with no cost flag the
    // line, 0 pieces clear it.
    const quantities = cantidadesDelRenglon(line);
    const isMissing =
      line.qtyReceived === null
        ? costoParaRecibir(quantities) === null
        : line.qtyReceived > 0 && costoRecibidoDelRenglon(quantities) === null;
    // Writes only when the flag changes, so running it again on the same lines touches nothing.
    if (Boolean(keeper.store.find(purchaseOrderLines, line.id)!.sin_precio) !== isMissing)
      keeper.store.update(purchaseOrderLines, line.id, { sin_precio: isMissing });
  }
}

export interface NewOrder {
  id: string;
  supplierId: string;
  branchId: string;
  priority: 'HIGH' | 'NORMAL' | 'LOW';
  channel: 'PORTAL' | 'WHATSAPP';
  notes?: string;
  /**
   * Taken as 0 when omitted.
   */
  shippingCost?: Pesos;
  lines: readonly { productId: string; qty: number }[];
}

/**
 * Counts within the gym: after folio 41 comes 42, and the first order gets 1. Deleted orders count
 * too, so their folios aren't given out again.
 */
const nextFolio = ({ store, session }: Bookkeeper): number =>
  store.get<{ next: number }>(
    'SELECT coalesce(max(folio), 0) + 1 AS next FROM purchase_orders WHERE gym_id = ?',
    session.gymId,
  )!.next;

export function createOrder(keeper: Bookkeeper, given: NewOrder, mayApprove: boolean): void {
  const { store, session, clock } = keeper;
  const { id, shippingCost = 0 } = given;
  const gym_id = session.gymId;
  // Every order starts as waiting for approval. If none is needed, or the caller may give it,
  // `send` moves it on before this method ends.
  store.insert(purchaseOrders, {
    id,
    gym_id,
    branch_id: given.branchId,
    supplier_id: given.supplierId,
    folio: nextFolio(keeper),
    status: 'PENDING_APPROVAL',
    priority: given.priority,
    channel: given.channel,
    notes: given.notes ?? null,
    requested_by_user_id: session.userId,
    requested_at: clock.iso(),
  });
  // The costs row takes the order's id; `accountOf` joins the two by it.
  store.insert(purchaseOrderCosts, { id, gym_id, shipping_cost: shippingCost });
  given.lines.forEach(({ productId, qty }, position) => {
    // Name, SKU and barcode are copied into the line, so a later change in the catalogue doesn't
    // alter what was ordered. The product must exist.
    const { name, sku, barcode } = store.find(products, productId)!;
    // A product with no known cost gives null, not 0, so that `markMissingPrices` can flag the
    // line.
    const unit_cost = store.find(productCosts, productId)?.cost ?? null;
    const line = store.insert(purchaseOrderLines, {
      gym_id,
      order_id: id,
      product_id: productId,
      position,
      product_name: name,
      product_sku: sku,
      product_barcode: barcode,
      qty_requested: qty,
    });
    // `insert` returns the new line's id, and the costs row has to use that same id for `linesOf`
    // to find it.
    store.insert(purchaseOrderLineCosts, { id: line, gym_id, unit_cost });
  });
  markMissingPrices(keeper, id);

  // Read back from the store because the log and `send` need the whole row.
  const order = store.find(purchaseOrders, id)!;
  const { totals, missesPrices } = accountOf(keeper, id);
  const total = pedidoMasEnvio(totals, shippingCost);
  const data = { productos: given.lines.length };
  logOrderEvent(keeper, order, { kind: 'CREATED', amount: total, data, costData: { envio: shippingCost } });
  const threshold = approvalThreshold(keeper);
  // Missing prices are passed along with the total, because the total alone doesn't show that part
  // of the cost is unknown.
  const needsApproval = pasaDelUmbral(total, threshold, false, missesPrices);
  // Three outcomes: approval needed and the caller can't give it, so the order waits; needed and
  // the caller can, so sending it also records the approval; not needed, so it is sent with no
  // approver noted.
  if (needsApproval && !mayApprove)
    logOrderEvent(keeper, order, { kind: 'SUBMITTED_FOR_APPROVAL', costData: { umbral: threshold } });
  else send(keeper, order, total, needsApproval);
}

const approvedBy = ({ session, clock }: Bookkeeper) => ({
  approved_at: clock.iso(),
  approved_by_user_id: session.userId,
});

/**
 * The last step of both `createOrder` and `approveOrder`. It does no check of its own, so callers
 * must have settled the approval first.
 */
function send(keeper: Bookkeeper, order: OrderRow, total: Pesos, isApprovedBySending: boolean): void {
  const { store, clock } = keeper;
  // When the flag is false the spread adds nothing, and approval fields written earlier stay as
  // they are.
  store.update(purchaseOrders, order.id, {
    status: 'REQUESTED',
    sent_at: clock.iso(),
    ...(isApprovedBySending && approvedBy(keeper)),
  });
  // Fixes the total against which later payments and rises are measured.
  store.update(purchaseOrderCosts, order.id, { approved_total: total });
  const data = { canal: order.channel, aprobadoAlEnviar: isApprovedBySending };
  logOrderEvent(keeper, order, { kind: 'SENT', data });
}

export function approveOrder(keeper: Bookkeeper, order: OrderRow): void {
  requireAction(keeper, order.id, 'approve');
  // Read once and used for both the log and `send`, so the total logged as approved is the one
  // stored.
  const { due } = accountOf(keeper, order.id);
  keeper.store.update(purchaseOrders, order.id, approvedBy(keeper));
  logOrderEvent(keeper, order, { kind: 'APPROVED', amount: due });
  // The flag is false because the approval has its own update and event just above; true would log
  // it as given by sending.
  send(keeper, order, due, false);
}

export function rejectOrder(keeper: Bookkeeper, order: OrderRow, reason: string | null): void {
  const { store, session, clock } = keeper;
  requireAction(keeper, order.id, 'reject');
  // A rejected order ends with the same status as a cancelled one. The `rejected_` fields and the
  // kind of event tell them apart.
  store.update(purchaseOrders, order.id, {
    status: 'CANCELLED',
    rejected_at: clock.iso(),
    rejected_by_user_id: session.userId,
    rejection_reason: reason,
  });
  logOrderEvent(keeper, order, { kind: 'REJECTED', body: reason });
}

/** What the supplier was paid for an order doesn't leave with it: it is the supplier's until it is given back. */
function requireNoPayments(keeper: Bookkeeper, orderId: string): void {
  // Looks at the summary of payments, so the rule for which expenses count stays in
  // `resumenDePagos`.
  if (accountOf(keeper, orderId).summary.pagos === 0) return;
  // Asks whether a payment was made from a register session that is already closed. It only adds a
  // sentence to the message: the order is refused with the same code either way.
  const isFinal = keeper.store.get(
    `SELECT 1 FROM "EXPENSES" e JOIN cash_register_transactions t ON t.id = e.transaction_id
       JOIN cash_register_sessions s ON s.id = t.session_id
     WHERE e.purchase_order_id = ? AND e.status = 'PAID' AND e.deleted_at IS NULL AND s.closed_at IS NOT NULL`,
    orderId,
  );
  const message = 'Este pedido tiene pagos registrados: cancélalos primero desde Gastos.';
  throw new Refusal(409, isFinal ? `${message} ${PAGADO_DE_UN_CORTE_CERRADO}` : message, { code: 'PEDIDO_CON_PAGOS' });
}

export function cancelOrder(keeper: Bookkeeper, order: OrderRow, reason: string | null): void {
  const { store, session, clock } = keeper;
  // The order's state is checked before its payments, so an order that can't be cancelled anyway
  // doesn't send the user off to cancel expenses.
  requireAction(keeper, order.id, 'cancel');
  requireNoPayments(keeper, order.id);
  store.update(purchaseOrders, order.id, {
    status: 'CANCELLED',
    cancelled_at: clock.iso(),
    cancelled_by_user_id: session.userId,
    cancel_reason: reason,
  });
  logOrderEvent(keeper, order, { kind: 'CANCELLED', body: reason });
}

/** The new supplier gets the order as it was asked for: what the old one answered says nothing about it. */
export function reassignOrder(keeper: Bookkeeper, order: OrderRow, supplierId: string, note: string | null): void {
  const { store, clock } = keeper;
  requireAction(keeper, order.id, 'reassign');
  const [from, to] = [store.find(suppliers, order.supplier_id!)!, store.find(suppliers, supplierId)!];
  // Stops here before anything is cleared: otherwise naming the same supplier would wipe the
  // answers it has given.
  if (from.id === to.id) throw new Refusal(409, `Este pedido ya es de ${to.name}.`);
  requireNoPayments(keeper, order.id);
  // The channel follows the new supplier: with a linked user it is the portal, without one
  // WhatsApp. An order already sent starts again at `REQUESTED` with a new date; one still waiting
  // for approval keeps its status.
  store.update(purchaseOrders, order.id, {
    supplier_id: to.id,
    channel: to.user_id ? 'PORTAL' : 'WHATSAPP',
    ...(order.sent_at && { status: 'REQUESTED', sent_at: clock.iso() }),
    seen_at: null,
    accepted_at: null,
    expected_delivery_date: null,
    declined_at: null,
    decline_reason: null,
    adjusted_at: null,
    changes_reviewed_at: null,
  });
  // Only the confirmed figures are cleared, here and in the lines. Requested quantities, ordered
  // costs and the approved total stay.
  store.update(purchaseOrderCosts, order.id, { shipping_cost_confirmed: null });
  for (const { id } of linesOf(keeper, order.id)) {
    store.update(purchaseOrderLines, id, { qty_confirmed: null });
    store.update(purchaseOrderLineCosts, id, { unit_cost_confirmed: null });
  }
  // A line may have had its price only from the old supplier's answer, so the flags are worked out
  // again once those costs are gone.
  markMissingPrices(keeper, order.id);
  const data = { fromSupplierName: from.name, toSupplierName: to.name };
  logOrderEvent(keeper, order, { kind: 'REASSIGNED', body: note, data });
}

export interface ManualStatus {
  status: 'PREPARING' | 'SHIPPED';
  expectedDeliveryDate?: string;
  carrier?: string;
  trackingNumber?: string;
  note?: string;
}

export function moveOrderByHand(keeper: Bookkeeper, order: OrderRow, given: ManualStatus): void {
  const { store, clock } = keeper;
  const { status, expectedDeliveryDate, carrier, trackingNumber, note = null } = given;
  requireAction(keeper, order.id, 'manual-status');
  // The action may be allowed while this particular step isn't, so the target is also checked
  // against the steps that follow the current status.
  if (!estadosManualesSiguientes(order.status!).includes(status))
    throw new Refusal(409, 'Este pedido ya pasó de ese estado.');
  // An omitted field keeps its stored value. Carrier and tracking number are taken only with
  // `SHIPPED`; sent along with `PREPARING` they are ignored.
  const changes: RowInput<typeof purchaseOrders> = {
    status,
    expected_delivery_date: expectedDeliveryDate ?? order.expected_delivery_date,
    ...(status === 'SHIPPED' && {
      shipped_at: clock.iso(),
      carrier: carrier ?? order.carrier,
      tracking_number: trackingNumber ?? order.tracking_number,
    }),
  };
  store.update(purchaseOrders, order.id, changes);
  logOrderEvent(keeper, order, { kind: 'MANUAL_STATUS', body: note, data: { status } });
}

export function changeOrderPriority(keeper: Bookkeeper, order: OrderRow, priority: NewOrder['priority']): void {
  requireAction(keeper, order.id, 'priority');
  // The same priority is no error, but it leaves no write and no event.
  if (order.priority === priority) return;
  keeper.store.update(purchaseOrders, order.id, { priority });
  logOrderEvent(keeper, order, { kind: 'PRIORITY_CHANGED', data: { from: order.priority, to: priority } });
}

/** The gym's word on the shipping also replaces the supplier's. */
export function changeOrderShipping(keeper: Bookkeeper, order: OrderRow, to: Pesos): void {
  requireAction(keeper, order.id, 'shipping');
  // Must come before the update, which overwrites the figures that the log needs as its starting
  // point.
  const { state, shipping } = accountOf(keeper, order.id);
  keeper.store.update(purchaseOrderCosts, order.id, { shipping_cost: to, shipping_cost_confirmed: to });
  // Who confirms the supplier's figure changes what was ordered.
  const from = toCents(shipping) === toCents(to) ? (state.shippingCost ?? 0) : shipping;
  if (toCents(from) !== toCents(to)) logOrderEvent(keeper, order, { kind: 'SHIPPING_CHANGED', costData: { from, to } });
}

export function acceptNewTotal(keeper: Bookkeeper, order: OrderRow): void {
  const { state, due } = accountOf(keeper, order.id);
  // Only a real rise can be accepted: with 1000 approved, a due of 1000 is refused and one of 1150
  // becomes the new approved total. An order without an approved total has nothing to rise from.
  if (state.approvedTotal === null || toCents(due) <= toCents(state.approvedTotal))
    throw new Refusal(409, 'El total de este pedido no pasa de lo aprobado.');
  keeper.store.update(purchaseOrderCosts, order.id, { approved_total: due });
  logOrderEvent(keeper, order, {
    kind: 'APPROVED',
    amount: due,
    data: { motivo: 'SUBIO_EL_TOTAL' },
    costData: { nuevoTotal: due },
  });
}

export function reviewSupplierChanges(keeper: Bookkeeper, order: OrderRow): void {
  const [adjusted, reviewed] = [leerMarcaDeTiempo(order.adjusted_at), leerMarcaDeTiempo(order.changes_reviewed_at)];
  // Nothing to do when the supplier changed nothing or its last change was already reviewed. A
  // newer adjustment makes the order reviewable again.
  if (adjusted === null || (reviewed !== null && reviewed >= adjusted)) return;
  // The review is never dated before the adjustment. If the adjustment says 10:05 and this clock
  // 10:03, it stores 10:05; with 10:03 the changes would go on looking unreviewed.
  const reviewedAt = new Date(Math.max(keeper.clock.now(), adjusted)).toISOString();
  keeper.store.update(purchaseOrders, order.id, { changes_reviewed_at: reviewedAt });
  logOrderEvent(keeper, order, { kind: 'CHANGES_REVIEWED' });
}
