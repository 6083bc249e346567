/*
 * Checks how a count's difference is split into what the movements explain and what is left, and
 * when the rest deserves a review. Cases change single fields of one base: 10 units at the earlier
 * count, 8 now and no movements, which leaves 2 missing at 50 pesos each.
 */
import { expect, test } from 'vitest';
import { MASKED_AMOUNT } from '@/common/money/money-display';
import { reconcileCountDifference } from './reconcile-difference';

const reconcile = (changes: Partial<Parameters<typeof reconcileCountDifference>[0]>) =>
  reconcileCountDifference({
    countedQty: 8,
    expectedQtySnapshot: null,
    anchorPhysicalQty: 10,
    movements: [],
    costPerUnit: 50,
    branchCount: 1,
    salesGap: { syncedUnits: 0, pendingUploadUnits: 0, lateSyncedUnits: 0, preAnchorUnits: 0 },
    ...changes,
  });

// The limits themselves count as worth a review: exactly 100 pesos is `REVIEW`, 99.98 isn't. Less
// than one unit is immaterial whatever it costs, here half a unit worth 450 pesos. A hidden or
// unknown cost can't make a shortage immaterial.
test.each([
  ['a shortage of 100 pesos', {}, { signal: 'REVIEW', reason: null, unexplainedValue: 100, flags: [] }],
  ['a cheap one', { costPerUnit: 49.99 }, { signal: 'NONE', reason: 'IMMATERIAL', unexplainedValue: 99.98 }],
  ['half a unit', { countedQty: 9.5, costPerUnit: 900 }, { signal: 'NONE', reason: 'IMMATERIAL' }],
  [
    'one whose cost is hidden',
    { costPerUnit: MASKED_AMOUNT },
    { signal: 'REVIEW', unexplainedValue: MASKED_AMOUNT, flags: ['COST_HIDDEN'] },
  ],
  ['one without a cost', { costPerUnit: 0 }, { signal: 'REVIEW', unexplainedValue: null, flags: ['NO_UNIT_COST'] }],
  ['a surplus', { countedQty: 11 }, { signal: 'NONE', reason: 'SURPLUS_NOT_ATTRIBUTED', flags: ['SURPLUS'] }],
  ['a stock that has changed since', { expectedQtySnapshot: 7 }, { bookDrift: -3, flags: ['BOOK_DRIFT'] }],
])('%s', (_case, changes, expected) => expect(reconcile(changes)).toMatchObject(expected));

test('what was charged before the earlier count never makes a shortage smaller', () => {
  const salesGap = { syncedUnits: 0, pendingUploadUnits: 0, lateSyncedUnits: 0, preAnchorUnits: 6 };
  expect(reconcile({ salesGap })).toMatchObject({ unexplainedUnits: -2, buckets: [], flags: [] });
  // The surplus over 10 is 4, so only 4 of the 6 units are credited.
  expect(reconcile({ salesGap, countedQty: 14 })).toMatchObject({ expectedFromAnchor: 14, unexplainedUnits: 0 });
});

test('movements are summed by kind, in a fixed order; an unknown kind is a correction', () => {
  const movements = ['SALE', 'DAMAGE', 'SALE', 'PURCHASE', 'NEW_KIND', 'THEFT'].map((adjustmentType, at) => ({
    id: String(at),
    adjustmentType,
    quantityAdjustment: adjustmentType === 'PURCHASE' ? 5 : -1,
    dateTime: '',
  }));
  const { buckets, expectedFromKardex } = reconcile({ movements });
  expect(buckets.map(({ key, units }) => [key, units])).toEqual([
    ['RETURNS', 5],
    ['SALES', -2],
    ['SHRINK', -2],
    ['CORRECTION', -1],
  ]);
  // The purchase adds 5 and the other five movements take 1 each, so the 10 units of the earlier
  // count stand.
  expect(expectedFromKardex).toBe(10);
});
