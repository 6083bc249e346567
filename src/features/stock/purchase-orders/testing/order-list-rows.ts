/** Orders as the replica holds them, for component tests. */
import type { TestRow, TestRows } from '@/common/testing/test-rows';

/**
 * A test writes quantities and costs in one object; rowsOfOrders splits them into two tables whose
 * rows share an id.
 */
type Line = TestRow<'purchaseOrderLines'> & TestRow<'purchaseOrderLineCosts'>;
type Event = TestRow<'purchaseOrderEvents'> & TestRow<'purchaseOrderEventAmounts'>;

/**
 * The folio is required because the ids of the order, its lines and its events are built from it:
 * two orders in one call need different folios.
 */
export interface TestOrder extends TestRow<'purchaseOrders'> {
  folio: number;
  costs?: TestRow<'purchaseOrderCosts'>;
  /** By default one line of 10 pieces at $10. */
  lines?: readonly Line[];
  events?: readonly Event[];
  payments?: readonly TestRow<'purchaseOrderPayments'>[];
  attachments?: readonly TestRow<'purchaseOrderAttachments'>[];
}

const SUPPLIERS: TestRows['suppliers'] = [
  { id: 'sur', name: 'Distribuidora Sur', phone: '4421234567', user_id: 'portal-sur', is_active: true },
  { id: 'norte', name: 'Abarrotes Norte', is_active: true },
];

/** The order with folio 7 has the id "o7", its lines "o7-1", "o7-2"… and its events "o7-e1"… */
export function rowsOfOrders(...orders: readonly TestOrder[]): TestRows {
  const rows = {
    suppliers: SUPPLIERS,
    purchaseOrders: [] as TestRow<'purchaseOrders'>[],
    purchaseOrderCosts: [] as TestRow<'purchaseOrderCosts'>[],
    purchaseOrderLines: [] as TestRow<'purchaseOrderLines'>[],
    purchaseOrderLineCosts: [] as TestRow<'purchaseOrderLineCosts'>[],
    purchaseOrderEvents: [] as TestRow<'purchaseOrderEvents'>[],
    purchaseOrderEventAmounts: [] as TestRow<'purchaseOrderEventAmounts'>[],
    purchaseOrderPayments: [] as TestRow<'purchaseOrderPayments'>[],
    purchaseOrderAttachments: [] as TestRow<'purchaseOrderAttachments'>[],
  };
  // The defaults apply to undefined alone: without `lines` there is one line of defaults, while an
  // empty array gives an order with no lines.
  for (const { costs, lines = [{}], events = [], payments = [], attachments = [], ...order } of orders) {
    const id = `o${order.folio}`;
    // `order` is spread last, so a test can replace the supplier or the dates.
    rows.purchaseOrders.push({
      id,
      branch_id: 'b1',
      supplier_id: 'sur',
      requested_at: '2026-03-09T18:00:00Z',
      sent_at: '2026-03-09T18:00:00Z',
      ...order,
    });
    rows.purchaseOrderCosts.push({ id, ...costs });
    for (const [index, line] of lines.entries()) {
      const lineId = `${id}-${index + 1}`;
      // A `unit_cost` of null stays null, since 10 stands in for undefined alone. The three costs
      // are taken out here so that they don't end up in the line's own row.
      const { unit_cost = 10, unit_cost_confirmed, unit_cost_received, ...quantities } = line;
      rows.purchaseOrderLines.push({
        id: lineId,
        order_id: id,
        product_id: `p${index + 1}`,
        position: index,
        product_name: `Producto ${index + 1}`,
        qty_requested: 10,
        ...quantities,
      });
      rows.purchaseOrderLineCosts.push({ id: lineId, unit_cost, unit_cost_confirmed, unit_cost_received });
    }
    for (const [index, { amount, data, ...event }] of events.entries()) {
      const eventId = `${id}-e${index + 1}`;
      // The index becomes the minute, so events keep the order of the array: the first is at
      // 18:00, the third at 18:02. This works for up to 60 events.
      const created_at = `2026-03-09T18:${String(index).padStart(2, '0')}:00Z`;
      rows.purchaseOrderEvents.push({ id: eventId, order_id: id, actor_kind: 'STAFF', created_at, ...event });
      rows.purchaseOrderEventAmounts.push({ id: eventId, amount, data });
    }
    // Payments and attachments get nothing but the link to their order; an id, date or amount that
    // matters must come from the test.
    rows.purchaseOrderPayments.push(...payments.map((payment) => ({ purchase_order_id: id, ...payment })));
    rows.purchaseOrderAttachments.push(...attachments.map((attachment) => ({ order_id: id, ...attachment })));
  }
  return rows;
}
