/** The life of an expense: its history, and the money that leaves a drawer for it or returns there. */
import { compareCents, toCents } from '@/common/money/cents';
import { awaitsApproval, isExpenseLive, isExpensePaid } from '@/common/rules/expenses/expense-state';
import {
  cashRegisterSessions,
  cashRegisterTransactions,
  expenseHistory,
  expenses,
} from '@main/powersync/tables/cash.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay } from '../core/gym-days';
import type { RowInput, RowOf } from '../core/rows';
import { addCashMovement, countDrawer, recountDrawer } from './drawer';

export type ExpenseRow = RowOf<typeof expenses>;
type Changes = RowInput<typeof expenses>;
type HistoryAction = 'CREATED' | 'APPROVED' | 'REJECTED' | 'PAID' | 'CANCELLED' | 'UPDATED';

export const hasMoneyLeft = (expense: ExpenseRow): boolean =>
  isExpensePaid({ paidAt: expense.paid_at, transactionId: expense.transaction_id });

export function requireLive({ status }: ExpenseRow): void {
  if (!isExpenseLive({ status: status! }))
    throw new Refusal(409, `Este gasto ya está ${status === 'CANCELLED' ? 'cancelado' : 'rechazado'}.`);
}

export function requireApproval({ status, due_date: dueDate, purchase_order_id: purchaseOrderId }: ExpenseRow): void {
  if (awaitsApproval({ status: status!, dueDate, purchaseOrderId }))
    throw new Refusal(409, 'Este gasto está pendiente de aprobación.');
}

/** Stores the changes together with the history entry that tells of them. */
export function changeExpense(
  { store, session, clock }: Bookkeeper,
  expense: ExpenseRow,
  action: HistoryAction,
  changes: Changes,
  comments?: string | null,
): void {
  store.update(expenses, expense.id, changes);
  store.insert(expenseHistory, {
    expense_id: expense.id,
    changed_by: session.userId,
    previous_status: action === 'CREATED' ? null : expense.status,
    new_status: changes.status ?? expense.status,
    action,
    comments: comments ?? null,
    change_date: clock.iso(),
  });
}

/** The columns that name the caller as the one who approved. */
export function approvalBy({ store, session, clock }: Bookkeeper): Changes {
  const employee = store.get<{ id: string }>(
    'SELECT id FROM "EMPLOYEES" WHERE user_id = ? AND deleted_at IS NULL',
    session.userId,
  );
  return { approved_by: session.userId, approved_at: clock.iso(), authorized_by: employee?.id ?? null };
}

export const NO_APPROVAL = { approved_by: null, approved_at: null, authorized_by: null };

export const paymentBy = ({ session, clock }: Bookkeeper): Changes => ({
  status: 'PAID',
  paid_at: clock.iso(),
  paid_by: session.userId,
});

/** Takes the expense's amount out of an open drawer of its branch. Returns the columns that link it to the movement. */
export function payFromDrawer(keeper: Bookkeeper, expense: ExpenseRow, sessionId: string): Changes {
  const drawer = keeper.store.find(cashRegisterSessions, sessionId);
  // A session opens offline, so it may still be in its computer's upload queue.
  if (!drawer || drawer.gym_id !== keeper.session.gymId || drawer.deleted_at)
    throw new Refusal(404, 'El servidor todavía no conoce este corte de caja. Espera a que se sincronice.');
  if (drawer.status !== 'OPEN') throw new Refusal(409, 'Ese corte de caja ya no está abierto.');
  if (expense.branch_id && expense.branch_id !== drawer.branch_id)
    throw new Refusal(409, 'Este gasto es de otra sucursal: su efectivo sale de una caja de esa sucursal.');
  if (compareCents(toCents(expense.amount!), toCents(countDrawer(keeper, drawer).expected_closing_balance)) > 0)
    throw new Refusal(409, 'No alcanza el efectivo del cajón para este gasto.');
  const transaction_id = addCashMovement(keeper, {
    session_id: drawer.id,
    transaction_type: 'CASH_OUT',
    amount: expense.amount!,
    reason: expense.concept,
    date_time: keeper.clock.iso(),
  });
  return { session_id: drawer.id, transaction_id, payment_method: 'CASH' };
}

interface ExpensePayment {
  method: string;
  reference?: string | null;
  /** Whose drawer pays in cash. */
  sessionId?: string;
}

/** A new expense of today that pays an order: paid by the caller at once, or left pending without a payment. */
export function addOrderExpense(
  keeper: Bookkeeper,
  row: Changes & { id: string },
  payment: ExpensePayment | null,
): void {
  const { store, session } = keeper;
  store.insert(expenses, { gym_id: session.gymId, date: gymDay(keeper), created_by: session.userId, ...row });
  const expense = store.find(expenses, row.id)!;
  changeExpense(keeper, expense, 'CREATED', {
    ...(payment && {
      ...approvalBy(keeper),
      ...paymentBy(keeper),
      payment_method: payment.method,
      payment_reference: payment.reference ?? null,
    }),
    ...(payment?.method === 'CASH' && payFromDrawer(keeper, expense, payment.sessionId!)),
  });
}

/** Money that left a drawer returns to it. A signed cut is never rewritten. */
export function cancelExpense(keeper: Bookkeeper, expense: ExpenseRow, comments?: string): void {
  const { store, clock } = keeper;
  requireLive(expense);
  const movement = expense.transaction_id && store.find(cashRegisterTransactions, expense.transaction_id);
  if (movement) {
    const drawer = store.find(cashRegisterSessions, movement.session_id!)!;
    if (drawer.closed_at)
      throw new Refusal(409, 'El corte del que salió este dinero ya se cerró: el gasto no se puede anular.');
    store.update(cashRegisterTransactions, movement.id, { deleted_at: clock.iso() });
    recountDrawer(keeper, drawer.id);
  }
  changeExpense(keeper, expense, 'CANCELLED', { status: 'CANCELLED' }, comments);
}
