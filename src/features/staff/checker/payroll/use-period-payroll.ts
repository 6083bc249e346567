/** What every active employee earns in a pay period, by salary, schedule and attendance. Live, for all of them at once. */
import { useMemo } from 'react';
import { combineReads, type Read } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { MINUTE_MS } from '@/common/days/time-zones';
import { groupBy } from '@/common/group-by';
import { personFullName } from '@/common/people/person-name';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import type { AttendanceConfig } from '@/common/rules/payroll/attendance-config';
import { type AttendanceRecord, mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import {
  type PayrollDayBreakdown,
  type PayrollPeriodSummary,
  periodDates,
  type RateBasis,
} from '@/common/rules/payroll/period-pay';
import { type EmployeeSchedule, normalizeSchedule } from '@/common/rules/payroll/schedules';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import { type Employee, splitVisibleSalaries, useEmployeeList } from '@/features/staff/records/public/employees';
import { employeeAttendance, employeeSchedules } from '@main/powersync/tables/staff.tables';
import { attendanceCheckerQueryKeys } from '../checker-keys';
import { employeePayOf } from './employee-pay';
import { type PayrollFilters, type PayrollPeriodDates, periodOf } from './payroll-filters';

/**
 * Computes the payroll of a period in the client from the local replica. The hook gathers the
 * staff, the attendance rules, the time zone, a ticking clock and one report with schedules and
 * shifts. When staff, report and rules are there, payrollOf groups the records by employee and
 * lets employeePayOf work out each visible one. A clock tick repeats only that calculation and
 * does not change the key of the report.
 */
export interface EmployeePayrollSummary extends PayrollPeriodSummary {
  employeeId: string;
  employeeName: string;
  position: string;
  hourlyRate: number;
  rateBasis: RateBasis;
  days: readonly PayrollDayBreakdown[];
}

export interface PeriodPayroll {
  summaries: EmployeePayrollSummary[];
  /** Left out, because the viewer may not see their salary. */
  hiddenSalaryEmployees: number;
}

/** Of a shift, for the pay rules: reading fewer columns takes less time. */
export const PAY_RULE_COLUMNS =
  'id, employee_id, work_date, clock_in, clock_out, minutes_late, minutes_worked, status, created_at';

/**
 * The unary plus keeps SQLite from using an index for deleted_at, so that term only filters the
 * rows found by the others.
 */
const SCHEDULES_SQL = `SELECT employee_id, day_of_week, start_time, end_time, is_active, updated_at FROM employee_schedules
  WHERE is_active = 1 AND +deleted_at IS NULL`;

/** Of a period, with the days beside it: their shifts may overlap the first or the last one. */
export const IN_PERIOD = "work_date >= date(?, '-1 day') AND work_date <= date(?, '+1 day') AND +deleted_at IS NULL";

/**
 * Binds the start date first and the end date second. A period from day 5 to day 19 reads the
 * shifts of days 4 to 20.
 */
const ATTENDANCE_SQL = `SELECT ${PAY_RULE_COLUMNS} FROM employee_attendance WHERE ${IN_PERIOD}`;

/** Shifts end and days pass without any change in the replica. */
export const PAYROLL_CLOCK_MS = 5 * MINUTE_MS;

interface PeriodInput {
  employees: readonly Employee[];
  schedules: readonly EmployeeSchedule[];
  attendance: readonly AttendanceRecord[];
  config: AttendanceConfig;
  period: PayrollPeriodDates;
  timeZone: string;
  /**
   * Passed in and not read from the clock inside, so the same input gives the same payroll.
   */
  now: number;
}

function payrollOf({ employees, schedules, attendance, config, period, timeZone, now }: PeriodInput): PeriodPayroll {
  // Only employees whose salary the viewer may see are computed; the others survive as a number,
  // so the screen can tell that rows are left out.
  const { visible, hidden } = splitVisibleSalaries(employees);
  // Grouping once avoids searching all schedules and shifts again for every employee.
  const schedulesOf = groupBy(schedules, ({ employeeId }) => employeeId);
  const attendanceOf = groupBy(attendance, ({ employeeId }) => employeeId);
  const dates = periodDates(period.startDate, period.endDate);
  const summaries = visible.map((employee) => {
    const { id, position } = employee;
    // An employee without schedules or shifts still gets a summary, computed from empty lists.
    const { rateBasis, days, summary } = employeePayOf(employee, {
      dates,
      schedules: schedulesOf.get(id) ?? [],
      attendances: attendanceOf.get(id) ?? [],
      config,
      timeZone,
      now,
    });
    // The spread comes first, so the named fields win over any of the same name in the summary.
    return {
      ...summary,
      days,
      employeeId: id,
      employeeName: personFullName(employee.user ?? {}),
      position,
      hourlyRate: rateBasis.hourlyRate,
      rateBasis,
    };
  });
  return { summaries, hiddenSalaryEmployees: hidden };
}

export function usePeriodPayroll(filters: PayrollFilters): Read<PeriodPayroll> {
  const { startDate, endDate } = periodOf(filters);
  const timeZone = useGymTimeZone();
  const now = useClockTick(PAYROLL_CLOCK_MS);
  const config = useAttendanceConfig();
  // The search narrows the staff before the calculation, so totals made from the summaries cover
  // just the employees found. Someone no longer active does not appear, even with shifts in the
  // period.
  const staff = useEmployeeList({ isActive: true, unpaginated: true, globalFilter: filters.employeeSearch });
  // Several thousand values: a live list would be read and converted twice on opening.
  const records = useReport(
    [...attendanceCheckerQueryKeys.attendance(startDate, endDate), timeZone],
    async () => {
      // The rows are converted with the time zone inside the read, which is why the zone is part
      // of the key: times converted for one zone must not serve another.
      const [schedules, shifts] = await Promise.all([
        readRows(SCHEDULES_SQL),
        readRows(ATTENDANCE_SQL, [startDate, endDate]),
      ]);
      return {
        schedules: schedules.map(normalizeSchedule),
        attendance: shifts.map((row) => mapAttendanceRow(row, timeZone)),
      };
    },
    { tables: [employeeSchedules, employeeAttendance] },
  );
  const { data: rules, isLoading: isConfigLoading } = config;
  const [employees, known] = [staff.data?.employees, records.data];
  // Waits for the rules to finish loading, so no pay shows that the real rules would change a
  // moment later. The dates are listed as separate values because an object built on each render
  // would defeat the memo.
  const data = useMemo(
    () =>
      employees && known && !isConfigLoading
        ? payrollOf({ employees, ...known, config: rules, period: { startDate, endDate }, timeZone, now })
        : undefined,
    [employees, known, rules, isConfigLoading, startDate, endDate, timeZone, now],
  );
  const all = combineReads({ staff, records });
  // The config is not among the combined reads, so its loading is added by hand. After an error
  // the data is withheld, even if the memo still holds a payroll.
  return { ...all, data: all.error ? undefined : data, isLoading: all.isLoading || isConfigLoading };
}
