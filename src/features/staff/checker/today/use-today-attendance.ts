/** Who of the active staff came in on a day, is inside or is missing, live. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type DayString, weekdayOf } from '@/common/days/calendar-days';
import { withoutSeconds } from '@/common/days/clock-times';
import { formatTime } from '@/common/days/date-texts';
import { compareInstants } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import { joinUserSql, USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { useRows } from '@/common/replica/use-rows';
import { countedShifts } from '@/common/rules/payroll/overlapping-shifts';
import { storedWeekday } from '@/common/rules/payroll/schedules';
import { compareSpanish } from '@/common/text/collation';
import { attendanceCheckerQueryKeys } from '../checker-keys';

/**
 * Builds the board of a day from one live query over the active staff, their slot for that weekday
 * and their shifts on that date. The query keeps people without a slot or shift; boardOf then
 * groups by person, lets countedShifts decide which shifts stand, sorts them, and turns each into
 * a row with texts in the gym's time zone. The totals are counted from those finished rows, so
 * tiles and table agree.
 */
export type TodayAttendanceState = 'inside' | 'done' | 'auto_closed' | 'missing' | 'day_off';

export interface TodayAttendanceRow {
  employeeId: string;
  employeeName: string;
  position: string;
  scheduledStartTime: string | null;
  scheduledEndTime: string | null;
  attendanceId: string | null;
  checkInTime: string | null;
  checkOutTime: string | null;
  minutesLate: number;
  /**
   * Null is kept apart from zero, while a missing lateness becomes 0.
   */
  minutesWorked: number | null;
  state: TodayAttendanceState;
}

export interface TodayAttendance {
  /** Who came in last stands first. A person who came twice has two rows, unless two desks registered one shift. */
  rows: TodayAttendanceRow[];
  totals: { employees: number; checkedIn: number; inside: number; missing: number };
}

/** The day's slots and shifts are picked out first: a join by employee would search their whole tables for each person. */
const BOARD_SQL = `
  WITH slots AS MATERIALIZED (
    SELECT employee_id, start_time, end_time FROM employee_schedules
    WHERE day_of_week = ? AND +is_active = 1 AND +deleted_at IS NULL
  ), shifts AS MATERIALIZED (
    SELECT id, employee_id, clock_in, clock_out, minutes_late, minutes_worked, status FROM employee_attendance
    WHERE work_date = ? AND +deleted_at IS NULL
  )
  SELECT e.id AS employeeId, e.position, ${USER_FULL_NAME_SQL} AS name, s.start_time AS startTime, s.end_time AS endTime,
    a.id AS attendanceId, a.clock_in AS clockIn, a.clock_out AS clockOut, a.minutes_late AS minutesLate,
    a.minutes_worked AS minutesWorked, a.status
  FROM "EMPLOYEES" e ${joinUserSql('e')}
  LEFT JOIN slots s ON s.employee_id = e.id
  LEFT JOIN shifts a ON a.employee_id = e.id
  WHERE e.is_active = 1 AND +e.deleted_at IS NULL`;

/**
 * A row under the column aliases of BOARD_SQL. The left joins leave the slot or shift columns null
 * for an employee who has none.
 */
interface BoardRow {
  employeeId: string;
  position: string | null;
  name: string | null;
  startTime: string | null;
  endTime: string | null;
  attendanceId: string | null;
  clockIn: string | null;
  clockOut: string | null;
  minutesLate: number | null;
  minutesWorked: number | null;
  status: string | null;
}

/**
 * The order of the tests matters. A shift outranks the schedule, so someone who comes in on a day
 * off is inside or done, not day_off. Without a shift, a slot starting at 09:00 gives missing and
 * no slot gives day_off. An open shift is inside whatever its status says.
 */
function todayAttendanceState({ attendanceId, clockOut, status, startTime }: BoardRow): TodayAttendanceState {
  if (!attendanceId) return startTime ? 'missing' : 'day_off';
  if (!clockOut) return 'inside';
  return status === 'AUTO_CLOSED' ? 'auto_closed' : 'done';
}

/**
 * A name of blanks counts as none, because it is trimmed before the fallback. Times without a
 * value end up null, so the table needs a single test for its dash.
 */
const toRow = (row: BoardRow, zone: string): TodayAttendanceRow => ({
  employeeId: row.employeeId,
  employeeName: row.name?.trim() || 'Sin nombre',
  position: row.position ?? '',
  scheduledStartTime: row.startTime && withoutSeconds(row.startTime),
  scheduledEndTime: row.endTime && withoutSeconds(row.endTime),
  attendanceId: row.attendanceId,
  checkInTime: formatTime(row.clockIn, zone) || null,
  checkOutTime: formatTime(row.clockOut, zone) || null,
  minutesLate: Number(row.minutesLate) || 0,
  minutesWorked: row.minutesWorked,
  state: todayAttendanceState(row),
});

function boardOf(found: readonly BoardRow[], day: DayString, zone: string): TodayAttendance {
  // Adds what the shift rules read: the date, the same for all rows since the query takes one day,
  // and a status that is never null.
  const shifts = found.map((row) => ({ ...row, date: day, status: row.status ?? '' }));
  // Grouping by person first means that countedShifts compares shifts of the same employee only.
  // The comparison has b before a to put the latest entry on top; equal instants fall back to the
  // name.
  const rows = [...groupBy(shifts, ({ employeeId }) => employeeId).values()]
    .flatMap(countedShifts)
    .toSorted((a, b) => compareInstants(b.clockIn, a.clockIn) || compareSpanish(a.name ?? '', b.name ?? ''))
    .map((row) => toRow(row, zone));
  // Each row has exactly one state. Of 10 rows with 6 shifts, 2 of them open, and 3 slots without
  // a shift, checkedIn is 6, inside 2 and missing 3; the tenth is a day off and counts only among
  // the employees.
  const countOf = (state: TodayAttendanceState) => rows.filter((row) => row.state === state).length;
  return {
    rows,
    totals: {
      employees: rows.length,
      checkedIn: rows.filter(({ attendanceId }) => attendanceId).length,
      inside: countOf('inside'),
      missing: countOf('missing'),
    },
  };
}

/**
 * Only a type assertion: nothing is checked at run time, so BoardRow must follow the aliases of
 * the query. Defined outside the hook, it stays the same function on every render.
 */
const asStored = (row: unknown) => row as BoardRow;

export function useTodayAttendance(day: DayString): Read<TodayAttendance> {
  const zone = useGymTimeZone();
  // The parameters follow the placeholders of the query: the weekday for the slots, then the date
  // for the shifts. Swapped, they would still run but match nothing useful.
  const read = useRows(attendanceCheckerQueryKeys.today(day), BOARD_SQL, [storedWeekday(weekdayOf(day)), day], {
    transform: asStored,
  });
  return useMemo(() => mapRead(read, (rows) => boardOf(rows, day, zone)), [read, day, zone]);
}
