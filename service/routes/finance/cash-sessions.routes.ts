/** The cash drawer: its sessions, what moves in and out, and wages paid from it. */
import { cashRegisterSessions, cashRegisterTransactions } from '@main/powersync/tables/cash.tables';
import { cashPayrollPayoutReviews } from '@main/powersync/tables/replica-only.tables';
import {
  cashPayableEmployees,
  cashPayrollPayouts,
  employeePaymentDisbursements,
  employeePayments,
  employees,
} from '@main/powersync/tables/staff.tables';
import { addCashMovement, cutOf, recountDrawer, type CashSession } from '../../books/drawer';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns, requireNoNegative, requireOnly } from '../../core/fields';
import { changeRow, checkReferences, createRow, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { Row, RowInput, RowOf } from '../../core/rows';

const OPENING = 'registerId userId branchId openingBalance openingNotes openedAt';
const openingFields = fieldsOf(cashRegisterSessions, `id ${OPENING}`);
const changedSessionFields = fieldsOf(cashRegisterSessions, OPENING);
const closingFields = fieldsOf(cashRegisterSessions, 'actualClosingBalance closingNotes');
const reconcilingFields = fieldsOf(cashRegisterSessions, 'reconciliationNotes');
const MOVEMENT = 'sessionId transactionType amount relatedSaleId relatedReturnId reference reason notes dateTime';
const movementFields = fieldsOf(cashRegisterTransactions, `id ${MOVEMENT}`);
const changedMovementFields = fieldsOf(cashRegisterTransactions, MOVEMENT);
const payoutFields = fieldsOf(
  cashPayrollPayouts,
  'id sessionId employeeId periodStart periodEnd totalAmount cashAmount suggestedAmount hourlyRate payRules dayBasis ' +
    'adjustments differenceReason cashTransactionId paidAt',
);

/** Takes a session one step further. A step that it has already taken changes nothing. */
function step(
  from: readonly string[],
  to: string,
  changesOf: (call: Call, drawer: CashSession) => RowInput<typeof cashRegisterSessions>,
) {
  return (call: Call) => {
    const drawer = requireOwn(call, cashRegisterSessions, call.params.id!) as CashSession;
    const changes = changesOf(call, drawer);
    if (drawer.status !== to) {
      if (!from.includes(drawer.status!))
        throw new Refusal(409, `La caja está en ${drawer.status}: no puede pasar a ${to}`);
      call.store.update(cashRegisterSessions, drawer.id, { ...changes, status: to });
    }
    return recordOf(cashRegisterSessions, call.store.find(cashRegisterSessions, drawer.id)!);
  };
}

const nothingSent = ({ body }: Call) => {
  requireOnly(body);
  return {};
};

function close(call: Call, drawer: CashSession) {
  const row = readFields(call.body, closingFields);
  requireNoNegative(row, 'actual_closing_balance');
  const counted = row.actual_closing_balance as number | null | undefined;
  if (counted == null) throw new Refusal(400, ['actualClosingBalance should not be empty']);
  if (drawer.closed_at && drawer.actual_closing_balance !== counted)
    throw new Refusal(409, 'La caja ya se cerró con otro conteo');
  return { ...row, ...cutOf(call, drawer, counted) };
}

const isWage = (row: Row) => row.related_payroll_payout_id !== null;

function requirePlainMovement(call: Call): Row {
  const movement = requireOwn(call, cashRegisterTransactions, call.params.id!);
  if (isWage(movement)) throw new Refusal(409, 'La salida de un sueldo pagado desde caja no se edita ni se borra');
  return movement;
}

/** A wage paid from the drawer is three things at once: cash that left, a payroll payment, and a case to review. */
function payWage(call: Call) {
  const { store, session, body } = call;
  const payout = readFields(body, payoutFields);
  requireColumns(payout, payoutFields);
  const id = String(payout.id);
  const known = findOwn(call, cashPayrollPayouts, id);
  if (known) return recordOf(cashPayrollPayouts, known);
  const drawer = requireOwn(call, cashRegisterSessions, String(payout.session_id)) as CashSession;
  const employee = requireOwn(call, employees, String(payout.employee_id)) as RowOf<typeof employees>;
  const { total_amount, cash_amount, period_start, period_end, paid_at } = payout as RowOf<typeof cashPayrollPayouts>;
  const isWhole = cash_amount! >= total_amount!;

  addCashMovement(call, {
    id: payout.cash_transaction_id as string,
    session_id: drawer.id,
    transaction_type: 'CASH_OUT',
    amount: cash_amount!,
    related_payroll_payout_id: id,
    reason: `Sueldo del ${period_start} al ${period_end}`,
    date_time: paid_at,
  });
  const paymentId = store.insert(employeePayments, {
    gym_id: session.gymId,
    employee_id: employee.id,
    branch_id: employee.branch_id,
    period_start,
    period_end,
    base_amount: total_amount,
    net_amount: total_amount,
    paid_amount: cash_amount,
    hourly_rate: payout.hourly_rate as number | null,
    status: isWhole ? 'PAID' : 'PARTIALLY_PAID',
    source: 'CASH_REGISTER',
    payment_method: 'CASH',
    paid_at,
    paid_by_user_id: session.userId,
  });
  store.insert(employeePaymentDisbursements, {
    gym_id: session.gymId,
    branch_id: employee.branch_id,
    employee_payment_id: paymentId,
    method: 'CASH_REGISTER',
    session_id: drawer.id,
    cash_transaction_id: payout.cash_transaction_id as string,
    amount: cash_amount,
    origin: 'RECEPTION',
    created_by_user_id: session.userId,
  });
  store.insert(cashPayrollPayouts, {
    ...payout,
    gym_id: session.gymId,
    branch_id: drawer.branch_id,
    employee_branch_id: employee.branch_id,
    user_id: session.userId,
    employee_payment_id: paymentId,
  });
  // The marks for the owner's review are worked out here once payroll can be reviewed.
  store.insert(cashPayrollPayoutReviews, { id, gym_id: session.gymId, flags: '[]' });
  const payable = store.find(cashPayableEmployees, employee.id);
  if (payable) {
    const recent = JSON.parse(payable.recent_cash_periods ?? '[]') as unknown[];
    store.update(cashPayableEmployees, employee.id, {
      last_period_end: period_end! > (payable.last_period_end ?? '') ? period_end : payable.last_period_end,
      last_period_status: isWhole ? 'PAID' : 'PARTIALLY_PAID',
      recent_cash_periods: JSON.stringify([{ period_start, period_end }, ...recent].slice(0, 6)),
    });
  }
  return recordOf(cashPayrollPayouts, store.find(cashPayrollPayouts, id)!);
}

/** A person answers for one drawer at a time, wherever he opens it. */
function requireNoOtherSession({ store }: Call, { id, user_id }: Row): void {
  const other = store.get(
    `SELECT id FROM cash_register_sessions
     WHERE user_id = ? AND id <> ? AND status IN ('OPEN', 'PAUSED') AND deleted_at IS NULL`,
    user_id!,
    id!,
  );
  if (other) throw new Refusal(409, 'Esa persona ya tiene un corte de caja sin cerrar');
}

export default [
  route('POST /cash-register-sessions/open', (call) => {
    const row = readFields(call.body, openingFields);
    requireColumns(row, openingFields);
    requireNoNegative(row, 'opening_balance');
    if (!findOwn(call, cashRegisterSessions, String(row.id))) requireNoOtherSession(call, row);
    return createRow(call, cashRegisterSessions, { ...row, status: 'OPEN' }).record;
  }),
  route('POST /cash-register-sessions/:id/close', step(['OPEN', 'PAUSED'], 'CLOSED', close)),
  route('POST /cash-register-sessions/:id/pause', step(['OPEN'], 'PAUSED', nothingSent)),
  route('POST /cash-register-sessions/:id/resume', step(['PAUSED'], 'OPEN', nothingSent)),
  route(
    'POST /cash-register-sessions/:id/reconcile',
    step(['CLOSED'], 'RECONCILED', (call) => ({
      ...readFields(call.body, reconcilingFields),
      reconciled_at: call.clock.iso(),
    })),
  ),
  route('PATCH /cash-register-sessions/:id', (call) => {
    const id = call.params.id!;
    const row = readFields(call.body, changedSessionFields);
    requireNoNegative(row, 'opening_balance');
    changeRow(call, cashRegisterSessions, id, row);
    if ('opening_balance' in row) recountDrawer(call, id);
    return recordOf(cashRegisterSessions, call.store.find(cashRegisterSessions, id)!);
  }),
  route('DELETE /cash-register-sessions/:id', (call) => deleteRow(call, cashRegisterSessions, call.params.id!)),

  route('POST /cash-register-transactions', (call) => {
    const row = readFields(call.body, movementFields);
    requireColumns(row, movementFields);
    const id = String(row.id);
    if (!findOwn(call, cashRegisterTransactions, id)) {
      checkReferences(call, cashRegisterTransactions, row);
      addCashMovement(call, row as Parameters<typeof addCashMovement>[1]);
    }
    return recordOf(cashRegisterTransactions, call.store.find(cashRegisterTransactions, id)!);
  }),
  route('PATCH /cash-register-transactions/:id', (call) => {
    const { session_id } = requirePlainMovement(call);
    const record = changeRow(
      call,
      cashRegisterTransactions,
      call.params.id!,
      readFields(call.body, changedMovementFields),
    );
    for (const id of new Set([session_id, record.sessionId])) recountDrawer(call, String(id));
    return record;
  }),
  route('DELETE /cash-register-transactions/:id', (call) => {
    const { session_id } = requirePlainMovement(call);
    const answer = deleteRow(call, cashRegisterTransactions, call.params.id!);
    recountDrawer(call, String(session_id));
    return answer;
  }),
  route('POST /cash-register/payroll-payouts', payWage),
];
