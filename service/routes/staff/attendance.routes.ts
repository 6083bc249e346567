/** The staff's time clock: the server computes lateness and minutes worked from the schedule and the gym's rules. */
import { toIsoInstant } from '@/common/days/timestamps';
import { attendanceConfig, employeeAttendance, employees } from '@main/powersync/tables/staff.tables';
import { arrivalOf, closeLastShift, minutesBetween, type Shift } from '../../books/attendance';
import { Refusal } from '../../core/errors';
import { fieldsOf, newRowFields, readFields, requireColumns, requireNoNegative } from '../../core/fields';
import { createRow, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { ignoreUnauthorized, type ProtectedColumns } from '../../core/rights';
import { route } from '../../core/routes';
import type { RowOf } from '../../core/rows';
import type { Store } from '../../core/store';

/**
 * An entry may fill the fields of a new row, while an exit may bring only its time and notes, so a
 * clock-out cannot rewrite the entry.
 */
const clockInFields = newRowFields(employeeAttendance);
const clockOutFields = fieldsOf(employeeAttendance, 'clockOut notes');
const configFields = newRowFields(attendanceConfig);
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

/**
 * Does not filter on `deleted_at`: a save after a deletion finds the same row and revives it,
 * which keeps the gym at one row.
 */
const configOf = (store: Store, gymId: string) =>
  store.get<RowOf<typeof attendanceConfig>>('SELECT * FROM attendance_config WHERE gym_id = ?', gymId);

export default [
  route('POST /employee-attendance/clock-in', 'any-staff', (call) => {
    const row = readFields(call.body, clockInFields) as Shift;
    requireColumns(row, clockInFields);
    // An entry that is uploaded twice gets the stored row back. This has to come before
    // `closeLastShift`, so that a retry changes nothing.
    const known = findOwn(call, employeeAttendance, row.id);
    if (known) return recordOf(employeeAttendance, known);
    requireOwn(call, employees, row.employee_id!);
    // Runs before the new row exists, so the shift that is just starting cannot be the one that
    // gets closed.
    closeLastShift(call, row.employee_id!, row.clock_in!);
    // `arrivalOf` is spread last, so what it computes wins over the same columns in the body.
    return createRow(call, employeeAttendance, { ...row, ...arrivalOf(call, row) }).record;
  }),
  // Also for a shift that was closed automatically: an exit that was recorded offline arrives after that.
  route('POST /employee-attendance/:id/clock-out', 'any-staff', (call) => {
    const shift = requireOwn(call, employeeAttendance, call.params.id!) as Shift;
    const row = readFields(call.body, clockOutFields);
    const clockOut = row.clock_out as string | null | undefined;
    if (!clockOut) throw new Refusal(400, ['clockOut should not be empty']);
    // Both are ISO instants, whose text order is their order in time. An exit at the very moment
    // of the entry is refused too.
    if (clockOut <= toIsoInstant(shift.clock_in)!) throw new Refusal(400, 'La salida debe ser posterior a la entrada');
    // Of several exits the last one counts, whichever desk uploads first.
    if (shift.clock_out && shift.status !== 'AUTO_CLOSED' && clockOut < shift.clock_out)
      return recordOf(employeeAttendance, shift);
    // Closing automatically had overwritten the status, so `arrivalOf` judges the entry again. For
    // other shifts the spread is of `false`, which adds nothing, and their status stays.
    call.store.update(employeeAttendance, shift.id, {
      ...row,
      minutes_worked: minutesBetween(shift.clock_in!, clockOut),
      ...(shift.status === 'AUTO_CLOSED' && arrivalOf(call, shift)),
    });
    return recordOf(employeeAttendance, call.store.find(employeeAttendance, shift.id)!);
  }),
  route('DELETE /employee-attendance/:id', 'employees:delete', (call) =>
    deleteRow(call, employeeAttendance, call.params.id!),
  ),

  // A queued change of the payroll rules may be uploaded by a user without rights, so `PAYROLL_RULES` decides.
  route('POST /attendance-config', 'any-staff', (call) => {
    const { store, session } = call;
    // The sent id serves only a first save; an existing row keeps its own, whatever each desk made
    // up.
    const { id, ...sent } = readFields(call.body, configFields);
    requireNoNegative(sent, 'late_tolerance_minutes', 'minimum_late_deduction', 'absent_tolerance_minutes');
    const multiplier = sent.holiday_multiplier as number | null | undefined;
    // 1 and 3 themselves are allowed, and so is a missing or null multiplier.
    if (multiplier != null && (multiplier < 1 || multiplier > 3))
      throw new Refusal(400, ['holidayMultiplier must not be less than 1 or greater than 3']);
    // A missing row is inserted bare, so that the sent rules always have a stored row to be
    // compared with and both cases end in the same update.
    const rowId =
      configOf(store, session.gymId)?.id ??
      store.insert(attendanceConfig, { ...(id && { id: String(id) }), gym_id: session.gymId });
    const rules = ignoreUnauthorized(call, PAYROLL_RULES, attendanceConfig, store.find(attendanceConfig, rowId)!, sent);
    store.update(attendanceConfig, rowId, { ...rules, deleted_at: null });
    return recordOf(attendanceConfig, store.find(attendanceConfig, rowId)!);
  }),
  route('DELETE /attendance-config', 'sueldo', (call) => {
    const current = configOf(call.store, call.session.gymId);
    // Without a row there is nothing to delete, and the answer is an empty object instead of a
    // refusal.
    return current ? deleteRow(call, attendanceConfig, current.id) : {};
  }),
];
