/** The staff's clock-ins and clock-outs, following their weekly schedules. */
import { weekdayOf } from '@/common/days/calendar-days';
import { WEEKDAYS } from '@main/powersync/tables/enums';
import { employeeAttendance, type employeeSchedules } from '@main/powersync/tables/staff.tables';
import type { RowOf } from '../core/rows';
import type { DemoBuilder } from './builder';
import { branchKeyOf, type Essentials } from './essentials';
import { openingHours } from './opening-hours';

const ATTENDANCE_DAYS = 45;
const SHIFT_MINUTES = 480;
const LATE_AFTER_MINUTES = 10;

const minutesAfter = (instant: string, minutes: number) =>
  new Date(Date.parse(instant) + minutes * 60_000).toISOString();

function addClockIns(demo: DemoBuilder, gym: Essentials): void {
  const { random, store } = demo;
  const days = demo.daysToFill(ATTENDANCE_DAYS);
  for (const work_date of days) {
    const due = store.all<RowOf<typeof employeeSchedules>>(
      `SELECT * FROM employee_schedules WHERE day_of_week = ? AND deleted_at IS NULL
       AND employee_id NOT IN (SELECT employee_id FROM employee_attendance WHERE work_date = ?)`,
      WEEKDAYS[(weekdayOf(work_date) + 6) % 7]!,
      work_date,
    );
    for (const { employee_id, branch_id, start_time } of due) {
      if (!openingHours(branchKeyOf(gym, branch_id), work_date) || random.chance(0.03)) continue;
      const minutes_late = random.weighted([
        [0, 7],
        [random.int(1, 9), 4],
        [random.int(12, 40), 1],
      ]);
      const clock_in = minutesAfter(demo.at(work_date, start_time!), minutes_late || -random.int(0, 8));
      if (!demo.isPast(clock_in)) continue;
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

function addClockOuts(demo: DemoBuilder): void {
  const working = demo.store.all<RowOf<typeof employeeAttendance>>(
    'SELECT * FROM employee_attendance WHERE clock_in IS NOT NULL AND clock_out IS NULL AND deleted_at IS NULL',
  );
  for (const { id, clock_in, minutes_late } of working) {
    const minutes_worked = SHIFT_MINUTES + demo.random.int(-6, 14) - (minutes_late ?? 0);
    const clock_out = minutesAfter(clock_in!, minutes_worked);
    if (demo.isPast(clock_out))
      demo.store.update(employeeAttendance, id, { clock_out, minutes_worked, updated_at: clock_out });
  }
}

export function addAttendance(demo: DemoBuilder, gym: Essentials): void {
  addClockIns(demo, gym);
  addClockOuts(demo);
}
