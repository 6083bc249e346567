/** What the server stored otherwise than a desk had sent it: the sync errors page lists it. */
import { addDaysToDay } from '@/common/days/calendar-days';
import { products } from '@main/powersync/tables/products.tables';
import { sales } from '@main/powersync/tables/sales.tables';
import { createDropsTable, storeDrop, type Drop } from '../core/drops';
import type { DemoBuilder } from './builder';
import type { Essentials } from './essentials';

/**
 * Stores at most two reports, and each needs a row to point at, so the products and sales must be
 * in the store before this runs. With none found, that report is left out.
 */
export function addUploadReports(demo: DemoBuilder, { accounts }: Essentials): void {
  const { store } = demo;
  createDropsTable(store);
  // One moment dates both the booking and the drop, and every drop gets a new event id. The type
  // omits both fields so that callers cannot give their own.
  const report = (userId: string, occurredAt: string, drop: Omit<Drop, 'occurredAt' | 'clientEventId'>) =>
    demo.book(userId, occurredAt, (keeper) =>
      storeDrop(keeper, { ...drop, occurredAt, clientEventId: demo.newId(), clientType: 'desktop' }),
    );

  const product = store.get<{ id: string }>('SELECT id FROM products ORDER BY name');
  if (product)
    report(accounts['recepcion@animo.example']!, demo.at(demo.daysAgo(2), '11:20'), {
      reason: 'ACCESS_ACTION_UNAUTHORIZED',
      tableName: products.name,
      rowId: product.id,
      opType: 'PATCH',
      errorMessage: 'resources.inventory.products.edit',
    });

  // Takes the earliest sale after 10:00 five days ago. The message quotes 10:00 of the next
  // calendar day, four days ago, as the time that the computer had put.
  const day = demo.daysAgo(5);
  const sale = store.get<{ id: string; cashier_user_id: string; created_at: string }>(
    'SELECT id, cashier_user_id, created_at FROM sales WHERE created_at > ? ORDER BY created_at',
    demo.at(day, '10:00'),
  );
  if (sale)
    report(sale.cashier_user_id, sale.created_at, {
      reason: 'SALE_TIME_UNTRUSTED',
      tableName: sales.name,
      rowId: sale.id,
      opType: 'PUT',
      errorMessage: `La computadora puso ${demo.at(addDaysToDay(day, 1), '10:00')}`,
    });
}
