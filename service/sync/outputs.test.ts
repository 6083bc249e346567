/*
 * Compares the buckets that outputsOf picks with the readers that the access tree allows. The test
 * first gathers, per table, the claims that open its figures, then sends one made-up row through
 * every table and looks for buckets outside that list.
 */
import { expect, test } from 'vitest';
import { accessIndex } from '@/common/access/access-tree';
import { SYNC_CLAIM_PAIRS } from '@/common/access/sync-claims';
import { tablesByName } from '../core/tables';
import { startTestGym } from '../testing/test-gym';
import { outputsOf } from './outputs';

const { store } = await startTestGym();

test('the amounts of a figure reach only those whom the access tree names for it', () => {
  const readersOf = new Map<string, string[]>();
  for (const { def } of accessIndex.nodes.values()) {
    const claims = Object.entries(SYNC_CLAIM_PAIRS).filter(([, pair]) => def.carriedBy?.includes(pair));
    if (claims.length === 0) continue;
    const readers = [...claims.map(([claim]) => claim), ...(def.ownerCarried ? ['owner', 'person'] : [])];
    for (const column of def.columns ?? []) {
      // A column is written "table.column", and only the table counts here: readers of several
      // figures in one table are pooled.
      const [table] = column.split('.') as [string];
      readersOf.set(table, [...(readersOf.get(table) ?? []), ...readers]);
    }
  }

  const row = { id: 'r', gym_id: 'g', branch_id: 'b', user_id: 'u', due_date: '2026-03-09', deleted_at: null };
  const links = { cashier_user_id: 'u', owner_user_id: 'u', created_by: 'u', purchase_order_id: 'o', member_id: 'm' };
  const sent = [...tablesByName.values()].flatMap((table) => outputsOf(table, { ...row, ...links }, store));
  const strangers = sent.flatMap(({ type, buckets }) => {
    const readers = readersOf.get(type);
    // The part before the first colon is the kind of reader. Tables without an entry are not
    // judged.
    return buckets.filter((bucket) => readers && !readers.includes(bucket.split(':')[0]!)).map((to) => [type, to]);
  });
  expect(strangers).toEqual([]);
  // Without this, a listed table that gives no output would pass unnoticed.
  expect([...readersOf.keys()].filter((name) => !sent.some(({ type }) => type === name))).toEqual([]);
});
