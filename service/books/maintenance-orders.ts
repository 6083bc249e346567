/** Work orders to technicians: the gym's steps, what each order costs, and the log that tells of both. */
import type { Pesos } from '@/common/money/cents';
import { isExpenseLive } from '@/common/rules/expenses/expense-state';
import { conceptoDelGasto, isOpenOrder, waitsForReview } from '@/common/rules/orders/maintenance-orders';
import type { PrioridadDeOrden } from '@/common/rules/orders/priority';
import { EVENTOS_DE_ESPERA } from '@/common/rules/orders/urgency';
import { quotedCodes } from '@/common/text/sql-lists';
import { cashRegisterSessions, expenses } from '@main/powersync/tables/cash.tables';
import {
  equipment,
  maintenanceOrderAttachments,
  maintenanceOrderCosts,
  maintenanceOrderEventAmounts,
  maintenanceOrderEvents,
  maintenanceOrders,
  maintenanceProviders,
} from '@main/powersync/tables/maintenance.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import type { Row, RowInput, RowOf } from '../core/rows';
import { addOrderExpense, cancelExpense, type ExpenseRow, hasMoneyLeft } from './expenses';
import { addToOrderLog, type LogEntry } from './order-log';

export type WorkOrder = RowOf<typeof maintenanceOrders>;
type Changes = RowInput<typeof maintenanceOrders>;

/**
 * The amounts of log entries have a table of their own, apart from the events.
 */
const LOG = { events: maintenanceOrderEvents, amounts: maintenanceOrderEventAmounts };

/** As a member of the gym's staff. A technician may be one too, so the caller's id alone doesn't tell. */
export const logStaffStep = (keeper: Bookkeeper, order: WorkOrder, entry: LogEntry): string =>
  addToOrderLog(keeper, LOG, order, null, entry);

/**
 * Needs an order whose technician exists, because the entry is signed with that name. Staff steps
 * pass null instead.
 */
export const logTechnicianStep = (keeper: Bookkeeper, order: WorkOrder, entry: LogEntry): string =>
  addToOrderLog(keeper, LOG, order, technicianOf(keeper, order)!.name, entry);

export const technicianOf = ({ store }: Bookkeeper, { provider_id }: WorkOrder) =>
  provider_id ? store.find(maintenanceProviders, provider_id) : undefined;

/**
 * Builds the refusal without throwing it, so that changeOrder can return one and keep what it has
 * written.
 */
const refused = (code: string, message: string) => new Refusal(409, message, { code });

/** Every order has a row of costs, also without a cost: where it is missing, the amounts are hidden. */
export function setOrderCosts(
  { store }: Bookkeeper,
  order: Pick<WorkOrder, 'id' | 'gym_id'>,
  changes: RowInput<typeof maintenanceOrderCosts>,
): void {
  // The costs row has the id of its order, so there is one per order. Only the given columns
  // change: setting the cost leaves a reported amount in place, and the reverse.
  if (store.find(maintenanceOrderCosts, order.id)) store.update(maintenanceOrderCosts, order.id, changes);
  else store.insert(maintenanceOrderCosts, { id: order.id, gym_id: order.gym_id, ...changes });
}

/**
 * Null stands both for a missing row of costs and for a row without a cost.
 */
const costOf = ({ store }: Bookkeeper, { id }: WorkOrder): Pesos | null =>
  store.find(maintenanceOrderCosts, id)?.cost ?? null;

/** What a new technician gets: the order as it was asked for, without the answers of the one before. */
const NOT_ANSWERED: Changes = {
  seen_at: null,
  accepted_at: null,
  scheduled_for: null,
  on_hold_at: null,
  on_hold_reason: null,
  reported_note: null,
  reported_at: null,
};

/**
 * Reads the technician from the row it is given, so after a reassignment it needs the row as
 * stored, not the one from before.
 */
function logAssignment(keeper: Bookkeeper, order: WorkOrder): void {
  const providerName = technicianOf(keeper, order)?.name;
  logStaffStep(keeper, order, providerName ? { kind: 'ASSIGNED', data: { providerName } } : { kind: 'UNASSIGNED' });
}

/** After its row was stored. */
export function registerOrder(keeper: Bookkeeper, order: WorkOrder): void {
  // The row of costs comes first, even though it is empty, so that the order never has a log
  // without it.
  setOrderCosts(keeper, order, { cost: null });
  logStaffStep(keeper, order, { kind: 'CREATED' });
  if (order.provider_id) logAssignment(keeper, order);
}

export function changeAgreedCost(keeper: Bookkeeper, order: WorkOrder, cost: Pesos | null): void {
  // Comes before the check for closed orders, so sending the same cost again is accepted quietly
  // and adds no second ESTIMATE to the log.
  if (costOf(keeper, order) === cost) return;
  if (!isOpenOrder(order)) throw refused('ORDEN_CERRADA', 'Esta orden ya está cerrada: su costo ya no cambia.');
  setOrderCosts(keeper, order, { cost });
  logStaffStep(keeper, order, { kind: 'ESTIMATE', amount: cost });
}

/**
 * Undefined for a missing id, an unknown expense, a deleted one and one that isn't live any more.
 * An order whose expense was cancelled can therefore get a new one.
 */
const liveExpense = ({ store }: Bookkeeper, id: string | null | undefined): ExpenseRow | undefined => {
  const expense = id ? store.find(expenses, id) : undefined;
  return expense && !expense.deleted_at && isExpenseLive({ status: expense.status! }) ? expense : undefined;
};

const liveExpenseOf = (keeper: Bookkeeper, order: WorkOrder) => liveExpense(keeper, order.expense_id);

/**
 * The desk made this expense for an order that it can't close any more. Approved, it would pay the work twice. One that
 * was paid before the desk sent the rest becomes the order's, so that nobody pays it again.
 */
function withdrawExpense(keeper: Bookkeeper, order: WorkOrder, id: unknown): void {
  const { store } = keeper;
  const expense = typeof id === 'string' ? liveExpense(keeper, id) : undefined;
  // An expense that some order already points to is left alone, be it this order or another.
  if (!expense || store.get('SELECT 1 AS linked FROM maintenance_orders WHERE expense_id = ?', expense.id)) return;
  // Money that has left can't be undone by cancelling, so such an expense is linked to the order
  // instead. If the order already has another live expense, both stay as they are.
  if (!hasMoneyLeft(expense))
    cancelExpense(keeper, expense, 'La orden de mantenimiento ya estaba cerrada o ya tenía su gasto.');
  else if (!liveExpenseOf(keeper, order)) store.update(maintenanceOrders, order.id, { expense_id: expense.id });
}

/**
 * A change that a desk made in its replica, perhaps long ago. Returns the refusal of one that comes too late, so that
 * what it withdraws is kept.
 */
export function changeOrder(
  keeper: Bookkeeper,
  order: WorkOrder,
  given: Row,
  cost: Pesos | null | undefined,
): Refusal | undefined {
  const { store, session } = keeper;
  // Keeps only the columns that differ from the stored order. A change that is sent twice is empty
  // the second time, so it is neither refused nor logged again: IN_PROGRESS for an order already
  // in progress adds no second STARTED.
  const changes: Changes = Object.fromEntries(
    Object.entries(given).filter(([column, value]) => order[column as keyof WorkOrder] !== value),
  );
  // notified_at alone may still change on a closed order; any other column makes the change too
  // late.
  const { notified_at, ...others } = changes;
  // Because equal columns were dropped, this is a different expense from the one that the order
  // has and that is still live.
  const paying = changes.expense_id && liveExpenseOf(keeper, order);
  if ((!isOpenOrder(order) && Object.keys(others).length > 0) || paying) {
    // Must run before the return: the expense was made by the desk and would otherwise stay
    // without an order.
    withdrawExpense(keeper, order, changes.expense_id);
    return paying
      ? refused('ORDEN_CON_GASTO', 'Esta orden ya tiene su gasto registrado: no se registró otro.')
      : refused('ORDEN_CERRADA', 'Esta orden ya está cerrada: el cambio no se guardó.');
  }

  // True only for the change that closes the order, since an order already completed has lost its
  // equal status above.
  const closes = changes.status === 'COMPLETED';
  // Without closing, a new cost gets its own ESTIMATE entry, and on a closed order it is thrown as
  // a refusal, not returned. When closing, it is stored without an entry, because COMPLETED tells
  // the amount.
  if (!closes && cost !== undefined) changeAgreedCost(keeper, order, cost);
  if (closes && cost !== undefined) setOrderCosts(keeper, order, { cost });
  // A change of the cost alone ends here, already stored and logged.
  if (Object.keys(changes).length === 0) return undefined;
  // Null counts too: taking the technician away also clears the answers and is logged as
  // UNASSIGNED.
  const isReassigned = changes.provider_id !== undefined;
  // Later spreads win, so what the desk sent comes last. A date sent together with a new
  // technician survives the clearing, and an order closed offline keeps the desk's completed_at as
  // its time of review.
  store.update(maintenanceOrders, order.id, {
    ...(isReassigned && NOT_ANSWERED),
    // Whoever closes the order has seen the work.
    ...(closes && { ...closedBy(keeper), reviewed_at: changes.completed_at ?? keeper.clock.iso() }),
    ...(changes.reviewed_at && { reviewed_by_user_id: session.userId }),
    ...changes,
  });

  // Read again, so that the log sees the new technician, the notes and the expense.
  const changed = store.find(maintenanceOrders, order.id)!;
  if (isReassigned) {
    // The reported amount was the former technician's answer too, but it lives in the row of
    // costs, where NOT_ANSWERED doesn't reach.
    setOrderCosts(keeper, changed, { reported_amount: null });
    logAssignment(keeper, changed);
  }
  if (changes.status === 'IN_PROGRESS') logStaffStep(keeper, changed, { kind: 'STARTED' });
  if (changes.status === 'CANCELLED') logStaffStep(keeper, changed, { kind: 'CANCELLED' });
  if (closes)
    logStaffStep(keeper, changed, {
      kind: 'COMPLETED',
      body: changed.resolution_notes,
      amount: costOf(keeper, changed),
      data: { pago: changed.expense_id ? 'PENDING' : 'NONE' },
    });
  return undefined;
}

const reviewedBy = ({ session, clock }: Bookkeeper): Changes => ({
  reviewed_at: clock.iso(),
  reviewed_by_user_id: session.userId,
});

/**
 * Includes the review: an order that staff close doesn't wait for anybody to confirm it. It also
 * ends a hold that was still open.
 */
const closedBy = (keeper: Bookkeeper): Changes => ({
  completed_by: 'STAFF',
  on_hold_at: null,
  on_hold_reason: null,
  ...reviewedBy(keeper),
});

/**
 * Serves a single confirmation and an invoice for several orders alike. The expense's id is chosen
 * by the desk, so the orders can be linked to it without reading it back.
 */
export interface WorkPayment {
  payment: 'CASH' | 'PENDING' | 'NONE';
  amount?: Pesos;
  /** Made by the desk, with everything but NONE. */
  expenseId?: string;
  /** With CASH. */
  sessionId?: string;
  /**
   * Stored twice: as the comments of the expense and as the text of the log entry.
   */
  notes?: string;
}

/**
 * Makes one expense for all the given orders, but doesn't link them: the callers write expense_id
 * afterwards.
 */
function payWork(keeper: Bookkeeper, orders: readonly WorkOrder[], given: WorkPayment): void {
  const { store } = keeper;
  const { payment, amount, expenseId, sessionId, notes } = given;
  // A machine that isn't found keeps its place as undefined, so the concept still names it, as
  // «Equipo».
  const machines = orders.map(({ equipment_id }) => store.find(equipment, equipment_id!));
  // The first machine with a branch decides. Without any, the branch of the cash session is used,
  // and without a session the expense has none.
  const branch = machines.find((machine) => machine?.branch_id)?.branch_id;
  // A set, so that a technician with several of the orders is named once. Orders without a
  // technician add nothing, and if none has one, received_by is null.
  const technicians = new Set(orders.flatMap((order) => technicianOf(keeper, order)?.name ?? []));
  addOrderExpense(
    keeper,
    {
      id: expenseId!,
      branch_id: branch ?? (sessionId ? store.find(cashRegisterSessions, sessionId)?.branch_id : null),
      concept: conceptoDelGasto(machines.map((machine) => machine?.name ?? 'Equipo')),
      amount,
      category: 'MAINTENANCE',
      comments: notes,
      received_by: [...technicians].join(', ') || null,
    },
    payment === 'CASH' ? { method: 'CASH', sessionId } : null,
  );
}

interface ReviewWords {
  /** Tells the order from others of the same request. */
  name?: string;
  /**
   * Ends the message about an order that was already reviewed, and says what therefore didn't
   * happen.
   */
  notDone?: string;
}

/** The order's state as a reason why nobody can review it now. */
function requireReviewable(
  keeper: Bookkeeper,
  order: WorkOrder,
  { name = 'Esta orden', notDone = 'no se registró otro pago' }: ReviewWords = {},
): void {
  // The order of the checks matters: once open, cancelled and waiting orders are dealt with, the
  // last message can say that the order was already reviewed.
  if (isOpenOrder(order)) throw refused('SIN_TERMINAR', 'El técnico todavía no termina esta orden.');
  if (order.status === 'CANCELLED') throw refused('ORDEN_CANCELADA', `${name} está cancelada.`);
  if (waitsForReview({ status: order.status, completedBy: order.completed_by, reviewedAt: order.reviewed_at })) return;
  // Looked up only for the message. Without a known reviewer the name in brackets is left out.
  const reviewer = keeper.store.get<{ name: string }>(
    'SELECT name FROM "USERS" WHERE id = ?',
    order.reviewed_by_user_id,
  );
  throw refused('YA_REVISADA', `${name} ya se había revisado${reviewer ? ` (${reviewer.name})` : ''}: ${notDone}.`);
}

export function confirmOrder(keeper: Bookkeeper, order: WorkOrder, given: WorkPayment): void {
  const { payment, amount, expenseId, notes } = given;
  requireReviewable(keeper, order);
  if (payment !== 'NONE') {
    // Only a new payment is refused here. With NONE the order is confirmed and keeps the expense
    // that it has.
    if (liveExpenseOf(keeper, order))
      throw refused('ORDEN_CON_GASTO', 'Esta orden ya tiene su gasto registrado: confírmala sin registrar otro.');
    payWork(keeper, [order], given);
  }
  // With NONE, expense_id isn't among the columns, so an existing link isn't erased.
  keeper.store.update(maintenanceOrders, order.id, {
    ...reviewedBy(keeper),
    ...(payment !== 'NONE' && { expense_id: expenseId }),
  });
  // Has to come before the log entry, which reads the cost back. With 800 agreed and 950 paid,
  // CONFIRMED tells 950; without an amount it tells the 800.
  if (amount !== undefined) setOrderCosts(keeper, order, { cost: amount });
  logStaffStep(keeper, order, {
    kind: 'CONFIRMED',
    body: notes,
    amount: costOf(keeper, order),
    data: { pago: payment },
  });
}

/** One invoice for several orders: closes those that are open, and confirms those that the technician has finished. */
export function closeWithInvoice(
  keeper: Bookkeeper,
  orders: readonly WorkOrder[],
  given: WorkPayment & { amount: Pesos; expenseId: string },
) {
  const { store, clock } = keeper;
  const { payment, amount, expenseId, notes } = given;
  // The expense's id also identifies the invoice, so the same request sent twice can't pay it
  // twice.
  if (store.find(expenses, expenseId))
    throw refused('FACTURA_YA_REGISTRADA', 'Esta factura ya estaba registrada: no se registró otra vez.');
  // All orders are checked before anything is stored: a single one that can't be closed refuses
  // the whole invoice, and its name in the message tells which.
  for (const order of orders) {
    const name = `La orden de «${store.find(equipment, order.equipment_id!)?.name ?? 'Equipo'}»`;
    // Open orders skip the review check, which would refuse them as unfinished; this invoice is
    // what closes them.
    if (!isOpenOrder(order)) requireReviewable(keeper, order, { name });
    if (liveExpenseOf(keeper, order))
      throw refused('ORDEN_CON_GASTO', `${name} ya tiene su gasto registrado: quítala de la factura.`);
  }
  payWork(keeper, orders, given);

  // A share of the total would be an amount that nobody paid for that machine.
  const cost = orders.length === 1 ? amount : null;
  // An invoice of 1200 for three orders leaves each cost null, not 400, and replaces a cost agreed
  // before. The total stays in the shared expense.
  const [closed, confirmed]: [string[], string[]] = [[], []];
  for (const order of orders) {
    // Kept from before the update, because it decides the columns, the kind of log entry and the
    // list in the result.
    const isOpen = isOpenOrder(order);
    // An order that the technician had finished gets only the review and the expense; its
    // completion time and its notes stay as reported.
    store.update(maintenanceOrders, order.id, {
      ...reviewedBy(keeper),
      ...(isOpen && {
        ...closedBy(keeper),
        status: 'COMPLETED',
        completed_at: clock.iso(),
        resolution_notes: notes ?? null,
      }),
      expense_id: expenseId,
    });
    setOrderCosts(keeper, order, { cost });
    logStaffStep(keeper, order, {
      kind: isOpen ? 'COMPLETED' : 'CONFIRMED',
      body: notes,
      amount: cost,
      data: { pago: payment },
    });
    (isOpen ? closed : confirmed).push(order.id);
  }
  return { cerradas: closed, confirmadas: confirmed };
}

export function changeWorkPriority(keeper: Bookkeeper, order: WorkOrder, priority: PrioridadDeOrden): void {
  // The same priority again is no change, so it passes even on a closed order and isn't logged.
  if (order.priority === priority) return;
  if (!isOpenOrder(order)) throw refused('ORDEN_CERRADA', 'Esta orden ya está cerrada.');
  keeper.store.update(maintenanceOrders, order.id, { priority });
  logStaffStep(keeper, order, { kind: 'PRIORITY_CHANGED', data: { from: order.priority, to: priority } });
}

/** An expense that the order already has stays with it, so that the same work isn't paid again. */
export function reopenOrder(keeper: Bookkeeper, order: WorkOrder, reason: string): void {
  // Only an order that still waits for review can go back. One that was confirmed, cancelled or
  // never finished is refused.
  requireReviewable(keeper, order, { notDone: 'ya no se puede reabrir' });
  // The completion and the review are both cleared, so the order can be finished and reviewed
  // anew. The technician stays, and so do the answers given before, unlike in a reassignment.
  keeper.store.update(maintenanceOrders, order.id, {
    status: 'IN_PROGRESS',
    completed_at: null,
    completed_by: null,
    reviewed_at: null,
    reviewed_by_user_id: null,
  });
  logStaffStep(keeper, order, { kind: 'REOPENED', body: reason });
}

/** The order stays on hold until the technician goes on. */
export function answerHold(
  keeper: Bookkeeper,
  order: WorkOrder,
  decision: 'APPROVED' | 'REJECTED',
  note: string | null,
): void {
  // on_hold_at stays set after an answer, so it can't tell whether one was given. The newest of
  // the waiting events does: only if it is ON_HOLD is the technician still asking.
  const last = keeper.store.get<{ kind: string }>(
    `SELECT kind FROM maintenance_order_events WHERE order_id = ? AND deleted_at IS NULL
       AND kind IN (${quotedCodes(EVENTOS_DE_ESPERA)}) ORDER BY created_at DESC LIMIT 1`,
    order.id,
  );
  if (!order.on_hold_at || last?.kind !== 'ON_HOLD')
    throw refused('SIN_PETICION', 'El técnico ya no espera esta respuesta.');
  // Gives HOLD_APPROVED or HOLD_REJECTED. Only the log changes; the order's row isn't touched.
  logStaffStep(keeper, order, { kind: `HOLD_${decision}`, body: note });
}

export interface WorkPhoto {
  r2Key: string;
  mimeType: string;
}

/**
 * Links stored files to one log entry of the order, so that entry has to exist first. An empty
 * list stores nothing. The uploader's id is the caller's in both cases, and the kind tells in
 * which role they acted, since a technician may also be staff.
 */
export function attachPhotos(
  { store, session }: Bookkeeper,
  order: WorkOrder,
  eventId: string,
  photos: readonly WorkPhoto[],
  by: 'STAFF' | 'PROVIDER' = 'STAFF',
): void {
  for (const { r2Key, mimeType } of photos)
    store.insert(maintenanceOrderAttachments, {
      gym_id: order.gym_id,
      order_id: order.id,
      event_id: eventId,
      r2_key: r2Key,
      mime_type: mimeType,
      uploaded_by_kind: by,
      uploaded_by_user_id: session.userId,
    });
}
