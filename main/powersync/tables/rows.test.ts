/*
 * Checks how stored rows become records and which properties a local write leaves out or converts.
 * Rows are plain objects handed straight to `recordOf`, so no database is involved. The
 * declarations are the real ones of branches, products and members, which means that a changed
 * default or a moved column there can fail a test here although `rows.ts` is untouched.
 */
import { expect, test } from 'vitest';
import { branches } from './gym.tables';
import { members } from './members.tables';
import { products } from './products.tables';
import { recordOf, writeOptionsOf } from './rows';

// Covers the ways a value can be filled. `is_active` is 0 and has to stay false, which works
// because `recordOf` falls back with `??`; with `||` the 0 would give way to the default.
// `maintenance_critical_days` is NULL and `card_commission_rate` is absent, and both take their
// defaults, 7 and 3.2. `max_occupancy` has neither value nor default, so it ends as null instead
// of undefined.
test('a row that is older than a column reads with the declared default', () => {
  const branch = recordOf(branches, { id: 'b1', name: 'Centro', is_active: 0, maintenance_critical_days: null });
  expect(branch).toMatchObject({
    id: 'b1',
    name: 'Centro',
    isActive: false,
    maintenanceCriticalDays: 7,
    cardCommissionRate: 3.2,
    maxOccupancy: null,
    deletedAt: null,
  });
});

// Guards `nullIsValue`: for such a column `recordOf` skips the default, since NULL itself has a
// meaning. If the default were filled in, the product would seem to have a rate of its own and the
// branch's would be passed over. `taxable` is missing from the row and shows that ordinary
// defaults still apply to the same record.
test("a product without a rate follows its branch instead of getting the column's default", () => {
  const product = recordOf(products, { id: 'p1', tax_mode: 'INHERIT', tax_rate: null });
  expect(product).toMatchObject({ taxMode: 'INHERIT', taxRate: null, taxable: true });
});

// Only columns whose `serverOwned` is exactly true are left out; a column marked 'provisional' is
// still written locally. The two lists are compared in order, and a set keeps the order of
// insertion, so they must match the order of the columns in the declaration of `members`.
test('a local write of a member leaves out what the server computes and converts JSON and booleans', () => {
  const options = writeOptionsOf(members);
  expect(options.serverOwnedColumns).toContain('memberNumber');
  expect(options.serverOwnedColumns).not.toContain('accessControlStatus');
  expect([...options.jsonFields]).toEqual(['healthConditions', 'fitnessGoals', 'achievements']);
  expect([...options.booleanFields]).toEqual(['medicalClearance', 'notifications', 'isSynced']);
});
