/** Expenses. Their status, their creator and what they take out of a drawer are the server's. */
import { z } from 'zod';
import { roundMoney } from '@/common/money/cents';
import { endsApproval } from '@/common/rules/expenses/expense-state';
import { PAYMENT_REFERENCE_MAX_LENGTH } from '@/common/rules/expenses/payment-reference';
import { expenses } from '@main/powersync/tables/cash.tables';
import { EXPENSE_CATEGORIES, EXPENSE_PAYMENT_METHODS, PETTY_CASH_CATEGORIES } from '@main/powersync/tables/enums';
import { propertyOf } from '@main/powersync/tables/rows';
import {
  approvalBy,
  cancelExpense,
  changeExpense,
  type ExpenseRow,
  hasMoneyLeft,
  NO_APPROVAL,
  payFromDrawer,
  paymentBy,
  requireApproval,
  requireLive,
} from '../../books/expenses';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields } from '../../core/fields';
import { checkReferences, createRow, deleteRow, findOwn, readableRecord, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { route, type Call } from '../../core/routes';

const paymentMethod = z.enum(EXPENSE_PAYMENT_METHODS);
const reference = z.string().max(PAYMENT_REFERENCE_MAX_LENGTH);
const commented = z.strictObject({ comments: z.string().optional() });

/**
 * An amount with a fraction of a cent, such as 10.005, is refused rather than rounded, and a
 * concept of blanks alone fails the pattern.
 */
const required = {
  concept: z.string().max(expenses.columns.concept.maxLength).regex(/\S/, 'should not be empty'),
  amount: z
    .number()
    .positive()
    .refine((amount) => roundMoney(amount) === amount, 'must be whole cents'),
  category: z.enum(EXPENSE_CATEGORIES),
  date: z.iso.date(),
};
const optional = {
  receivedBy: z.string().optional(),
  paymentMethod: paymentMethod.optional(),
  paymentReference: reference.optional(),
  invoiceNumber: z.string().max(expenses.columns.invoice_number.maxLength).optional(),
  comments: z.string().optional(),
};
const ofDrawer = {
  expenseType: z.literal('PETTY_CASH'),
  sessionId: z.uuid(),
  pettyCashCategory: z.enum(PETTY_CASH_CATEGORIES),
};

const anyNew = z.strictObject({ id: z.uuid(), branchId: z.uuid().optional(), ...required });
const unpaid = anyNew.extend({
  ...optional,
  expenseType: z.literal('GENERAL').optional(),
  dueDate: z.iso.date().optional(),
});
/**
 * paymentMethod comes after the optional fields and replaces the optional version, so an expense
 * recorded as paid must say how. It has no dueDate, because nothing is left to schedule.
 */
const paid = anyNew.extend({ ...optional, paidNow: z.literal(true), paymentMethod });
const paidFromDrawer = paid.extend({ ...ofDrawer, paymentMethod: z.literal('CASH') });
const pettyCash = anyNew.extend({ ...ofDrawer, comments: optional.comments });

/**
 * Any subset of the fields may be sent. Null clears a field that is optional at creation, while
 * the required ones, the branch and the due date can be left out but not emptied.
 */
const edit = z
  .strictObject({
    ...required,
    ...Object.fromEntries(Object.entries(optional).map(([name, field]) => [name, field.nullable()])),
    branchId: z.uuid(),
    dueDate: z.iso.date(),
    pettyCashCategory: ofDrawer.pettyCashCategory,
  })
  .partial();

/**
 * Both sides of the comparison must agree: CASH without a session gives true === false, and
 * TRANSFER with one gives false === true, so both are refused.
 */
const settlement = commented
  .extend({ paymentMethod, sessionId: z.uuid().optional(), paymentReference: reference.nullish(), date: z.iso.date() })
  .refine((body) => (body.paymentMethod === 'CASH') === (body.sessionId !== undefined), {
    path: ['sessionId'],
    error: 'goes with CASH, and only with it',
  });

/**
 * Covers all columns of the table, status included. What a caller may set is therefore limited by
 * the strict schemas above, and readBody has to run before readFields.
 */
const columns = fieldsOf(expenses, Object.keys(expenses.columns).map(propertyOf).join(' '));

/** A change of these would disagree with the money that left, or with the order that it pays. */
const MONEY_COLUMNS = new Set(['amount', 'date', 'payment_method', 'branch_id']);
const ORDER_COLUMNS = new Set([...MONEY_COLUMNS, 'concept', 'payment_reference']);

/**
 * Picks one of four body shapes, inserts the row, then lets changeExpense add the status, the
 * payment and the history entry. paidNow and sessionId are split off because they steer the
 * payment and are not passed on as fields of the row.
 */
function createExpense(call: Call) {
  const { paidNow, sessionId, ...given } = call.body;
  const isFromDrawer = given.expenseType === 'PETTY_CASH';
  // Only an absent paidNow counts as unpaid. A false goes to the other branch and fails its
  // literal true.
  if (paidNow === undefined) readBody(call.body, isFromDrawer ? pettyCash : unpaid);
  else {
    readBody(call.body, isFromDrawer ? paidFromDrawer : paid);
    // Nobody approves it afterwards.
    requireRight(call, 'aprobarGasto');
  }
  const id = String(given.id);
  // The client chooses the id, so a repeated upload finds its row already there. Without isNew,
  // the second attempt would take the money from the drawer again.
  if (createRow(call, expenses, { ...readFields(given, columns), created_by: call.session.userId }).isNew) {
    const expense = call.store.find(expenses, id)!;
    // Later spreads win. Petty cash alone ends as APPROVED; with paidNow, the fields of paymentBy
    // replace that status and it ends as PAID.
    changeExpense(call, expense, 'CREATED', {
      ...(isFromDrawer && { ...payFromDrawer(call, expense, String(sessionId)), status: 'APPROVED' }),
      ...(paidNow === true && { ...approvalBy(call), ...paymentBy(call) }),
    });
  }
  return readableRecord(call, expenses, id);
}

/** A handler that acts on the expense of its path. */
const onExpense = (act: (call: Call, expense: ExpenseRow) => void) => (call: Call) => {
  // The row is read before the action and the record again after it, so the answer shows what the
  // action changed.
  const expense = requireOwn(call, expenses, call.params.id!) as ExpenseRow;
  act(call, expense);
  return readableRecord(call, expenses, expense.id);
};

function editExpense(call: Call, expense: ExpenseRow) {
  readBody(call.body, edit);
  const changes = readFields(call.body, columns);
  const changed = Object.keys(changes).filter((column) => changes[column] !== expense[column as keyof ExpenseRow]);
  // Stands before the state checks on purpose: sending a paid expense its present values again
  // succeeds and writes no history entry, where a real change of its amount gets a 409.
  if (changed.length === 0) return;
  requireLive(expense);
  if (expense.purchase_order_id && changed.some((column) => ORDER_COLUMNS.has(column)))
    throw new Refusal(409, 'Este gasto es un pago de un pedido: se cambia desde el pedido.');
  // Asks about the money, not the status: petty cash has left its drawer while still APPROVED.
  // Other fields, such as the invoice number, stay editable.
  if (hasMoneyLeft(expense) && changed.some((column) => MONEY_COLUMNS.has(column)))
    throw new Refusal(409, 'El dinero de este gasto ya salió: importe, fecha y método de pago no se pueden cambiar.');
  checkReferences(call, expenses, changes);
  // Even if the approver changed the amount: who did isn't known, because another user may upload it.
  const isApprovalOver = endsApproval({ status: expense.status!, amount: expense.amount! }, changes.amount);
  // The reset is spread last, so it wins. An approved 120.50 changed to 650 goes back to PENDING
  // without an approver, and has to be approved again before it is paid.
  changeExpense(call, expense, 'UPDATED', { ...changes, ...(isApprovalOver && { status: 'PENDING', ...NO_APPROVAL }) });
}

/**
 * Builds the handlers of both decisions. Each works only from PENDING, so an approved expense
 * can't be rejected afterwards. A rejection stores no approver.
 */
const decide = (status: 'APPROVED' | 'REJECTED') => (call: Call, expense: ExpenseRow) => {
  const { comments } = readBody(call.body, commented);
  if (expense.status !== 'PENDING') throw new Refusal(409, 'Este gasto ya no está pendiente de aprobación.');
  changeExpense(call, expense, status, { status, ...(status === 'APPROVED' && approvalBy(call)) }, comments);
};

/**
 * The order matters: payFromDrawer runs while the changes are being put together, so the three
 * checks must come first. hasMoneyLeft also catches petty cash, which is APPROVED but already paid
 * out, and would otherwise leave the drawer twice.
 */
function markPaid(call: Call, expense: ExpenseRow) {
  const body = readBody(call.body, settlement);
  requireLive(expense);
  if (hasMoneyLeft(expense)) throw new Refusal(409, 'Este gasto ya se había pagado.');
  requireApproval(expense);
  // An omitted reference keeps the stored one, while null clears it. The method is written in
  // either case, replacing the one planned at creation.
  const changes = {
    ...paymentBy(call),
    payment_method: body.paymentMethod,
    ...(body.paymentReference !== undefined && { payment_reference: body.paymentReference }),
    // A scheduled expense counts on the day of its payment. Any other keeps the date that it was given.
    ...(expense.due_date !== null && { date: body.date }),
    ...(body.sessionId !== undefined && payFromDrawer(call, expense, body.sessionId)),
  };
  changeExpense(call, expense, 'PAID', changes, body.comments);
}

const cancel = (call: Call, expense: ExpenseRow) =>
  cancelExpense(call, expense, readBody(call.body, commented).comments);

export default [
  route('POST /expenses', 'expenses:create', createExpense),
  // Not the pair: every cashier holds "expenses:update", for settling.
  route('PATCH /expenses/:id', 'finance.expenses.edit', onExpense(editExpense)),
  route('POST /expenses/:id/approve', 'aprobarGasto', onExpense(decide('APPROVED'))),
  route('POST /expenses/:id/reject', 'aprobarGasto', onExpense(decide('REJECTED'))),
  route('POST /expenses/:id/mark-paid', 'saldarGasto', onExpense(markPaid)),
  route('POST /expenses/:id/cancel', 'cancelarGasto', onExpense(cancel)),
  route('DELETE /expenses/:id', 'expenses:delete', (call) => {
    // findOwn may return nothing, unlike requireOwn. An expense that isn't found skips the check
    // on money, and deleteRow decides the answer.
    const expense = findOwn(call, expenses, call.params.id!) as ExpenseRow | undefined;
    // Deleting would leave the drawer short with no expense to explain it. Cancelling is the way
    // to undo petty cash, since it returns the money.
    if (expense && hasMoneyLeft(expense))
      throw new Refusal(409, 'No se pueden eliminar gastos que ya han sido pagados');
    return deleteRow(call, expenses, call.params.id!);
  }),
];
