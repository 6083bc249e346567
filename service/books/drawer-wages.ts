/**
 * Wages paid from a cash drawer. The money has left by the time that one arrives, so it is always stored; whatever looks
 * wrong becomes a flag for the owner's review.
 */
import { compareCents, roundMoney, toCents } from '@/common/money/cents';
import { parseJsonList } from '@/common/powersync/rows';
import {
  adjustmentKey,
  isValidAdjustment,
  parseAdjustmentEntry,
  parseDayBasis,
} from '@/common/rules/payroll/day-adjustments';
import { roundHours } from '@/common/rules/payroll/period-pay';
import { reviewFlagsKey, wagePayoutConcept } from '@/common/rules/payroll/wage-rules';
import { daysInclusive, MAX_PAY_PERIOD_DAYS } from '@/common/rules/payroll/wage-suggestion';
import { cashRegisterSessions, cashRegisterTransactions } from '@main/powersync/tables/cash.tables';
import { cashPayrollPayoutReviews } from '@main/powersync/tables/replica-only.tables';
import {
  cashPayrollPayouts,
  employeePaymentDisbursements,
  employeePayments,
  employeePositions,
  employees,
} from '@main/powersync/tables/staff.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay } from '../core/gym-days';
import { addCashMovement, type CashSession, countDrawer } from './drawer';
import {
  employeeName,
  type EmployeeRow,
  livePayouts,
  overlappingPayments,
  payoutDifference,
  type PayoutRow,
  receivedDays,
  refreshCashPayable,
} from './payroll';

/**
 * These names are stored as JSON in the review row and compared again when the owner signs it.
 * Renaming one leaves the stored reviews with the old name.
 */
type Flag =
  | 'turno_firmado'
  | 'sin_turno'
  | 'turno_otra_sede'
  | 'turno_ajeno'
  | 'empleado_inactivo'
  | 'empleado_desconocido'
  | 'puesto_no_pagable'
  | 'posible_doble_pago'
  | 'sin_motivo'
  | 'con_motivo'
  | 'excede_efectivo'
  | 'importe_invalido'
  | 'periodo_invalido'
  | 'sin_permiso'
  | 'incluye_ajuste'
  | 'ajuste_invalido'
  | 'posible_doble_ajuste'
  | 'ajuste_dia_solapado'
  | 'ajuste_tras_sobrepago'
  | 'ajuste_descartado'
  | 'movimiento_duplicado';

/**
 * A missing key means the same as false, so each check returns only what it could judge and the
 * results can be spread together.
 */
type Checks = Partial<Record<Flag, boolean>>;

const flagsOf = (checks: Checks) => (Object.keys(checks) as Flag[]).filter((flag) => checks[flag]);

/**
 * A closed session is found too: its wage is still booked, with a flag. One that is deleted or of
 * another gym counts as missing.
 */
function findDrawer({ store, session }: Bookkeeper, id: string): CashSession | undefined {
  const drawer = store.find(cashRegisterSessions, id);
  return drawer?.gym_id === session.gymId && !drawer.deleted_at ? drawer : undefined;
}

/**
 * Unlike a drawer, a deleted employee is still found, so that the payment is registered under them
 * and `empleado_inactivo` can tell of it.
 */
function findEmployee({ store, session }: Bookkeeper, id: string): EmployeeRow | undefined {
  const employee = store.find(employees, id);
  return employee?.gym_id === session.gymId ? employee : undefined;
}

/** Look before the cash-out is booked. */
function checkDrawer(
  keeper: Bookkeeper,
  { cash_amount, user_id }: PayoutRow,
  drawer: CashSession | undefined,
  employee: EmployeeRow | undefined,
): Checks {
  // The other questions need the drawer. `bookAwaitingWages` asks them when it arrives.
  if (!drawer) return { sin_turno: true };
  // Once booked, the wage would be subtracted from this figure: with 1000 in the drawer, a wage of
  // 600 fits now, but would be compared with 400 afterwards.
  const expected = countDrawer(keeper, drawer).expected_closing_balance;
  return {
    turno_firmado: drawer.closed_at !== null,
    turno_otra_sede: employee !== undefined && employee.branch_id !== null && employee.branch_id !== drawer.branch_id,
    turno_ajeno: drawer.user_id !== user_id,
    excede_efectivo: compareCents(toCents(cash_amount!), toCents(expected)) > 0,
  };
}

/**
 * Has to run before the payroll payment of this payout is stored, or the search for overlapping
 * payments could meet that very payment.
 */
function checkEmployee(
  keeper: Bookkeeper,
  { period_start, period_end }: PayoutRow,
  employee: EmployeeRow | undefined,
): Checks {
  if (!employee) return { empleado_desconocido: true };
  const position = employee.position_id && keeper.store.find(employeePositions, employee.position_id);
  return {
    empleado_inactivo: !employee.is_active || employee.deleted_at !== null,
    puesto_no_pagable: !position || !position.payable_from_cash,
    posible_doble_pago: overlappingPayments(keeper, employee.id, period_start!, period_end!).length > 0,
  };
}

/**
 * Also false for null and NaN, so columns read with `!` may be empty here.
 */
const isAmount = (pesos: number) => Number.isFinite(pesos) && pesos > 0;

function checkFigures(keeper: Bookkeeper, payout: PayoutRow): Checks {
  const { total_amount, cash_amount, period_start, period_end, difference_reason } = payout;
  const days = daysInclusive(period_start!, period_end!);
  // No difference and a difference of zero are the same here. A reason of blanks counts as none,
  // so at most one of `sin_motivo` and `con_motivo` is set.
  const differs = Boolean(payoutDifference(payout));
  const hasReason = Boolean(difference_reason?.trim());
  // These only flag. Cash of 500 for a total of 400 is `importe_invalido` and still leaves the
  // drawer, because both are positive amounts.
  return {
    importe_invalido:
      cash_amount! > total_amount! ||
      [total_amount!, cash_amount!].some((amount) => !isAmount(amount) || roundMoney(amount) !== amount),
    // A day can be paid once it is over.
    periodo_invalido: days < 1 || days > MAX_PAY_PERIOD_DAYS || period_end! >= gymDay(keeper),
    sin_motivo: differs && !hasReason,
    // The cashier was told that the owner would see it.
    con_motivo: differs && hasReason,
  };
}

/** Corrections of days that earlier payouts paid. Marks those that don't hold, so that they settle no day. */
function checkAdjustments(keeper: Bookkeeper, payout: PayoutRow): { checks: Checks; adjustments: string | null } {
  if (payout.adjustments === null) return { checks: {}, adjustments: null };
  const sent = parseJsonList<unknown>(payout.adjustments);
  // Unreadable: the desk sends no empty list.
  if (sent.length === 0) return { checks: { ajuste_invalido: true }, adjustments: payout.adjustments };
  // Read before this payout is stored, so an entry can correct only a payout that came before it.
  const earlier = livePayouts(keeper, payout.employee_id!);
  const found = new Set<Flag>();
  const corrections = new Set<string>();
  // Keeps the number and order of the entries. One that doesn't hold is marked and stored rather
  // than dropped, so the owner can see what was sent.
  const stored = sent.map((raw) => {
    const entry = parseAdjustmentEntry(raw);
    // Only the stored id is lowered here: the match relies on the parsed entry having its id in
    // lower case.
    const corrected = earlier.find(({ id }) => id.toLowerCase() === entry?.payout_id);
    // The corrected day must lie within the period of the payout it names, both ends included.
    const isInPeriod = entry && corrected && corrected.period_start! <= entry.d && entry.d <= corrected.period_end!;
    if (!entry || !corrected || !isInPeriod || !isValidAdjustment(entry)) {
      found.add('ajuste_invalido');
      return raw !== null && typeof raw === 'object' ? { ...raw, invalido: true } : raw;
    }
    found.add(entry.descartado ? 'ajuste_descartado' : 'incluye_ajuste');
    const received = receivedDays(corrected, earlier).get(entry.d);
    const key = adjustmentKey(entry.payout_id, entry.d);
    // Two ways to pay a correction twice: the same payout and day again in this list, or a day
    // that has since received more than the entry starts from, such as 250 against 200. The key is
    // added after the test, or each entry would match itself.
    if (corrections.has(key) || (received && received.c > entry.c_from)) found.add('posible_doble_ajuste');
    corrections.add(key);
    // Another payment over that day may already have settled it. The corrected payout's own
    // payment doesn't count.
    const others = overlappingPayments(keeper, payout.employee_id!, entry.d, entry.d);
    if (others.some(({ id }) => id !== corrected.employee_payment_id)) found.add('ajuste_dia_solapado');
    // A discarded entry pays nothing, so an earlier overpayment matters only for the others.
    if (!entry.descartado && (payoutDifference(corrected) ?? 0) > 0) found.add('ajuste_tras_sobrepago');
    return entry;
  });
  return {
    checks: Object.fromEntries([...found].map((flag) => [flag, true])),
    adjustments: JSON.stringify(stored),
  };
}

/** Takes the wage out of the drawer under the id that the desk gave the movement. */
function bookCashOut(
  keeper: Bookkeeper,
  payout: PayoutRow,
  drawer: CashSession,
  employee: EmployeeRow | undefined,
): void {
  const name = employee ? employeeName(keeper, employee) : 'Empleado desconocido';
  // Dated when the wage was paid, not when it arrived. `addCashMovement` recounts the drawer and
  // marks the movement as late if the cut is signed. The caller makes sure that the id is still
  // free.
  addCashMovement(keeper, {
    id: payout.cash_transaction_id!,
    session_id: drawer.id,
    transaction_type: 'CASH_OUT',
    amount: payout.cash_amount!,
    related_payroll_payout_id: payout.id,
    reason: wagePayoutConcept(name, payout.period_start!, payout.period_end!),
    date_time: payout.paid_at,
  });
}

/**
 * Adds up minutes before dividing: 90 and 45 give 2.25 hours.
 */
const hoursIn = (dayBasis: string | null): number =>
  parseDayBasis(parseJsonList(dayBasis)).reduce((minutes, { m }) => minutes + m, 0) / 60;

function registerDrawerPayment(keeper: Bookkeeper, payout: PayoutRow, employee: EmployeeRow): string {
  const { store, session } = keeper;
  const { total_amount, cash_amount, paid_at, hourly_rate } = payout;
  // Compared in cents. Cash of 300 for a total of 500 leaves the payment partly paid, 500 makes it
  // whole.
  const isWhole = compareCents(toCents(cash_amount!), toCents(total_amount!)) >= 0;
  const hours = hoursIn(payout.day_basis);
  const paymentId = store.insert(employeePayments, {
    gym_id: session.gymId,
    employee_id: employee.id,
    branch_id: employee.branch_id,
    period_start: payout.period_start,
    period_end: payout.period_end,
    base_amount: total_amount,
    net_amount: total_amount,
    paid_amount: cash_amount,
    hourly_rate,
    worked_hours: hourly_rate && hours ? roundHours(hours) : null,
    status: isWhole ? 'PAID' : 'PARTIALLY_PAID',
    source: 'CASH_REGISTER',
    payment_method: 'CASH',
    paid_at,
    paid_by_user_id: session.userId,
  });
  // The first part of the payment. It may name a movement that doesn't exist yet: when the drawer
  // is still unknown, `bookAwaitingWages` writes it later under this id.
  store.insert(employeePaymentDisbursements, {
    gym_id: session.gymId,
    branch_id: employee.branch_id,
    employee_payment_id: paymentId,
    method: 'CASH_REGISTER',
    session_id: payout.session_id,
    cash_transaction_id: payout.cash_transaction_id,
    amount: cash_amount,
    origin: 'RECEPTION',
    created_by_user_id: session.userId,
  });
  return paymentId;
}

/**
 * Columns that the desk left out become null instead of undefined. `checkAdjustments` tests for
 * null to know that there are no corrections.
 */
const EMPTY_PAYOUT = Object.fromEntries(Object.keys(cashPayrollPayouts.columns).map((column) => [column, null])) as {
  [Column in keyof PayoutRow]: null;
};

/** Stores the payout, its cash-out, its payroll payment with the first part, and the flags for the owner. */
export function bookDrawerWage(
  keeper: Bookkeeper,
  sent: Partial<PayoutRow> & Pick<PayoutRow, 'id'>,
  uploaderMayPay: boolean,
): void {
  const { store, session } = keeper;
  // The gym and the user come last, so the session decides them whatever was sent.
  const payout: PayoutRow = { ...EMPTY_PAYOUT, ...sent, gym_id: session.gymId, user_id: session.userId };
  const employee = findEmployee(keeper, payout.employee_id!);
  const drawer = findDrawer(keeper, payout.session_id!);
  // A movement with this id has already taken the money. The payout is stored and flagged, but the
  // drawer pays no second time.
  const isBooked = store.find(cashRegisterTransactions, payout.cash_transaction_id!) !== undefined;
  const corrections = checkAdjustments(keeper, payout);
  // All checks come before the first write, since they compare with the drawer, payouts and
  // payments as they were without this one.
  const flags = flagsOf({
    ...checkDrawer(keeper, payout, drawer, employee),
    ...checkEmployee(keeper, payout, employee),
    ...checkFigures(keeper, payout),
    ...corrections.checks,
    sin_permiso: !uploaderMayPay,
    movimiento_duplicado: isBooked,
  });
  const hasMoney = isAmount(payout.total_amount!) && isAmount(payout.cash_amount!);
  if (drawer && hasMoney && !isBooked) bookCashOut(keeper, payout, drawer, employee);
  // The payroll payment is inserted while these values are built, so its id is there to link.
  // Without a drawer the branch is the employee's until the session arrives.
  store.insert(cashPayrollPayouts, {
    ...payout,
    adjustments: corrections.adjustments,
    branch_id: drawer?.branch_id ?? employee?.branch_id ?? null,
    employee_branch_id: employee?.branch_id ?? null,
    employee_payment_id: employee && hasMoney ? registerDrawerPayment(keeper, payout, employee) : null,
  });
  // Shares the payout's id and is written even without flags, because `bookAwaitingWages` and
  // `reviewPayout` look it up by that id.
  store.insert(cashPayrollPayoutReviews, { id: payout.id, gym_id: session.gymId, flags: JSON.stringify(flags) });
  if (employee) refreshCashPayable(keeper, { id: employee.id });
}

/** Takes the wages out of a drawer whose opening arrives after them. */
export function bookAwaitingWages(keeper: Bookkeeper, sessionId: string): void {
  const { store, session } = keeper;
  // Only payouts whose movement is missing, so a second call takes no wage out twice.
  const awaiting = store.all<PayoutRow>(
    `SELECT * FROM cash_payroll_payouts p WHERE gym_id = ? AND session_id = ? AND deleted_at IS NULL
     AND NOT EXISTS (SELECT 1 FROM cash_register_transactions t WHERE t.id = p.cash_transaction_id)`,
    session.gymId,
    sessionId,
  );
  for (const payout of awaiting) {
    // Each turn sees the wages booked before it: with 1000 in the drawer and two wages of 600, the
    // second is checked against 400 and gets `excede_efectivo`.
    const drawer = findDrawer(keeper, sessionId)!;
    if (!isAmount(payout.cash_amount!)) continue;
    const employee = findEmployee(keeper, payout.employee_id!);
    const review = store.find(cashPayrollPayoutReviews, payout.id)!;
    // The missing session is settled. The flags about employee, figures and corrections stay as
    // they were judged on arrival.
    const others = parseJsonList<Flag>(review.flags).filter((flag) => flag !== 'sin_turno');
    const flags = [...flagsOf(checkDrawer(keeper, payout, drawer, employee)), ...others];
    bookCashOut(keeper, payout, drawer, employee);
    store.update(cashPayrollPayouts, payout.id, { branch_id: drawer.branch_id });
    store.update(cashPayrollPayoutReviews, payout.id, { flags: JSON.stringify(flags) });
  }
}

/**
 * `seen` holds the flags that the reviewer was shown. The first review stands: a second one is
 * refused.
 */
export function reviewPayout(keeper: Bookkeeper, id: string, seen: readonly string[], note: string | null): void {
  const { store, session, clock } = keeper;
  const review = store.find(cashPayrollPayoutReviews, id);
  if (!review) throw new Refusal(404, 'Este pago no tiene nada que revisar.');
  if (review.reviewed_at) throw new Refusal(409, 'Alguien ya revisó este pago.');
  // Flags can change after they were shown: `sin_turno` may have become `excede_efectivo` when the
  // drawer arrived. Signing then would accept something nobody had read.
  if (reviewFlagsKey(parseJsonList(review.flags)) !== reviewFlagsKey(seen))
    throw new Refusal(409, 'Las marcas de este pago cambiaron.');
  store.update(cashPayrollPayoutReviews, id, {
    reviewed_at: clock.iso(),
    reviewed_by_user_id: session.userId,
    review_note: note,
  });
}
