/*
 * Records one sale of a water and a visit through the local writer, then puts different stored
 * carts before forgottenSales and compares the ids of the lines it reports as charged. A test desk
 * answers both the write and the query, so the lookup reads what the writer stored. The cases
 * share that sale and vary only the cart's lines and its last checkout time. An expected null
 * means that no sale charged the cart; an empty list means that one did, though the cart holds
 * none of its lines.
 */
import { expect, test, vi } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { useAuthStore } from '@/common/session/session';
import { type CartItem, topupCartItem, withQuantity } from '@/features/sales/cart/public/cart-item';
import { salesLocalWriter } from '@/features/sales/records/public/sales-local-writer';
import { openTestDesk } from '../../../../service/testing/test-desk';

// Static imports run before this line, so the two modules below are imported dynamically, once the
// stub is in place.
vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });

const { forgottenSales } = await import('./restored-cart');
const { usePosCartStore } = await import('@/features/sales/cart/public/cart-store');

const water: CartItem = { ...topupCartItem(15), id: crypto.randomUUID(), itemType: 'PRODUCT' };
const bread: CartItem = { ...water, id: crypto.randomUUID(), price: 30 };
/**
 * Visits are matched by price, so both visits here count as the same thing sold. Only their time
 * tells them apart: `later` lies a minute past the sale and is still to be paid.
 */
const visitAt = (time: number): CartItem => ({ ...topupCartItem(90), id: `visit-${time}`, itemType: 'VISIT' });
const visit = visitAt(Date.now());
const later = visitAt(Date.now() + 60_000);
const topup = topupCartItem(50);

test('a cart that comes back after it was charged is known in every state, and no other cart is taken for it', async () => {
  // Never connected: what is written here stays here.
  const desk = openTestDesk({ address: 'http://127.0.0.1:1', apiAddress: 'http://127.0.0.1:1/api' });
  registerReplicaAdapter({
    query: (sql, params = []) => desk.ask('db:powersync:query', sql, params),
    executeBatch: (statements) => desk.ask('db:powersync:execute-batch', statements),
  } as PowerSyncAdapter);
  // Must be the cashier of the sale below: forgottenSales filters by this id and gives null
  // without a user.
  useAuthStore.setState({ user: { id: 'laura', email: '', name: 'Laura', lastName: null } });
  // Sales count only when strictly later than the last checkout. One millisecond off on either
  // side keeps `before` and `after` apart from a sale written within the same millisecond.
  const before = Date.now() - 1;
  const items = [water, visit];
  const sale = { items, totals: computeCartTotals(items, 0), payments: [], branchId: 'b' };
  expect(await salesLocalWriter.create({ ...sale, cashierUserId: 'laura' })).toMatchObject({ success: true });
  const after = Date.now() + 1;

  // Name, stored lines, last checkout and expected lines. With the clock put back, `before +
  // DAY_MS` lies in the future, so the search starts a day before now and still finds the sale.
  const cases: [string, CartItem[], number | null, CartItem[] | null][] = [
    ['as it was charged', [water, visit], before, [water, visit]],
    ['before the first checkout of this computer', [visit, water], null, [visit, water]],
    ['after the clock was put back', [water], before + DAY_MS, [water]],
    ['before its last line was added', [water], before, [water]],
    ['before a quantity was changed', [withQuantity(water, 3)], before, [water]],
    ['before a line was removed', [water, bread], before, [water]],
    ['while it was still empty', [], before, []],
    ['with a line that another screen has added since', [water, later], before, [water]],
    ['of the next customer, who wants the same', [water, visit], after, null],
    ['with nothing in common', [bread, topup], before, null],
    ['with another visit, added since', [later], before, null],
  ];
  for (const [state, stored, lastCheckoutTime, charged] of cases) {
    usePosCartStore.setState({ items: stored, lastCheckoutTime });
    const found = (await forgottenSales())?.charged.map(({ id }) => id) ?? null;
    // The state is compared along with the ids so that a failure names its case.
    expect({ state, found }).toEqual({ state, found: charged && charged.map(({ id }) => id) });
  }
});
