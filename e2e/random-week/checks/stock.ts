/** The stock: what the books say, its ledger, and what really stands on the shelf. */
import { expect } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { products } from '@main/powersync/tables/products.tables';
import { approveDifferences, countProducts } from '../activities/stock';
import type { Gym } from '../gym';
import { byId } from './by-id';

/** Whoever counts everything finds what the books say, save for the pieces that nobody wrote down. */
export async function countEverything(gym: Gym): Promise<void> {
  const { store, shelf, back } = gym;
  await back.sitDown();
  await approveDifferences(gym);
  for (const { id, left, hasLosses } of shelf)
    if (!hasLosses) expect(store.find(products, id)!.current_stock).toBe(left);
  gym.passTime(MINUTE_MS);
  await countProducts({ gym, desk: back }, shelf);
  await back.settled();
  await approveDifferences(gym);
}

export function expectStock({ store, shelf }: Gym): void {
  const booked = store.all<{ id: string; left: number }>('SELECT id, current_stock AS "left" FROM products');
  expect(byId(booked)).toEqual(byId(shelf.map(({ id, left }) => ({ id, left }))));
  for (const { id, left } of booked) {
    const ledger = store.all<Record<'before' | 'moved' | 'after', number>>(
      `SELECT quantity_before AS "before", quantity_adjustment AS moved, quantity_after AS "after"
       FROM inventory_adjustments WHERE product_id = ? AND deleted_at IS NULL ORDER BY rowid`,
      id,
    );
    let stock = 0;
    for (const entry of ledger) {
      expect(entry).toEqual({ before: stock, moved: entry.moved, after: stock + entry.moved });
      stock = entry.after;
    }
    expect(stock).toBe(left);
  }
}
