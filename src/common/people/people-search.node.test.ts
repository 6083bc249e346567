/*
 * Runs the people search as real SQL against an in-memory replica that is filled once, when the
 * module loads, and is only read by the tests. Each search goes through `find`, which builds the
 * statement, queries the adapter and maps the rows. The expectations cover who is found, in which
 * order, and with which functions.
 */
import { expect, test } from 'vitest';
import { unwrapApiResponse } from '@main/bridge/envelope';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { peopleSearchStatement, toPersonRow } from './people-search';

const { adapter, put } = createMemoryReplica();
put(
  'USERS',
  { id: 'ana', name: 'Ana', last_name: 'Núñez Ibáñez', email: 'anita@animo.example', phone: '(553) 609 8515' },
  { id: 'adriana', name: 'Adriana', last_name: null },
  { id: 'mariana', name: 'Mariana', last_name: '', email: null, phone: '5511223344' },
  { id: 'zoe', name: 'Zoe', last_name: 'Anaya' },
  { id: 'alex-mora-diaz', name: 'Alex', last_name: 'Mora Díaz' },
  { id: 'alex-mora', name: 'Álex', last_name: 'Mora' },
  { id: 'gone', name: 'Ana', last_name: 'Ruiz', deleted_at: '2026-01-01T00:00:00Z' },
);
// The deleted membership of mariana and the inactive employment of ana must not count, which gives
// the two opposite flags in the last test.
put(
  'members',
  { id: 'm1', user_id: 'ana', current_membership_id: 'monthly' },
  { id: 'm2', user_id: 'mariana', deleted_at: '2026-01-01T00:00:00Z' },
);
put('EMPLOYEES', { id: 'e1', user_id: 'ana', is_active: 0 }, { id: 'e2', user_id: 'mariana', is_active: 1 });

/** Through the adapter, which refuses a read that would hold up a gym with thousands of members. */
async function find(text: string, limit = 20) {
  const { sql, params } = peopleSearchStatement(text, limit);
  return unwrapApiResponse(await adapter.query(sql, params), 'The search failed').data.map(toPersonRow);
}

// The order of the ids counts. For "ana", the full name of ana and the last name of zoe begin with
// it (rank 1), while adriana and mariana merely contain it (rank 2); the deleted Ana Ruiz is left
// out.
test.each<[string, string[]]>([
  // Who is called so comes first.
  ['ana', ['ana', 'zoe', 'adriana', 'mariana']],
  ['alex mora', ['alex-mora', 'alex-mora-diaz']],
  ['nunez', ['ana']],
  ['ANA NÚÑEZ', ['ana']],
  ['ibáñez  ana', ['ana']],
  ['ana ruiz', []],
  ['anita@', ['ana']],
  ['5536098515', ['ana']],
  ['(551) 122', ['mariana']],
  ['ruiz', []],
  ['%', []],
])('"%s" finds %j', async (text, ids) => {
  expect((await find(text)).map((person) => person.userId)).toEqual(ids);
});

test('a person carries the functions they hold now', async () => {
  // The two gaps skip zoe and adriana, so this relies on the order checked above.
  const [ana, , , mariana] = await find('ana');
  expect(ana).toMatchObject({ isMember: true, currentMembershipId: 'monthly', isEmployee: false });
  expect(mariana).toMatchObject({ isMember: false, isEmployee: true, email: '' });
  expect(await find('ana', 1)).toHaveLength(1);
});
