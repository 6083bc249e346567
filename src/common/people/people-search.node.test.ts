import Database from 'better-sqlite3';
import { beforeAll, expect, test } from 'vitest';
import { replicaSchema } from '@main/powersync/tables/replica-schema';
import { peopleSearchStatement, toPersonRow } from './people-search';

const db = new Database(':memory:');

const put = (table: string, row: Record<string, unknown>) =>
  db
    .prepare(`INSERT INTO "${table}" (${Object.keys(row).join()}) VALUES (${Object.keys(row).fill('?').join()})`)
    .run(Object.values(row));

const find = (text: string, limit = 20) => {
  const { sql, params } = peopleSearchStatement(text, limit);
  return db
    .prepare(sql)
    .all(params)
    .map((row) => toPersonRow(row as Parameters<typeof toPersonRow>[0]));
};

beforeAll(() => {
  for (const { name, columns } of replicaSchema)
    db.exec(`CREATE TABLE "${name}" (id TEXT PRIMARY KEY, ${Object.keys(columns).join()})`);
  put('USERS', {
    id: 'ana',
    name: 'Ana',
    last_name: 'Núñez Ibáñez',
    email: 'anita@animo.example',
    phone: '(553) 609 8515',
  });
  put('USERS', { id: 'mariana', name: 'Mariana', last_name: '', email: null, phone: '5511223344' });
  put('USERS', { id: 'gone', name: 'Ana', last_name: 'Ruiz', deleted_at: '2026-01-01T00:00:00Z' });
  put('members', { id: 'm1', user_id: 'ana', current_membership_id: 'monthly' });
  put('EMPLOYEES', { id: 'e1', user_id: 'ana', is_active: 0 });
  put('EMPLOYEES', { id: 'e2', user_id: 'mariana', is_active: 1 });
});

test.each<[string, string[]]>([
  ['ana', ['ana', 'mariana']],
  ['nunez', ['ana']],
  ['ANA NÚÑEZ', ['ana']],
  ['anita@', ['ana']],
  ['5536098515', ['ana']],
  ['(551) 122', ['mariana']],
  ['ruiz', []],
])('"%s" finds %j', (text, ids) => {
  expect(find(text).map((person) => person.userId)).toEqual(ids);
});

test('a person carries the functions they hold now', () => {
  const [ana, mariana] = find('ana');
  expect(ana).toMatchObject({ isMember: true, currentMembershipId: 'monthly', isEmployee: false });
  expect(mariana).toMatchObject({ isMember: false, isEmployee: true, email: '' });
  expect(find('ana', 1)).toHaveLength(1);
});
