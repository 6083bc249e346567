/*
 * Checks the rules by which lines enter, change and leave the cart, with the real store and a
 * replaced clock, server, local replica and message display. A test usually fills the cart, makes
 * a change and then compares the visible lines, the stale ones waiting to be given back, or the
 * messages shown. Time matters throughout, because ids may carry the moment a line was made. The
 * modules under test load only after the storage stub is in place, and the setup empties the cart
 * and resets the clock before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { LOADING_TAX_REGIME, type TaxRegime } from '@/common/rules/sales/tax-regime';
import { toast } from '@/common/ui/feedback/toast';
import { okResult } from '@main/bridge/envelope';

// Must run before the cart's modules load. Static imports would be evaluated ahead of this line,
// so those modules are imported dynamically below.
vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });

const { addProduct, addService } = await import('./add-lines');
const { topupCartItem } = await import('./public/cart-item');
const { usePosCartStore } = await import('./public/cart-store');
const { beginCharge, endCharge } = await import('./public/charge-lock');
const {
  addItem,
  addMadeLine,
  clearAfterCheckout,
  clearCart,
  freeStalePlaces,
  removeFromCart,
  setCartItems,
  updateQuantity,
} = await import('./public/change-cart');
const { recheckLines, sortLines, visibleLines } = await import('./public/visible-lines');

const HALF_HOUR = 30 * MINUTE_MS;
const START = new Date('2026-03-10T18:00:00Z').getTime();
/**
 * Its origin is no longer the loading one, so adding with it doesn't wait.
 */
const BORDER: TaxRegime = { ...LOADING_TAX_REGIME, origen: 'sucursal', rate: 0.08 };

const query = vi.fn();
registerReplicaAdapter({ query } as never);
const server = vi.fn<typeof fetch>();
const said: unknown[] = [];

beforeEach(() => {
  vi.useFakeTimers({ now: START });
  vi.stubGlobal('fetch', server);
  query.mockResolvedValue(okResult([]));
  // The store outlives a test, so the cart and the last checkout are reset. The recheck after it
  // makes expiry be judged by the new clock, not by the time an earlier test had reached.
  usePosCartStore.setState({ items: [], lastCheckoutTime: null });
  recheckLines();
  said.length = 0;
  // Collects the messages in the order they are shown, so that tests can also prove none was shown
  // twice. The new length, as text, serves as the return value.
  for (const kind of ['info', 'error', 'warning'] as const)
    vi.spyOn(toast, kind).mockImplementation((text) => String(said.push(text)));
});
// Some tests end with a charge still running, and its lock would refuse the lines of the next
// test.
afterEach(() => {
  endCharge();
  vi.useRealTimers();
});

const ids = () => visibleLines().map(({ id }) => id);
/**
 * The changes are spread last, so they replace the type and other fields of the top-up line it
 * starts from, which costs 10.
 */
const line = (id: string, changes: object = {}) => ({ ...topupCartItem(10, START), id, ...changes });

test('a product added again counts up; what is sold only once has one line, a membership one for each period', () => {
  const membership = line(`membership-m-${START}`, { itemType: 'MEMBERSHIP' });
  const appointment = (time: number) =>
    line(`appointment-a-${time}`, { itemType: 'APPOINTMENT', appointmentData: { appointmentId: 'a' } });
  // The second "w" raises the first line to 2 and its total to 20. The second membership gets a
  // line of its own. The second appointment names the same appointmentId, so it replaces the first
  // and stands last.
  const added = [line('w'), membership, appointment(START), line('w'), membership, appointment(START + 1)];
  for (const each of added) expect(addItem(each)).toBe(true);
  expect(visibleLines()).toMatchObject([
    { id: 'w', quantity: 2, total: 20 },
    membership,
    membership,
    { id: `appointment-a-${START + 1}`, quantity: 1 },
  ]);
});

const membership = (id: string) => line(id, { itemType: 'MEMBERSHIP' });
/**
 * The linked id names the membership a fee was sold with; null ties it to none.
 */
const fee = (id: string, linkedItemId: string | null, itemType = 'INSCRIPTION') => line(id, { itemType, linkedItemId });

// Each row gives the title, the lines in the cart, the id removed and the ids left. In the second,
// the fee linked to the absent "x" goes too, because no membership remains; the unlinked one
// stays. In the third, the fee stays although its own membership "m" goes, since "n" is still
// there.
test.each([
  [
    'an inscription takes its membership, but not the maintenance',
    [membership('m'), fee('i', 'm'), fee('y', 'm', 'MAINTENANCE')],
    'i',
    ['y'],
  ],
  [
    'the last membership takes every fee that names one',
    [line('p'), membership('m'), fee('i', 'm'), fee('of one gone', 'x'), fee('free', null)],
    'm',
    ['p', 'free'],
  ],
  ['one of two memberships goes alone', [membership('m'), membership('n'), fee('i', 'm')], 'm', ['n', 'i']],
])('%s', async (_, items, removed, left) => {
  setCartItems(items);
  await removeFromCart(removed);
  expect(ids()).toEqual(left);
});

test('only what can be sold twice to one person has a quantity', () => {
  setCartItems([membership('m'), fee('i', 'm'), fee('y', 'm', 'MAINTENANCE'), line('v', { itemType: 'VISIT' })]);
  for (const id of ids()) updateQuantity(id, 3);
  // All four were asked to become 3, but only the visit does.
  expect(visibleLines().map(({ quantity }) => quantity)).toEqual([1, 1, 1, 3]);
});

/**
 * The price includes tax: at a rate of 0.08, 108 is 100 before tax. The product may be discounted
 * but its category may not, so a mix-up of the two flags would show.
 */
const water = {
  id: 'w',
  name: 'Agua',
  salePrice: 108,
  currentStock: 2,
  categoryId: 'c',
  isService: false,
  isDiscountable: true,
  taxMode: 'INHERIT' as const,
  taxable: true,
  taxRate: null,
  category: { isDiscountable: false },
};

test('two quick scans never sell the last piece twice', async () => {
  const product = { ...water, currentStock: 1 };
  // Both calls start before either has added its line, so both see one piece free at first. The
  // second is stopped by the stock check made again just before the line goes in.
  const added = Promise.all([addProduct(product, () => BORDER), addProduct(product, () => BORDER)]);
  await vi.runAllTimersAsync();
  expect(await added).toEqual([true, false]);
  expect(visibleLines()).toMatchObject([
    { id: 'w', quantity: 1, basePrice: 100, taxRate: 0.08, taxable: true, categoryIsDiscountable: false },
  ]);
  expect(said).toEqual(['Stock insuficiente. Solo hay 1 unidades disponibles.']);
});

test('a product already in the cart counts up at once, at the price it has there', async () => {
  // The cart holds it at 90 while the product now costs 108. A total of 180 shows that the line's
  // own price is used for the second unit.
  setCartItems([line('w', { price: 90, total: 90 })]);
  expect(await addProduct(water, () => BORDER)).toBe(true);
  expect(visibleLines()).toMatchObject([{ id: 'w', quantity: 2, total: 180 }]);
});

test('nothing is priced before the taxes of the branch are known', async () => {
  let regime: TaxRegime = LOADING_TAX_REGIME;
  const late = addProduct(water, () => regime);
  // Twenty steps of 100 ms pass without a regime. The next step after the change finds it and adds
  // the product.
  await vi.advanceTimersByTimeAsync(2000);
  expect(ids()).toEqual([]);
  regime = BORDER;
  await vi.advanceTimersByTimeAsync(100);
  expect(await late).toBe(true);

  const never = addProduct(water, () => LOADING_TAX_REGIME);
  // Longer than the wait of 5000 ms, so the call gives up, adds nothing and shows the one message.
  await vi.advanceTimersByTimeAsync(5500);
  expect(await never).toBe(false);
  expect(said).toEqual(['Cargando los impuestos de la sucursal. Vuelve a agregar el producto en un momento.']);
});

test('a charge that begins while a product waits for its taxes finds the cart as it was, and may empty it', async () => {
  setCartItems([line('other')]);
  let regime: TaxRegime = LOADING_TAX_REGIME;
  const added = addProduct(water, () => regime);
  await vi.advanceTimersByTimeAsync(100);
  // Takes the lock directly while the product is still waiting. When the taxes arrive, adding is
  // refused, because the lock is asked again at the moment the line would go in.
  beginCharge();
  regime = BORDER;
  await vi.advanceTimersByTimeAsync(300);
  expect(await added).toBe(false);
  // None of these five changes may touch the lines being paid. Only the clearing after checkout
  // works under the lock.
  updateQuantity('other', 5);
  await removeFromCart('other');
  clearCart();
  expect(addItem(line('more'))).toBe(false);
  expect(setCartItems((lines) => [...lines, line('more')])).toBe(false);
  expect(visibleLines()).toMatchObject([{ id: 'other', quantity: 1 }]);
  clearAfterCheckout(visibleLines());
  expect(ids()).toEqual([]);
});

test('no charge begins while a visit waits for the taxes of the branch', async () => {
  let regime: TaxRegime = LOADING_TAX_REGIME;
  const added = addService(
    (taxRate) => line('v', { taxRate }),
    () => regime,
  );
  // Already true without a wait: the code up to the first pause runs within the call itself, so no
  // charge can slip in before it.
  expect(usePosCartStore.getState().isLoading).toBe(true);
  regime = BORDER;
  await vi.runAllTimersAsync();
  expect(await added).toBe(true);
  expect(visibleLines()).toMatchObject([{ taxRate: 0.08 }]);
  expect(usePosCartStore.getState().isLoading).toBe(false);
});

test('lines made for a moment vanish after half an hour or a checkout, at the next change', () => {
  const visit = `visit-${START}`;
  // The second id also ends in digits, but they are not a time, so that line must not expire.
  setCartItems([line(visit), line('2f1c0f5e-5a55-4d0e-9a36-123456789012')]);
  const shown = ids();
  vi.setSystemTime(START + HALF_HOUR + 1);
  // Time alone changes nothing on screen. The next change of the cart judges the lines again and
  // drops the visit.
  expect(ids()).toEqual(shown);
  setCartItems((lines) => [...lines, line('w')]);
  expect(ids()).toEqual(['2f1c0f5e-5a55-4d0e-9a36-123456789012', 'w']);

  const now = Date.now();
  // A line made one millisecond before the checkout vanishes; one made in the same millisecond
  // stays.
  usePosCartStore.setState({ items: [line(`topup-${now - 1}`), line(`topup-${now}`)], lastCheckoutTime: now });
  expect(ids()).toEqual([`topup-${now}`]);

  // The clock ran an hour ahead at the last checkout.
  usePosCartStore.setState({ items: [line(`visit-${now}`)], lastCheckoutTime: now + 2 * HALF_HOUR });
  // A checkout that lies in the future is not believed, or new lines would stay hidden until the
  // clock caught up.
  expect(ids()).toEqual([`visit-${now}`]);
});

/**
 * The enrolment id is derived from the line's id, so the address of a cancel request shows which
 * place it was for.
 */
const place = (id: string) =>
  line(id, { itemType: 'CLASS_ENROLLMENT', classEnrollmentData: { enrollmentId: `e-${id}` } });

test('what leaves the cart unpaid is given back; what is still held comes back to the cart', async () => {
  const locker = line('l', { itemType: 'LOCKER_RENTAL', lockerData: { lockerId: '7' } });
  setCartItems([locker, place('p'), line('w')]);
  // The server refuses to release the locker, so its line returns, now at the end of the cart, and
  // the reason is shown after the message of the removal.
  server.mockResolvedValueOnce(Response.json({ message: 'En uso' }, { status: 409 }));
  await removeFromCart('l');
  expect(ids()).toEqual(['p', 'w', 'l']);
  expect(said).toEqual(['Producto eliminado del carrito', 'Error al liberar casillero: En uso']);
  server.mockResolvedValueOnce(Response.json({}));
  await removeFromCart('p');
  expect(ids()).toEqual(['w', 'l']);
  expect(server.mock.calls.map(([request]) => request)).toEqual([
    expect.stringMatching(/\/lockers\/7\/release$/),
    expect.stringMatching(/\/class-enrollments\/e-p\/cancel$/),
  ]);

  // Another member has rented it meanwhile: releasing it would end their rental.
  query.mockResolvedValue(okResult([{ number: '7' }]));
  server.mockClear();
  // The replica now reports a rental for this locker, so the line leaves the cart without a
  // request to the server.
  await removeFromCart('l');
  expect(ids()).toEqual(['w']);
  expect(server).not.toHaveBeenCalled();
});

test('a class place of an emptied cart is given back later when the server could not be reached', async () => {
  setCartItems([place(`class-enrollment-1-${START}`), line('w')]);
  server.mockRejectedValueOnce(new TypeError('offline'));
  clearCart();
  expect(ids()).toEqual([]);
  const staleLines = () => sortLines(usePosCartStore.getState()).stale;
  // The place left the screen at once. After the failed request its line is back in the store, but
  // only among the stale ones, so the cashier doesn't see it again.
  await vi.waitFor(() => expect(staleLines()).toHaveLength(1));
  expect(ids()).toEqual([]);
  server.mockResolvedValueOnce(Response.json({}));
  // A second attempt reaches the server, and only then does the line leave the store for good.
  await freeStalePlaces(staleLines());
  expect(server.mock.lastCall![0]).toMatch(/\/class-enrollments\/e-class-enrollment-1-\d+\/cancel$/);
  expect(usePosCartStore.getState().items).toEqual([]);
});

test('a class place whose removal fails while the rest is charged is given back after the charge', async () => {
  setCartItems([place(`class-enrollment-1-${START}`), line('w')]);
  // Begins a charge while the cancel request is under way and then lets the request fail, so the
  // line has to be kept while the cart is locked.
  server.mockImplementationOnce(async () => {
    beginCharge();
    throw new TypeError('offline');
  });
  await removeFromCart(`class-enrollment-1-${START}`);
  // A line made in the very millisecond of a checkout stays visible, so the clock moves on by one
  // first.
  vi.advanceTimersByTime(1);
  // Only the water was paid. The place is not among the paid lines, so it must survive as a stale
  // one.
  clearAfterCheckout([line('w')]);
  endCharge();
  expect(ids()).toEqual([]);
  expect(sortLines(usePosCartStore.getState()).stale).toHaveLength(1);
});

test('a class place that nobody paid in time goes back to the class', async () => {
  setCartItems([place(`class-enrollment-1-${START}`), line('w')]);
  vi.setSystemTime(START + HALF_HOUR + 1);
  // Has the lines judged by the new time without changing the cart.
  recheckLines();
  const { stale } = sortLines(usePosCartStore.getState());
  vi.spyOn(console, 'error').mockImplementation(() => {});
  server.mockRejectedValueOnce(new TypeError('offline'));
  await freeStalePlaces(stale);
  // Both lines are still stored after the failure, so the place can be tried again; the water
  // never depended on it.
  expect(usePosCartStore.getState().items).toHaveLength(2);
  server.mockResolvedValueOnce(Response.json({}));
  await freeStalePlaces(stale);
  expect(usePosCartStore.getState().items).toMatchObject([{ id: 'w' }]);
});

test('nothing is reserved for a cart that takes no lines, and what a charge then kept out is given back, at once or later', async () => {
  const reserve = vi.fn(() => place(`class-enrollment-1-${START}`));
  beginCharge();
  // The lock is asked before the line is made, so no place is reserved that would have to be given
  // back.
  expect(await addMadeLine(reserve)).toBe(false);
  expect(reserve).not.toHaveBeenCalled();
  endCharge();

  // Forgets the requests of earlier tests, so that the count below is this test's own.
  server.mockClear();
  // The charge begins while the line is being made: the first check has passed, but the finished
  // line can no longer go in.
  const reserveDuringCharge = () => {
    beginCharge();
    return reserve();
  };
  server.mockResolvedValueOnce(Response.json({}));
  expect(await addMadeLine(reserveDuringCharge)).toBe(false);
  // The single request is the cancellation of the place just reserved; nothing remains in the
  // store.
  expect(server).toHaveBeenCalledOnce();
  expect(usePosCartStore.getState().items).toEqual([]);
  endCharge();

  // If that cancellation fails too, the line is kept out of sight as stale, so the place can still
  // be freed later.
  server.mockRejectedValueOnce(new TypeError('offline'));
  expect(await addMadeLine(reserveDuringCharge)).toBe(false);
  expect(ids()).toEqual([]);
  expect(sortLines(usePosCartStore.getState()).stale).toHaveLength(1);
});
