/** The staff's time clock: the server computes lateness and minutes worked from the schedule and the gym's rules. */
import { minuteOfDayInZone } from '@/common/days/clock-times';
import { WEEKDAYS } from '@main/powersync/tables/enums';
import { attendanceConfig, employeeAttendance, employees } from '@main/powersync/tables/staff.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns } from '../../core/fields';
import { gymZone } from '../../core/gym-days';
import { deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { ignoreUnauthorized, type ProtectedColumns } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';
import type { Store } from '../../core/store';

type Attendance = RowOf<typeof employeeAttendance>;

const clockInFields = fieldsOf(employeeAttendance, 'id employeeId branchId workDate clockIn notes');
const clockOutFields = fieldsOf(employeeAttendance, 'clockOut notes');
const configFields = fieldsOf(
  attendanceConfig,
  'id toleranceMinutesLate autoClockOutAfterHours lateToleranceMinutes minimumLateDeduction absentToleranceMinutes ' +
    'defaultPayPeriod holidayMultiplier',
);
/** Rules that change what people are paid. */
const PAYROLL_RULES: ProtectedColumns = {
  columns: [
    'late_tolerance_minutes',
    'minimum_late_deduction',
    'absent_tolerance_minutes',
    'default_pay_period',
    'holiday_multiplier',
  ],
  right: 'sueldo',
  rowRight: 'hr.checker.config',
};

const configOf = (store: Store, gymId: string) =>
  store.get<RowOf<typeof attendanceConfig>>('SELECT * FROM attendance_config WHERE gym_id = ?', gymId);

const minutesBetween = (from: string, to: string) =>
  Math.max(0, Math.round((Date.parse(to) - Date.parse(from)) / 60_000));

const minuteOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** Minutes after the scheduled start; 0 on a day off. */
function minutesLate(call: Call, row: Row): number {
  const weekday = WEEKDAYS[(new Date(`${row.work_date}T12:00:00Z`).getUTCDay() + 6) % 7]!;
  const slot = call.store.get<{ start_time: string }>(
    `SELECT start_time FROM employee_schedules
     WHERE employee_id = ? AND day_of_week = ? AND is_active = 1 AND deleted_at IS NULL`,
    String(row.employee_id),
    weekday,
  );
  if (!slot) return 0;
  return Math.max(0, minuteOfDayInZone(Date.parse(String(row.clock_in)), gymZone(call)) - minuteOf(slot.start_time));
}

/** A shift that somebody forgot to end is closed when the person next clocks in. */
function closeForgottenShift({ store }: Call, employeeId: string, now: string, afterHours: number): void {
  const open = store.all<Attendance>(
    'SELECT * FROM employee_attendance WHERE employee_id = ? AND clock_out IS NULL AND deleted_at IS NULL',
    employeeId,
  );
  for (const { id, clock_in } of open) {
    if (minutesBetween(clock_in!, now) < afterHours * 60) continue;
    const clock_out = new Date(Date.parse(clock_in!) + afterHours * 3_600_000).toISOString();
    store.update(employeeAttendance, id, { clock_out, minutes_worked: afterHours * 60, status: 'AUTO_CLOSED' });
  }
}

export default [
  route('POST /employee-attendance/clock-in', 'any-staff', (call) => {
    const { store, session } = call;
    const row = readFields(call.body, clockInFields);
    requireColumns(row, clockInFields);
    const known = findOwn(call, employeeAttendance, String(row.id));
    if (known) return recordOf(employeeAttendance, known);
    requireOwn(call, employees, String(row.employee_id));
    const config = configOf(store, session.gymId);
    closeForgottenShift(call, String(row.employee_id), String(row.clock_in), config?.auto_clock_out_after_hours ?? 12);
    const late = minutesLate(call, row);
    const status = late > (config?.tolerance_minutes_late ?? 10) ? 'LATE' : 'PRESENT';
    const id = store.insert(employeeAttendance, { ...row, gym_id: session.gymId, minutes_late: late, status });
    return recordOf(employeeAttendance, store.find(employeeAttendance, id)!);
  }),
  route('POST /employee-attendance/:id/clock-out', 'any-staff', (call) => {
    const shift = requireOwn(call, employeeAttendance, call.params.id!) as Attendance;
    const row = readFields(call.body, clockOutFields);
    const clockOut = row.clock_out as string | null | undefined;
    if (!clockOut) throw new Refusal(400, ['clockOut should not be empty']);
    call.store.update(employeeAttendance, shift.id, {
      ...row,
      minutes_worked: minutesBetween(shift.clock_in!, clockOut),
    });
    return recordOf(employeeAttendance, call.store.find(employeeAttendance, shift.id)!);
  }),
  route('DELETE /employee-attendance/:id', 'employees:delete', (call) =>
    deleteRow(call, employeeAttendance, call.params.id!),
  ),

  // A queued change of the payroll rules may be uploaded by a user without rights, so `PAYROLL_RULES` decides.
  route('POST /attendance-config', 'any-staff', (call) => {
    const { store, session } = call;
    const { id, ...sent } = readFields(call.body, configFields);
    const multiplier = sent.holiday_multiplier as number | null | undefined;
    if (multiplier != null && (multiplier < 1 || multiplier > 3))
      throw new Refusal(400, ['holidayMultiplier must not be less than 1 or greater than 3']);
    const rowId =
      configOf(store, session.gymId)?.id ??
      store.insert(attendanceConfig, { ...(id && { id: String(id) }), gym_id: session.gymId });
    const rules = ignoreUnauthorized(call, PAYROLL_RULES, attendanceConfig, store.find(attendanceConfig, rowId)!, sent);
    store.update(attendanceConfig, rowId, { ...rules, deleted_at: null });
    return recordOf(attendanceConfig, store.find(attendanceConfig, rowId)!);
  }),
  route('DELETE /attendance-config', 'sueldo', (call) => {
    const current = configOf(call.store, call.session.gymId);
    return current ? deleteRow(call, attendanceConfig, current.id) : {};
  }),
];
