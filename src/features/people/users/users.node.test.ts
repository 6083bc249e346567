/*
 * Runs the SQL of the users' list, the user's detail and the assignable roles against a replica in
 * memory, then passes the rows through the same mappers that the screens use. The tests share one
 * set of records, put there before the first of them, and only read it. Temporary passwords are
 * tested apart from the replica.
 */
import { beforeAll, expect, test } from 'vitest';
import { userKinds } from '@/common/people/person-kinds';
import { initialsOf, personFullName } from '@/common/people/person-name';
import { recordOf } from '@main/powersync/tables/rows';
import { roles } from '@main/powersync/tables/users.tables';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { generateTempPassword } from './public/temp-password';
import { ASSIGNABLE_ROLES_SQL, onePerKey } from './public/user-roles';
import { toUserDetail, toUserListRow, USER_DETAIL_SQL, userListStatement } from './user-reads';

const replica = createMemoryReplica();
const read = (sql: string, ...params: unknown[]) => replica.db.prepare(sql).all(params) as Record<string, never>[];

beforeAll(() => {
  // The accents and the punctuated phone are there for the searches: "ruiz  jose" and "5536098515"
  // both have to find this user.
  replica.put('USERS', { id: 'jose', name: 'José', last_name: 'Ruiz', phone: '(553) 609 8515', is_active: 1 });
  replica.put('USERS', { id: 'ana', name: 'ana', email: 'ana@animo.mx' });
  replica.put('USERS', { id: 'alvaro', name: 'Álvaro' });
  replica.put('EMPLOYEES', { id: 'e', user_id: 'ana', is_active: 0 });
  // José's only member record is deleted, so he has to come out as a mere client.
  replica.put('members', { id: 'm', user_id: 'ana' }, { id: 'old', user_id: 'jose', deleted_at: '2025-01-01' });
  const role = (id: string, key: string, gym: string | null, changes = {}) =>
    replica.put('ROLES', { id, key, name: `Rol ${id}`, gym_id: gym, ...changes });
  // The space and the capital matter: trimmed and in lower case, this key equals that of the
  // general role `b`.
  role('z', ' Caja', 'g');
  role('b', 'caja', null);
  role('a', 'gerente', null);
  role('x', 'otra', 'other gym');
  role('s', 'system', null, { is_system_role: 1 });
  role('off', 'off', 'g', { is_active: 0 });
});

function list(search: string) {
  const { sql, params = [] } = userListStatement(search);
  return read(sql, ...params);
}

// Each word has to match the same user, in whatever order: "jose ana" finds nobody, though each
// word alone finds somebody.
test.each([
  ['  ', ['alvaro', 'ana', 'jose']],
  ['ANA', ['ana']],
  ['ruiz  jose', ['jose']],
  ['jose ana', []],
  ['5536098515', ['jose']],
])('the users that "%s" finds', (search, ids) => {
  expect(list(search).map(({ id }) => id)).toEqual(ids);
});

test('a user carries the functions of their live records', () => {
  const [ana, jose] = list('')
    .map(toUserListRow)
    .filter(({ id }) => id !== 'alvaro');
  expect([userKinds(ana!), userKinds(jose!)]).toEqual([['member', 'employee'], ['client']]);
  expect(toUserDetail(read(USER_DETAIL_SQL, 'ana')[0]!)).toMatchObject({
    memberId: 'm',
    employeeId: 'e',
    isActive: false,
  });
  expect([personFullName(ana!), personFullName(jose!), initialsOf('  ana   ruiz núñez ')]).toEqual([
    'ana',
    'José Ruiz',
    'AR',
  ]);
});

// The query gives a, b, z, the general roles first; `z` then replaces `b` under the key "caja".
// The roles of another gym, of the system and inactive ones never get that far.
test("the gym's own role takes the place of the general one", () => {
  const offered = onePerKey(read(ASSIGNABLE_ROLES_SQL, 'g').map((row) => recordOf(roles, row)));
  expect(offered.map(({ id }) => id)).toEqual(['a', 'z']);
});

// A wish for 4 characters is raised to 8, no wish gives 12, and 30 stays 30.
test.each([
  [4, 8],
  [undefined, 12],
  [30, 30],
])('a temporary password of %s characters', (wanted, length) => {
  const password = generateTempPassword(wanted);
  expect(password).toHaveLength(length);
  // Holds for each password, not just for likely ones, so the generator has to place one character
  // of every set.
  for (const set of [/[a-z]/, /[A-Z]/, /[2-9]/, /[!@#$%*?]/]) expect(password).toMatch(set);
  expect(password).not.toMatch(/[lIO01]/);
});
