/** The staff's shifts: how late an entry was, how long a shift lasted, and the end of those that nobody closed. */
import { addDaysToDay, daysBetween, dayStringInZone, weekdayOf } from '@/common/days/calendar-days';
import { DAY_MINUTES, minuteOfDayInZone } from '@/common/days/clock-times';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { timeToMinutes } from '@/common/rules/payroll/checker-times';
import { storedWeekday } from '@/common/rules/payroll/schedules';
import { attendanceConfig, employeeAttendance } from '@main/powersync/tables/staff.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay, gymZone } from '../core/gym-days';
import type { RowOf } from '../core/rows';

export type Shift = RowOf<typeof employeeAttendance>;

const DEFAULT_LATE_AFTER_MINUTES = 10;
const DEFAULT_CLOSED_AFTER_HOURS = 12;

function rulesOf({ store, session }: Bookkeeper) {
  const rules = store.get<RowOf<typeof attendanceConfig>>(
    'SELECT * FROM attendance_config WHERE gym_id = ? AND deleted_at IS NULL',
    session.gymId,
  );
  return {
    lateAfterMinutes: rules?.tolerance_minutes_late ?? DEFAULT_LATE_AFTER_MINUTES,
    closedAfterHours: Number(rules?.auto_clock_out_after_hours) || DEFAULT_CLOSED_AFTER_HOURS,
  };
}

export const minutesBetween = (from: string, to: string): number =>
  Math.max(0, Math.round((Date.parse(to) - Date.parse(from)) / MINUTE_MS));

/** Against the employee's present week; nobody is late on a day off. */
export function arrivalOf(
  keeper: Bookkeeper,
  { employee_id, work_date, clock_in }: Pick<Shift, 'employee_id' | 'work_date' | 'clock_in'>,
): Pick<Shift, 'minutes_late' | 'status'> {
  const slot = keeper.store.get<{ start_time: string }>(
    `SELECT start_time FROM employee_schedules
     WHERE employee_id = ? AND day_of_week = ? AND is_active = 1 AND deleted_at IS NULL`,
    employee_id,
    storedWeekday(weekdayOf(work_date!)),
  );
  const arrival = Date.parse(clock_in!);
  const zone = gymZone(keeper);
  // Around midnight people come on another day than the one on which their shift begins.
  const daysAfter = daysBetween(work_date!, dayStringInZone(arrival, zone));
  const arrived = minuteOfDayInZone(arrival, zone) + daysAfter * DAY_MINUTES;
  const minutes_late = slot ? Math.max(0, arrived - timeToMinutes(slot.start_time)) : 0;
  return { minutes_late, status: minutes_late > rulesOf(keeper).lateAfterMinutes ? 'LATE' : 'PRESENT' };
}

function closeShift({ store }: Bookkeeper, { id, clock_in }: Shift, afterHours: number): void {
  const clock_out = new Date(Date.parse(clock_in!) + afterHours * HOUR_MS).toISOString();
  store.update(employeeAttendance, id, { clock_out, minutes_worked: afterHours * 60, status: 'AUTO_CLOSED' });
}

/** Whoever clocks in again has long left the last shift. */
export function closeLastShift(keeper: Bookkeeper, employeeId: string, at: string): void {
  const { closedAfterHours } = rulesOf(keeper);
  const open = keeper.store.all<Shift>(
    'SELECT * FROM employee_attendance WHERE employee_id = ? AND clock_out IS NULL AND deleted_at IS NULL',
    employeeId,
  );
  for (const shift of open)
    if (minutesBetween(shift.clock_in!, at) >= closedAfterHours * 60) closeShift(keeper, shift, closedAfterHours);
}

/** Long enough for whoever forgot the exit on a Saturday to say on Monday when it was. */
const DAYS_TO_CLOSE = 3;

export function closeForgottenShifts(keeper: Bookkeeper): void {
  const { closedAfterHours } = rulesOf(keeper);
  const forgotten = keeper.store.all<Shift>(
    'SELECT * FROM employee_attendance WHERE gym_id = ? AND work_date < ? AND clock_out IS NULL AND deleted_at IS NULL',
    keeper.session.gymId,
    addDaysToDay(gymDay(keeper), -DAYS_TO_CLOSE),
  );
  for (const shift of forgotten) closeShift(keeper, shift, closedAfterHours);
}
