/**
 * The staff's pay. Most people get a transfer twice a month. Cleaning and maintenance are paid on Saturdays from the
 * drawer, and the owner looks at those wages on Tuesdays.
 */
import { addDaysToDay, type DayString, weekdayOf } from '@/common/days/calendar-days';
import { fromCents, sumCents, toCents } from '@/common/money/cents';
import { parseJsonList } from '@/common/powersync/rows';
import { ATTENDANCE_CONFIG_DEFAULTS } from '@/common/rules/payroll/attendance-config';
import { hourlyRateFromSalary, monthEndOf, periodDates, shiftHours } from '@/common/rules/payroll/period-pay';
import { normalizeSchedule, scheduleOn } from '@/common/rules/payroll/schedules';
import { freezeSchedules, payRulesFromConfig } from '@/common/rules/payroll/wage-suggestion';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { employeePayments } from '@main/powersync/tables/staff.tables';
import { countDrawer } from '../books/drawer';
import { bookDrawerWage, reviewPayout } from '../books/drawer-wages';
import {
  coverRest,
  type EmployeeRow,
  livePayouts,
  markPaymentPaid,
  type PaymentRow,
  refreshCashPayable,
  registerPayment,
} from '../books/payroll';
import type { Bookkeeper } from '../core/bookkeeper';
import type { DemoBuilder } from './builder';
import { branchKeyOf, type Essentials } from './essentials';
import type { Till } from './till';

/**
 * Plans the pay of the last hundred days as dated entries on the till: transfers on the 15th and
 * at month end, drawer wages on Saturdays, and the owner's settlement on Tuesdays. The amounts are
 * worked out inside the callbacks, from what the books hold when these run. A drawer wage starts
 * where the previous one ended and is limited by the cash then in the drawer, so the entries
 * depend on running in the order of their times.
 */
const PAY_DAYS = 100;
/** Minutes after midnight. */
const [TRANSFERRED_AT, PAID_FROM_DRAWER_AT, REVIEWED_AT] = [1050, 780, 600];
const SATURDAY = 6;
const TUESDAY = 2;

const OWNER = 'direccion@animo.example';
const MANAGER = 'gerencia@animo.example';

/**
 * An employee with the monthly salary and the cash flag of the position, which decides between
 * drawer and transfer.
 */
interface Paid extends EmployeeRow {
  salary: number;
  payable_from_cash: number;
}

/**
 * The inner joins leave out whoever has no position or no salary above zero. The fixed order
 * matters, because `planPayroll` picks its special cases by index.
 */
const readStaff = ({ store }: DemoBuilder) =>
  store.all<Paid>(
    `SELECT e.*, s.monthly_salary AS salary, p.payable_from_cash FROM "EMPLOYEES" e
     JOIN employee_salaries s ON s.employee_id = e.id AND s.monthly_salary > 0
     JOIN employee_positions p ON p.id = e.position_id WHERE e.is_active = 1 AND e.deleted_at IS NULL ORDER BY e.rowid`,
  );

/** What the schedule gives for the days, as if everybody had come. */
function wageOf({ store }: Bookkeeper, { id, salary }: Paid, start: DayString, end: DayString) {
  const schedules = store.all('SELECT * FROM employee_schedules WHERE employee_id = ?', id).map(normalizeSchedule);
  const rate = hourlyRateFromSalary(salary, schedules);
  // One entry for each day with working hours: the day, its minutes and its pay in cents. Eight
  // hours at 50 give 480 minutes and 40000 cents. Pay is converted to cents day by day, so the
  // total matches the sum of the listed days exactly.
  const days = periodDates(start, end).flatMap((d) => {
    const slot = scheduleOn(schedules, d);
    const hours = slot ? shiftHours(slot.startTime, slot.endTime) : 0;
    return hours > 0 ? [{ d, m: hours * 60, c: toCents(hours * rate) }] : [];
  });
  const rules = { ...payRulesFromConfig(ATTENDANCE_CONFIG_DEFAULTS), horarios: freezeSchedules(schedules) };
  return { rate, days, rules, amount: fromCents(sumCents(days.map(({ c }) => c))) };
}

/**
 * Pays half the monthly salary, whatever the number of days. A payday of 2024-02-15 covers the 1st
 * to the 15th, and 2024-02-29 covers the 16th to the 29th. Without approval the payment is
 * registered but not marked as paid.
 */
function payByTransfer(keeper: Bookkeeper, employee: Paid, payday: DayString, isApproved: boolean): void {
  const isFirstHalf = payday.endsWith('-15');
  const id = registerPayment(
    keeper,
    employee,
    {
      employeeId: employee.id,
      periodStart: `${payday.slice(0, 8)}${isFirstHalf ? '01' : '16'}`,
      periodEnd: payday,
      baseAmount: employee.salary / 2,
      paymentMethod: 'TRANSFER',
    },
    // A user of the demo may have paid it already.
    true,
  );
  if (isApproved) markPaymentPaid(keeper, keeper.store.find(employeePayments, id)!, {});
}

/**
 * Departures from the proposed wage. Left empty, the proposal is paid in full as far as the cash
 * allows.
 */
interface DrawerWage {
  /** Agreed beyond the proposal. */
  extra?: number;
  reason?: string;
  /** The part that the cashier could do without. */
  share?: number;
}

/** As much as the drawer holds. */
function payFromDrawer(
  demo: DemoBuilder,
  keeper: Bookkeeper,
  employee: Paid,
  sessionId: string,
  day: DayString,
  { extra = 0, reason, share = 1 }: DrawerWage = {},
) {
  // The first payout listed is taken for the latest, and the new period starts the day after it
  // ended. A week that was skipped for lack of cash is therefore included in the next wage. A
  // first wage covers the seven days before the payday.
  const [last] = livePayouts(keeper, employee.id);
  const period_start = last ? addDaysToDay(last.period_end!, 1) : addDaysToDay(day, -7);
  const period_end = addDaysToDay(day, -1);
  const { rate, days, rules, amount } = wageOf(keeper, employee, period_start, period_end);
  const drawer = keeper.store.find(cashRegisterSessions, sessionId)!;
  // Rounded down to a multiple of 50: an expected balance of 1,234 counts as 1,200.
  const held = Math.floor(countDrawer(keeper, drawer).expected_closing_balance / 50) * 50;
  const total_amount = amount + extra;
  // The share is rounded up to a multiple of 50, but never exceeds the total or the cash held. Of
  // a total of 1,830, a share of 0.6 is 1,098 and becomes 1,100; a full share would round to 1,850
  // and is cut back to 1,830.
  const cash_amount = Math.min(total_amount, held, Math.ceil((total_amount * share) / 50) * 50);
  // Nothing is booked from a closed drawer or for less than 300 in cash.
  if (drawer.closed_at || cash_amount < 300) return;
  bookDrawerWage(
    keeper,
    {
      id: demo.newId(),
      session_id: sessionId,
      employee_id: employee.id,
      period_start,
      period_end,
      total_amount,
      cash_amount,
      suggested_amount: amount,
      hourly_rate: rate,
      pay_rules: JSON.stringify(rules),
      difference_reason: reason,
      day_basis: JSON.stringify(days),
      cash_transaction_id: demo.newId(),
      paid_at: keeper.clock.iso(),
    },
    true,
  );
}

/** The owner has seen the wages of earlier weeks, and paid what the drawers lacked. */
function settleDrawerWages(keeper: Bookkeeper): void {
  const { store } = keeper;
  for (const { id, flags } of store.all<{ id: string; flags: string }>(
    "SELECT id, flags FROM cash_payroll_payout_reviews WHERE reviewed_at IS NULL AND flags <> '[]'",
  ))
    reviewPayout(keeper, id, parseJsonList(flags), null);
  // The rest is subtracted in cents, so that no floating-point remainder is left in the amount.
  for (const payment of store.all<PaymentRow>("SELECT * FROM employee_payments WHERE status = 'PARTIALLY_PAID'"))
    coverRest(keeper, payment, {
      method: 'TRANSFER',
      amount: fromCents(toCents(payment.net_amount!) - toCents(payment.paid_amount!)),
    });
}

/** What the owner finds to look at, by employee. */
const LATEST_WAGES: readonly DrawerWage[] = [
  { extra: 150 },
  { share: 0.6 },
  { extra: 200, reason: 'Cubrió una tarde más' },
];

/**
 * The accounts of owner and manager must exist already. Employees keep the order of `readStaff` in
 * both groups.
 */
export function planPayroll(demo: DemoBuilder, gym: Essentials, till: Till): void {
  const staff = readStaff(demo);
  const fromDrawer = staff.filter(({ payable_from_cash }) => payable_from_cash);
  const byTransfer = staff.filter((one) => !fromDrawer.includes(one));
  const [owner, manager] = [gym.accounts[OWNER]!, gym.accounts[MANAGER]!];
  const days = demo.daysToFill(PAY_DAYS);
  const isPayday = (day: DayString) => day.endsWith('-15') || day === monthEndOf(day);
  // The latest payday and Saturday count only if their pay hour is still to be filled; the open
  // cases are placed there.
  const lastPayday = days.findLast((day) => isPayday(day) && demo.isToFill(day, TRANSFERRED_AT));
  const lastSaturday = days.findLast((day) => weekdayOf(day) === SATURDAY && demo.isToFill(day, PAID_FROM_DRAWER_AT));

  // With 4 employees, the last Saturday in the list gives places 0, 1, 2, 3 and the one before
  // gives 1, 2, 3, 0. The place is added as minutes to the time of payment, which sets who draws
  // on the cash first.
  const saturdays = days.filter((day) => weekdayOf(day) === SATURDAY);
  /** Each week somebody else comes first, because the drawer may not hold enough for all. */
  const placeOf = (index: number, day: DayString) =>
    (index + saturdays.length - saturdays.indexOf(day) - 1) % fromDrawer.length;

  for (const day of days) {
    if (isPayday(day) && demo.isToFill(day, TRANSFERRED_AT))
      byTransfer.forEach((employee, index) => {
        // On the latest payday the employees at index 2, 7, 12 and so on stay unapproved, which
        // leaves the owner something to do.
        const isApproved = day !== lastPayday || index % 5 !== 2;
        till.plan(demo.at(day, TRANSFERRED_AT), owner, (keeper) => payByTransfer(keeper, employee, day, isApproved));
      });
    if (weekdayOf(day) === SATURDAY && demo.isToFill(day, PAID_FROM_DRAWER_AT))
      fromDrawer.forEach((employee, index) => {
        const shift = till.shifts.at(branchKeyOf(gym, employee.branch_id), day, PAID_FROM_DRAWER_AT);
        const special = day === lastSaturday ? LATEST_WAGES[index] : undefined;
        // No wage is planned if the employee's branch has no shift at that hour. The fourth
        // employee's wage is booked by the manager instead of the cashier.
        if (shift)
          till.plan(
            demo.at(day, PAID_FROM_DRAWER_AT + placeOf(index, day)),
            index === 3 ? manager : shift.cashier,
            (keeper) => payFromDrawer(demo, keeper, employee, shift.id, day, special),
          );
      });
    // The latest Saturday still waits.
    const isSettled = lastSaturday !== undefined && addDaysToDay(day, -3) < lastSaturday;
    // If the latest Saturday is the 14th, Tuesday the 10th is settled, since the 7th lies before
    // it. Tuesday the 17th is not, since three days earlier is the 14th itself.
    if (weekdayOf(day) === TUESDAY && isSettled && demo.isToFill(day, REVIEWED_AT))
      till.plan(demo.at(day, REVIEWED_AT), owner, settleDrawerWages);
  }
  till.plan(new Date(demo.now).toISOString(), owner, (keeper) => refreshCashPayable(keeper));
}
