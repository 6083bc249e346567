/** Payroll payments. Desks don't upload them: each step is a call, and its outcome comes back by sync. */
import { z } from 'zod';
import { sqlSpanishOrder } from '@/common/text/collation';
import { EMPLOYEE_PAYMENT_METHODS, EMPLOYEE_PAYMENT_STATUSES } from '@main/powersync/tables/enums';
import { branches } from '@main/powersync/tables/gym.tables';
import { employeePayments, employees } from '@main/powersync/tables/staff.tables';
import {
  cancelPayment,
  coverRest,
  deletePayment,
  type EmployeeRow,
  markPaymentPaid,
  type PaymentRow,
  registerPayment,
} from '../../books/payroll';
import { pesos, readBody, requireOnly } from '../../core/fields';
import { readableRecord, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { type Call, route } from '../../core/routes';

const day = z.iso.date();
const paymentMethod = z.enum(EMPLOYEE_PAYMENT_METHODS);

const newPayment = z
  .strictObject({
    employeeId: z.uuid(),
    branchId: z.uuid().optional(),
    periodStart: day,
    periodEnd: day,
    baseAmount: pesos,
    bonuses: pesos.optional(),
    deductions: pesos.optional(),
    paymentMethod: paymentMethod.optional(),
    notes: z.string().max(5000).optional(),
    hourlyRate: z.number().positive().optional(),
    workedHours: z.number().positive().optional(),
    monthlyWorkHours: z.number().positive().optional(),
    allowOverlap: z.literal(true).optional(),
  })
  .refine(({ periodStart, periodEnd }) => periodStart <= periodEnd, {
    path: ['periodEnd'],
    error: 'must not be before periodStart',
  });

/**
 * Both fields are optional, so an empty body is enough to mark a payment paid.
 */
const settlement = z.strictObject({ paymentMethod, paidAt: z.iso.datetime({ offset: true }) }).partial();

/**
 * Both sides of the comparison must agree: CASH_REGISTER without a session fails, and so does
 * TRANSFER with one. The amount must be above zero.
 */
const part = z
  .strictObject({
    method: z.enum(['TRANSFER', 'CASH_REGISTER']),
    sessionId: z.uuid().optional(),
    amount: pesos.positive(),
  })
  .refine(({ method, sessionId }) => (method === 'CASH_REGISTER') === (sessionId !== undefined), {
    path: ['sessionId'],
    error: 'goes with CASH_REGISTER, and only with it',
  });

const exported = z.strictObject({
  periodStart: day,
  periodEnd: day,
  statuses: z.array(z.enum(EMPLOYEE_PAYMENT_STATUSES)).min(1).optional(),
});

/**
 * Keeps an export over a long period from building an answer without limit.
 */
const MAX_EXPORTED_ROWS = 5000;

function create(call: Call) {
  // The flag is taken out of the fields that are passed on. The schema accepts true or nothing, so
  // leaving it out is the way to say no.
  const { allowOverlap = false, ...given } = readBody(call.body, newPayment);
  // It adds to what a colleague may have paid already.
  if (allowOverlap) requireRight(call, 'aprobarPagoDeNomina');
  // The employee, and the branch if one is named, must be found as the caller's own before
  // anything is registered.
  const employee = requireOwn(call, employees, given.employeeId) as EmployeeRow;
  if (given.branchId) requireOwn(call, branches, given.branchId);
  return readableRecord(call, employeePayments, registerPayment(call, employee, given, allowOverlap));
}

/** A handler that acts on the payment of its path. */
const onPayment = (act: (call: Call, payment: PaymentRow) => void) => (call: Call) => {
  // The payment is loaded before the action and read again after it, so the answer shows the state
  // that the action left. What the action itself returns is ignored.
  const payment = requireOwn(call, employeePayments, call.params.id!) as PaymentRow;
  act(call, payment);
  return readableRecord(call, employeePayments, payment.id);
};

function exportRows(call: Call) {
  // Without a list of statuses the export covers all of them; an empty list is refused by the
  // schema.
  const { periodStart, periodEnd, statuses = EMPLOYEE_PAYMENT_STATUSES } = readBody(call.body, exported);
  // A payment belongs to the export if its period touches the requested one: 20 February to 5
  // March is in an export of March. ISO days sort as text, so plain comparisons do. The statuses
  // are bound as one JSON value because their number varies. The outer joins keep payments that
  // have no branch or whose employee has no user. The values must follow the order of the question
  // marks.
  const rows = call.store.all(
    `SELECT u.name AS employeeName, u.last_name AS employeeLastName, e.position, b.name AS branchName,
       p.period_start AS periodStart, p.period_end AS periodEnd, p.base_amount AS baseAmount, p.bonuses, p.deductions,
       p.net_amount AS netAmount, p.status, p.paid_amount AS paidAmount, p.payment_method AS paymentMethod,
       p.paid_at AS paidAt
     FROM employee_payments p JOIN "EMPLOYEES" e ON e.id = p.employee_id LEFT JOIN "USERS" u ON u.id = e.user_id
     LEFT JOIN "BRANCHES" b ON b.id = p.branch_id
     WHERE p.gym_id = ? AND p.deleted_at IS NULL AND p.period_end >= ? AND p.period_start <= ?
       AND p.status IN (SELECT value FROM json_each(?))
     ORDER BY p.period_end, ${sqlSpanishOrder('u.name', 'u.last_name')}, p.id LIMIT ?`,
    call.session.gymId,
    periodStart,
    periodEnd,
    JSON.stringify(statuses),
    MAX_EXPORTED_ROWS + 1,
  );
  // One row more than the limit was asked for, and its presence tells that something was cut off:
  // 5001 rows give 5000 and truncated, exactly 5000 give all of them and false.
  return { rows: rows.slice(0, MAX_EXPORTED_ROWS), truncated: rows.length > MAX_EXPORTED_ROWS };
}

/**
 * Registering a payment needs one right, while settling, cancelling or covering the rest needs the
 * approver's, and deleting has its own. The disbursement route wraps its record as { payment },
 * unlike the other steps.
 */
export default [
  route('POST /employee-payments', 'pagarNomina', create),
  route(
    'POST /employee-payments/:id/mark-paid',
    'aprobarPagoDeNomina',
    onPayment((call, payment) => markPaymentPaid(call, payment, readBody(call.body, settlement))),
  ),
  route(
    'POST /employee-payments/:id/cancel',
    'aprobarPagoDeNomina',
    onPayment((call, payment) => {
      // Cancelling takes no fields, and a body that has some is refused before the payment is
      // touched.
      requireOnly(call.body);
      cancelPayment(call, payment);
    }),
  ),
  route('DELETE /employee-payments/:id', 'eliminarPagoDeNomina', onPayment(deletePayment)),
  route('POST /employee-payments/:id/disbursements', 'aprobarPagoDeNomina', (call) => ({
    payment: onPayment((_, payment) => coverRest(call, payment, readBody(call.body, part)))(call),
  })),
  route('POST /employee-payments/export', 'hr.employees.payroll.export', exportRows),
];
