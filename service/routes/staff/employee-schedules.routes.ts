/** An employee's week, which is replaced as a whole. */
import { WEEKDAYS } from '@main/powersync/tables/enums';
import { employees, employeeSchedules } from '@main/powersync/tables/staff.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, readList, requireColumns, requireOnly } from '../../core/fields';
import { checkReferences, recordOf, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { type Call, route } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';

const EDIT = 'hr.employees.edit';

type Slot = RowOf<typeof employeeSchedules>;

const slotFields = fieldsOf(
  employeeSchedules,
  'employeeId dayOfWeek startTime endTime isActive branchId breakMinutes notes',
);

/**
 * Checks the whole week before anything is written. `where` puts the place of the slot into the
 * message, so a fault in the second one is reported under `schedules.1.`.
 */
function readWeek(call: Call, employeeId: string): Row[] {
  const slots = readList(call.body, 'schedules').map((item, index) => {
    const where = `schedules.${index}.`;
    const slot = readFields(item, slotFields, where);
    requireColumns(slot, slotFields, where);
    checkReferences(call, employeeSchedules, slot, where);
    if (slot.employee_id !== employeeId) throw new Refusal(400, [`${where}employeeId must be that of the week`]);
    return slot;
  });
  const days = slots.map(({ day_of_week }) => day_of_week);
  // `replaceWeek` keys the slots by day, and without this check a repeated day would silently lose
  // all but its last slot.
  if (new Set(days).size < days.length) throw new Refusal(400, ['schedules must name each day once']);
  return slots;
}

/** Whoever hires somebody enters their first week. Once they have worked, a week changes what they have earned. */
const isNew = ({ store }: Call, employeeId: string) =>
  !store.get('SELECT 1 FROM employee_schedules WHERE employee_id = ?', employeeId) &&
  !store.get('SELECT 1 FROM employee_attendance WHERE employee_id = ?', employeeId);

function replaceWeek(call: Call) {
  const { store, clock } = call;
  requireOnly(call.body, 'employeeId', 'schedules');
  const { id } = requireOwn(call, employees, String(call.body.employeeId));
  // The route also admits those who may only hire. `isNew` counts deleted rows as well, so
  // emptying a week does not open it to them again.
  if (!isNew(call, id)) requireRight(call, EDIT);
  // Holds the days that have not yet been matched to a stored row.
  const week = new Map(readWeek(call, id).map((slot) => [slot.day_of_week, slot]));
  // A day keeps its row, also while it is a day of rest.
  const known = store.all<Slot>('SELECT * FROM employee_schedules WHERE employee_id = ?', id);
  // If Monday and Tuesday are stored and Monday and Wednesday are sent, Monday is updated, Tuesday
  // is marked as deleted and Wednesday is left for the insert below.
  for (const slot of known) {
    const next = week.get(slot.day_of_week);
    week.delete(slot.day_of_week);
    // The defaults stand before `...next`, so a branch, break or note that is not sent is reset
    // and does not survive from the old week. Clearing `deleted_at` brings a former day of rest
    // back.
    if (next)
      store.update(employeeSchedules, slot.id, {
        branch_id: null,
        break_minutes: 0,
        notes: null,
        ...next,
        deleted_at: null,
      });
    else if (!slot.deleted_at) store.update(employeeSchedules, slot.id, { deleted_at: clock.iso() });
  }
  for (const slot of week.values()) store.insert(employeeSchedules, slot);
  // Read back from the store and sorted by `WEEKDAYS`, because the names of the days do not sort
  // into the order of the week.
  return store
    .all<Slot>('SELECT * FROM employee_schedules WHERE employee_id = ? AND deleted_at IS NULL', id)
    .toSorted((a, b) => WEEKDAYS.indexOf(a.day_of_week as never) - WEEKDAYS.indexOf(b.day_of_week as never))
    .map((slot) => recordOf(employeeSchedules, slot));
}

export default [route('POST /employee-schedules/bulk-upsert', [EDIT, 'hr.employees.create'], replaceWeek)];
