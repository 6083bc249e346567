/** The staff's clock-ins and clock-outs, following their weekly schedules. Now and then somebody forgets to clock out. */
import { type DayString, weekdayOf } from '@/common/days/calendar-days';
import { MINUTE_MS } from '@/common/days/time-zones';
import { storedWeekday } from '@/common/rules/payroll/schedules';
import { employeeAttendance, type employeeSchedules } from '@main/powersync/tables/staff.tables';
import { closeLastShift, type Shift } from '../books/attendance';
import type { RowOf } from '../core/rows';
import { type DemoBuilder, demoDay } from './builder';
import { branchKeyOf, type Essentials } from './essentials';
import { openingHours } from './opening-hours';

const ATTENDANCE_DAYS = 45;
const SHIFT_MINUTES = 480;
const LATE_AFTER_MINUTES = 10;

const minutesAfter = (instant: string, minutes: number) =>
  new Date(Date.parse(instant) + minutes * MINUTE_MS).toISOString();

const weekdayName = (day: DayString) => storedWeekday(weekdayOf(day));

/**
 * The latest shift of somebody who is paid from the drawer of the first branch. It has no end and its owner hasn't come
 * since, so that the door, the time clock and the wages show what happens then.
 */
function chooseForgottenShift(demo: DemoBuilder, { branchIds }: Essentials) {
  if (demo.since > 0) return null;
  for (const day of [1, 2, 3].map((ago) => demo.daysAgo(ago))) {
    const slot = demo.store.get<{ employee_id: string }>(
      `SELECT employee_id FROM employee_schedules s JOIN cash_payable_employees p ON p.id = s.employee_id
       WHERE day_of_week = ? AND p.branch_id = ? ORDER BY start_time DESC, s.rowid`,
      weekdayName(day),
      branchIds.centro,
    );
    if (slot) return { employeeId: slot.employee_id, day };
  }
  return null;
}

type ForgottenShift = ReturnType<typeof chooseForgottenShift>;

function addClockIns(demo: DemoBuilder, gym: Essentials, forgotten: ForgottenShift): void {
  const { random, store } = demo;
  const days = demo.daysToFill(ATTENDANCE_DAYS);
  for (const work_date of days) {
    const due = store.all<RowOf<typeof employeeSchedules>>(
      `SELECT * FROM employee_schedules WHERE day_of_week = ? AND deleted_at IS NULL
       AND employee_id NOT IN (SELECT employee_id FROM employee_attendance WHERE work_date = ? OR (clock_out IS NULL AND ?))`,
      weekdayName(work_date),
      work_date,
      // Whoever left a shift open stays away for the rest of the demo's day.
      Number(demo.since > 0 && work_date === demoDay(demo.since)),
    );
    for (const { employee_id, branch_id, start_time } of due) {
      const isForgetful = employee_id === forgotten?.employeeId && work_date >= forgotten.day;
      if (isForgetful && work_date > forgotten.day) continue;
      const isAbsent = random.chance(0.03);
      if (!isForgetful && (isAbsent || !openingHours(branchKeyOf(gym, branch_id), work_date))) continue;
      const minutes_late = random.weighted([
        [0, 7],
        [random.int(1, 9), 4],
        [random.int(12, 40), 1],
      ]);
      const clock_in = minutesAfter(demo.at(work_date, start_time!), minutes_late || -random.int(0, 8));
      // Whoever was absent when the demo was last opened doesn't turn out to have come.
      if (!demo.isPast(clock_in) || Date.parse(clock_in) < demo.since) continue;
      if (demo.since > 0) demo.book('', clock_in, (keeper) => closeLastShift(keeper, employee_id!, clock_in));
      demo.add(employeeAttendance, {
        employee_id,
        branch_id,
        work_date,
        clock_in,
        minutes_late,
        status: minutes_late > LATE_AFTER_MINUTES ? 'LATE' : 'PRESENT',
        created_at: clock_in,
      });
    }
  }
}

function addClockOuts(demo: DemoBuilder, forgotten: ForgottenShift): void {
  const { random, store, since } = demo;
  const working = store.all<Shift>(
    'SELECT * FROM employee_attendance WHERE clock_in IS NOT NULL AND clock_out IS NULL AND deleted_at IS NULL',
  );
  for (const { id, employee_id, work_date, clock_in, minutes_late } of working) {
    const minutes_worked = SHIFT_MINUTES + random.int(-6, 14) - (minutes_late ?? 0);
    const clock_out = minutesAfter(clock_in!, minutes_worked);
    const isLeftOpen =
      (employee_id === forgotten?.employeeId && work_date === forgotten.day) ||
      // It should have ended long before the demo was last opened.
      minutesAfter(clock_in!, SHIFT_MINUTES + 60) < new Date(since).toISOString();
    if (isLeftOpen || !demo.isPast(clock_out)) continue;
    const isForgotten = work_date! < demo.daysAgo(3) && random.chance(0.015);
    if (isForgotten) {
      const nextDay = minutesAfter(clock_in!, 24 * 60);
      demo.book('', nextDay, (keeper) => closeLastShift(keeper, employee_id!, nextDay));
    } else store.update(employeeAttendance, id, { clock_out, minutes_worked, updated_at: clock_out });
  }
}

export function addAttendance(demo: DemoBuilder, gym: Essentials): void {
  const forgotten = chooseForgottenShift(demo, gym);
  addClockIns(demo, gym, forgotten);
  addClockOuts(demo, forgotten);
}
