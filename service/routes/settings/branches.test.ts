/*
 * Saves fee settings through the route and compares the whole branch row in the store, so that a
 * field nobody sent is seen to stay as it was.
 */
import { expect, test } from 'vitest';
import { branches } from '@main/powersync/tables/gym.tables';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');
const save = (fields: object) => owner.call(`PATCH /branches/${owner.branchId}/fee-config`, fields);
const stored = () => store.find(branches, owner.branchId);

test('response times are saved without touching the fees', async () => {
  await save({ responseHighWarningMinutes: 15, responseHighCriticalMinutes: 60 });
  expect(stored()).toMatchObject({
    response_high_warning_minutes: 15,
    response_high_critical_minutes: 60,
    visit_price: 90,
  });
});

test.for([
  { inscriptionAmount: -1 },
  { cardCommissionRate: 10.5 },
  { maxOccupancy: 0 },
  { responseLowCriticalMinutes: 43_201 },
  { visitPrice: 1, maintenanceCriticalDays: 15 },
  { name: 'Otra' },
])('%j is refused and changes nothing', async (fields) => {
  const before = stored();
  expect((await save(fields)).status).toBe(400);
  // Matters most for the case with visitPrice 1: both its values are valid alone, and the refusal
  // comes from the stored warning days after the write, so the price must be undone too.
  expect(stored()).toEqual(before);
});
