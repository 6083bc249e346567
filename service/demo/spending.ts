/** What the gym spends: rent and services, petty cash, and orders to suppliers. */
import { sumMoney } from '@/common/money/cents';
import { expenseHistory, expensePolicies, expenses } from '@main/powersync/tables/cash.tables';
import type { ExpenseCategory, PettyCashCategory } from '@main/powersync/tables/enums';
import {
  purchaseOrderCosts,
  purchaseOrderEvents,
  purchaseOrderLineCosts,
  purchaseOrderLines,
  purchaseOrders,
} from '@main/powersync/tables/purchases.tables';
import type { DemoBuilder } from './builder';
import type { Catalogue } from './catalogue';
import type { Essentials } from './essentials';
import { openingHours, type BranchKey } from './opening-hours';
import type { Till } from './till';

/**
 * The two amounts are the usual price for each branch, in pesos, before the swing is applied.
 * Their field names must equal the branch keys, because addExpenses reads them as amounts[branch].
 */
interface MonthlyBill {
  concept: string;
  category: ExpenseCategory;
  receiver: string;
  /**
   * Compared with the day part of each date, so a value above 28 would leave the bill out in
   * shorter months.
   */
  dayOfMonth: number;
  centro: number;
  juriquilla: number;
  /** How much the amount varies, as a fraction. */
  swing: number;
}

const BILLS: readonly MonthlyBill[] = [
  {
    concept: 'Renta del local',
    category: 'SERVICES',
    receiver: 'Inmobiliaria Corregidora',
    dayOfMonth: 1,
    centro: 58_000,
    juriquilla: 41_000,
    swing: 0,
  },
  {
    concept: 'Luz',
    category: 'SERVICES',
    receiver: 'Comisión de electricidad',
    dayOfMonth: 12,
    centro: 17_500,
    juriquilla: 9800,
    swing: 0.18,
  },
  {
    concept: 'Agua',
    category: 'SERVICES',
    receiver: 'Comisión de aguas',
    dayOfMonth: 18,
    centro: 6200,
    juriquilla: 3900,
    swing: 0.2,
  },
  {
    concept: 'Internet y teléfono',
    category: 'SERVICES',
    receiver: 'Telefonía del Centro',
    dayOfMonth: 8,
    centro: 1190,
    juriquilla: 890,
    swing: 0,
  },
  {
    concept: 'Publicidad en redes',
    category: 'MARKETING',
    receiver: 'Agencia Norte',
    dayOfMonth: 5,
    centro: 6000,
    juriquilla: 3500,
    swing: 0.3,
  },
  {
    concept: 'Artículos de limpieza',
    category: 'OTHERS',
    receiver: 'Químicos La Corregidora',
    dayOfMonth: 20,
    centro: 2600,
    juriquilla: 1500,
    swing: 0.25,
  },
];

/**
 * The last two numbers are the limits between which the amount is drawn.
 */
const PETTY: readonly [concept: string, category: PettyCashCategory, from: number, to: number][] = [
  ['Garrafones de agua', 'SUPPLIES', 120, 240],
  ['Papel para impresora de tickets', 'STATIONERY', 85, 190],
  ['Cloro y jabón', 'CLEANING', 90, 260],
  ['Focos', 'MINOR_MAINTENANCE', 120, 380],
  ['Taxi por refacción', 'TRAVEL', 80, 160],
  ['Lonas para promoción', 'LOCAL_PROMOTION', 250, 480],
];

/**
 * A little more than a year back, so that each bill falls due at least twelve times in the past.
 */
const BILL_DAYS = 370;
const PETTY_DAYS = 60;

/**
 * Adds the approval threshold, then the monthly bills, the petty cash and two repairs. Bills and
 * repairs are plain rows. Petty cash also takes the money out of the drawer through the till, so
 * the till must exist before this runs.
 */
export function addExpenses(
  demo: DemoBuilder,
  { branchIds, accounts }: Essentials,
  managerId: string,
  till: Till,
): void {
  const { random, today } = demo;
  const [owner, manager] = [accounts['direccion@animo.example']!, accounts['gerencia@animo.example']!];
  demo.add(expensePolicies, { purchase_approval_threshold: 8000 });

  // Counts from the oldest day to the newest. A negative number of days ago is a day to come, so
  // bills due in the next 20 days are there too, approved but unpaid.
  for (let ago = BILL_DAYS; ago >= -20; ago--) {
    const date = demo.daysAgo(ago);
    // What is left over in amounts is just the pair of branch prices.
    for (const { concept, category, receiver, dayOfMonth, swing, ...amounts } of BILLS) {
      // Dates read as year-month-day, so the text from position 8 is the day: "2025-03-08" gives
      // 8.
      if (Number(date.slice(8)) !== dayOfMonth) continue;
      for (const branch of ['centro', 'juriquilla'] as const) {
        // Only a bill due before today can be paid. Of those due in the last five days, about four
        // in ten stay unpaid, which leaves some overdue ones. The chance is drawn only for those
        // days, and reordering the conditions would shift every later random draw.
        const isPaid = date < today && !(ago < 6 && random.chance(0.4));
        // Four days before the due date, but never in the future: a bill due 10 days ago was
        // created 14 days ago, and one due in 15 days was created 4 days ago.
        const created_at = demo.at(demo.daysAgo(Math.max(ago, 0) + 4), '11:20');
        // The swing moves the amount both ways. For electricity at Centro, 17,500 with 0.18, a
        // draw of 0 gives 14,350, one of 0.5 gives 17,500, and one near 1 almost 20,650. A paid
        // bill is dated on its due date, an unpaid one on the day it was created.
        const id = demo.add(expenses, {
          branch_id: branchIds[branch],
          authorized_by: managerId,
          received_by: receiver,
          concept,
          amount: Math.round(amounts[branch] * (1 + swing * (random.next() * 2 - 1))),
          category,
          status: isPaid ? 'PAID' : 'APPROVED',
          date: isPaid ? date : created_at.slice(0, 10),
          due_date: date,
          payment_method: isPaid ? 'TRANSFER' : null,
          payment_reference: isPaid ? String(random.int(10_000_000, 99_999_999)) : null,
          paid_at: isPaid ? demo.at(date, '12:40') : null,
          created_by: manager,
          approved_by: owner,
          approved_at: created_at,
          created_at,
        });
        // The approval is recorded at the same instant as approved_at, for paid and unpaid bills
        // alike.
        demo.add(expenseHistory, {
          expense_id: id,
          changed_by: owner,
          previous_status: 'PENDING',
          new_status: 'APPROVED',
          action: 'APPROVED',
          change_date: created_at,
          created_at,
        });
      }
    }
  }

  for (let ago = PETTY_DAYS; ago >= 0; ago--)
    for (const branch of ['centro', 'juriquilla'] as const) {
      const date = demo.daysAgo(ago);
      // A closed day is skipped before the chance is drawn. On open days about three in ten have a
      // purchase.
      if (!openingHours(branch, date) || !random.chance(0.3)) continue;
      // Minutes of the day: 600 is 10:00 and 780 is 13:00.
      const minute = random.int(600, 780);
      const paid_at = demo.at(date, minute);
      // Drops a purchase of today whose minute hasn't come yet.
      if (!demo.isPast(paid_at)) continue;
      const [concept, petty_cash_category, from, to] = random.pick(PETTY);
      const amount = random.int(from, to);
      // The same amount and concept go to the drawer and to the expense below. The expense keeps
      // the ids of the movement and of the till session, so that the two can be matched.
      const { id: transaction_id, sessionId, cashier } = till.move(branch, date, minute, 'CASH_OUT', amount, concept);
      demo.add(expenses, {
        branch_id: branchIds[branch],
        concept,
        amount,
        category: 'OTHERS',
        petty_cash_category,
        expense_type: 'PETTY_CASH',
        status: 'PAID',
        date,
        payment_method: 'CASH',
        paid_at,
        created_by: cashier,
        session_id: sessionId,
        transaction_id,
        created_at: paid_at,
      });
    }

  // Unlike the rows above, these name no status, due date or payment.
  for (const [concept, amount] of [
    ['Reparación de regaderas', 4800],
    ['Bocina para el salón 2', 3250],
  ] as const)
    demo.add(expenses, {
      branch_id: branchIds.centro,
      concept,
      amount,
      category: 'MAINTENANCE',
      date: demo.daysAgo(1),
      created_by: manager,
      created_at: demo.at(demo.daysAgo(1), '13:15'),
    });
}

/** Oldest first. */
const ORDERS: readonly [branch: BranchKey, daysAgo: number, status: string][] = [
  ['centro', 75, 'RECEIVED'],
  ['centro', 52, 'RECEIVED'],
  ['juriquilla', 45, 'RECEIVED'],
  ['centro', 31, 'RECEIVED'],
  ['juriquilla', 24, 'CANCELLED'],
  ['centro', 16, 'RECEIVED'],
  ['centro', 5, 'SHIPPED'],
  ['juriquilla', 3, 'PREPARING'],
  ['centro', 2, 'REQUESTED'],
  ['centro', 0, 'PENDING_APPROVAL'],
];

/**
 * Turns each entry of ORDERS into an order with its costs, lines and events, and a received one
 * also into an expense. The position in the list decides both folio and supplier, so inserting an
 * entry in the middle changes those after it.
 */
export function addPurchaseOrders(
  demo: DemoBuilder,
  { branchIds, accounts }: Essentials,
  { products, supplierIds }: Catalogue,
): void {
  const { random } = demo;
  const manager = accounts['gerencia@animo.example']!;
  ORDERS.forEach(([branch, ago, status], at) => {
    // Goes round all suppliers but the last. With four suppliers the orders go to 0, 1, 2, 0, 1
    // and so on. The list needs at least two, or the remainder isn't a usable index.
    const supplier_id = supplierIds[at % (supplierIds.length - 1)]!;
    const requested_at = demo.atOrNow(demo.daysAgo(ago), '11:30');
    // The day of a step, counted from the request and never later than today: for an order of 5
    // days ago, stepAt(2) falls 3 days ago; for one of 3 days ago, stepAt(4) falls today.
    const stepAt = (days: number) => demo.atOrNow(demo.daysAgo(Math.max(0, ago - days)), '13:10');
    // Knows nothing of the order of the statuses: the caller must name the status that reaches the
    // step and all those after it.
    const isAtLeast = (...steps: string[]) => steps.includes(status);
    const isReceived = status === 'RECEIVED';
    const offered = random.shuffled(
      products.filter((product) => product.supplierId === supplier_id && product.hasStock),
    );
    // Taken from a shuffled list, so no product comes twice, and a supplier with few products
    // gives fewer lines. The quantity is four weeks of sales, at least 6: weekly sales of 5 give
    // 20, and of 1.2 give 5, raised to 6.
    const lines = offered.slice(0, random.int(3, 8)).map((product) => ({
      product,
      quantity: Math.max(6, Math.round(product.weekly * 4)),
    }));
    // Uses the cost and quantity that the lines store below, so the approved total, the lines and
    // the later expense agree.
    const total = sumMoney(lines.map(({ product, quantity }) => product.cost * quantity));
    // Each time stamp is filled only if the status has got that far. A cancelled order was sent
    // but has no accepted_at or shipped_at.
    const order_id = demo.add(purchaseOrders, {
      branch_id: branchIds[branch],
      supplier_id,
      folio: at + 1,
      status,
      channel: 'WHATSAPP',
      requested_by_user_id: manager,
      requested_at,
      sent_at: status === 'PENDING_APPROVAL' ? null : requested_at,
      accepted_at: isAtLeast('PREPARING', 'SHIPPED', 'RECEIVED') ? stepAt(1) : null,
      shipped_at: isAtLeast('SHIPPED', 'RECEIVED') ? stepAt(2) : null,
      expected_delivery_date: isAtLeast('PREPARING', 'SHIPPED') ? demo.daysAgo(-2) : null,
      received_at: isReceived ? stepAt(4) : null,
      received_by_user_id: isReceived ? manager : null,
      cancelled_at: status === 'CANCELLED' ? stepAt(2) : null,
      cancel_reason: status === 'CANCELLED' ? 'El proveedor no tenía existencias' : null,
      created_at: requested_at,
    });
    // Costs are in tables of their own, and a cost row has the same id as the order or line it
    // belongs to.
    demo.add(purchaseOrderCosts, { id: order_id, approved_total: total, created_at: requested_at });
    lines.forEach(({ product, quantity }, position) => {
      const line = demo.add(purchaseOrderLines, {
        order_id,
        product_id: product.id,
        position,
        product_name: product.name,
        product_sku: product.sku,
        product_barcode: product.barcode,
        qty_requested: quantity,
        qty_received: isReceived ? quantity : null,
        created_at: requested_at,
      });
      demo.add(purchaseOrderLineCosts, { id: line, unit_cost: product.cost, created_at: requested_at });
    });
    // Events repeat the instants of the order's own columns, so a change to a stepAt above must be
    // made here too.
    const log = (kind: string, created_at: string) =>
      demo.add(purchaseOrderEvents, { order_id, kind, actor_kind: 'STAFF', actor_user_id: manager, created_at });
    log('CREATED', requested_at);
    if (isReceived) log('RECEIVED', stepAt(4));
    if (status === 'CANCELLED') log('CANCELLED', stepAt(2));
    // Leaves only this order's callback; the loop goes on with the next. Only received orders have
    // been paid for.
    if (!isReceived) return;
    const paid_at = stepAt(4);
    // Paid on the day it arrived, four days after the request: the order of 75 days ago is paid 71
    // days ago. The first order becomes "Pedido P-0001", from the same number as its folio.
    demo.add(expenses, {
      branch_id: branchIds[branch],
      concept: `Pedido P-${String(at + 1).padStart(4, '0')}`,
      amount: total,
      category: 'INVENTORY',
      status: 'PAID',
      date: demo.daysAgo(Math.max(0, ago - 4)),
      payment_method: 'TRANSFER',
      payment_reference: String(random.int(10_000_000, 99_999_999)),
      paid_at,
      created_by: manager,
      purchase_order_id: order_id,
      created_at: paid_at,
    });
  });
}
