/*
 * Checks, under the default policy, that reviewOf drops a reason that doesn't fit the direction of
 * the difference, so that the line needs explaining again.
 */
import { expect, test } from 'vitest';
import { COUNT_POLICY_DEFAULTS } from '@/common/rules/counts/count-policy';
import type { CountCandidate } from './count-candidates';
import { reviewOf } from './count-sheet';
import { type CountEntry, EMPTY_ENTRY } from './count-sheet-drafts';

test.each([
  ['BREAKAGE', 5, 0],
  ['BREAKAGE', 12, 1],
  ['UNREGISTERED_PURCHASE', 5, 1],
  ['MISCOUNT_PREVIOUS', 12, 0],
] as const)('%s still explains a count of %i where 8 were expected: %i left to explain', (reason, countedQty, left) => {
  const candidate = { id: 'agua', name: 'Agua', cost: 20, expectedQty: 8 } as CountCandidate;
  // The note is filled in so that a missing one can't be what leaves a line unexplained.
  const entry: CountEntry = { ...EMPTY_ENTRY, countedQty, expectedQty: 8, reason, reasonNote: 'Se vio en la bodega' };
  expect(reviewOf([{ candidate, entry }], COUNT_POLICY_DEFAULTS, true).unexplained).toBe(left);
});
