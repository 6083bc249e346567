/*
 * Runs the birthday query on an in-memory replica with two people, born on February 29th and on
 * March 1st. The days cover common and leap years, among them 2100, which divides by 4 and is
 * still a common year.
 */
import { expect, test } from 'vitest';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { birthdaysTodayQuery } from './reception-lists';

test.each([
  ['2026-03-01', ['leap day', 'March 1st']],
  ['2028-02-29', ['leap day']],
  ['2028-03-01', ['March 1st']],
  ['2100-03-01', ['leap day', 'March 1st']],
])('birthdays on %s: %j', (today, born) => {
  const { db, put } = createMemoryReplica();
  for (const [name, birth_date] of Object.entries({ 'leap day': '1996-02-29', 'March 1st': '1990-03-01' })) {
    put('USERS', { id: name, name, birth_date });
    put('members', { id: name, user_id: name });
  }
  const { sql, params = [] } = birthdaysTodayQuery(today);
  const rows = db.prepare(sql).all(...params) as { id: string }[];
  expect(rows.map(({ id }) => id)).toEqual(born);
});
