import { expect, test, vi } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { useAuthStore } from '@/common/session/session';
import { type CartItem, topupCartItem, withQuantity } from '@/features/sales/cart/public/cart-item';
import { salesLocalWriter } from '@/features/sales/records/public/sales-local-writer';
import { openTestDesk } from '../../../../service/testing/test-desk';

vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });

const { forgottenSale } = await import('./restored-cart');
const { usePosCartStore } = await import('@/features/sales/cart/public/cart-store');

test('a cart that comes back after its sale was written is known by its lines, and only then', async () => {
  // Never connected: what is written here stays here.
  const desk = openTestDesk({ address: 'http://127.0.0.1:1', apiAddress: 'http://127.0.0.1:1/api' });
  registerReplicaAdapter({
    query: (sql, params = []) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements) => desk.ask('db:powersync:execute-batch', statements),
  } as PowerSyncAdapter);
  useAuthStore.setState({ user: { id: 'laura', email: '', name: 'Laura', lastName: null } });

  const water: CartItem = { ...topupCartItem(15), id: crypto.randomUUID(), itemType: 'PRODUCT' };
  const visit: CartItem = { ...topupCartItem(90), id: `visit-${Date.now()}`, itemType: 'VISIT' };
  const items = [water, visit];
  const charged = async (changes: Partial<ReturnType<typeof usePosCartStore.getState>>) => {
    usePosCartStore.setState({ items, lastCheckoutTime: null, ...changes });
    return (await forgottenSale())?.lines ?? null;
  };
  expect(await charged({})).toBe(null);

  const totals = computeCartTotals(items, 0);
  const sale = { items, totals, payments: [{ method: 'CASH', amount: 105 } as const], branchId: 'b' };
  expect(await salesLocalWriter.create({ ...sale, cashierUserId: 'laura' })).toMatchObject({ success: true });

  expect(await charged({})).toEqual(items);
  const reversed = items.toReversed();
  expect(await charged({ lastCheckoutTime: Date.now() - 60_000, items: reversed })).toEqual(reversed);
  // A visit that nobody paid was hidden by the time of the sale.
  const hidden = { ...visit, id: `visit-${Date.now() - DAY_MS}` };
  expect(await charged({ items: [hidden, ...items] })).toEqual(items);
  // The same again, for the next customer.
  expect(await charged({ lastCheckoutTime: Date.now() })).toBe(null);
  expect(await charged({ items: [withQuantity(water, 2), visit] })).toBe(null);
  expect(await charged({ items: [water] })).toBe(null);
  // Another visit at the same price, added by now.
  const later = { ...visit, id: `visit-${Date.now() + 1000}` };
  expect(await charged({ items: [water, later] })).toBe(null);
  expect(await charged({ items: [...items, later] })).toEqual(items);
});
