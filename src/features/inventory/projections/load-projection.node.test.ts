/*
 * Runs the loader against a replica in memory, so that its SQL, the unpacking of the rows and the
 * projection are tested together. Each test writes rows through the helpers, loads, and looks at
 * the resulting items. Sales and movements are dated back from the current moment, and the loader
 * gets today's date in the same zone. The later tests cover what happens when a read fails, and
 * whether a load that builds on earlier data gives the same result as one from scratch.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { createMemoryReplica } from '@main/powersync/testing/memory-replica';
import { loadProjectionData } from './load-projection';
import { mergeProjectionConfig } from './public/projection-config';

const ZONE = 'America/Mexico_City';
const GYM = 'gym';

/**
 * Replaced before each test; the helpers read the variable when they are called, so they write to
 * the current replica.
 */
let replica = createMemoryReplica();

// A fresh replica also undoes the views that some tests drop. It has to be registered again, since
// the loader reaches the data through the adapter and not through this variable.
beforeEach(() => {
  replica = createMemoryReplica();
  registerReplicaAdapter(replica.adapter);
  // The loader skips products that are inactive or services, hence both flags. `water` gets the
  // sales, while `towel` stays untouched as the one to compare with.
  for (const [id, name] of Object.entries({ water: 'Agua', towel: 'Toalla' }))
    replica.put('products', { id, name, current_stock: 5, sale_price: 20, is_active: 1, is_service: 0 });
});

/**
 * Reads everything anew at each call, without earlier data, so rows written between two calls are
 * seen.
 */
const load = async () =>
  (await loadProjectionData(GYM, { today: todayInZone(ZONE), zone: ZONE })).projectWith(mergeProjectionConfig());

const rowOf = async (id: string) => (await load()).items.find((item) => item.id === id)!;

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();

/**
 * `own` goes to the sale and not to its line, and can replace the status or the date. With
 * `isPublic` false the rows go to the viewer's own tables instead.
 */
function sell(id: string, quantity: number, { days = 1, isPublic = true, ...own }: Record<string, unknown> = {}) {
  const created_at = daysAgo(Number(days));
  const tables = isPublic ? ['sales_public', 'sale_details_public'] : ['sales', 'sale_details'];
  replica.put(tables[0]!, { id, gym_id: GYM, status: 'COMPLETED', created_at, ...own });
  replica.put(tables[1]!, {
    id: `${id}-line`,
    gym_id: GYM,
    sale_id: id,
    item_type: 'PRODUCT',
    item_reference_id: 'water',
    quantity,
    created_at,
  });
}

/**
 * The status is part of the id, so one sale can have an accepted and a rejected return side by
 * side. The line id must match the one that `sell` builds.
 */
function bringBack(sale: string, quantity_returned: number, status: string) {
  replica.put('returns', { id: `${sale}-${status}`, gym_id: GYM, sale_id: sale, status });
  const item = { return_id: `${sale}-${status}`, sale_detail_id: `${sale}-line`, quantity_returned };
  replica.put('return_items', { id: `${sale}-${status}-item`, gym_id: GYM, ...item });
}

test('every sale counts once, without what was cancelled or brought back', async () => {
  sell('others', 5);
  bringBack('others', 2, 'COMPLETED');
  bringBack('others', 3, 'REJECTED');
  sell('cancelled', 100, { status: 'CANCELLED' });
  sell('given back', 4);
  bringBack('given back', 4, 'APPROVED');
  // Falls outside the window, so its 100 units must not show up in the sum.
  sell('old', 100, { days: 170 });
  // The viewer's own: here also, here only, and still waiting for its upload.
  sell('others', 5, { isPublic: false });
  // Has no `is_synced` at all: the query leaves out a sale just when that is 0, so a null counts
  // as uploaded.
  sell('own', 10, { isPublic: false });
  sell('waiting', 100, { isPublic: false, is_synced: 0 });
  // 13 is 5 - 2 from `others`, whose rejected return takes nothing off and whose second copy isn't
  // added, plus 10 from `own`. What was cancelled, fully returned or not uploaded adds nothing.
  expect(await rowOf('water')).toMatchObject({ soldInWindow: 13, daysWithSales: 1, daysSinceLastSale: 1 });
});

test('the last sale is known however long ago it was', async () => {
  sell('old', 1, { days: 300 });
  // The sale is too old for the regular read of sales, so its date comes from the second query,
  // which is made for products without recent ones.
  expect(await rowOf('water')).toMatchObject({ soldInWindow: 0, daysSinceLastSale: 300 });
  expect(await rowOf('towel')).toMatchObject({ daysSinceLastSale: null });
});

test('days without stock are found in the stock book, and lots and minimums in their tables', async () => {
  sell('sale', 14, { days: 20 });
  const moved = { gym_id: GYM, product_id: 'water' };
  // The stock rises from 0 here and is back at 0 nine days later. The date is written with a space
  // instead of the «T», to show that both stored forms are understood.
  replica.put('inventory_adjustments', {
    id: 'm1',
    ...moved,
    quantity_before: 0,
    quantity_after: 14,
    date_time: daysAgo(29).replace('T', ' '),
  });
  replica.put('inventory_adjustments', {
    id: 'm2',
    ...moved,
    quantity_before: 14,
    quantity_after: 0,
    date_time: daysAgo(20),
  });
  const expiration_date = addDaysToDay(todayInZone(ZONE), 40);
  const lot = { gym_id: GYM, product_id: 'water', quantity: 9, expiration_date, created_at: daysAgo(3) };
  replica.put('product_batches', { id: 'lot', ...lot });
  replica.put('product_batches', { id: 'gone', ...lot, deleted_at: daysAgo(1) });
  // From 29 to 20 days ago, both included, there was stock on 10 days: 14 sold / 10 = 1.4 a day.
  // The shelf life is the 40 days ahead plus the 3 since the lot came in.
  expect(await rowOf('water')).toMatchObject({ availableDays: 10, dailyRate: 1.4, shelfLifeDays: 43 });
  // 9 came in, but the product has just 5 in stock, so no more than 5 can remain of the lot. The
  // deleted lot is absent.
  expect((await load()).expiry.lots).toMatchObject([{ id: 'lot', receivedQty: 9, remainingQty: 5 }]);
});

test('open orders count with what the supplier confirmed, the oldest order first', async () => {
  const order = (folio: number, line: object, own: object = {}) => {
    replica.put('purchase_orders', { id: `o${folio}`, gym_id: GYM, folio, status: 'REQUESTED', ...own });
    replica.put('purchase_order_lines', { id: `l${folio}`, order_id: `o${folio}`, product_id: 'water', ...line });
  };
  // Written out of order, so that the sorted folios below come from the query and not from the
  // order of the rows.
  order(12, { qty_requested: 8, qty_confirmed: 3 });
  order(7, { qty_requested: 2 });
  order(3, { qty_requested: 50 }, { status: 'RECEIVED' });
  order(4, { qty_requested: 50 }, { declined_at: daysAgo(1) });
  // The supplier had declined it, and sent it after all.
  order(9, { qty_requested: 6 }, { declined_at: daysAgo(1), status: 'SHIPPED' });
  // 3 confirmed (not the 8 requested) + 2 + 6 = 11. The received order and the one that stayed
  // declined are left out.
  expect(await rowOf('water')).toMatchObject({ onOrder: 11, onOrderFolios: ['P-0007', 'P-0009', 'P-0012'] });

  // Makes both the read and its one retry fail. Orders on their way may be missing without
  // stopping the projection, so the product still comes back, with 0 on order and a warning.
  replica.db.exec('DROP VIEW purchase_order_lines');
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(await rowOf('water')).toMatchObject({ onOrder: 0 });
  expect(warn).toHaveBeenCalledWith('[restock] no se pudo leer lo que viene en camino', expect.anything());
});

test('after a change only the products that it concerns are prepared anew, with the same result', async () => {
  const config = mergeProjectionConfig();
  const today = { today: todayInZone(ZONE), zone: ZONE };
  // Each step touches `water` alone and they build on one another: the return and the final
  // cancellation need the first sale.
  const changes = [
    () => sell('sale', 3, { days: 20 }),
    () => sell('own', 2, { isPublic: false }),
    () => bringBack('sale', 1, 'COMPLETED'),
    () => replica.put('products', { id: 'water', name: 'Agua', current_stock: 1, is_active: 1, is_service: 0 }),
    () => replica.put('product_batches', { id: 'lot', gym_id: GYM, product_id: 'water', quantity: 4 }),
    () => {
      // The order and its line are one step, because neither shows up in the joined query without
      // the other.
      replica.put('purchase_orders', { id: 'o', gym_id: GYM, folio: 7, status: 'REQUESTED' });
      replica.put('purchase_order_lines', { id: 'l', order_id: 'o', product_id: 'water', qty_requested: 2 });
    },
    () => replica.put('sales_public', { id: 'sale', gym_id: GYM, status: 'CANCELLED', created_at: daysAgo(20) }),
  ];
  let data = await loadProjectionData(GYM, today);
  for (const change of changes) {
    change();
    const next = await loadProjectionData(GYM, today, data);
    // `toBe` compares identity: `towel` must be the very object loaded before, and `water` a new
    // one. Equal contents wouldn't prove that the work was spared.
    expect(next.products.get('towel')).toBe(data.products.get('towel'));
    expect(next.products.get('water')).not.toBe(data.products.get('water'));
    // The full load without earlier data is the reference. A change that the comparison of sources
    // overlooked would leave stale figures and differ here.
    expect(next.projectWith(config)).toEqual((await loadProjectionData(GYM, today)).projectWith(config));
    // The next step starts from this result, so products are carried over several times in a row.
    data = next;
  }
  // Prepared products depend on the day, so a new date must discard them all even though no row
  // has changed.
  const tomorrow = { ...today, today: addDaysToDay(today.today, 1) };
  const next = await loadProjectionData(GYM, tomorrow, data);
  expect(next.projectWith(config)).toEqual((await loadProjectionData(GYM, tomorrow)).projectWith(config));
});

test('a failed read is no empty projection', async () => {
  // Unlike the orders on their way, sales are essential: without them products would seem not to
  // sell, so the load must reject instead of returning figures.
  replica.db.exec('DROP VIEW sale_details_public');
  await expect(load()).rejects.toThrow('No se pudo calcular el reabastecimiento');
});
