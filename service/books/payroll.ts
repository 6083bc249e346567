/** Payroll payments, the parts in which they are paid, and the list of staff whom reception may pay. */
import { addDaysToDay } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { compareCents, fromCents, type Pesos, sumMoney, toCents } from '@/common/money/cents';
import { parseJsonList } from '@/common/powersync/rows';
import {
  ADJUSTMENT_WINDOW_DAYS,
  mergeDayBasis,
  parseDayBasis,
  parsePaidAdjustments,
  payoutDifferenceCents,
} from '@/common/rules/payroll/day-adjustments';
import { PAYS_WAGES } from '@/common/rules/payroll/wage-rules';
import type { PayoutDayBasisEntry } from '@/common/rules/payroll/wage-suggestion';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import {
  cashPayableEmployees,
  cashPayrollPayouts,
  employeePaymentDisbursements,
  employeePayments,
  employeePositions,
  employees,
  employeeSalaries,
} from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay } from '../core/gym-days';
import { accessOf, hasRight } from '../core/rights';
import type { RowInput, RowOf } from '../core/rows';
import { addCashMovement, type CashSession, countDrawer } from './drawer';

export type EmployeeRow = RowOf<typeof employees>;
export type PaymentRow = RowOf<typeof employeePayments>;
export type PayoutRow = RowOf<typeof cashPayrollPayouts>;

/**
 * Gives an empty text for an employee without an account. A missing last name leaves no stray
 * space.
 */
export function employeeName({ store }: Bookkeeper, employee: EmployeeRow): string {
  const person = employee.user_id && store.find(users, employee.user_id);
  return person ? [person.name, person.last_name].filter(Boolean).join(' ').trim() : '';
}

/** Payments of these days that count. */
export const overlappingPayments = (
  { store }: Bookkeeper,
  employeeId: string,
  periodStart: string,
  periodEnd: string,
): PaymentRow[] =>
  store.all<PaymentRow>(
    `SELECT * FROM employee_payments WHERE employee_id = ? AND period_start <= ? AND period_end >= ?
     AND status <> 'CANCELLED' AND deleted_at IS NULL ORDER BY period_end DESC`,
    employeeId,
    periodEnd,
    periodStart,
  );

/**
 * The id settles ties between equal period ends. Without a fixed order, the JSON that
 * `recentCashPeriods` builds could differ from one call to the next, and `refreshCashPayable`
 * would take that for a change.
 */
export const livePayouts = ({ store }: Bookkeeper, employeeId: string): PayoutRow[] =>
  store.all<PayoutRow>(
    `SELECT * FROM cash_payroll_payouts WHERE employee_id = ? AND voided_at IS NULL AND deleted_at IS NULL
     ORDER BY period_end DESC, id`,
    employeeId,
  );

/** What each day has received from a payout, with the corrections that later payouts paid. */
export function receivedDays(payout: PayoutRow, payouts: readonly PayoutRow[]): Map<string, PayoutDayBasisEntry> {
  // Starts from the days that the payout itself paid. The corrections are merged after them,
  // because they tell what a day came to later.
  const days = new Map<string, PayoutDayBasisEntry>();
  mergeDayBasis(days, parseDayBasis(parseJsonList(payout.day_basis)));
  // `payouts` must hold all live payouts of the employee, since the correction of one payout is
  // stored in another one.
  const corrections = payouts.flatMap(({ adjustments }) => parsePaidAdjustments(adjustments));
  mergeDayBasis(
    days,
    corrections
      .filter(({ payout_id }) => payout_id === payout.id.toLowerCase())
      .map(({ d, m_to, c_to }) => ({ d, m: m_to, c: c_to })),
  );
  return days;
}

/**
 * In cents, unlike the amounts in the row, which are pesos.
 */
export const payoutDifference = ({ total_amount, suggested_amount, adjustments }: PayoutRow) =>
  payoutDifferenceCents({ totalAmount: total_amount, suggestedAmount: suggested_amount, adjustments });

/** The periods whose days may still be corrected, for the computers of other branches, which have no payouts of this one. */
function recentCashPeriods(keeper: Bookkeeper, employeeId: string): string {
  const payouts = livePayouts(keeper, employeeId);
  // The limit is inclusive: a period that ended exactly `ADJUSTMENT_WINDOW_DAYS` ago is still
  // sent.
  const oldest = addDaysToDay(gymDay(keeper), -ADJUSTMENT_WINDOW_DAYS);
  const recent = payouts.filter(({ period_end }) => period_end! >= oldest);
  // `receivedDays` gets the full list of payouts, not just the recent ones. The days are sorted so
  // that equal content gives equal text, which `refreshCashPayable` depends on to see that nothing
  // changed.
  return JSON.stringify(
    recent.map((payout) => ({
      id: payout.id,
      period_start: payout.period_start,
      period_end: payout.period_end,
      hourly_rate: payout.hourly_rate,
      pay_rules: payout.pay_rules,
      days: [...receivedDays(payout, payouts).values()].toSorted((a, b) => (a.d < b.d ? -1 : 1)),
      overpaid_cents: payoutDifference(payout),
    })),
  );
}

/**
 * Works out how the employee should appear in the list now; null means that reception may not pay
 * them. It writes nothing: `refreshCashPayable` compares the result with the stored row.
 */
function payableEntryOf(keeper: Bookkeeper, employee: EmployeeRow): RowInput<typeof cashPayableEmployees> | null {
  const { store } = keeper;
  const position = employee.position_id ? store.find(employeePositions, employee.position_id) : undefined;
  // An employee without a position is left out too, because only a position can allow payment from
  // the drawer.
  if (employee.deleted_at || !employee.is_active || position?.deleted_at || !position?.payable_from_cash) return null;
  // Whoever has the right to pay wages is not paid by reception. An employee without an account
  // cannot have that right, so the question is skipped.
  if (employee.user_id && hasRight(accessOf(store, employee.user_id), PAYS_WAGES)) return null;
  const salary = store.get<RowOf<typeof employeeSalaries>>(
    'SELECT * FROM employee_salaries WHERE employee_id = ? AND deleted_at IS NULL',
    employee.id,
  );
  // The latest by the days it covers, not by when it was entered; the time of entry only decides
  // between equal period ends.
  const last = store.get<PaymentRow>(
    `SELECT * FROM employee_payments WHERE employee_id = ? AND status <> 'CANCELLED' AND deleted_at IS NULL
     ORDER BY period_end DESC, created_at DESC LIMIT 1`,
    employee.id,
  );
  // The null in `deleted_at` brings back a row that was withdrawn earlier, when the employee
  // becomes payable again.
  return {
    gym_id: employee.gym_id,
    branch_id: employee.branch_id,
    full_name: employeeName(keeper, employee),
    position_name: position.name,
    monthly_salary: salary?.monthly_salary ?? null,
    // The desk takes only bare days for days.
    hire_date: employee.start_date?.slice(0, 10) ?? null,
    last_period_end: last?.period_end?.slice(0, 10) ?? null,
    last_period_status: last?.status ?? null,
    recent_cash_periods: recentCashPeriods(keeper, employee.id),
    deleted_at: null,
  };
}

/**
 * Brings the list of staff whom reception may pay up to date. Call it after any change of an employee, a position, a
 * salary, a payment or a role: `{ id }`, `{ user_id }` or `{ position_id }` names the employees; without one it takes all.
 */
export function refreshCashPayable(
  keeper: Bookkeeper,
  of: { id: string } | { user_id: string } | { position_id: string } | Record<string, never> = {},
): void {
  const { store, session, clock } = keeper;
  // The key of `of` becomes the name of a column in the SQL text, as a column cannot be a
  // parameter, so it must be one of the names in the type. An empty object falls back to `gym_id`,
  // which takes the whole gym.
  const [column, value] = Object.entries(of)[0] ?? ['gym_id', session.gymId];
  // Deleted and inactive employees are fetched too, since their entries have to be withdrawn.
  const affected = store.all<EmployeeRow>(
    `SELECT * FROM "EMPLOYEES" WHERE gym_id = ? AND ${column} = ?`,
    session.gymId,
    value,
  );
  for (const employee of affected) {
    // An entry has the id of its employee, so there is at most one for each.
    const current = store.find(cashPayableEmployees, employee.id);
    // An entry that exists is compared value by value with the one wanted now, and written only if
    // something differs. A refresh of the whole gym therefore leaves unchanged rows alone.
    const entry = payableEntryOf(keeper, employee);
    if (!current) {
      if (entry) store.insert(cashPayableEmployees, { id: employee.id, ...entry });
    } else if (!entry) {
      // An entry already withdrawn keeps the time at which that first happened.
      if (!current.deleted_at) store.update(cashPayableEmployees, employee.id, { deleted_at: clock.iso() });
    } else if (Object.entries(entry).some(([name, wanted]) => current[name as keyof typeof current] !== wanted))
      store.update(cashPayableEmployees, employee.id, entry);
  }
}

/**
 * Both days of the period belong to it, and the amounts are in pesos.
 */
export interface NewPayment {
  employeeId: string;
  branchId?: string | undefined;
  periodStart: string;
  periodEnd: string;
  baseAmount: Pesos;
  bonuses?: Pesos | undefined;
  deductions?: Pesos | undefined;
  paymentMethod?: string | undefined;
  notes?: string | undefined;
  hourlyRate?: number | undefined;
  workedHours?: number | undefined;
  monthlyWorkHours?: number | undefined;
}

/** Registers a payment that is still to be paid. Returns its id. */
export function registerPayment(
  keeper: Bookkeeper,
  employee: EmployeeRow,
  given: NewPayment,
  allowOverlap: boolean,
): string {
  const { baseAmount, bonuses = 0, deductions = 0, periodStart, periodEnd } = given;
  // Periods that share a single day overlap: beside a payment from the 1st to the 15th, one that
  // starts on the 15th is refused and one that starts on the 16th is not. With several overlaps,
  // the message names the one that ends last.
  const [overlapping] = allowOverlap ? [] : overlappingPayments(keeper, employee.id, periodStart, periodEnd);
  // The desk recognises this refusal by "solapa".
  if (overlapping)
    throw new Refusal(
      409,
      `Ya hay un pago que se solapa con este periodo: del ${formatDayShort(overlapping.period_start!)} al ${formatDayShort(overlapping.period_end!)}.`,
      { code: 'PAYMENT_OVERLAP' },
    );
  // Calculated in cents, so no fractions of binary numbers creep in: 1000.10 plus 50.20 minus 0.30
  // is 100010 + 5020 - 30 = 105000 cents, which is 1050 pesos.
  const net = fromCents(toCents(baseAmount) + toCents(bonuses) - toCents(deductions));
  // A net of exactly 0 is allowed.
  if (net < 0) throw new Refusal(400, ['deductions must not exceed baseAmount plus bonuses']);
  const id = keeper.store.insert(employeePayments, {
    gym_id: keeper.session.gymId,
    employee_id: employee.id,
    branch_id: given.branchId ?? employee.branch_id,
    period_start: periodStart,
    period_end: periodEnd,
    base_amount: baseAmount,
    bonuses,
    deductions,
    net_amount: net,
    paid_amount: 0,
    hourly_rate: given.hourlyRate,
    worked_hours: given.workedHours,
    monthly_work_hours: given.monthlyWorkHours,
    status: 'PENDING',
    source: 'PAYROLL',
    payment_method: given.paymentMethod,
    notes: given.notes,
  });
  // The list shows the last period and its status, so it must be refreshed after the payment is
  // stored.
  refreshCashPayable(keeper, { id: employee.id });
  return id;
}

export function markPaymentPaid(
  keeper: Bookkeeper,
  payment: PaymentRow,
  { paymentMethod, paidAt }: { paymentMethod?: string | undefined; paidAt?: string | undefined },
): void {
  // Only a pending payment can be marked as paid in one go; one that is paid in part goes through
  // `coverRest`.
  if (payment.status !== 'PENDING')
    throw new Refusal(409, REFUSED_BY_STATUS[payment.status!] ?? 'Este pago ya cambió.');
  // Without a `paidAt` the payment counts as paid now. The method given at registration stays
  // unless a new one comes.
  keeper.store.update(employeePayments, payment.id, {
    status: 'PAID',
    paid_at: paidAt ?? keeper.clock.iso(),
    paid_by_user_id: keeper.session.userId,
    ...(paymentMethod && { payment_method: paymentMethod }),
  });
  refreshCashPayable(keeper, { id: payment.employee_id! });
}

/**
 * Declared below its first use, which works because it is read only when a function runs, after
 * the module has loaded. A status that is missing here gets the general text of the caller.
 */
const REFUSED_BY_STATUS: Record<string, string> = {
  PAID: 'Este pago ya está pagado.',
  PARTIALLY_PAID: 'Este sueldo ya se pagó en parte: cubre lo que falta desde «Por revisar».',
  CANCELLED: 'Este pago está cancelado.',
};

/** Without its payment, a wage from the drawer is the base of nothing: its days are to be paid again. */
function voidPayouts({ store, clock }: Bookkeeper, paymentId: string): void {
  // A payment that did not come from the drawer has no payouts, and then nothing happens. Those
  // voided before keep their time.
  const payouts = store.all<PayoutRow>(
    'SELECT * FROM cash_payroll_payouts WHERE employee_payment_id = ? AND voided_at IS NULL',
    paymentId,
  );
  for (const { id } of payouts) store.update(cashPayrollPayouts, id, { voided_at: clock.iso() });
}

/** A payroll payment may be cancelled until it is paid. A wage from the drawer arrives paid, so it may be at any time. */
export function cancelPayment(keeper: Bookkeeper, payment: PaymentRow): void {
  const isOpen = payment.status === 'PENDING' || payment.source === 'CASH_REGISTER';
  // A wage from the drawer passes `isOpen` with any status, so a second cancellation has to be
  // caught separately.
  if (!isOpen || payment.status === 'CANCELLED')
    throw new Refusal(409, REFUSED_BY_STATUS[payment.status!] ?? 'Este pago ya cambió.');
  keeper.store.update(employeePayments, payment.id, { status: 'CANCELLED' });
  // Must come before the refresh: `livePayouts` leaves out voided payouts, and only then do their
  // periods disappear from the list.
  voidPayouts(keeper, payment.id);
  refreshCashPayable(keeper, { id: payment.employee_id! });
}

/**
 * Leaves pending and cancelled payments as the ones that can be deleted. A paid wage from the
 * drawer has to be cancelled first. The row itself stays, marked with the time.
 */
export function deletePayment(keeper: Bookkeeper, payment: PaymentRow): void {
  if (payment.status === 'PAID' || payment.status === 'PARTIALLY_PAID')
    throw new Refusal(409, 'El dinero de este pago ya salió: no se puede eliminar.');
  keeper.store.update(employeePayments, payment.id, { deleted_at: keeper.clock.iso() });
  voidPayouts(keeper, payment.id);
  refreshCashPayable(keeper, { id: payment.employee_id! });
}

/** What is left of a cut: the money counted when it was signed, or what an open drawer should hold. */
function cashLeft(keeper: Bookkeeper, drawer: CashSession): Pesos {
  // While the drawer is open nobody has counted it, so the expected balance stands in for the
  // count.
  if (!drawer.closed_at) return countDrawer(keeper, drawer).expected_closing_balance;
  // Money taken out after the close is not in the signed count. Without subtracting it, the same
  // cash could be handed out twice: a count of 2000 with later outs of 500 and 300 leaves 1200.
  const outs = keeper.store.all<{ amount: number }>(
    `SELECT amount FROM cash_register_transactions WHERE session_id = ? AND transaction_type = 'CASH_OUT'
     AND is_post_close_adjustment = 1 AND date_time >= ? AND deleted_at IS NULL`,
    drawer.id,
    drawer.closed_at,
  );
  // The outs are subtracted whatever sign they were stored with, and a cut without a count is
  // taken as 0.
  return fromCents(
    toCents(drawer.actual_closing_balance ?? 0) - toCents(sumMoney(outs.map(({ amount }) => Math.abs(amount)))),
  );
}

/**
 * Takes the money out of the cut and returns the id of the movement, which `coverRest` stores with
 * the part paid.
 */
function takeFromCut(keeper: Bookkeeper, payment: PaymentRow, sessionId: string, amount: Pesos): string {
  const { store, session, clock } = keeper;
  const drawer = store.find(cashRegisterSessions, sessionId);
  // A cut of another gym or a deleted one gets the same answer as one that has not arrived yet.
  if (!drawer || drawer.gym_id !== session.gymId || drawer.deleted_at)
    throw new Refusal(404, 'El servidor todavía no conoce este corte de caja. Espera a que se sincronice.');
  // The cut may be emptied to the last cent, but not beyond.
  if (compareCents(toCents(amount), toCents(cashLeft(keeper, drawer))) > 0)
    throw new Refusal(409, 'Ese corte no tiene tanto efectivo.');
  const name = employeeName(keeper, store.find(employees, payment.employee_id!)!);
  return addCashMovement(
    keeper,
    {
      session_id: drawer.id,
      transaction_type: 'CASH_OUT',
      amount,
      reason: `${drawer.closed_at ? 'Ajuste posterior al cierre · ' : ''}Resto del sueldo de ${name}`,
      date_time: clock.iso(),
    },
    true,
  );
}

/** Pays a part of what is still owed of a wage. */
export function coverRest(
  keeper: Bookkeeper,
  payment: PaymentRow,
  {
    method,
    sessionId,
    amount,
  }: { method: 'TRANSFER' | 'CASH_REGISTER'; sessionId?: string | undefined; amount: Pesos },
): void {
  const { store, session } = keeper;
  // The table of refusals has no text for a pending payment, hence the separate one here.
  if (payment.status !== 'PARTIALLY_PAID')
    throw new Refusal(
      409,
      payment.status === 'PENDING' ? 'Este pago no se ha pagado en parte.' : REFUSED_BY_STATUS[payment.status!]!,
    );
  const paid = sumMoney([payment.paid_amount ?? 0, amount]);
  // The sign tells the case. With a net of 3000 and 1800 paid, a part of 1200 gives 0 and
  // completes the wage, 1000 leaves it positive and still open, and 1300 makes it negative and is
  // refused.
  const missing = compareCents(toCents(payment.net_amount!), toCents(paid));
  if (missing < 0) throw new Refusal(409, 'Pasa de lo que falta por pagar de este sueldo.');
  // `takeFromCut` runs while the values are being put together, so if the cut refuses, no part is
  // stored. Without a session id no cut is touched.
  store.insert(employeePaymentDisbursements, {
    gym_id: session.gymId,
    branch_id: payment.branch_id,
    employee_payment_id: payment.id,
    method,
    session_id: sessionId,
    cash_transaction_id: sessionId && takeFromCut(keeper, payment, sessionId, amount),
    amount,
    origin: 'OWNER',
    created_by_user_id: session.userId,
  });
  // The status changes only when nothing is missing; otherwise the payment remains partly paid and
  // can take another part.
  store.update(employeePayments, payment.id, { paid_amount: paid, ...(missing === 0 && { status: 'PAID' }) });
  refreshCashPayable(keeper, { id: payment.employee_id! });
}
