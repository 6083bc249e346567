/** A gym that counts its stock: a count with a shortage and a surplus to decide, for the tests of the count screens. */
import type { TestRow, TestRows } from '@/common/testing/test-rows';

/**
 * The default count, its lines and its cost row all refer to this id, so an override of the id in
 * one of them must be repeated in the others.
 */
export const COUNT_ID = '3f9a0000-0000-4000-8000-000000000001';

/**
 * The changes are spread last, so a test can replace any column. The defaults match the lines in
 * COUNT_ROWS: three lines, two of them pending, 2 units short and 1 over. The two timestamps
 * differ in form on purpose of coverage: one has a T, the other a space and a one-digit fraction.
 */
export const countRow = (changes: TestRow<'inventoryCounts'> = {}): TestRow<'inventoryCounts'> => ({
  id: COUNT_ID,
  branch_id: 'b1',
  counted_by_user_id: 'u1',
  scope: 'CYCLE_ABC',
  status: 'PENDING_REVIEW',
  started_at: '2026-03-05T20:00:00.000Z',
  submitted_at: '2026-03-05 20:30:00.5Z',
  planned_count: 4,
  lines_total: 3,
  lines_pending: 2,
  shrink_units: 2,
  surplus_units: 1,
  is_synced: null,
  ...changes,
});

/**
 * The difference is taken against expected_qty_server, not expected_qty: 5 counted - 5 = 0, hence
 * MATCHED, where 5 - 6 would give -1. Overriding one quantity recalculates nothing, so difference
 * and status must be passed along with it.
 */
export const countLine = (
  product_id: string,
  changes: TestRow<'inventoryCountLines'> = {},
): TestRow<'inventoryCountLines'> => ({
  id: `line-${product_id}`,
  count_id: COUNT_ID,
  branch_id: 'b1',
  product_id,
  counted_qty: 5,
  expected_qty: 6,
  expected_qty_server: 5,
  difference_qty: 0,
  counted_at: '2026-03-05T20:10:00.000Z',
  status: 'MATCHED',
  ...changes,
});

/**
 * The amounts follow from the lines: barra is 5 - 7 = -2 at 30 each, so -60, and creatina is 5 - 4
 * = 1 at 10, so 10. The count's cost row repeats them as 60 and 10. Line costs find their line by
 * the id that countLine builds.
 */
export const COUNT_ROWS: TestRows = {
  users: [{ id: 'u1', name: 'Ana', last_name: 'Ruiz' }],
  products: [
    { id: 'agua', name: 'Agua', sku: 'A-1', current_stock: 5 },
    { id: 'barra', name: 'Barra', sku: 'B-1', current_stock: 7 },
    { id: 'creatina', name: 'Creatina', sku: 'C-1', current_stock: 4 },
  ],
  inventoryCounts: [countRow()],
  inventoryCountLines: [
    countLine('agua'),
    countLine('barra', {
      expected_qty_server: 7,
      difference_qty: -2,
      status: 'PENDING_APPROVAL',
      reason: 'THEFT_SUSPECTED',
      reason_note: 'Faltaban desde el lunes',
    }),
    countLine('creatina', { expected_qty_server: 4, difference_qty: 1, status: 'PENDING_APPROVAL' }),
  ],
  inventoryCountCosts: [{ id: COUNT_ID, shrink_value: 60, surplus_value: 10 }],
  inventoryCountLineCosts: [
    { id: 'line-barra', cost_per_unit: 30, difference_value: -60 },
    { id: 'line-creatina', cost_per_unit: 10, difference_value: 10 },
  ],
};
