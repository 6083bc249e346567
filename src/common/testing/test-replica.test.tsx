/*
 * Runs refused and accepted writes against a real test replica, and follows them through the
 * stored rows, the upload queue and two watches on different tables.
 */
import { expect, test, vi } from 'vitest';
import { writeLocally } from '../replica/write-locally';
import { openTestReplica } from './test-replica';

const rename = (name: string) => ({ sql: 'UPDATE "BRANCHES" SET name = ? WHERE id = ?', params: [name, 'b1'] });

test('a write is one guarded transaction, is queued for upload and reaches only the watches of its table', async () => {
  const replica = await openTestReplica();
  const [branch, gym] = [vi.fn(), vi.fn()];
  replica.adapter.watch('SELECT name FROM "BRANCHES"', [], { onResult: branch, onError: branch });
  replica.adapter.watch('SELECT name FROM "GYMS"', [], { onResult: gym, onError: gym });
  // The first result must be in before anything is written, or the single call expected at the end
  // would prove nothing.
  await expect.poll(() => gym.mock.calls.length).toBe(1);

  // Each batch starts with a valid rename, so a name that is still "Centro" shows that the failing
  // second statement undid the first.
  for (const sql of ['UPDATE nowhere SET a = 1', 'DELETE FROM ps_crud', `INSERT INTO "BRANCHES" (id) VALUES ('b1')`])
    expect(await writeLocally([rename('Sur'), { sql }], null, '')).toMatchObject({ success: false });
  expect(await replica.rows('branches')).toMatchObject([{ name: 'Centro', gym_id: 'g1', is_active: 1 }]);

  expect(await replica.adapter.executeBatch([rename('Norte')])).toMatchObject({ data: { rowsAffected: 1 } });
  await expect.poll(() => branch.mock.lastCall).toEqual([[{ name: 'Norte' }]]);
  // A single entry also shows that the refused batches queued nothing.
  expect(await replica.writes()).toMatchObject([{ table: 'BRANCHES', op: 'PATCH', id: 'b1', data: { name: 'Norte' } }]);
  expect(gym).toHaveBeenCalledOnce();
});
