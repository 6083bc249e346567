/*
 * Writes one sale to a test desk's database and asks `isCartCharged` about several carts held in
 * the store. The replica adapter passes the reads to that desk, while the signed-in user and
 * `lastCheckoutTime` decide which sales count.
 */
import { expect, test, vi } from 'vitest';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { useAuthStore } from '@/common/session/session';
import { salesLocalWriter } from '@/features/sales/records/public/sales-local-writer';
import { openTestDesk } from '../../../../service/testing/test-desk';
import { type CartItem, topupCartItem, withQuantity } from './public/cart-item';

vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });

/**
 * Static imports run before the stub above, so these two wait for it: the cart store reads its
 * owner from storage while it loads.
 */
const { isCartCharged } = await import('./charged-cart');
const { usePosCartStore } = await import('./public/cart-store');

test('a cart that comes back after its sale was written is known by its lines, and only then', async () => {
  // Never connected: what is written here stays here.
  const desk = openTestDesk({ address: 'http://127.0.0.1:1', apiAddress: 'http://127.0.0.1:1/api' });
  registerReplicaAdapter({
    query: (sql, params = []) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements) => desk.ask('db:powersync:execute-batch', statements),
  } as PowerSyncAdapter);
  // Must match the sale's `cashierUserId`; without a user the answer is false.
  useAuthStore.setState({ user: { id: 'laura', email: '', name: 'Laura', lastName: null } });

  const water: CartItem = { ...topupCartItem(15), id: crypto.randomUUID(), itemType: 'PRODUCT' };
  const visit: CartItem = { ...topupCartItem(90), id: `visit-${Date.now()}`, itemType: 'VISIT' };
  const items = [water, visit];
  const isCharged = (changes: Partial<ReturnType<typeof usePosCartStore.getState>>) => {
    // Resets both fields, so that no case inherits the one before.
    usePosCartStore.setState({ items, lastCheckoutTime: null, ...changes });
    return isCartCharged();
  };
  expect(await isCharged({})).toBe(false);

  const totals = computeCartTotals(items, 0);
  const sale = { items, totals, payments: [{ method: 'CASH', amount: 105 } as const], branchId: 'b' };
  expect(await salesLocalWriter.create({ ...sale, cashierUserId: 'laura' })).toMatchObject({ success: true });

  expect(await isCharged({})).toBe(true);
  // The search starts 59 seconds ago, at the checkout plus one second, so it still finds the sale;
  // sorting makes the reversed order irrelevant.
  expect(await isCharged({ lastCheckoutTime: Date.now() - 60_000, items: items.toReversed() })).toBe(true);
  // The same again, for the next customer.
  expect(await isCharged({ lastCheckoutTime: Date.now() })).toBe(false);
  expect(await isCharged({ items: [withQuantity(water, 2), visit] })).toBe(false);
  // Part of a sale is no match: its lines are compared as a whole.
  expect(await isCharged({ items: [water] })).toBe(false);
});
