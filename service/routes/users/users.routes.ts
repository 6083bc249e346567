/** People with an account: staff, members, clients and providers. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { IS_STAFF_ROLE } from '@/common/rules/people/staff-roles';
import { sqlSpanishOrder } from '@/common/text/collation';
import { sqlContainsWords } from '@/common/text/search';
import { users } from '@main/powersync/tables/users.tables';
import { notFound } from '../../core/errors';
import { readBody, readFields, requireColumns } from '../../core/fields';
import { newPasswordSchema, requireNewPassword, setPassword } from '../../core/passwords';
import { changeRow, createRow, deleteRow, recordOf, requireOwn } from '../../core/resources';
import { route } from '../../core/routes';
import type { Row } from '../../core/rows';
import { changePerson, requireFreeEmail, requireNoMoreRights } from './change-person';
import { EDIT_PERSON, newPersonFields, personFields } from './person-fields';

/**
 * Query values arrive as text, hence the coercion. A limit of 501 or a page of 0 is refused, not
 * brought into range, and so is an unknown parameter.
 */
const listFilters = z.strictObject({
  search: z.string().default(''),
  page: z.coerce.number().int().min(1).default(1),
  limit: z.coerce.number().int().min(1).max(500).default(50),
});

const passwordReset = z.strictObject({ newPassword: newPasswordSchema, mustChangePassword: z.boolean() });

/**
 * Holds the first placeholder of every query built on it, so the gym's id must come first among
 * the parameters.
 */
const OF_THE_GYM = 'FROM "USERS" WHERE gym_id = ? AND deleted_at IS NULL';

/** Whom a screen offers that asks for the users without searching: among thousands of members nobody would find them. */
const IS_STAFF = `EXISTS (SELECT 1 FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
  WHERE ur.user_id = "USERS".id AND ur.deleted_at IS NULL AND ${IS_STAFF_ROLE})`;

export default [
  route('GET /users', 'employees:read', ({ store, session, query }) => {
    const { search, page, limit } = readBody(Object.fromEntries(query), listFilters);
    const found = sqlContainsWords(search, ['name', 'last_name', 'email']);
    // The page and the count share this condition and its parameters, so totalRecords covers all
    // pages of the same search. The staff filter falls away as soon as something is searched,
    // which is how members are found.
    const matching = `${OF_THE_GYM} AND ${found.clause} ${search === '' ? `AND ${IS_STAFF}` : ''}`;
    const params = [session.gymId, ...found.params];
    // The id settles ties between equal names; without it a person could show up on two pages or
    // on none. Page 3 with a limit of 50 skips (3 - 1) * 50 = 100 rows.
    const rows = store.all(
      `SELECT * ${matching} ORDER BY ${sqlSpanishOrder('name')}, id LIMIT ? OFFSET ?`,
      ...params,
      limit,
      (page - 1) * limit,
    );
    const { totalRecords } = store.get(`SELECT COUNT(*) AS totalRecords ${matching}`, ...params)!;
    return { data: rows.map((user) => recordOf(users, user)), totalRecords };
  }),

  route('GET /users/:id', 'employees:read', (call) => recordOf(users, requireOwn(call, users, call.params.id!))),

  route('GET /users/email/:email', 'employees:read', ({ store, session, params }) => {
    const user = store.get(`SELECT * ${OF_THE_GYM} AND lower(email) = lower(?)`, session.gymId, params.email!);
    if (!user) throw notFound(users.name, params.email!);
    return recordOf(users, user);
  }),

  route('POST /users/:id/reset-password', 'hr.employees.edit', (call) => {
    const { newPassword, mustChangePassword } = readBody(call.body, passwordReset);
    const { id } = requireOwn(call, users, call.params.id!);
    // Whoever sets a password can sign in with it, so this must come before the password is
    // written.
    requireNoMoreRights(call, id);
    setPassword(call.store, id, newPassword);
    return changeRow(call, users, id, { must_change_password: Number(mustChangePassword) });
  }),

  // The new user has no role, so the password signs nobody in.
  route('POST /users', 'any-staff', (call) => {
    // The password is kept apart from the columns: it is checked by itself and reaches the store
    // only through setPassword.
    const { password, ...person } = call.body;
    const row: Row = { id: randomUUID(), ...readFields(person, newPersonFields) };
    requireColumns(row, newPersonFields);
    requireNewPassword(password);
    // An e-mail may be missing or null, and then there is nothing to compare.
    if (typeof row.email === 'string') requireFreeEmail(call, row.email, String(row.id));
    // The order of the spread matters: the session's branch is a default that the row may replace,
    // while password_hash comes last so that nothing in the row can set it.
    const { record, isNew } = createRow(call, users, { branch_id: call.session.branchId, ...row, password_hash: '' });
    // When createRow reports that the row isn't new, the password stays as it was, so repeating a
    // request can't reset it.
    if (isNew) setPassword(call.store, String(row.id), password);
    return record;
  }),
  route('PATCH /users/:id', EDIT_PERSON, (call) =>
    changePerson(call, call.params.id!, readFields(call.body, personFields)),
  ),
  route('DELETE /users/:id', 'employees:delete', (call) => {
    // Runs before the deletion, so that nobody removes the account of somebody who holds more.
    requireNoMoreRights(call, call.params.id!);
    return deleteRow(call, users, call.params.id!);
  }),
];
