/** What an employee has earned and nobody has paid: named by every dialog after which it would change or be forgotten. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, calendarDay, type DayString } from '@/common/days/calendar-days';
import { type Pesos, sumMoney } from '@/common/money/cents';
import { isMaskedAmount } from '@/common/money/money-display';
import { personFullName } from '@/common/people/person-name';
import { readRow, readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import type { AttendanceConfig } from '@/common/rules/payroll/attendance-config';
import { mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import {
  computeDayAdjustments,
  parsePaidAdjustments,
  type PayoutAdjustmentEntry,
  wagePayoutRecordOf,
} from '@/common/rules/payroll/day-adjustments';
import { computePeriodDays, hourlyRateBasis, type PayrollPeriod, periodDates } from '@/common/rules/payroll/period-pay';
import { normalizeSchedule, type ScheduleSlot } from '@/common/rules/payroll/schedules';
import { type UnpaidPeriod, unpaidPeriods } from '@/common/rules/payroll/unpaid-days';
import { PAYS_WAGES } from '@/common/rules/payroll/wage-rules';
import { MAX_PAY_PERIOD_DAYS } from '@/common/rules/payroll/wage-suggestion';
import { quotedCodes } from '@/common/text/sql-lists';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import { EMPLOYEE_SELECT_SQL, mapEmployeeRow } from '@/features/staff/records/public/employee-record';
import { salaryOrNull } from '@/features/staff/records/public/employees';
import type { SqlRow } from '@main/bridge/types/db.types';
import {
  cashPayrollPayouts,
  employeeAttendance,
  employeePayments,
  employeePositions,
  employees,
  employeeSalaries,
  employeeSchedules,
} from '@main/powersync/tables/staff.tables';
import { rolePermissions, roles, userRoles } from '@main/powersync/tables/users.tables';

/** What a dialog is about to change. */
export interface PayChange {
  schedules?: readonly ScheduleSlot[];
  monthlySalary?: Pesos | null;
}

export interface UnpaidWages {
  name: string;
  /** Whose salary it is: everybody sees their own. */
  userId: string | null;
  /** Null where the viewer receives neither the salary nor the payments, so that nothing can be said. */
  periods: readonly UnpaidPeriod[] | null;
  /** The same for some days only. */
  periodsWithin: (span: PayrollPeriod) => readonly UnpaidPeriod[];
  /** Those that end before a day. */
  periodsBefore: (day: DayString) => readonly UnpaidPeriod[];
  /** What the same days come to after a change. */
  payAfter: (change: PayChange) => Pesos;
  /** Of days paid from the drawer, which only a later payment from the drawer can pay. */
  corrections: readonly PayoutAdjustmentEntry[];
  /** Those of a new payment's days that reception is offered all the same. */
  correctionsBesides: (payment: PayrollPeriod) => readonly PayoutAdjustmentEntry[];
  /** Those that end with a payout: what its days still have to get, and what it paid for earlier ones. */
  correctionsOf: (payoutId: string) => readonly PayoutAdjustmentEntry[];
}

export const sumOfPeriods = (periods: readonly UnpaidPeriod[]): Pesos => sumMoney(periods.map(({ pay }) => pay));

const IS_PAID_FROM_DRAWER = `SELECT 1 FROM "EMPLOYEES" e JOIN employee_positions p ON p.id = e.position_id
  WHERE e.id = ? AND e.is_active = 1 AND p.payable_from_cash = 1 AND p.deleted_at IS NULL
    AND NOT EXISTS (SELECT 1 FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id JOIN role_permissions rp ON rp.role_id = r.id
      WHERE ur.user_id = e.user_id AND +ur.deleted_at IS NULL AND +r.deleted_at IS NULL AND +r.is_active = 1
        AND +rp.deleted_at IS NULL AND rp.is_active = 1
        AND rp.module || ':' || rp.access_level IN (${quotedCodes(PAYS_WAGES)}))`;

async function readWageRecord(employeeId: string, from: DayString, zone: string) {
  const since = [employeeId, from];
  const [employee, payable, schedules, shifts, payments, payouts] = await Promise.all([
    readRow(`${EMPLOYEE_SELECT_SQL} WHERE e.id = ?`, [employeeId]),
    readRow(IS_PAID_FROM_DRAWER, [employeeId]),
    readRows('SELECT * FROM employee_schedules WHERE employee_id = ? AND +deleted_at IS NULL', [employeeId]),
    readRows(
      `SELECT id, employee_id, work_date, clock_in, clock_out, minutes_late, minutes_worked, status, created_at
       FROM employee_attendance WHERE employee_id = ? AND work_date >= ? AND +deleted_at IS NULL ORDER BY work_date`,
      since,
    ),
    readRows(
      `SELECT period_start, period_end FROM employee_payments
       WHERE employee_id = ? AND period_end >= ? AND +status <> 'CANCELLED' AND +deleted_at IS NULL`,
      since,
    ),
    readRows(
      'SELECT * FROM cash_payroll_payouts WHERE employee_id = ? AND period_end >= ? AND +deleted_at IS NULL',
      since,
    ),
  ]);
  const wages = payouts.map(wagePayoutRecordOf);
  return {
    employee: employee && mapEmployeeRow(employee),
    isPaidFromDrawer: payable !== null,
    schedules: schedules.map(normalizeSchedule),
    attendance: shifts.map((row) => mapAttendanceRow(row, zone)),
    // A wage that this computer paid from the drawer has no payroll payment until the server has booked it.
    payments: [...payments.map(periodOf), ...wages.filter(({ voidedAt }) => !voidedAt)],
    payouts: wages,
  };
}

const periodOf = (row: SqlRow): PayrollPeriod => ({
  periodStart: calendarDay(String(row.period_start)) ?? '',
  periodEnd: calendarDay(String(row.period_end)) ?? '',
});

type WageRecord = Awaited<ReturnType<typeof readWageRecord>>;

function unpaidWagesOf(
  { employee, isPaidFromDrawer, schedules, attendance, payments, payouts }: WageRecord,
  config: AttendanceConfig,
  today: DayString,
  timeZone: string,
): UnpaidWages {
  const dates = periodDates(attendance[0]?.date ?? '', today);
  const salary = salaryOrNull(employee?.monthlySalary);
  const periodsWith = (change: PayChange, among = dates) => {
    // Saved now, it no longer counts how late people were by the week before.
    const week = change.schedules?.map((slot) => ({ ...slot, updatedAt: new Date() })) ?? schedules;
    const { hourlyRate } = hourlyRateBasis(change.monthlySalary === undefined ? salary : change.monthlySalary, week);
    const input = { dates: among, schedules: week, attendances: attendance, hourlyRate, config, timeZone };
    return unpaidPeriods(computePeriodDays(input), payments, hourlyRate);
  };
  const periodsOn = (isMeant: (day: DayString) => boolean) => periodsWith({}, dates.filter(isMeant));
  const shared = { hoy: today, proyeccion: [], payouts, horarios: schedules, checadas: attendance, zona: timeZone };
  const { candidatos } = computeDayAdjustments({ ...shared, configBase: config });
  const corrections = candidatos.map(({ entrada }) => entrada);
  return {
    name: personFullName(employee?.user ?? {}),
    userId: employee?.userId ?? null,
    periods: isMaskedAmount(employee?.monthlySalary) ? null : periodsWith({}),
    periodsWithin: ({ periodStart, periodEnd }) => periodsOn((day) => periodStart <= day && day <= periodEnd),
    periodsBefore: (firstDay) => periodsOn((day) => day < firstDay),
    payAfter: (change) => sumOfPeriods(periodsWith(change)),
    corrections,
    correctionsBesides(payment) {
      // The drawer pays again once the first day after all payments is over, which may be too late for a correction.
      const paidUntil = [payment, ...payments]
        .map(({ periodEnd }) => periodEnd)
        .toSorted()
        .at(-1)!;
      return candidatos
        .filter(({ vence }) => isPaidFromDrawer && addDaysToDay(paidUntil, 1) < vence)
        .map(({ entrada }) => entrada)
        .filter(({ d }) => payment.periodStart <= d && d <= payment.periodEnd);
    },
    correctionsOf: (payoutId) => [
      ...corrections.filter(({ payout_id }) => payout_id === payoutId.toLowerCase()),
      ...parsePaidAdjustments(payouts.find(({ id }) => id === payoutId)?.adjustments).filter(
        ({ descartado }) => !descartado,
      ),
    ],
  };
}

/** The wages of the employees that `readIds` finds, as far back as one can be paid. */
function useWagesOf(key: string, readIds: () => Promise<readonly string[]>, enabled: boolean): Read<UnpaidWages[]> {
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  const { data: config, isLoading: isConfigLoading } = useAttendanceConfig();
  const from = addDaysToDay(today, 1 - MAX_PAY_PERIOD_DAYS);
  const read = useReport(
    ['unpaidWages', key, from, zone],
    async () => Promise.all((await readIds()).map((id) => readWageRecord(id, from, zone))),
    {
      tables: [
        employees,
        employeePositions,
        employeeSalaries,
        employeeSchedules,
        employeeAttendance,
        employeePayments,
        cashPayrollPayouts,
        userRoles,
        roles,
        rolePermissions,
      ],
      enabled,
    },
  );
  return useMemo(() => {
    const wages = mapRead(read, (records) =>
      isConfigLoading ? undefined : records.map((record) => unpaidWagesOf(record, config, today, zone)),
    );
    return { ...wages, isLoading: wages.isLoading || (enabled && isConfigLoading) };
  }, [read, config, isConfigLoading, enabled, today, zone]);
}

export function useUnpaidWages(employeeId: string | null): Read<UnpaidWages> {
  const read = useWagesOf(`employee ${employeeId}`, async () => [employeeId!], employeeId !== null);
  return useMemo(() => mapRead(read, ([wages]) => wages!), [read]);
}

/** Of all who have the position. */
export const useUnpaidWagesOfPosition = (positionId: string | null): Read<UnpaidWages[]> =>
  useWagesOf(
    `position ${positionId}`,
    async () => {
      const staff = await readRows(
        'SELECT id FROM "EMPLOYEES" WHERE position_id = ? AND is_active = 1 AND deleted_at IS NULL',
        [positionId],
      );
      return staff.map(({ id }) => String(id));
    },
    positionId !== null,
  );
