/** A supplier at its portal, for the demo's console and for tests. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { purchaseOrderFolio } from '@/common/text/folios';
import { suppliers } from '@main/powersync/tables/products.tables';
import { linesOf, type OrderRow } from '../books/purchase-orders';
import { acceptOrder, adjustOrder, declineOrder, seeOrder, shipOrder } from '../books/supplier-portal';
import type { Bookkeeper } from '../core/bookkeeper';
import { Clock } from '../core/clock';
import { gymDay } from '../core/gym-days';
import type { Store } from '../core/store';

/**
 * Counts from the gym's current day, as the keeper's clock gives it.
 */
const inDays = (keeper: Bookkeeper, days: number): DayString => addDaysToDay(gymDay(keeper), days);

/** Each says what happened. */
const STEPS = {
  see(keeper, order) {
    seeOrder(keeper, order);
    return 'saw the order';
  },
  // The promised day is worked out once, so the order and the sentence can't differ.
  accept(keeper, order) {
    const day = inDays(keeper, 2);
    acceptOrder(keeper, order, day);
    return `accepted it, and delivers on ${day}`;
  },
  // Halves the first line and raises the price of the last. In an order with one line both changes
  // go to that line; an order without lines throws.
  adjust(keeper, order) {
    const [first, last] = [linesOf(keeper, order.id)[0]!, linesOf(keeper, order.id).at(-1)!];
    // Starts from the confirmed price, then the ordered one, then 20, adds a tenth and rounds up
    // to whole pesos: 35 becomes 38.5, then 39.
    const unitCost = Math.ceil((last.unitCostConfirmed ?? last.unitCost ?? 20) * 1.1);
    // Half of the confirmed quantity, or of the requested one if none is confirmed, rounded down:
    // 7 becomes 3, and 1 becomes 0.
    adjustOrder(keeper, order, {
      lines: [
        { lineId: first.id, quantity: Math.floor((first.qtyConfirmed ?? first.qtyRequested) / 2) },
        { lineId: last.id, unitCost },
      ],
      expectedDeliveryDate: inDays(keeper, 3),
      note: 'Sólo tenemos la mitad, y un precio subió.',
    });
    return `has only half of "${first.productName}", and asks $${unitCost} for "${last.productName}"`;
  },
  decline(keeper, order) {
    declineOrder(keeper, order, 'No tenemos existencias este mes.');
    return "can't fill it";
  },
  ship(keeper, order) {
    shipOrder(keeper, order, 'Paquetería del Bajío', 'PB204518');
    return 'shipped it';
  },
} satisfies Record<string, (keeper: Bookkeeper, order: OrderRow) => string>;

export type SupplierStep = keyof typeof STEPS;
/**
 * Both the type and this list come from the keys of STEPS, so a new step needs no other change
 * here.
 */
export const SUPPLIER_STEPS = Object.keys(STEPS) as SupplierStep[];

/** The folio may be given as "P-0012" or "12". */
export function playSupplier(store: Store, folio: string, step: SupplierStep): string {
  // "P-0012" becomes "0012", then 12. Text that isn't a whole number is passed on as null, which
  // equals no folio in SQL, so it ends in the error below.
  const number = Number(folio.replace(/^p-/i, ''));
  const order = store.get<OrderRow>(
    'SELECT * FROM purchase_orders WHERE folio = ? AND deleted_at IS NULL ORDER BY created_at DESC',
    Number.isInteger(number) ? number : null,
  );
  // If several orders share the folio, the newest was taken. Deleted ones don't count.
  if (!order) throw new Error(`No order has the folio "${folio}".`);
  const { name, user_id } = store.find(suppliers, order.supplier_id!)!;
  if (!user_id) throw new Error(`${name} doesn't use the portal. Move the order by hand, from its sheet.`);
  // The step is booked in the name of the supplier's own user and in the order's gym, hence the
  // check for user_id before it.
  const keeper = { store, clock: new Clock(), session: { gymId: order.gym_id!, userId: user_id } };
  // The step runs inside the transaction, and its return value completes the sentence: folio,
  // supplier, what happened.
  return `${purchaseOrderFolio(order.folio)}: ${name} ${store.transaction(() => STEPS[step](keeper, order))}.`;
}
