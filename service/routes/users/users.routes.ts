/** People with an account: staff, members, clients and providers. */
import { randomUUID } from 'node:crypto';
import { users } from '@main/powersync/tables/users.tables';
import { Refusal } from '../../core/errors';
import { readFields, requireColumns } from '../../core/fields';
import { setPassword } from '../../core/passwords';
import { createRow, deleteRow } from '../../core/resources';
import { route } from '../../core/routes';
import { changePerson, requireNoMoreRights } from './change-person';
import { EDIT_PERSON, newPersonFields, personFields } from './person-fields';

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
    changePerson(call, call.params.id!, readFields(call.body, personFields)),
  ),
  route('DELETE /users/:id', 'employees:delete', (call) => {
    requireNoMoreRights(call, call.params.id!);
    return deleteRow(call, users, call.params.id!);
  }),
];
