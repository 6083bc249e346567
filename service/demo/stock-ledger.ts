/** The beginning of the stock ledger. Sales, deliveries and counts continue it as they are booked. */
import { products } from '@main/powersync/tables/products.tables';
import { createDeskTimesTable } from '../books/desk-times';
import { FIRST_STOCK, moveStock } from '../books/stock';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

/** Call it once the stock before the first sale is known, and before anything is booked. */
export function openStockLedger(demo: DemoBuilder, { branchIds, accounts }: Essentials): void {
  const { store } = demo;
  createDeskTimesTable(store);
  const owner = accounts['direccion@animo.example']!;
  for (const { id, current_stock, created_at } of store.all<{ id: string; current_stock: number; created_at: string }>(
    'SELECT id, current_stock, created_at FROM products WHERE is_service = 0 AND current_stock <> 0 ORDER BY rowid',
  ))
    demo.book(owner, created_at, (keeper) => {
      store.update(products, id, { current_stock: 0 });
      moveStock(keeper, {
        productId: id,
        branchId: branchIds.centro,
        userId: owner,
        quantity: current_stock,
        type: 'OTHER',
        reason: FIRST_STOCK,
      });
    });
}
