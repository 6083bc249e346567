/** Records shifts and the rules of the time clock on this computer, with or without a network; the upload takes them on. */
import { readTimeZoneFor } from '@/common/clock/read-gym-days';
import type { DayString } from '@/common/days/calendar-days';
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { readRow, readRows } from '@/common/replica/read-rows';
import { writeLocally } from '@/common/replica/write-locally';
import type { AttendanceConfigInput } from '@/common/rules/payroll/attendance-config';
import { EXIT_BEFORE_ENTRY } from '@/common/rules/payroll/attendance-records';
import { isoWithZoneOffset } from '@/common/rules/payroll/checker-times';
import {
  type EmployeeSchedule,
  normalizeSchedule,
  WEEK_OF_EMPLOYEE,
  workDayOf,
} from '@/common/rules/payroll/schedules';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { writeOptionsOf } from '@main/powersync/tables/rows';
import { attendanceConfig, employeeAttendance } from '@main/powersync/tables/staff.tables';

type Written<Data> = Promise<ResultEnvelope<Data, null>>;

/**
 * The table name and the write options come from the table's own definition, so the queries and
 * the inserts here follow it.
 */
const SHIFTS = employeeAttendance.name;
const SHIFT_OPTIONS = writeOptionsOf(employeeAttendance);

interface Entry {
  employeeId: string;
  branchId?: string | null;
  /** When the person passed the door, however long ago. */
  at: Date;
  notes?: string | null;
}

/** An entry is recorded also without the schedule, and then counts for the day on the calendar. */
const readWeek = (employeeId: string): Promise<EmployeeSchedule[]> =>
  readRows(WEEK_OF_EMPLOYEE, [employeeId]).then(
    (rows) => rows.map(normalizeSchedule),
    (error: unknown) => {
      // The failure ends here as an empty week, so it can't make the `Promise.all` of the clock-in
      // reject.
      console.warn('[Attendance] The schedule could not be read:', error);
      return [];
    },
  );

/**
 * Reads the time zone and the week first, derives both the clock time and the work day from the
 * same `at`, and inserts one row. It doesn't look for an open shift: a second call inserts a
 * second row under a new id.
 */
async function clockInLocal(entry: Entry): Written<{ id: string; clockIn: string; workDate: DayString }> {
  const { employeeId, branchId = null, at, notes = null } = entry;
  const [zone, week] = await Promise.all([readTimeZoneFor({ branchId, employeeId }), readWeek(employeeId)]);
  const id = crypto.randomUUID();
  const now = new Date().toISOString();
  // The entry time is `at`, which may lie well before `now`; only `createdAt` and `updatedAt` tell
  // when the row was written.
  const clockIn = isoWithZoneOffset(at, zone);
  const workDate = workDayOf(at, week, zone);
  // Lateness isn't measured here, even though the week is at hand: each new shift starts as
  // PRESENT with 0 minutes.
  const shift = {
    id,
    employeeId,
    branchId,
    workDate,
    clockIn,
    minutesLate: 0,
    status: 'PRESENT',
    notes,
    createdAt: now,
    updatedAt: now,
    isSynced: false,
  };
  return writeLocally(
    [buildInsert(SHIFTS, shift, SHIFT_OPTIONS)],
    { id, clockIn, workDate },
    'No se pudo registrar la entrada localmente',
  );
}

interface Exit {
  at: Date;
  /** Take the place of the shift's notes. */
  notes?: string;
}

/** The caller has just found the shift open. */
async function clockOutLocal(id: string, { at, notes }: Exit): Written<{ id: string; clockOut: string }> {
  type Owner = Record<'branch_id' | 'employee_id' | 'clock_in', string | null>;
  // A failed read counts as an unknown shift, so the exit is still written, only without the check
  // against the entry.
  const shift = await readRow<Owner>(`SELECT branch_id, employee_id, clock_in FROM ${SHIFTS} WHERE id = ? LIMIT 1`, [
    id,
  ]).catch(() => null);
  const clockedIn = leerMarcaDeTiempo(shift?.clock_in);
  // An exit at the very instant of the entry is refused too: for an entry at 09:00:00, 09:00:00
  // fails and 09:00:01 passes. Without a readable entry time there is nothing to compare, and the
  // exit goes through.
  if (clockedIn !== null && at.getTime() <= clockedIn) return refusedResult(EXIT_BEFORE_ENTRY, 'VALIDATION_ERROR');
  // The zone is looked up by the branch and the employee stored on the shift, as on the way in.
  // Both are undefined when the shift couldn't be read.
  const zone = await readTimeZoneFor({ branchId: shift?.branch_id, employeeId: shift?.employee_id });
  const clockOut = isoWithZoneOffset(at, zone);
  return writeLocally(
    [buildUpdate(employeeAttendance, id, { clockOut, notes })],
    { id, clockOut },
    'No se pudo registrar la salida localmente',
  );
}

export const attendanceLocalService = { clockInLocal, clockOutLocal };

const CONFIG = attendanceConfig.name;
const CONFIG_OPTIONS = writeOptionsOf(attendanceConfig);
/**
 * The newest row wins, should a gym have more than one.
 */
const CONFIG_OF_GYM = `SELECT id FROM ${CONFIG} WHERE gym_id = ? AND deleted_at IS NULL ORDER BY ${expresionDeInstante('updated_at', 'DESC')} LIMIT 1`;

export const attendanceConfigLocalService = {
  /** A gym has one row of rules. */
  async upsertLocal(values: Partial<AttendanceConfigInput>, gymId: string): Written<{ id: string; created: boolean }> {
    // Declared outside the `try` so that only the read is guarded by it; the writes below report
    // their own failures.
    let known: { id: string } | null;
    try {
      known = await readRow<{ id: string }>(CONFIG_OF_GYM, [gymId]);
    } catch (error) {
      console.error('[Attendance] The rules could not be read:', error);
      // Stopping here matters: a failed read taken for "no row" would insert a second row of rules
      // for the gym.
      return refusedResult('No se pudo leer la configuración actual del checador');
    }
    // Only the given values are handed to the update, so a rule changed elsewhere isn't written
    // back with an old value.
    if (known)
      return writeLocally(
        [buildUpdate(attendanceConfig, known.id, values)],
        { id: known.id, created: false },
        'No se pudo guardar la configuración localmente',
      );
    const id = crypto.randomUUID();
    const now = new Date().toISOString();
    // The dates and `isSynced` follow the spread, so `values` can't replace them. Rules missing
    // from `values` are left out of the new row.
    const config = { id, gymId, ...values, createdAt: now, updatedAt: now, isSynced: false };
    return writeLocally(
      [buildInsert(CONFIG, config, CONFIG_OPTIONS)],
      { id, created: true },
      'No se pudo crear la configuración localmente',
    );
  },
};
