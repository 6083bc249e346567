/** People with an account: staff, members, clients and providers. */
import { randomUUID } from 'node:crypto';
import { NOTED_LEGACY_PAIRS } from '@/common/access/legacy-permissions';
import { users } from '@main/powersync/tables/users.tables';
import { Refusal } from '../../core/errors';
import { readFields, requireColumns } from '../../core/fields';
import { setPassword } from '../../core/passwords';
import { changeRow, createRow, deleteRow, findOwn } from '../../core/resources';
import { accessOf } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import { EDIT_PERSON, newPersonFields, personFields } from './person-fields';

/** Nobody deletes a user who may do more than they do. */
function deleteUser(call: Call) {
  const id = call.params.id!;
  const [own, theirs] = [call.access, accessOf(call.store, id)];
  const holdsMore =
    theirs.isSuperAdmin || [...theirs.pairs].some((pair) => !own.pairs.has(pair) && !NOTED_LEGACY_PAIRS.has(pair));
  if (findOwn(call, users, id) && holdsMore && !own.isSuperAdmin)
    throw new Refusal(403, 'No puedes eliminar a alguien que tiene permisos que tú no tienes.', { code: 'FORBIDDEN' });
  return deleteRow(call, users, id);
}

export default [
  // The new user has no role, so the password signs nobody in.
  route('POST /users', 'any-staff', (call) => {
    const { password, ...person } = call.body;
    const row = { id: randomUUID(), ...readFields(person, newPersonFields) };
    requireColumns(row, newPersonFields);
    if (typeof password !== 'string' || password.length < 8)
      throw new Refusal(400, ['password must be longer than or equal to 8 characters']);
    const { record, isNew } = createRow(call, users, { branch_id: call.session.branchId, ...row, password_hash: '' });
    if (isNew) setPassword(call.store, String(row.id), password);
    return record;
  }),
  route('PATCH /users/:id', EDIT_PERSON, (call) =>
    changeRow(call, users, call.params.id!, readFields(call.body, personFields)),
  ),
  route('DELETE /users/:id', 'employees:delete', deleteUser),
];
