/*
 * Runs queries on an empty memory replica to pin which plans the guard against repeated scans
 * refuses and which it lets through; no rows are needed, as the guard judges the plan alone.
 */
import { expect, test } from 'vitest';
import { createMemoryReplica } from './memory-replica';

const { adapter } = createMemoryReplica();

test.each([
  ['FROM "USERS" u LEFT JOIN members m ON m.user_id = u.id', 'SCAN ps_data__members'],
  [
    'FROM sales s WHERE (SELECT COUNT(*) FROM products WHERE description = s.notes AND deleted_at IS NULL) > 1',
    'SEARCH',
  ],
])('refused: %s', async (from, step) => {
  // The adapter turns the guard's throw into an error envelope, so the refusal is matched there
  // and not as a rejection.
  const message = expect.stringContaining(`a whole one (${step}`) as string;
  expect(await adapter.query(`SELECT 1 ${from}`)).toMatchObject({ error: { message } });
});

test.each([
  'FROM "USERS" u LEFT JOIN members m ON m.id = (SELECT id FROM members WHERE user_id = u.id)',
  'FROM sales WHERE notes IN (SELECT description FROM products)',
])('allowed: %s', async (from) => {
  expect(await adapter.query(`SELECT 1 ${from}`)).toMatchObject({ success: true });
});
