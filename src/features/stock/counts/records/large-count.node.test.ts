/** A count of the whole catalogue, signed on a desk and uploaded to the backend. */
import { randomUUID } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { useAuthStore } from '@/common/session/session';
import { okResult } from '@main/bridge/envelope';
import { productCategories, products } from '@main/powersync/tables/products.tables';
import { signInAs, startTestService } from '../../../../../service/testing/test-desk';
import { openUploadingDesk } from '../../../../../service/testing/uploading-desk';
import { inventoryCountsLocalWriter } from './count-writer';

// Runs the whole path: the writer splits and signs the count, the desk uploads it, and the
// assertions read what the service stored.
test('500 products are signed as whole counts that the server takes', { timeout: 60_000 }, async () => {
  for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const service = await startTestService();
  const manager = await signInAs(service, 'manager');
  const desk = await openUploadingDesk(service, manager);
  // The only adapter method given here. It hands the statements of a batch to the desk in one
  // call, because a count has to upload with the lines of its own transaction.
  const adapter: Pick<PowerSyncAdapter, 'executeBatch'> = {
    executeBatch: (statements) => desk.write(...statements).then(() => okResult({ rowsAffected: 0 })),
  };
  registerReplicaAdapter(adapter as PowerSyncAdapter);
  // `submitCount` refuses to sign without a user id, so the session has to be set before the call.
  useAuthStore.setState({ user: { id: manager.userId, email: '', name: 'Gerencia', lastName: null } });
  const { id: gym_id } = service.store.get<{ id: string }>('SELECT id FROM "GYMS"')!;
  // Made up front, so that the stored products and the lines of the count refer to the same ids.
  const ids = Array.from({ length: 500 }, () => randomUUID());
  service.store.transaction(() => {
    const category_id = service.store.insert(productCategories, { gym_id, name: 'Bebidas' });
    for (const [at, id] of ids.entries())
      service.store.insert(products, { id, gym_id, category_id, sku: `P${at}`, name: `Agua ${at}`, sale_price: 1 });
  });

  const countId = randomUUID();
  const now = new Date().toISOString();
  // Plans 510 products but counts 500. Each part but the last takes as many planned products as it
  // has lines, and the last takes the rest: two parts of 250 would get 250 and 260.
  const signed = await inventoryCountsLocalWriter.submitCount({
    countId,
    branchId: manager.branchId!,
    scope: 'FULL',
    scopeRefId: null,
    startedAt: now,
    submittedAt: now,
    cashSessionId: null,
    plannedCount: 510,
    notes: null,
    lines: ids.map((productId) => ({
      id: randomUUID(),
      productId,
      countedQty: 1,
      notFound: false,
      firstCountedQty: null,
      expectedQty: 0,
      countedAt: now,
      abcClass: 'A',
      selectionReason: null,
      reason: null,
      reasonNote: null,
    })),
  });
  // The writer returns the first part, which keeps the caller's id; the other parts get random
  // ones.
  expect(signed).toMatchObject({ success: true, data: { id: countId } });
  // The service's tables can only be checked once the upload is through.
  await desk.uploaded();

  expect(await desk.deadLetters()).toEqual([]);
  const counts = service.store.all<{ id: string; lines_total: number; planned_count: number }>(
    'SELECT id, lines_total, planned_count FROM inventory_counts',
  );
  // No exact number, since the size of the parts is decided by `partirEnTrozos`.
  expect(counts.length).toBeGreaterThan(1);
  expect(counts.map(({ id }) => id)).toContain(countId);
  const sum = (column: 'lines_total' | 'planned_count') => counts.reduce((total, count) => total + count[column], 0);
  // Splitting may neither lose nor repeat anything: the 10 products that nobody counted appear
  // once in the sum.
  expect([sum('lines_total'), sum('planned_count')]).toEqual([500, 510]);
  // Looks at the lines themselves and not at the totals of their counts. A repeated product
  // wouldn't raise this number, so 500 means that each one arrived.
  expect(service.store.get('SELECT count(DISTINCT product_id) AS counted FROM inventory_count_lines')).toEqual({
    counted: 500,
  });
});
