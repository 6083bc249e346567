/** What a supplier does with an order in its portal. The caller's session is the supplier's. */
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import {
  cantidadesDelRenglon,
  cantidadVigenteDelRenglon,
  costoConfirmadoDelRenglon,
} from '@/common/rules/purchase-orders/order-money';
import {
  purchaseOrderCosts,
  purchaseOrderLineCosts,
  purchaseOrderLines,
  purchaseOrders,
} from '@main/powersync/tables/purchases.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { accountOf, linesOf, logOrderEvent, markMissingPrices, type OrderRow } from './purchase-orders';

/**
 * Throws unless the order stands in one of the given statuses; a null status fails as well. It
 * looks at the row it is handed and doesn't read the store again, so callers must pass a freshly
 * read order.
 */
function requireStatus(order: OrderRow, ...statuses: string[]): void {
  if (!statuses.includes(order.status!)) throw new Error(`The order is ${order.status}: it waits for no answer.`);
}

/**
 * Only the first sight counts: a later call returns before it writes, so `seen_at` keeps its first
 * time and the log gets no second SEEN from here. The status is checked first, so an order already
 * shipped throws even when it was seen long ago.
 */
export function seeOrder(keeper: Bookkeeper, order: OrderRow): void {
  requireStatus(order, 'REQUESTED');
  if (order.seen_at) return;
  keeper.store.update(purchaseOrders, order.id, { seen_at: keeper.clock.iso() });
  logOrderEvent(keeper, order, { kind: 'SEEN' });
}

/** Whoever answers has seen the order, and no longer declines it. */
const answeredNow = ({ clock }: Bookkeeper, order: OrderRow) => ({
  seen_at: order.seen_at ?? clock.iso(),
  accepted_at: order.accepted_at ?? clock.iso(),
  declined_at: null,
  decline_reason: null,
});

/**
 * The status stays REQUESTED, so an order can be accepted again: the first `accepted_at` survives,
 * the delivery date is replaced and another event is logged.
 */
export function acceptOrder(keeper: Bookkeeper, order: OrderRow, expectedDeliveryDate: string): void {
  requireStatus(order, 'REQUESTED');
  keeper.store.update(purchaseOrders, order.id, {
    ...answeredNow(keeper, order),
    expected_delivery_date: expectedDeliveryDate,
  });
  logOrderEvent(keeper, order, { kind: 'ACCEPTED', data: { expectedDeliveryDate } });
}

/**
 * A property left out keeps what the order has. Quantities and costs are the new values, not
 * differences.
 */
export interface SupplierChanges {
  lines?: readonly { lineId: string; quantity?: number; unitCost?: Pesos }[];
  shipping?: Pesos;
  expectedDeliveryDate?: string;
  note?: string;
}

/**
 * An adjustment also accepts the order, through `answeredNow`.
 */
export function adjustOrder(keeper: Bookkeeper, order: OrderRow, changes: SupplierChanges): void {
  const { store, clock } = keeper;
  requireStatus(order, 'REQUESTED');
  // Read before anything is written, because the text and the event below compare it with the new
  // shipping.
  const before = accountOf(keeper, order.id).shipping;
  const texts: string[] = [];
  // The lines as they stood before the loop: all texts compare with these values, not with what an
  // earlier turn wrote.
  const lines = new Map(linesOf(keeper, order.id).map((line) => [line.id, line]));
  for (const { lineId, quantity, unitCost } of changes.lines ?? []) {
    const line = lines.get(lineId)!;
    const old = cantidadesDelRenglon(line);
    const [from, cost] = [cantidadVigenteDelRenglon(old), costoConfirmadoDelRenglon(old)];
    // Stored even when it equals the quantity in force; only the text is left out then.
    if (quantity !== undefined) store.update(purchaseOrderLines, lineId, { qty_confirmed: quantity });
    if (unitCost !== undefined) store.update(purchaseOrderLineCosts, lineId, { unit_cost_confirmed: unitCost });
    const parts = [
      ...(quantity !== undefined && quantity !== from ? [`${from} → ${quantity} piezas`] : []),
      ...(unitCost !== undefined && unitCost !== cost
        ? [`${cost === null ? 'sin precio' : formatMoney(cost)} → ${formatMoney(unitCost)}`]
        : []),
    ];
    if (parts.length > 0) texts.push(`${line.productName}: ${parts.join(', ')}`);
  }
  const { shipping } = changes;
  // Compared with undefined, so shipping lowered to 0 counts as a change.
  const isShippingChanged = shipping !== undefined && shipping !== before;
  if (isShippingChanged) {
    store.update(purchaseOrderCosts, order.id, { shipping_cost_confirmed: shipping });
    texts.push(`Envío: ${formatMoney(before)} → ${formatMoney(shipping)}`);
  }
  store.update(purchaseOrders, order.id, {
    ...answeredNow(keeper, order),
    adjusted_at: clock.iso(),
    expected_delivery_date: changes.expectedDeliveryDate ?? order.expected_delivery_date,
  });
  // It gets only the order's id, so the new line costs have to be stored by now.
  markMissingPrices(keeper, order.id);
  // The account is worked out a second time here, after the writes, so that the total includes
  // them.
  const costData = {
    cambios: texts,
    ...(isShippingChanged && { envio: { antes: before, despues: shipping } }),
    totalDespues: accountOf(keeper, order.id).due,
  };
  logOrderEvent(keeper, order, { kind: 'ADJUSTED', body: changes.note, costData });
}

/**
 * Undoes an earlier acceptance but leaves the status REQUESTED, so the supplier may still accept,
 * adjust or ship; each of these clears the refusal again.
 */
export function declineOrder(keeper: Bookkeeper, order: OrderRow, reason: string): void {
  const { store, clock } = keeper;
  requireStatus(order, 'REQUESTED');
  store.update(purchaseOrders, order.id, {
    seen_at: order.seen_at ?? clock.iso(),
    accepted_at: null,
    declined_at: clock.iso(),
    decline_reason: reason,
  });
  logOrderEvent(keeper, order, { kind: 'DECLINED', body: reason });
}

/**
 * Goods may leave without a previous answer: `answeredNow` then fills in the times of seeing and
 * accepting. Once the status is SHIPPED, every function here that checks it throws, this one
 * included.
 */
export function shipOrder(keeper: Bookkeeper, order: OrderRow, carrier: string, trackingNumber: string): void {
  requireStatus(order, 'REQUESTED', 'PREPARING');
  keeper.store.update(purchaseOrders, order.id, {
    ...answeredNow(keeper, order),
    status: 'SHIPPED',
    shipped_at: keeper.clock.iso(),
    carrier,
    tracking_number: trackingNumber,
  });
  logOrderEvent(keeper, order, { kind: 'SHIPPED', data: { carrier, trackingNumber } });
}
