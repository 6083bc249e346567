/*
 * Runs the whole loader against an in-memory replica, so that its SQL, the classification and the
 * choice of lines are tested together. The rows are stored as the replica holds them, with signed
 * quantities, 0 or 1 for flags and two forms of timestamp. Time is fixed through the nowMs
 * argument.
 */
import { beforeEach, expect, test } from 'vitest';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { COUNT_POLICY_DEFAULTS } from '@/common/rules/counts/count-policy';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { loadCyclePlan } from './load-cycle-plan';

const NOW = Date.parse('2026-03-10T18:00:00Z');

let replica = createMemoryReplica();

// Tests add rows of their own and the last one drops views, so each starts from a new replica.
beforeEach(() => {
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
  replica.put(
    'products',
    ...['agua', 'barra', 'creatina'].map((id) => ({
      id,
      name: id,
      category_id: 'c',
      current_stock: 4,
      is_active: 1,
      is_service: 0,
    })),
    { id: 'toalla', name: 'toalla', current_stock: 1, is_active: 1, is_service: 1 },
  );
  // Marked as deleted, so its products are expected under 'Sin categoría' and not under its name.
  replica.put('product_categories', { id: 'c', name: 'Bebidas', deleted_at: '2026-01-01' });
});

const load = () => loadCyclePlan(COUNT_POLICY_DEFAULTS, 1, NOW);

/**
 * Quantities are signed as changes in stock: -6 is six units sold and 2 is two units given back.
 */
const sale = (product_id: string, date_time: string, quantity_adjustment: number, adjustment_type = 'SALE') => ({
  product_id,
  date_time,
  quantity_adjustment,
  adjustment_type,
});

test('the classes follow the sales of the window, without what was given back or adjusted', async () => {
  // Only the first row counts: 6 units over 60 days are 0.1 a day, and the 2 returned aren't
  // subtracted. SHRINKAGE is no sale, and the last row lies one second before the window, which
  // opens on 9 January at 18:00 UTC.
  replica.put(
    'inventory_adjustments',
    sale('agua', '2026-03-09 02:16:50.27Z', -6),
    sale('agua', '2026-03-09T03:00:00.000Z', 2),
    sale('barra', '2026-03-09T03:00:00.000Z', -3, 'SHRINKAGE'),
    sale('barra', '2026-01-09T17:59:59.000Z', -3),
  );
  replica.put('inventory_count_classes', { id: 'creatina', abc_class: 'A', reason: 'PARETO' });
  // Only agua has a cost, so its 4 units are worth 40, while the value of barra comes out masked.
  replica.put('product_costs', { id: 'agua', cost: 10 });
  const plan = await load();
  expect(plan).toMatchObject({ mode: 'BOOTSTRAP', totalDue: 3 });
  expect(plan.classified).toMatchObject([
    { id: 'agua', abcClass: 'B', unitsPerDay: 0.1, categoryName: 'Sin categoría', heldValue: 40 },
    { id: 'barra', abcClass: 'C', unitsPerDay: 0, heldValue: { __maskedAmount: true } },
    { id: 'creatina', abcClass: 'A' },
  ]);
});

test('who could not find a product has not counted it, whatever the order and form of the count lines', async () => {
  const line = (
    product_id: string,
    counted_at: string,
    status: string | null,
    difference_qty: number | null = null,
  ) => ({
    product_id,
    counted_at,
    status,
    difference_qty,
  });
  // As text, '2026-03-09 20:00:00Z' sorts before '2026-03-09T12:00:00.000Z' although it is later,
  // so the times must be compared as instants. Agua was really counted on 9 March at 12:00, in the
  // line without a status, and is therefore not due.
  replica.put(
    'inventory_count_lines',
    line('agua', '2026-03-09 20:00:00Z', 'NOT_FOUND'),
    line('agua', '2026-03-09T12:00:00.000Z', null),
    line('agua', '2026-03-01T12:00:00.000Z', 'MATCHED'),
    line('barra', '2026-03-09T12:00:00.000Z', 'NOT_FOUND'),
    line('creatina', '2026-03-09T12:00:00.000Z', 'PENDING_APPROVAL', -2),
  );
  const { mode, lines } = await load();
  expect(mode).toBe('CYCLE');
  expect(lines).toMatchObject([
    { id: 'barra', selectionReason: 'NEVER_COUNTED', lastCountedAt: null },
    { id: 'creatina', isWatched: true, daysSinceLastCount: 1.25 },
  ]);
});

test.each(['products', 'inventory_adjustments', 'inventory_count_lines'])(
  'without %s there is no plan',
  async (table) => {
    // The view has the name of the table that a read needs, so that read fails and its error must
    // reach the caller.
    replica.db.exec(`DROP VIEW ${table}`);
    await expect(load()).rejects.toThrow(table);
  },
);
