/** One employee's pay period day by day, live. The payment that is registered from it has the same figures. */
import { useMemo } from 'react';
import { mapRead, type Read, ReadError } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { isMaskedAmount } from '@/common/money/money-display';
import { personFullName } from '@/common/people/person-name';
import { useRows } from '@/common/replica/use-rows';
import { mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import { periodDates, type RateBasis } from '@/common/rules/payroll/period-pay';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import { type EmployeeWithSchedules, useEmployeeDetail } from '@/features/staff/records/public/employees';
import type { SqlRow } from '@main/bridge/types/db.types';
import { attendanceCheckerQueryKeys } from '../checker-keys';
import { type EmployeePay, employeePayOf } from '../payroll/employee-pay';
import type { PayrollPeriodDates } from '../payroll/payroll-filters';
import { IN_PERIOD, PAY_RULE_COLUMNS, PAYROLL_CLOCK_MS } from '../payroll/use-period-payroll';

/**
 * The pay of one employee with the rate moved from the top level into `employee`, where both the
 * dialog and the payment's breakdown read it.
 */
export interface EmployeePeriodDetail extends Omit<EmployeePay, 'rateBasis'> {
  employee: { id: string; name: string; position: string; rateBasis: RateBasis };
}

/**
 * Built from the same columns and period condition as the payroll of all employees, so both work
 * from the same fields. The parameters go in the order id, start, end.
 */
const ATTENDANCE_SQL = `SELECT ${PAY_RULE_COLUMNS} FROM employee_attendance
  WHERE employee_id = ? AND ${IN_PERIOD}`;

/**
 * Created once, so that the error keeps its identity from render to render.
 */
const HIDDEN_SALARY = new ReadError(
  'No puedes ver el sueldo de este empleado (permiso de Nómina u otra sucursal), así que su nómina no se calcula aquí.',
);

/** Null when the employee is gone. */
export function useEmployeePeriodDetail(
  employeeId: string | null,
  { startDate, endDate }: PayrollPeriodDates,
): Read<EmployeePeriodDetail | null> {
  const timeZone = useGymTimeZone();
  // A dependency of the memo below, so the figures are computed again at every tick even when no
  // row has changed.
  const now = useClockTick(PAYROLL_CLOCK_MS);
  const { data: config, isLoading: isConfigLoading } = useAttendanceConfig();
  const employee = useEmployeeDetail(employeeId);
  // The time zone belongs in the key because the rows are converted with it as they are read.
  // Without an employee the query stays off.
  const attendance = useRows(
    [...attendanceCheckerQueryKeys.attendance(startDate, endDate), employeeId, timeZone],
    ATTENDANCE_SQL,
    [employeeId, startDate, endDate],
    { transform: (row: SqlRow) => mapAttendanceRow(row, timeZone), enabled: employeeId !== null },
  );
  // The order counts: hidden salary, then failures, then waiting, and the computation last.
  return useMemo(() => {
    // A masked salary is no figure to compute with, so this ends before any pay is derived from
    // it.
    if (employee.data && isMaskedAmount(employee.data.monthlySalary))
      return { ...employee, data: undefined, error: HIDDEN_SALARY };
    const failed = employee.error ?? attendance.error;
    // Waits for the config as well; otherwise the pay could first appear by rules that aren't the
    // gym's. With no employee chosen it isn't reported as loading.
    if (failed || !attendance.data || isConfigLoading)
      return { ...attendance, data: undefined, error: failed, isLoading: !failed && employeeId !== null };
    const attendances = attendance.data;
    const detailOf = (one: EmployeeWithSchedules) => {
      const { id, position, user, schedules } = one;
      const dates = periodDates(startDate, endDate);
      const { rateBasis, ...pay } = employeePayOf(one, { dates, schedules, attendances, config, timeZone, now });
      return { employee: { id, name: personFullName(user ?? {}), position, rateBasis }, ...pay };
    };
    // A null employee passes through as null, which the dialog shows as gone.
    return mapRead(employee, (one) => one && detailOf(one));
  }, [employee, attendance, config, isConfigLoading, employeeId, startDate, endDate, timeZone, now]);
}
