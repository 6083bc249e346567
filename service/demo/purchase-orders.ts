/** Orders to suppliers. What the counter sells arrived by order; a few more orders are still open, or came to nothing. */
import { addDaysToDay, type DayString, weekdayOf } from '@/common/days/calendar-days';
import { MINUTE_MS } from '@/common/days/time-zones';
import type { Pesos } from '@/common/money/cents';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { suppliers } from '@main/powersync/tables/products.tables';
import { purchaseOrderLines, purchaseOrders } from '@main/powersync/tables/purchases.tables';
import { countDrawer } from '../books/drawer';
import { createProviderAccount } from '../books/provider-accounts';
import { attachToOrder, type OrderFile, payOrder } from '../books/purchase-order-payments';
import { receiveOrder } from '../books/purchase-order-receipts';
import {
  accountOf,
  approveOrder,
  cancelOrder,
  createOrder,
  linesOf,
  logOrderEvent,
  moveOrderByHand,
  type NewOrder,
  type OrderRow,
  rejectOrder,
} from '../books/purchase-orders';
import { moveStock } from '../books/stock';
import { acceptOrder, adjustOrder, declineOrder, seeOrder, shipOrder } from '../books/supplier-portal';
import type { Bookkeeper } from '../core/bookkeeper';
import { Clock } from '../core/clock';
import { ObjectStorage } from '../core/object-storage';
import { pdfOf } from '../core/simple-pdf';
import { LOGO_BYTES } from './branding';
import { type DemoBuilder, demoDay } from './builder';
import type { Catalogue } from './catalogue';
import { DEMO_PASSWORD, type Essentials } from './essentials';
import { SALES_DAYS } from './history';
import { type BranchKey, openDay } from './opening-hours';
import type { Till } from './till';

/** Pieces that must have arrived by then, or the product would be sold out. */
export interface NeededGoods {
  productId: string;
  quantity: number;
  /**
   * An ISO instant, not a day: deliveryDay parses it and also compares it as text with other
   * instants.
   */
  by: string;
  branch: BranchKey;
  /**
   * The account that books an urgent purchase. Planned orders ignore it, as the manager receives
   * those.
   */
  cashier: string;
}

/**
 * These addresses are keys of the gym's accounts, so they must match the ones created there.
 */
const OWNER = 'direccion@animo.example';
const MANAGER = 'gerencia@animo.example';
/** Of the suppliers that answer in the portal; the others get their orders by WhatsApp. */
const PORTAL_ACCOUNTS = ['pedidos@aqua.example', 'ventas@nutricion.example'];
/** The first ones, where the gym has more than its stock ledger tells of. */
const OLDEST_DAYS = 840;
/** Older orders have no files. */
const FILES_DAYS = 45;
/** Payments of the last deliveries are still to come. */
const UNPAID_DAYS = 8;
/** One order in so many arrives short. */
const ORDERS_PER_SHORTFALL = 9;

/**
 * Gets the order as it stands when the step is booked, not as it was when planned.
 */
type Step = (keeper: Bookkeeper, order: OrderRow) => void;

/**
 * With an account the supplier answers for itself; without one the manager moves the order by
 * hand, and no step may be planned in the supplier's name.
 */
interface Supplier {
  id: string;
  /** Of its portal. */
  userId: string | null;
}

/**
 * What the planning functions share, so that they need to pass on just one thing.
 */
interface Plans {
  demo: DemoBuilder;
  gym: Essentials;
  till: Till;
  products: Catalogue['products'];
  /** In the order of the price list. */
  suppliers: readonly Supplier[];
}

/** An order whose steps are planned in any order, and booked in time order. */
function planOrder({ demo, gym, till }: Plans, supplier: Supplier, branch: BranchKey) {
  // The id is fixed while planning, because later steps must find an order that is not in the
  // store yet.
  const id = demo.newId();
  // For a supplier without a portal the last account is really null. That does no harm as long as
  // its orders get steps by the owner or the manager alone.
  const accounts = { owner: gym.accounts[OWNER]!, manager: gym.accounts[MANAGER]!, supplier: supplier.userId! };
  return {
    create: (at: string, lines: NewOrder['lines'], shippingCost?: Pesos) =>
      till.plan(at, accounts.manager, (keeper) =>
        createOrder(
          keeper,
          {
            id,
            supplierId: supplier.id,
            branchId: gym.branchIds[branch],
            priority: 'NORMAL',
            channel: supplier.userId ? 'PORTAL' : 'WHATSAPP',
            lines,
            shippingCost,
          },
          false,
        ),
      ),
    // Looks the order up when the step is booked, since earlier steps have changed its status and
    // amounts by then. The time must be later than that of `create`, or there is no row to find.
    step: (at: string, by: keyof typeof accounts, act: Step) =>
      till.plan(at, accounts[by], (keeper) => act(keeper, keeper.store.find(purchaseOrders, id)!)),
  };
}

/**
 * Whether an order waits for approval is known once it has been created. One that doesn't need it
 * passes through this step unchanged, so callers can plan it for any order.
 */
const approveIfNeeded: Step = (keeper, order) => {
  if (order.status === 'PENDING_APPROVAL') approveOrder(keeper, order);
};

/**
 * Booked at once and not through the till, because planPurchaseOrders reads the new user ids right
 * after this. Accounts go to suppliers by position: the first address to the first supplier.
 */
function addPortals(demo: DemoBuilder, { accounts }: Essentials, { supplierIds }: Catalogue): void {
  PORTAL_ACCOUNTS.forEach((email, at) => {
    const { id, contact_person: name, phone } = demo.store.find(suppliers, supplierIds[at]!)!;
    // Ten days before the oldest orders, so that the portal exists when they are made.
    demo.book(accounts[OWNER]!, demo.at(demo.daysAgo(850), '12:00'), (keeper) => {
      const user_id = createProviderAccount(keeper, { name, email, phone }, DEMO_PASSWORD);
      keeper.store.update(suppliers, id, { user_id, email });
    });
  });
}

/**
 * The new id at the end of the key lets one order have several files without overwriting any.
 */
function storeFile(demo: DemoBuilder, order: OrderRow, type: string, bytes: Buffer): OrderFile {
  const r2Key = `purchase-orders/${order.id}/${demo.newId()}`;
  new ObjectStorage(demo.store, new Clock()).put(demo.gymId, r2Key, type, bytes);
  return { r2Key, mimeType: type };
}

/**
 * Days compare as text. A transfer from FILES_DAYS ago or later gets a receipt, whose PDF shows
 * the same reference as the payment; an older one has the reference alone.
 */
function pay(demo: DemoBuilder, keeper: Bookkeeper, order: OrderRow, amount: Pesos, day: DayString): void {
  const reference = String(demo.random.int(10_000_000, 99_999_999));
  const receipt =
    day >= demo.daysAgo(FILES_DAYS)
      ? storeFile(demo, order, 'application/pdf', pdfOf('Comprobante de transferencia', [`Referencia: ${reference}`]))
      : undefined;
  payOrder(keeper, order, { expenseId: demo.newId(), method: 'TRANSFER', amount, reference, receipt }, true);
}

/** The last day, up to that instant, on which this supplier delivers. */
function deliveryDay(demo: DemoBuilder, by: string, weekday: number, branch: BranchKey): DayString {
  // Walks back day by day until the weekday fits and 12:30 lies before the need. Goods needed at
  // 15:00 on the supplier's weekday can come that same day; if needed at 10:00, they must come a
  // week earlier. The margin matters because the delivery is booked at 11:20. openDay then settles
  // the day for the branch.
  let day = demoDay(Date.parse(by));
  while (weekdayOf(day) !== weekday || demo.at(day, '12:30') >= by) day = addDaysToDay(day, -1);
  return openDay(branch, day);
}

/**
 * What one supplier brings to one branch on one day. `supplier` is a position in the list of
 * suppliers, not an id.
 */
interface Delivery {
  supplier: number;
  branch: BranchKey;
  day: DayString;
  needs: NeededGoods[];
}

/**
 * Plans one order from request to payment, with the times counted back from the day of delivery:
 * created and approved 4 days before, shipped 1 day before, received at 11:20 and paid at 11:50.
 */
function planDelivery(plans: Plans, delivery: Delivery, isShort: boolean): void {
  const { demo, till } = plans;
  const { branch, day, needs } = delivery;
  const supplier = plans.suppliers[delivery.supplier]!;
  const { random } = demo;
  const order = planOrder(plans, supplier, branch);
  const before = (days: number, time: string) => demo.at(addDaysToDay(day, -days), time);
  // Several needs for the same product become one line: 12 and 8 pieces are ordered as 20.
  const wanted = new Map<string, number>();
  for (const { productId, quantity } of needs) wanted.set(productId, (wanted.get(productId) ?? 0) + quantity);
  // The shortfall is added to what is ordered, never taken from what arrives. If 20 pieces are
  // needed and 3 are to be missing, the first line asks for 23 and receives 20, so later sales
  // still find their stock.
  const missing = isShort ? random.int(1, 4) : 0;
  const lines = [...wanted].map(([productId, qty], at) => ({ productId, qty: at === 0 ? qty + missing : qty }));

  // About three orders in ten have a shipping cost, which then counts towards what is due.
  order.create(before(4, '10:20'), lines, random.chance(0.3) ? random.pick([80, 120, 150]) : undefined);
  order.step(before(4, '17:05'), 'owner', approveIfNeeded);
  if (supplier.userId) {
    order.step(before(3, '09:10'), 'supplier', seeOrder);
    order.step(before(3, '09:40'), 'supplier', (keeper, row) => acceptOrder(keeper, row, day));
    order.step(before(1, '16:30'), 'supplier', (keeper, row) =>
      shipOrder(keeper, row, 'Paquetería del Bajío', `PB${random.int(100_000, 999_999)}`),
    );
  } else
    order.step(before(1, '16:30'), 'manager', (keeper, row) => moveOrderByHand(keeper, row, { status: 'SHIPPED' }));
  // The ids of the lines don't exist while planning, so they are read here and matched by product.
  // Each line was made from `wanted`, so the lookup finds a quantity.
  order.step(before(0, '11:20'), 'manager', (keeper, row) =>
    receiveOrder(keeper, row, {
      lines: linesOf(keeper, row.id).map(({ id, productId }) => ({ lineId: id, qtyReceived: wanted.get(productId)! })),
      invoiceNumber: `F-${random.int(10_000, 99_999)}`,
    }),
  );

  // Of the latest deliveries about half get a pending payment and the rest none. Nothing is paid
  // for either, hence the return.
  if (day >= demo.daysAgo(UNPAID_DAYS)) {
    if (random.chance(0.5))
      order.step(before(0, '11:50'), 'manager', (keeper, row) => {
        // The amount is read after the goods were received at 11:20, so it reflects what arrived.
        const amount = accountOf(keeper, row.id).due;
        payOrder(keeper, row, { expenseId: demo.newId(), method: 'PENDING', amount }, true);
      });
    return;
  }
  // Cash is considered for recent deliveries alone. Older ones have no shift here and are paid by
  // transfer.
  const shift = day >= demo.daysAgo(FILES_DAYS) ? till.shifts.at(branch, day, 710) : null;
  order.step(before(0, '11:50'), 'manager', (keeper, row) => {
    const { due } = accountOf(keeper, row.id);
    // Read when booked, as the sales planned before this moment change what the drawer holds. For
    // $1,200 due, more than $1,700 must be expected in it; otherwise the payment is a transfer.
    const drawer = shift && keeper.store.find(cashRegisterSessions, shift.id);
    // The drawer keeps enough to give change.
    if (drawer && due > 0 && countDrawer(keeper, drawer).expected_closing_balance > due + 500)
      payOrder(keeper, row, { expenseId: demo.newId(), method: 'CASH', amount: due, sessionId: drawer.id }, true);
    else pay(demo, keeper, row, due, day);
  });
}

/**
 * Positions in the catalogue's suppliers. The first two are the ones with portal accounts, so the
 * supplier's own steps below may be planned for AQUA and NUTRITION but not for the other two.
 */
const [AQUA, NUTRITION, TEXTILES, GROCERIES] = [0, 1, 2, 3];

/**
 * A tuple, so that planOthers and planManyOrders can state an order in one line. `created` is an
 * instant.
 */
type Shopping = [supplier: number, branch: BranchKey, created: string, count: number, weeks?: number, shipping?: Pesos];

/** Asks a supplier for some of its products, as many as sell in a few weeks. */
function planShopping(plans: Plans, ...[supplier, branch, created, count, weeks = 4, shipping]: Shopping) {
  const { id } = plans.suppliers[supplier]!;
  const order = planOrder(plans, plans.suppliers[supplier]!, branch);
  // Takes products that are kept in stock, and fewer than `count` if the supplier has fewer. At
  // least 6 pieces are ordered of each: 32 a week for 4 weeks gives 128, but 0.5 a week gives 6
  // instead of 2.
  const lines = plans.demo.random
    .shuffled(plans.products.filter(({ supplierId, hasStock }) => supplierId === id && hasStock))
    .slice(0, count)
    .map((product) => ({ productId: product.id, qty: Math.max(6, Math.round(product.weekly * weeks)) }));
  order.create(created, lines, shipping);
  return order;
}

/** Orders whose goods are no part of the stock, so that each status and each reason for attention has one. */
function planOthers(plans: Plans): void {
  // None of these orders has a step that receives goods, so the stock and the sales don't depend
  // on them.
  const { demo } = plans;
  const at = (daysAgo: number, time: string) => demo.at(demo.daysAgo(daysAgo), time);
  const plan = (...order: Shopping) => planShopping(plans, ...order);

  // Cancelled two days after the owner had the chance to approve it.
  const cancelled = plan(TEXTILES, 'juriquilla', at(24, '12:10'), 4);
  cancelled.step(at(24, '13:00'), 'owner', approveIfNeeded);
  cancelled.step(at(22, '10:05'), 'manager', (keeper, row) =>
    cancelOrder(keeper, row, 'El proveedor no tenía existencias'),
  );

  // Far above the gym's threshold for approvals.
  plan(NUTRITION, 'centro', at(13, '18:20'), 12, 12).step(at(12, '09:30'), 'owner', (keeper, row) =>
    rejectOrder(keeper, row, 'Es demasiado para un mes: pídelo en dos partes'),
  );
  // Large again, nine products for ten weeks, but nobody reacts: it stays as createOrder leaves
  // it.
  plan(NUTRITION, 'centro', at(1, '17:45'), 9, 10);

  // On its way and expected today, with a conversation, an attachment and a part of the money paid
  // in advance.
  const shipped = plan(AQUA, 'centro', at(5, '11:15'), 6, 4, 150);
  shipped.step(at(5, '12:00'), 'owner', approveIfNeeded);
  shipped.step(at(4, '08:50'), 'supplier', (keeper, row) => acceptOrder(keeper, row, demo.today));
  shipped.step(at(4, '09:15'), 'manager', (keeper, row) => {
    logOrderEvent(keeper, row, { kind: 'COMMENT', body: '¿Pueden entregar por la puerta de atrás?' });
  });
  shipped.step(at(4, '10:02'), 'supplier', (keeper, row) => {
    // The attachment belongs to this comment, so the event must be logged first and handed on.
    const event = logOrderEvent(keeper, row, { kind: 'COMMENT', body: 'Claro. Así van marcadas las cajas.' });
    attachToOrder(keeper, row, event, [storeFile(demo, row, 'image/png', LOGO_BYTES)], 'PROVIDER');
  });
  shipped.step(at(3, '13:00'), 'manager', (keeper, row) => pay(demo, keeper, row, 500, demo.daysAgo(3)));
  shipped.step(at(1, '16:40'), 'supplier', (keeper, row) => shipOrder(keeper, row, 'Reparto propio', 'Ruta 4'));

  // This supplier has no portal, so the manager sets the status. The negative number puts the
  // delivery two days ahead.
  const preparing = plan(TEXTILES, 'juriquilla', at(4, '10:40'), 3);
  preparing.step(at(4, '13:00'), 'owner', approveIfNeeded);
  preparing.step(at(3, '13:10'), 'manager', (keeper, row) =>
    moveOrderByHand(keeper, row, { status: 'PREPARING', expectedDeliveryDate: demo.daysAgo(-2) }),
  );

  // The supplier changes the order two days ago and the gym has not answered yet.
  const dearer = plan(AQUA, 'centro', at(3, '09:25'), 5);
  dearer.step(at(3, '12:00'), 'owner', approveIfNeeded);
  dearer.step(at(2, '10:10'), 'supplier', (keeper, row) => {
    // Needs two lines, of the five products asked for. The first loses 2 pieces, which leaves at
    // least 4 because planShopping asks for no fewer than 6. The second costs a fifth more,
    // rounded up: 13 becomes 16.
    const [first, second] = linesOf(keeper, row.id);
    adjustOrder(keeper, row, {
      lines: [
        { lineId: first!.id, quantity: first!.qtyRequested - 2 },
        { lineId: second!.id, unitCost: Math.ceil((second!.unitCost ?? 10) * 1.2) },
      ],
      shipping: 180,
      expectedDeliveryDate: demo.daysAgo(-1),
      note: 'El fabricante subió sus precios este mes.',
    });
  });

  // Paid in advance for more than the supplier has.
  const overpaid = plan(AQUA, 'centro', at(7, '10:30'), 4);
  // The order of the steps makes the case: the whole amount is paid 6 days ago, and a day later
  // the supplier sets the first line to 0, which lowers the total below what was paid.
  overpaid.step(at(7, '12:00'), 'owner', approveIfNeeded);
  overpaid.step(at(6, '09:30'), 'manager', (keeper, row) =>
    pay(demo, keeper, row, accountOf(keeper, row.id).due, demo.daysAgo(6)),
  );
  overpaid.step(at(5, '15:20'), 'supplier', (keeper, row) => {
    const [first] = linesOf(keeper, row.id);
    adjustOrder(keeper, row, { lines: [{ lineId: first!.id, quantity: 0 }], expectedDeliveryDate: demo.daysAgo(-3) });
  });

  // Small, two products for one week; the supplier refuses it the day after.
  const declined = plan(NUTRITION, 'centro', at(3, '16:15'), 2, 1);
  declined.step(at(3, '16:50'), 'owner', approveIfNeeded);
  declined.step(at(2, '11:35'), 'supplier', (keeper, row) =>
    declineOrder(keeper, row, 'No tenemos estos sabores hasta el próximo mes.'),
  );

  // No portal and no further step, so it rests where the approval leaves it.
  plan(GROCERIES, 'juriquilla', at(1, '12:25'), 5).step(at(1, '12:40'), 'owner', approveIfNeeded);
  // Counted from the demo's present instant and not from a time of day, so that the order is
  // always this fresh.
  const halfAnHourAgo = new Date(demo.now - 35 * MINUTE_MS).toISOString();
  plan(AQUA, 'centro', halfAnHourAgo, 3, 2);
}

/** Received before the stock ledger begins, so that it holds no movement of them. */
const closeOldOrder =
  (demo: DemoBuilder): Step =>
  (keeper, order) => {
    const { store, clock, session } = keeper;
    // Writes the quantities straight into the lines. receiveOrder is for goods that enter the
    // stock, which these must not.
    for (const { id, qtyRequested } of linesOf(keeper, order.id))
      store.update(purchaseOrderLines, id, { qty_received: qtyRequested });
    store.update(purchaseOrders, order.id, {
      status: 'RECEIVED',
      received_at: clock.iso(),
      received_by_user_id: session.userId,
    });
    // Read after the lines were updated, because the amount received follows from their
    // quantities. Reading it earlier would log and pay the wrong sum.
    const { totals, due } = accountOf(keeper, order.id);
    const data = { piezas: totals.piezasRecibidas };
    logOrderEvent(keeper, order, { kind: 'RECEIVED', amount: totals.recibido, data });
    pay(demo, keeper, order, due, demoDay(clock.now()));
  };

/** For measurements: as many more orders in the first branch, and one that is open and has 200 products. */
function planManyOrders(plans: Plans, count: number): void {
  const { demo } = plans;
  const at = (daysAgo: number, time: string) => demo.at(demo.daysAgo(daysAgo), time);
  // Stays open after its approval. It has as many products as the supplier offers, up to 200.
  planShopping(plans, TEXTILES, 'centro', at(2, '10:15'), 200).step(at(2, '11:00'), 'owner', approveIfNeeded);
  // Leaves room before the sales begin: an order is closed 4 days after it was made, which is
  // still at least 10 days earlier than SALES_DAYS ago.
  const newest = SALES_DAYS + 14;
  for (let order = 0; order < count; order++) {
    // Spreads the orders evenly from the oldest day towards the newest. The first is 840 days old;
    // with a count of 2, the second lies halfway.
    const daysAgo = OLDEST_DAYS - Math.floor((order / count) * (OLDEST_DAYS - newest));
    // The remainder gives the orders to the first four suppliers in turn.
    const old = planShopping(plans, order % 4, 'centro', at(daysAgo, '10:20'), demo.random.int(4, 12));
    old.step(at(daysAgo, '17:05'), 'owner', approveIfNeeded);
    old.step(at(daysAgo - 4, '11:20'), 'manager', closeOldOrder(demo));
  }
}

/** For a new gym. The orders are booked with the sales, so that each delivery is in the stock when it is sold. */
export function planPurchaseOrders(
  demo: DemoBuilder,
  gym: Essentials,
  till: Till,
  catalogue: Catalogue,
  needs: readonly NeededGoods[],
  moreOrders = 0,
): void {
  // Must come first: the user ids read below decide whether an order goes through the portal or by
  // WhatsApp.
  addPortals(demo, gym, catalogue);
  const { supplierIds, products } = catalogue;
  const withPortals = supplierIds.map((id) => ({ id, userId: demo.store.find(suppliers, id)!.user_id }));
  const plans: Plans = { demo, gym, till, products, suppliers: withPortals };
  // From a product to the position of its supplier, which the weekday and the plans are based on.
  const supplierOf = new Map(products.map(({ id, supplierId }) => [id, supplierIds.indexOf(supplierId)]));
  const deliveries = new Map<string, Delivery>();
  for (const need of needs) {
    const { branch } = need;
    const supplier = supplierOf.get(need.productId)!;
    // Each supplier has its own weekday, derived from its position: the first gets 1, the second
    // 2.
    const day = deliveryDay(demo, need.by, supplier + 1, branch);
    // Needs that lead to the same day, supplier and branch are collected into one delivery and so
    // become one order.
    const key = `${day} ${supplier} ${branch}`;
    if (!deliveries.has(key)) deliveries.set(key, { supplier, branch, day, needs: [] });
    deliveries.get(key)!.needs.push(need);
  }
  let planned = 0;
  // Counts from 1, so the ninth, eighteenth and so on arrive short.
  for (const delivery of deliveries.values()) planDelivery(plans, delivery, ++planned % ORDERS_PER_SHORTFALL === 0);
  planOthers(plans);
  if (moreOrders > 0) planManyOrders(plans, moreOrders);
}

/** For a demo that is brought up to date: somebody went and bought what was running out. */
export function planUrgentPurchases(gym: Essentials, till: Till, needs: readonly NeededGoods[]): void {
  // Adds the pieces to the stock at the instant they are needed, without an order, a supplier or a
  // payment. The cashier both books the movement and appears in it.
  for (const { productId, quantity, by, branch, cashier } of needs)
    till.plan(by, cashier, (keeper) =>
      moveStock(keeper, {
        productId,
        branchId: gym.branchIds[branch],
        userId: cashier,
        quantity,
        type: 'PURCHASE',
        reason: 'Compra urgente',
      }),
    );
}
