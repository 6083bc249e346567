/** The employees that reception may pay from the drawer, and what their attendance is worth. Live, also offline. */
import { useMemo } from 'react';
import { combineReads, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { useRows } from '@/common/replica/use-rows';
import { useAttendanceConfig } from '@/features/staff/attendance/public/use-attendance-config';
import {
  type EmployeeWageFigures,
  figureReads,
  PAYABLE_READ,
  payableEmployeesOf,
  PAYOUTS_READ,
  wageFiguresOf,
  type WagePayableEmployee,
} from './wage-figures';

/**
 * Reads wage data from the local replica and turns it into results with the functions of
 * wage-figures, which also supplies the SQL and the row transforms. The list of payable employees
 * comes from one hook; the other takes such a list and works out the figures for it. Both hooks
 * put their own memoised result over the combined state of their reads, and that result stays
 * undefined until the rows it needs are there. The cache keys share one prefix and carry the query
 * parameters, so another day or another list gets its own entry.
 */
const keyOf = (...parts: unknown[]) => ['sueldos-desde-caja', ...parts];

/** In the order of their names. */
export function useCashPayableEmployees(): Read<WagePayableEmployee[]> {
  const hoy = useTodayDateString();
  const employees = useRows(keyOf('pagables'), PAYABLE_READ.sql, [], PAYABLE_READ);
  const payouts = useRows(keyOf('payouts'), PAYOUTS_READ.sql, [], PAYOUTS_READ);
  // An empty array is truthy, so having nobody to pay gives an empty list, while undefined means
  // that a read has no rows yet. A new `hoy` recalculates from the rows already read.
  const data = useMemo(
    () => employees.data && payouts.data && payableEmployeesOf(employees.data, payouts.data, hoy),
    [employees.data, payouts.data, hoy],
  );
  return { ...combineReads({ employees, payouts }), data };
}

/** By employee. */
export function useWageFigures(
  employees: readonly WagePayableEmployee[],
): Read<ReadonlyMap<string, EmployeeWageFigures>> {
  const hoy = useTodayDateString();
  const zona = useGymTimeZone();
  const { data: config, isLoading: isConfigLoading } = useAttendanceConfig();
  const reads = figureReads(employees, hoy, zona);
  // With no employees there is nobody to ask about, so the three reads stay switched off.
  const enabled = employees.length > 0;
  const schedules = useRows(
    keyOf('horarios-lista', ...reads.schedules.params),
    reads.schedules.sql,
    reads.schedules.params,
    { transform: reads.schedules.transform, enabled },
  );
  // `zona` joins the key beside the parameters: another time zone gives another key even if the
  // parameters stay equal.
  const attendance = useRows(
    keyOf('checadas-lista', ...reads.attendance.params, zona),
    reads.attendance.sql,
    reads.attendance.params,
    { transform: reads.attendance.transform, enabled },
  );
  const earlierDays = useRows(
    keyOf('dias-anteriores', ...reads.earlierDays.params),
    reads.earlierDays.sql,
    reads.earlierDays.params,
    { transform: reads.earlierDays.transform, enabled },
  );
  // The loading flag is tested, not `config` itself, so the figures are worked out once loading
  // has ended, whatever it brought. `employees` is compared by identity: a caller that builds a
  // new array on each render repeats the calculation each time.
  const data = useMemo(
    () =>
      schedules.data && attendance.data && earlierDays.data && !isConfigLoading
        ? wageFiguresOf({
            employees,
            schedules: schedules.data,
            attendance: attendance.data,
            earlierDays: earlierDays.data,
            config,
            hoy,
            zona,
          })
        : undefined,
    [employees, schedules.data, attendance.data, earlierDays.data, config, isConfigLoading, hoy, zona],
  );
  return { ...combineReads({ schedules, attendance, earlierDays }), data };
}
