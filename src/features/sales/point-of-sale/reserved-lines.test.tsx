/** Class places in the cart belong to the gym again when nobody pays them, however the sale around them ends. */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { HOUR_MS } from '@/common/days/time-zones';
import { type FakeRequest, installFakeServer, lostAnswer, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRows } from '@/common/testing/test-rows';
import { type CartItem, topupCartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { beginCharge, endCharge } from '@/features/sales/cart/public/charge-lock';
import { SalesPage } from './sales-page';

const rows: TestRows = {
  branches: [{ id: 'b1', name: 'Centro' }],
  cashRegisterSessions: [{ id: 's', branch_id: 'b1', user_id: 'u1', register_id: 'MAIN-REGISTER', status: 'OPEN' }],
};

/**
 * Serves both as the fake server's route and as the name by which its requests are counted, so the
 * two must stay the same string.
 */
const CANCEL = 'POST /class-enrollments/e1/cancel';

/**
 * The name matters: the button that one case clicks is labelled with it, "Quitar Agua del
 * carrito".
 */
const water: CartItem = { ...topupCartItem(20), id: 'water', name: 'Agua', itemType: 'PRODUCT', isService: false };
/** An hour old, so that it no longer counts. */
const place = (): CartItem => ({
  ...topupCartItem(150),
  id: `class-enrollment-e1-${Date.now() - HOUR_MS}`,
  name: 'Clase: Yoga',
  itemType: 'CLASS_ENROLLMENT',
  classEnrollmentData: {
    enrollmentId: 'e1',
    sessionId: 'yoga',
    sessionDate: '2026-03-09',
    sessionTime: '10:00',
    templateId: 't',
    templateName: 'Yoga',
  },
});

/**
 * Read anew on each request through the handler's closure, so a test can change the server's
 * answer after the page has been rendered.
 */
let answer: (request: FakeRequest) => unknown;
let requests: FakeRequest[];
/**
 * Recounted from the request log on each call, which lets expect.poll take the function itself.
 */
const cancellations = () => writesOf(requests).filter(({ name }) => name === CANCEL).length;

beforeEach(() => {
  answer = lostAnswer;
  requests = installFakeServer({ [CANCEL]: (request) => answer(request) });
});
// The charge lock and the cart store live outside the page. A test that fails between beginCharge
// and endCharge would otherwise leave its lock and lines to the next one.
afterEach(() => {
  endCharge();
  usePosCartStore.setState({ items: [], client: null, lastCheckoutTime: null });
});

const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * The cart is filled before the render, so the page finds it on mounting, as after a restart. A
 * table in `more` replaces the one of the same name whole.
 */
async function openTill(items: CartItem[], more: TestRows = {}) {
  usePosCartStore.setState({ items });
  return renderScreen(<SalesPage />, { rows: { ...rows, ...more }, path: '/sales' });
}

async function charge() {
  await button('Tarjeta').click();
  await button('Completar Venta').click();
  await button('Continuar').click();
}

// Each case ends the sale around the place in its own way; the steps after that are shared.
test.each([
  ['the next sale', charge],
  ['the removal of the last line', () => button('Quitar Agua del carrito').click()],
])('a place that could not be given back outlasts %s', async (_, end) => {
  const { unmount } = await openTill([place(), water]);
  // A first attempt must have failed before the sale ends. The exact number doesn't matter here.
  await expect.poll(cancellations).toBeGreaterThan(0);
  await end();
  await expect.element(page.getByText('Carrito vacío')).toBeVisible();
  await unmount();

  // The answer turns to success only once the first screen is gone, so the one further
  // cancellation comes from the second screen, which found the place still in the store.
  answer = () => ({});
  const before = cancellations();
  await renderScreen(<SalesPage />, { rows, path: '/sales' });
  await expect.poll(cancellations).toBe(before + 1);
  await expect.poll(() => usePosCartStore.getState().items).toEqual([]);
});

// The lock is taken before the render, so the expired place meets a charge from the start: it is
// hidden from the cart, yet not given back until endCharge.
test('a place grows old during its own charge and stays taken', async () => {
  beginCharge();
  await openTill([place()]);
  await expect.element(page.getByText('Carrito vacío')).toBeVisible();
  // Waits for the open drawer to appear, so that the zero below isn't merely a count taken too
  // early.
  await expect.element(page.getByRole('link', { name: /Corte Activo/ })).toBeVisible();
  expect(cancellations()).toBe(0);
  endCharge();
  await expect.poll(cancellations).toBe(1);
});

test('a cart that comes back after its sale, under another cashier, takes no paid place away', async () => {
  await openTill([place()], {
    sales: [{ id: 'v1', status: 'COMPLETED', cashier_user_id: 'another' }],
    saleDetails: [{ sale_id: 'v1', item_type: 'CLASS_ENROLLMENT', item_reference_id: 'e1' }],
  });
  // The server still loses its answers, so a line that leaves the store can't have left through a
  // successful cancellation. The sale's reference to e1 is what removes it.
  await expect.poll(() => usePosCartStore.getState().items).toEqual([]);
  expect(cancellations()).toBe(0);
});
