/*
 * Runs `classifyProducts` twice, a day apart, on one in-memory store whose products each stand for
 * a different way to get a class. The first run pins the class, reason and date of all of them.
 * Before the second, the small-catalogue threshold is raised, so that some classes change and get
 * a new date while others must keep the old one.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { inventoryCountPolicies } from '@main/powersync/tables/inventory.tables';
import { inventoryAdjustments, productCosts, products } from '@main/powersync/tables/products.tables';
import { Store } from '../core/store';
import { classifyProducts } from './count-classes';

const NOW = Date.parse('2026-03-11T15:00:00Z');
const iso = (instant: number) => new Date(instant).toISOString();

test('products are counted by what they sell and hold; a class keeps its date while it stays the same', () => {
  const store = new Store(':memory:', () => iso(NOW));
  // Both keepers share the store and differ only in their clock, so the second run finds the rows
  // of the first.
  const keeperAt = (now: number) => ({
    store,
    clock: { now: () => now, iso: () => iso(now) },
    session: { gymId: 'g', userId: 'u' },
  });
  const add = (id: string, stock: number, cost: number | null, sold: number, more: object = {}) => {
    const common = { gym_id: 'g', category_id: 'c', name: id, sku: id, sale_price: 1 };
    store.insert(products, { id, ...common, current_stock: stock, ...more });
    store.insert(productCosts, { id, cost });
    const movement = {
      gym_id: 'g',
      product_id: id,
      branch_id: 'b',
      user_id: 'u',
      quantity_before: 0,
      quantity_after: 0,
    };
    // A sale lowers the stock, hence the minus; `readProducts` turns the sign back. With `sold` at
    // 0 the row still exists but adds nothing.
    const sale = { adjustment_type: 'SALE', quantity_adjustment: -sold, reason: 'Venta' };
    store.insert(inventoryAdjustments, { ...movement, ...sale, date_time: iso(NOW - DAY_MS) });
  };
  // Six products are left once those below zero, inactive or gone are set aside. Six is above 5,
  // so they are ranked by sales.
  store.insert(inventoryCountPolicies, { gym_id: 'g', small_catalog_threshold: 5 });
  // The three sellers with a cost turn over 800, 140 and 60, of 1000 in all. What was sold before
  // each is 0, 0.8 and 0.94 of that.
  add('most of the sales', 5, 10, 80);
  add('some sales', 5, 10, 14);
  add('few sales', 5, 10, 6);
  // Holds 2 × 600 = 1200 without a sale, against 12 for the cheap one: only the first reaches the
  // floor for B.
  add('expensive and still', 2, 600, 0);
  add('cheap and still', 2, 6, 0);
  add('no cost', 2, null, 3);
  add('below zero', -1, 10, 0, { is_active: false });
  add('inactive', 3, 10, 0, { is_active: false });
  add('gone', 0, 10, 0);

  const classes = () =>
    Object.fromEntries(
      store
        .all('SELECT id, abc_class, reason, computed_at FROM inventory_count_classes')
        .map(({ id, abc_class, reason, computed_at }) => [id, `${abc_class} ${reason} ${computed_at}`]),
    );
  const first = iso(NOW);
  classifyProducts(keeperAt(NOW));
  expect(classes()).toEqual({
    'most of the sales': `A PARETO ${first}`,
    'some sales': `B PARETO ${first}`,
    'few sales': `B PARETO ${first}`,
    'expensive and still': `B HELD_VALUE_FLOOR ${first}`,
    'cheap and still': `C PARETO ${first}`,
    'no cost': `B COST_MISSING ${first}`,
    'below zero': `A NEGATIVE_STOCK ${first}`,
    inactive: `Z INACTIVE_WITH_STOCK ${first}`,
    gone: `Z NO_MOVEMENT ${first}`,
  });

  const later = NOW + DAY_MS;
  // Now the same six products no longer exceed the threshold, and the catalogue counts as small.
  store.update(inventoryCountPolicies, String(store.get('SELECT id FROM inventory_count_policies')!.id), {
    small_catalog_threshold: 6,
  });
  classifyProducts(keeperAt(later));
  expect(classes()).toMatchObject({
    'cheap and still': `A SMALL_CATALOG ${iso(later)}`,
    'below zero': `A NEGATIVE_STOCK ${first}`,
  });
  store.close();
});
