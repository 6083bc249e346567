/** Wages paid from a cash drawer. */
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { cashPayrollPayoutReviews } from '@main/powersync/tables/replica-only.tables';
import {
  cashPayableEmployees,
  cashPayrollPayouts,
  employeePaymentDisbursements,
  employeePayments,
  employees,
} from '@main/powersync/tables/staff.tables';
import { addCashMovement, type CashSession } from '../../books/drawer';
import { fieldsOf, readFields, requireColumns } from '../../core/fields';
import { findOwn, readableRecord, requireOwn } from '../../core/resources';
import { reportIfUnauthorized } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { RowOf } from '../../core/rows';

const payoutFields = fieldsOf(
  cashPayrollPayouts,
  'id sessionId employeeId periodStart periodEnd totalAmount cashAmount suggestedAmount hourlyRate payRules dayBasis ' +
    'adjustments differenceReason cashTransactionId paidAt',
);

/** A wage paid from the drawer is stored three ways: as a cash movement, a payroll payment and a payout to review. */
function payWage(call: Call) {
  const { store, session, body } = call;
  const payout = readFields(body, payoutFields);
  requireColumns(payout, payoutFields);
  const id = String(payout.id);
  if (findOwn(call, cashPayrollPayouts, id)) return readableRecord(call, cashPayrollPayouts, id);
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
  // No review flags are computed yet.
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
  reportIfUnauthorized(call, 'pagarSueldoDesdeCaja', cashPayrollPayouts, id);
  return readableRecord(call, cashPayrollPayouts, id);
}

export default [route('POST /cash-register/payroll-payouts', 'any-staff', payWage)];
