/** What the wages screens read, and what they make of it. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import type { Pesos } from '@/common/money/cents';
import { type AttendanceRecord, mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import {
  type DayAdjustments,
  dayAdjustmentsFor,
  earliestAttendanceDay,
  parseRecentCashPeriods,
  type WageEmployee,
  type WagePayoutRecord,
  wagePayoutRecordOf,
  wageSuggestionFor,
} from '@/common/rules/payroll/day-adjustments';
import { type DayPayRules, hourlyRateFromSalary } from '@/common/rules/payroll/period-pay';
import { type EmployeeSchedule, normalizeSchedule, type ScheduleSlot } from '@/common/rules/payroll/schedules';
import { lastPaidPeriodEnd } from '@/common/rules/payroll/wage-rules';
import { cashPayPeriodState, MAX_PAY_PERIOD_DAYS, type WageSuggestion } from '@/common/rules/payroll/wage-suggestion';
import { sqlSpanishOrder } from '@/common/text/collation';
import { placeholders } from '@/common/text/sql-lists';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { CashPayableEmployee } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { cashPayableEmployees } from '@main/powersync/tables/staff.tables';

/**
 * Built by payableEmployeesOf from an employee's row and payouts. Its periodo depends on the day
 * given as hoy, so the list must be built again when the day changes.
 */
export interface WagePayableEmployee extends WageEmployee {
  id: string;
  fullName: string;
  positionName: string | null;
  /** Null: none was entered. */
  monthlySalary: Pesos | null;
  lastPeriodEnd: string | null;
}

/**
 * payableEmployeesOf keeps the order of its input, so the names stay sorted as they are here.
 */
export const PAYABLE_READ = {
  sql: `SELECT * FROM cash_payable_employees WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('full_name')}`,
  transform: (row: SqlRow): CashPayableEmployee => recordOf(cashPayableEmployees, row),
};

/**
 * Only deleted payouts are left out. Voided ones are read too, whereas the check in payOnce skips
 * both.
 */
export const PAYOUTS_READ = {
  sql: 'SELECT * FROM cash_payroll_payouts WHERE deleted_at IS NULL',
  transform: wagePayoutRecordOf,
};

/**
 * Joins the two reads in memory. The raw recentCashPeriods is taken out of the employee and comes
 * back parsed as periodosRecientes, and the period is worked out from the same payouts that the
 * result carries.
 */
export function payableEmployeesOf(
  employees: readonly CashPayableEmployee[],
  payouts: readonly WagePayoutRecord[],
  hoy: DayString,
): WagePayableEmployee[] {
  // Grouped once, so that each employee needs a lookup and not a pass over all payouts.
  const payoutsOf = groupBy(payouts, ({ employeeId }) => employeeId);
  return employees.map(({ recentCashPeriods, ...employee }) => {
    // An employee without payouts gets an empty list, never undefined.
    const own = payoutsOf.get(employee.id) ?? [];
    return {
      ...employee,
      periodosRecientes: parseRecentCashPeriods(recentCashPeriods),
      payouts: own,
      periodo: cashPayPeriodState({ ...employee, hoy, payouts: own }),
    };
  });
}

/**
 * The placeholders of the ids come first in the condition, so every query that uses it must pass
 * the ids before its other parameters. In SQLite the unary plus keeps deleted_at from being
 * matched to an index, which leaves employee_id to narrow the search.
 */
const inList = (ids: readonly string[]) => `employee_id IN (${placeholders(ids)}) AND +deleted_at IS NULL`;

/** Without any payment, the drawer begins with a month that may not be the first one worked. */
const isNeverPaid = (employee: WagePayableEmployee) => lastPaidPeriodEnd(employee) === null;

/**
 * The same reads serve all employees, from the first day that any of them needs until yesterday. Shifts of the days beside
 * these may overlap the first or the last one.
 */
export function figureReads(employees: readonly WagePayableEmployee[], hoy: DayString, zona: string) {
  // Sorted so that the same employees give the same parameters, in whatever order they are listed.
  const ids = employees.map(({ id }) => id).sort();
  const neverPaid = employees.filter(isNeverPaid).map(({ id }) => id);
  const yesterday = addDaysToDay(hoy, -1);
  const firstDays = employees.map((employee) => earliestAttendanceDay(employee, hoy));
  // Days are written as year, month and day, so sorting them as text sorts them by date. Yesterday
  // is in the list for two reasons: there is a first element even without employees, and the range
  // never starts later than yesterday. With hoy 2026-03-10 and first days 2026-03-04 and
  // 2026-03-07, from is 2026-03-04.
  const from = [yesterday, ...firstDays].sort()[0]!;
  // In that example attendance is read from 2026-03-03 to 2026-03-10, both included, which is one
  // day more on each side. The earlier days reach back MAX_PAY_PERIOD_DAYS from hoy, leave hoy
  // itself out, and are asked only for employees who were never paid.
  return {
    schedules: {
      sql: `SELECT * FROM employee_schedules WHERE ${inList(ids)}`,
      params: ids,
      transform: normalizeSchedule,
    },
    attendance: {
      sql: `SELECT * FROM employee_attendance WHERE ${inList(ids)} AND work_date >= ? AND work_date <= ?`,
      params: [...ids, addDaysToDay(from, -1), hoy],
      // The time zone is bound into the transform and not into the parameters, so another zone
      // needs new reads even though the SQL is the same.
      transform: (row: SqlRow) => mapAttendanceRow(row, zona),
    },
    earlierDays: {
      sql: `SELECT DISTINCT employee_id, work_date FROM employee_attendance WHERE ${inList(neverPaid)}
        AND work_date >= ? AND work_date < ? ORDER BY work_date`,
      params: [...neverPaid, addDaysToDay(hoy, -MAX_PAY_PERIOD_DAYS), hoy],
      // DISTINCT has already merged the shifts of a day, so two shifts on one day arrive as a
      // single entry.
      transform: ({ employee_id, work_date }: SqlRow) => ({ employeeId: String(employee_id), day: String(work_date) }),
    },
  };
}

export interface EmployeeWageFigures {
  /**
   * Empty when the employee has no schedule.
   */
  horarios: readonly ScheduleSlot[];
  /** Pesos an hour. */
  tarifa: number;
  /** Null unless there is something to pay from the drawer. */
  sugerido: WageSuggestion | null;
  /**
   * Kept apart from the suggestion; the list of employees adds its importeCents to the suggested
   * amount.
   */
  ajuste: DayAdjustments;
  /** Worked before the first day that the drawer offers, and never paid. */
  diasSinOfrecer: readonly DayString[];
}

/**
 * The three lists are the results of figureReads and belong to the same employees, hoy and zona as
 * the rest. An employee without rows in one of them is counted with an empty list, so a read that
 * has not finished must not be passed as empty.
 */
interface WageFiguresInput {
  employees: readonly WagePayableEmployee[];
  schedules: readonly EmployeeSchedule[];
  attendance: readonly AttendanceRecord[];
  earlierDays: readonly { employeeId: string; day: DayString }[];
  config: DayPayRules;
  hoy: DayString;
  zona: string;
}

/** By employee. */
export function wageFiguresOf(input: WageFiguresInput): Map<string, EmployeeWageFigures> {
  const { employees, config, hoy, zona } = input;
  const schedulesOf = groupBy(input.schedules, ({ employeeId }) => employeeId);
  const shiftsOf = groupBy(input.attendance, ({ employeeId }) => employeeId);
  const earlierDaysOf = groupBy(input.earlierDays, ({ employeeId }) => employeeId);
  return new Map(
    employees.map((empleado) => {
      const horarios = schedulesOf.get(empleado.id) ?? [];
      // The rate needs the schedules as well as the salary, so it comes after them and before the
      // suggestion that uses it.
      const tarifa = hourlyRateFromSalary(empleado.monthlySalary, horarios);
      // The suggestion and the adjustments start from the same shifts. These can go further back
      // than this employee needs, because the read begins at the earliest day of all employees.
      const shared = { empleado, horarios, checadas: shiftsOf.get(empleado.id) ?? [], config, zona };
      const sugerido = wageSuggestionFor({ ...shared, tarifa });
      const worked = (earlierDaysOf.get(empleado.id) ?? []).map(({ day }) => day);
      // Compared as text, which works for days in this form. With a periodStart of 2026-03-01,
      // 2026-02-28 is kept and 2026-03-01 is not, since the drawer offers it. For employees who
      // were paid before, figureReads asks for no earlier days, so their list is empty.
      const diasSinOfrecer = worked.filter((day) => day < empleado.periodo.periodStart);
      const ajuste = dayAdjustmentsFor({ ...shared, hoy });
      return [empleado.id, { horarios, tarifa, sugerido, ajuste, diasSinOfrecer }];
    }),
  );
}
