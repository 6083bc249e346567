/** The catalogue of positions. Employees carry a copy of the name of theirs. */
import { randomUUID } from 'node:crypto';
import { stripAccents } from '@/common/text/search';
import { employeePositions } from '@main/powersync/tables/staff.tables';
import { refreshCashPayable } from '../../books/payroll';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns } from '../../core/fields';
import { changeRow, createRow, deleteRow, requireOwn } from '../../core/resources';
import { requireRight } from '../../core/rights';
import { type Call, route } from '../../core/routes';
import type { Row } from '../../core/rows';

/**
 * A new position cannot be sent as inactive; only a change may carry `isActive`.
 */
const POSITION = 'name defaultDepartment roleKey payableFromCash';
const newPositionFields = fieldsOf(employeePositions, POSITION);
const positionFields = fieldsOf(employeePositions, `${POSITION} isActive`);

/** The column that holds the copies. */
const MAX_NAME_LENGTH = 50;

/**
 * Names that differ only in accents, case or spacing share a key: `Jefe  de Recepción` gives
 * `jefe-de-recepcion`.
 */
const keyOf = (name: string) => stripAccents(name).trim().toLowerCase().replace(/\s+/g, '-');

/** Of a name that is new to the gym. */
function requireFreeKey({ store, session }: Call, name: string, ownId = ''): string {
  // The length is that of the name as sent, including spaces at its ends. A longer one would not
  // fit where employees hold their copy.
  if (!name.trim() || name.length > MAX_NAME_LENGTH)
    throw new Refusal(400, `El nombre del puesto debe tener entre 1 y ${MAX_NAME_LENGTH} caracteres.`);
  const key = keyOf(name);
  // Compares keys made from the current names, not the stored `key`, because a renamed position
  // keeps its first key. A deleted position frees its name, an inactive one still holds it.
  const others = store.all<{ id: string; name: string }>(
    'SELECT id, name FROM employee_positions WHERE gym_id = ? AND deleted_at IS NULL',
    session.gymId,
  );
  // `ownId` lets a position change the spelling of its own name; on creation it matches no row.
  if (others.some((other) => other.id !== ownId && keyOf(other.name) === key))
    throw new Refusal(409, 'Ya hay un puesto con ese nombre.', { code: 'DUPLICATE_ENTRY' });
  return key;
}

/**
 * A position without a role passes. Roles that belong to no gym count as well as the gym's own.
 */
function checkRole({ store, session }: Call, { role_key }: Row): void {
  if (!role_key) return;
  const role = store.get(
    'SELECT 1 FROM "ROLES" WHERE key = ? AND (gym_id = ? OR gym_id IS NULL) AND deleted_at IS NULL',
    role_key,
    session.gymId,
  );
  if (!role) throw new Refusal(400, ['roleKey must be that of a role']);
}

/** It shows the wages of a whole position to whoever pays them from the drawer. */
function requireMayPayFromCash(call: Call): void {
  requireRight(call, 'payroll:update');
  requireRight(call, 'sueldo');
}

function create(call: Call) {
  const row = readFields(call.body, newPositionFields);
  requireColumns(row, newPositionFields);
  checkRole(call, row);
  if (row.payable_from_cash) requireMayPayFromCash(call);
  const key = requireFreeKey(call, String(row.name));
  // Deleted positions count too, so a place in the order is not given out twice. After a highest
  // place of 4 comes 5; with no rows the maximum is null and the first position gets 0.
  const { last } = call.store.get<{ last: number | null }>(
    'SELECT MAX(sort_order) AS last FROM employee_positions WHERE gym_id = ?',
    call.session.gymId,
  )!;
  // `key` and `sort_order` come after the body's fields, so the computed values hold.
  return createRow(call, employeePositions, { id: randomUUID(), ...row, key, sort_order: (last ?? -1) + 1 }).record;
}

function change(call: Call) {
  const { store, params } = call;
  const changes = readFields(call.body, positionFields);
  const current = requireOwn(call, employeePositions, params.id!);
  checkRole(call, changes);
  // Sending the flag back unchanged asks for no further rights, so somebody who may only edit
  // positions can still save a form that contains it.
  if ('payable_from_cash' in changes && changes.payable_from_cash !== current.payable_from_cash)
    requireMayPayFromCash(call);
  if ('name' in changes && changes.name !== current.name) {
    // Called for its refusals alone: the returned key is dropped and the stored one stays.
    requireFreeKey(call, String(changes.name), current.id);
    // Brings the employees' copies in line with the new name, including those of inactive and
    // deleted employees, since the statement does not filter on either.
    store.run(
      'UPDATE "EMPLOYEES" SET position = ?, updated_at = ? WHERE position_id = ?',
      changes.name!,
      call.clock.iso(),
      current.id,
    );
  }
  const record = changeRow(call, employeePositions, current.id, changes);
  // Comes after the change, so that it works from the position's new values.
  refreshCashPayable(call, { position_id: current.id });
  return record;
}

function remove(call: Call) {
  const id = call.params.id!;
  // Inactive employees still block the deletion; deleted ones do not.
  if (call.store.get('SELECT 1 FROM "EMPLOYEES" WHERE position_id = ? AND deleted_at IS NULL', id))
    throw new Refusal(409, 'Hay empleados con este puesto: desactívalo en vez de eliminarlo.');
  return deleteRow(call, employeePositions, id);
}

export default [
  route('POST /employee-positions', 'hr.employees.positions.create', create),
  route('PATCH /employee-positions/:id', 'hr.employees.positions.edit', change),
  route('DELETE /employee-positions/:id', 'hr.employees.positions.delete', remove),
];
