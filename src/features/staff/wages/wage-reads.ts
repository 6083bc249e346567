/** The employees that reception may pay from the drawer, and what their attendance is worth. Live, also offline. */
import { useMemo } from 'react';
import { combineReads, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import type { Pesos } from '@/common/money/cents';
import { useRows } from '@/common/replica/use-rows';
import { mapAttendanceRow } from '@/common/rules/payroll/attendance-records';
import {
  type DayAdjustments,
  dayAdjustmentsFor,
  earliestAttendanceDay,
  parseRecentCashPeriods,
  type WageEmployee,
  type WagePayoutRecord,
  wageSuggestionFor,
} from '@/common/rules/payroll/day-adjustments';
import { hourlyRateFromSalary } from '@/common/rules/payroll/period-pay';
import { normalizeSchedule, type ScheduleSlot } from '@/common/rules/payroll/schedules';
import { cashPayPeriodState, type WageSuggestion } from '@/common/rules/payroll/wage-suggestion';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import type { SqlRow } from '@main/bridge/types/db.types';
import { recordOf } from '@main/powersync/tables/rows';
import { cashPayableEmployees, cashPayrollPayouts } from '@main/powersync/tables/staff.tables';

export interface WagePayableEmployee extends WageEmployee {
  id: string;
  fullName: string;
  positionName: string | null;
  /** Null: none was entered. */
  monthlySalary: Pesos | null;
  lastPeriodEnd: string | null;
}

const PAYABLE_SQL = `SELECT * FROM cash_payable_employees WHERE deleted_at IS NULL ORDER BY full_name COLLATE NOCASE`;
const PAYOUTS_SQL = 'SELECT * FROM cash_payroll_payouts WHERE deleted_at IS NULL';

const employeeOf = (row: SqlRow) => recordOf(cashPayableEmployees, row);
const payoutOf = (row: SqlRow): WagePayoutRecord => {
  const payout = recordOf(cashPayrollPayouts, row);
  return { ...payout, totalAmount: payout.totalAmount ?? 0 };
};

/** In the order of their names. */
export function useCashPayableEmployees(): Read<WagePayableEmployee[]> {
  const hoy = useTodayDateString();
  const employees = useRows(['sueldos-desde-caja', 'pagables'], PAYABLE_SQL, [], { transform: employeeOf });
  const payouts = useRows(['sueldos-desde-caja', 'payouts'], PAYOUTS_SQL, [], { transform: payoutOf });
  const data = useMemo(() => {
    if (!employees.data || !payouts.data) return undefined;
    const payoutsOf = groupBy(payouts.data, ({ employeeId }) => employeeId);
    return employees.data.map(({ recentCashPeriods, ...employee }) => {
      const own = payoutsOf.get(employee.id) ?? [];
      return {
        ...employee,
        periodosRecientes: parseRecentCashPeriods(recentCashPeriods),
        payouts: own,
        periodo: cashPayPeriodState({ ...employee, hoy, payouts: own }),
      };
    });
  }, [employees.data, payouts.data, hoy]);
  return { ...combineReads({ employees, payouts }), data };
}

export interface EmployeeWageFigures {
  horarios: readonly ScheduleSlot[];
  /** Pesos an hour. */
  tarifa: number;
  /** Null unless there is something to pay from the drawer. */
  sugerido: WageSuggestion | null;
  ajuste: DayAdjustments;
}

/** By employee. Two reads serve them all, from the first day that any of them needs until yesterday. */
export function useWageFigures(
  employees: readonly WagePayableEmployee[],
): Read<ReadonlyMap<string, EmployeeWageFigures>> {
  const hoy = useTodayDateString();
  const zona = useGymTimeZone();
  const { data: config, isLoading: isConfigLoading } = useAttendanceConfig();
  const ids = employees.map(({ id }) => id).sort();
  const firstDays = employees.map((employee) => earliestAttendanceDay(employee, hoy));
  const yesterday = addDaysToDay(hoy, -1);
  const from = [yesterday, ...firstDays].sort()[0]!;

  const ofThem = `employee_id IN (${ids.map(() => '?').join(', ')}) AND +deleted_at IS NULL`;
  const enabled = ids.length > 0;
  const schedules = useRows(
    ['sueldos-desde-caja', 'horarios-lista', ids.join()],
    `SELECT * FROM employee_schedules WHERE ${ofThem}`,
    ids,
    { transform: normalizeSchedule, enabled },
  );
  const attendance = useRows(
    ['sueldos-desde-caja', 'checadas-lista', ids.join(), from, yesterday, zona],
    `SELECT * FROM employee_attendance WHERE ${ofThem} AND work_date >= ? AND work_date <= ?`,
    [...ids, from, yesterday],
    { transform: (row) => mapAttendanceRow(row, zona), enabled },
  );

  const data = useMemo(() => {
    if (!schedules.data || !attendance.data || isConfigLoading) return undefined;
    const schedulesOf = groupBy(schedules.data, ({ employeeId }) => employeeId);
    const shiftsOf = groupBy(attendance.data, ({ employeeId }) => employeeId);
    return new Map(
      employees.map((empleado): [string, EmployeeWageFigures] => {
        const horarios = schedulesOf.get(empleado.id) ?? [];
        const checadas = shiftsOf.get(empleado.id) ?? [];
        const tarifa = hourlyRateFromSalary(empleado.monthlySalary, horarios);
        const shared = { empleado, horarios, checadas, config, zona };
        return [
          empleado.id,
          {
            horarios,
            tarifa,
            sugerido: wageSuggestionFor({ ...shared, tarifa }),
            ajuste: dayAdjustmentsFor({ ...shared, hoy }),
          },
        ];
      }),
    );
  }, [employees, schedules.data, attendance.data, config, isConfigLoading, zona, hoy]);
  return { ...combineReads({ schedules, attendance }), data };
}
