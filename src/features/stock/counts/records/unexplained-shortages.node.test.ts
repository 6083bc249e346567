/*
 * Stores the counts of all cases in a memory replica, runs the shortage query once over them and
 * turns the values it returns back into pieces. Each case is a product of its own, with the case's
 * name as its id, so that the cases share one query without mixing. The setup fills a map that the
 * tests then only look up.
 */
import { beforeAll, expect, test } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { readRows } from '@/common/replica/read-rows';
import type { CountLineStatus } from '@main/powersync/tables/enums';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { leerFaltanteSinExplicar } from './count-costs';
import { unexplainedShortagesQuery } from './count-reads';

/** By the day of March on which each was counted. */
interface Counted {
  /**
   * Null where there is nothing to compare: the product wasn't found, or the line has no status
   * yet.
   */
  difference: number | null;
  status: CountLineStatus | null;
  /**
   * A day of March too. It becomes the line's `resolved_at`, which the query compares with when
   * the product's last count was applied.
   */
  approvedOn?: number;
  reason?: string;
}

const open = (difference: number, reason = 'UNKNOWN'): Counted => ({ difference, status: 'PENDING_APPROVAL', reason });
/**
 * Has no reason, which the query reads as UNKNOWN, so an approved shortage still counts as
 * unexplained.
 */
const approved = (difference: number, approvedOn: number): Counted => ({ difference, status: 'APPROVED', approvedOn });
const rejected = (difference: number): Counted => ({ difference, status: 'REJECTED' });
/**
 * Not a shortage, but as the product's last count it puts an end to the earlier ones that weren't
 * approved.
 */
const matched: Counted = { difference: 0, status: 'MATCHED' };

/** The counts of one product each, and how many pieces are missing without an explanation. */
const CASES: readonly (readonly [name: string, missing: number, counts: Record<number, Counted>])[] = [
  ['counted four times before anybody decides', 2, { 1: open(-2), 2: open(-2), 3: open(-2), 4: open(-2) }],
  ['found again by a later count', 0, { 1: open(-2), 2: rejected(-2), 3: matched }],
  ['the first approved, the others still open', 3, { 1: approved(-2, 5), 2: open(-2), 3: open(-3) }],
  ['the first approved, the repeated one rejected', 2, { 1: approved(-2, 5), 2: rejected(-2) }],
  ['approved, then more goes missing', 3, { 1: approved(-2, 2), 3: open(-1) }],
  ['approved twice, and all there since then', 3, { 1: approved(-2, 2), 3: approved(-1, 4), 5: matched }],
  ['a surplus between two shortages', 2, { 1: open(-1), 2: open(1), 3: open(-2) }],
  ['a later surplus that nobody believed', 2, { 1: open(-2), 2: rejected(5) }],
  ['a later count explains it', 0, { 1: open(-2), 2: open(-2, 'EXPIRED') }],
  [
    'later counts that say nothing',
    2,
    {
      1: open(-2),
      2: { difference: null, status: 'NOT_FOUND' },
      3: { difference: 0, status: 'VOIDED' },
      4: { difference: null, status: null },
    },
  ],
];

/**
 * Takes days 1 to 9 only, as the zero before the day is fixed. Lines are counted at 18, applied at
 * 19 and approved at 20, so an approval on the day of a count comes after that count was applied.
 * In the third case the approval of day 5 follows the open count of day 3, which already includes
 * those 2 pieces: 3 are missing, not 5.
 */
const at = (day: number, hour = 18) => `2026-03-0${day}T${hour}:00:00.000Z`;
let missing = new Map<string, number>();

beforeAll(async () => {
  const replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
  for (const [product_id, , counts] of CASES)
    for (const [day, { difference, status, approvedOn, reason }] of Object.entries(counts)) {
      // The line, its count and its costs share this id, which is unique because a product has at
      // most one count a day.
      const id = `${product_id} ${day}`;
      const resolved_at = approvedOn ? at(approvedOn, 20) : null;
      const line = { id, gym_id: 'g1', count_id: id, product_id, counted_at: at(Number(day)), resolved_at };
      replica.put('inventory_counts', { id, gym_id: 'g1', applied_at: at(Number(day), 19) });
      replica.put('inventory_count_lines', { ...line, status, reason: reason ?? null, difference_qty: difference });
      // Each piece is worth 600, so a difference of -2 is stored as -1200; subtracting -1200 / 600
      // from the sum below adds 2 pieces.
      replica.put('inventory_count_line_costs', { id, difference_value: (difference ?? 0) * 600 });
    }
  // Begins before the first count, at 18 on day 1, so that no line falls outside the window.
  const { sql, params } = unexplainedShortagesQuery(at(1, 10));
  const shortages = (await readRows(sql, params)).map(leerFaltanteSinExplicar);
  // Starts every product at 0, since one without unexplained shortages returns no row.
  missing = new Map(CASES.map(([name]) => [name, 0]));
  for (const { productId, differenceValue } of shortages)
    missing.set(productId, missing.get(productId)! - Number(differenceValue) / 600);
});

// The map is read inside the callback because the cases are registered before `beforeAll` has
// filled it.
test.each(CASES)('%s: %i missing', (name, pieces) => expect(missing.get(name)).toBe(pieces));
