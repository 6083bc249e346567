/*
 * Saves the projection settings of one branch over the API and reads the table directly to see
 * what was kept. One complete, valid body serves as the base, and each call overrides only the
 * field it is about. The refused saves come after two good ones, so the same stored row can be
 * compared before and after them.
 */
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');

const SETTINGS = {
  historicalDays: 60,
  safetyBufferDays: 2,
  reorderCoverageDays: 30,
  criticalThreshold: 8,
  warningThreshold: 14,
  deadStockThresholdDays: 90,
  expiryAlertDays: 30,
  expiryMarginDays: 0,
};

test('a branch has one row of projection settings, within their limits', async () => {
  const save = (changes: object, by = owner) =>
    by.call(`PUT /inventory-projection-config/${owner.branchId}`, { ...SETTINGS, ...changes });
  const stored = () =>
    store.all(
      'SELECT critical_threshold, expiry_margin_days FROM inventory_projection_config WHERE branch_id = ? AND deleted_at IS NULL',
      owner.branchId,
    );
  expect((await save({})).status).toBe(200);
  expect((await save({ criticalThreshold: 9 })).body).toMatchObject({ branchId: owner.branchId, criticalThreshold: 9 });
  // Two saves, one row: the second call changed the row that the first had created.
  expect(stored()).toEqual([{ critical_threshold: 9, expiry_margin_days: 0 }]);

  // In turn: above the upper bound, equal to the critical threshold of 8, not a whole number, and
  // a field the strict schema doesn't know.
  for (const wrong of [{ historicalDays: 181 }, { warningThreshold: 8 }, { safetyBufferDays: 1.5 }, { id: 'x' }])
    expect((await save(wrong)).status).toBe(400);
  expect((await owner.call('PUT /inventory-projection-config/other', SETTINGS)).status).toBe(404);
  expect((await save({}, as('cashier'))).status).toBe(403);
  expect(stored()).toEqual([{ critical_threshold: 9, expiry_margin_days: 0 }]);
});
