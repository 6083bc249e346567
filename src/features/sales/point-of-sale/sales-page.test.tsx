/** The till as a cashier uses it: scanner, search, pickers, a change of member and a hand-off. */
import { flushSync } from 'react-dom';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Route } from 'wouter';
import { DAY_MS, MINUTE_MS } from '@/common/days/time-zones';
import { handOffToPos } from '@/common/pos-hand-off';
import { renderScreen } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import type { TestRows } from '@/common/testing/test-rows';
import { toast } from '@/common/ui/feedback/toast';
import { setNativeValue } from '@/common/ui/fields/set-native-value';
import { type CartItem, topupCartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { addItem } from '@/features/sales/cart/public/change-cart';
import { useVisitCredits } from '@/features/sales/records/public/visit-credits';
import { HandOffExpiry } from './public/handed-over-member';
import { SalesPage } from './sales-page';

const { keyboard } = userEvent;

/**
 * A scan of either code ends in a lookup by `barcode`. Neither number occurs in a product's name
 * or SKU, so a hit can't have come from the text search.
 */
const WATER = '7501000000011';
const BAR = '7501000000028';

/**
 * The price of 20 is behind most totals below: water 20 plus the bar, which overrides it with 35,
 * gives the 55 that several tests wait for.
 */
const onShelf = { category_id: 'c', current_stock: 9, sale_price: 20 };
/**
 * The shared `variant_group_id` puts both flavours behind one tile, "Suero", whose click opens the
 * picker.
 */
const flavour = { ...onShelf, variant_group_id: 'serum' };
/**
 * Tests change the open drawer by syncing a row with the same id `s`, so that id has to stay in
 * step with them.
 */
const drawer = { id: 's', branch_id: 'b1', user_id: 'u1', register_id: 'MAIN-REGISTER' };

/**
 * Ana has paid her inscription and Beto hasn't, so beside a plan he is charged 300 more and she
 * isn't. The branch has no annual fee here; the test that needs one brings its own branch row.
 */
const ROWS = {
  branches: [{ id: 'b1', name: 'Centro', inscription_amount: 300, visit_price: 90 }],
  cashRegisterSessions: [{ ...drawer, status: 'OPEN' }],
  productCategories: [{ id: 'c', name: 'Mostrador' }],
  productVariantGroups: [{ id: 'serum', name: 'Suero', option_name: 'Sabor' }],
  products: [
    { ...onShelf, id: 'water', name: 'Agua 600 ml', sku: 'BEB-0010', barcode: WATER },
    { ...onShelf, id: 'bar', name: 'Barra de avena', sku: 'BAR-0020', barcode: BAR, sale_price: 35 },
    { ...flavour, id: 'coco', name: 'Suero Coco', sku: 'SUE-1', variant_name: 'Coco', variant_position: 0 },
    { ...flavour, id: 'uva', name: 'Suero Uva', sku: 'SUE-10', variant_name: 'Uva', variant_position: 1 },
  ],
  memberships: [{ name: 'Mensual', price: 600, duration_days: 30 }],
  users: [
    { id: 'u-ana', name: 'Ana', last_name: 'Ruiz', branch_id: 'b1' },
    { id: 'u-beto', name: 'Beto', last_name: 'Lara', branch_id: 'b1' },
  ],
  members: [
    { id: 'ana', user_id: 'u-ana', inscription_paid_at: '2025-01-10T16:00:00Z' },
    { id: 'beto', user_id: 'u-beto', inscription_paid_at: null },
  ],
} satisfies TestRows;

/** The size of the page in a window of 1366 by 700. */
async function openTill(rows: TestRows = {}) {
  // `HandOffExpiry` stands outside the route, so it stays mounted when a test navigates away and
  // `SalesPage` unmounts. A table passed in `rows` replaces the whole table of `ROWS`, which is
  // why callers that add products or members spread the old ones in again.
  const screen = await renderScreen(
    <main className="ml-60 flex h-175 flex-col p-4">
      <HandOffExpiry />
      <Route path="/sales" component={SalesPage} />
    </main>,
    { rows: { ...ROWS, ...rows }, path: '/sales' },
  );
  // Products and drawer are read separately. Waiting for both means that a test's first scan or
  // click meets a till that knows what it sells and that its drawer is open.
  await expect.element(button('Agua 600 ml')).toBeVisible();
  await expect.element(page.getByRole('link', { name: /Corte/ })).toBeVisible();
  return screen;
}

// The cart lives in a module-level store that outlives the rendered page, so without this reset
// the lines of one test would be in the cart of the next.
afterEach(() => usePosCartStore.setState({ items: [], client: null, lastCheckoutTime: null }));

const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();

/**
 * The exact match matters: without it "Suero" would also find "Agregar Suero Coco", and "Agua 600
 * ml" would also find "Quitar un Agua 600 ml".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * A locator is resolved anew at each use, so it can be made here before a page exists and still
 * holds after the till was left and opened again.
 */
const cart = page.getByLabelText('Carrito', { exact: true });
const cash = page.getByLabelText('Importe en efectivo');
/**
 * Reads the store and not the screen, as strings such as "2 Agua 600 ml" in cart order. It is a
 * snapshot: pass it to `expect.poll` while a lookup may still be running.
 */
const lines = () => usePosCartStore.getState().items.map(({ name, quantity }) => `${quantity} ${name}`);

/** Synchronous, so that a busy computer can't slow the keys below a scanner's speed. */
function sendKeys(keys: readonly string[], timeStamp: number, keyMs = 0) {
  // The target is looked up again for each key, because a key's handler may move the focus and the
  // next key then belongs to the new element.
  for (const [at, key] of keys.entries()) {
    const target = document.activeElement!;
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    // `timeStamp` is a read-only getter on the event's prototype, so an own property has to cover
    // it. With `keyMs` 95 the fourth key is stamped 285 ms after the first, though no time passes
    // in between.
    Object.defineProperty(event, 'timeStamp', { value: timeStamp + at * keyMs });
    // `dispatchEvent` returns false when a handler called `preventDefault`. A browser would then
    // neither type the key nor press the button, so the rest is skipped.
    if (!target.dispatchEvent(event)) continue;
    // A scripted keydown has no default action, so the press that Enter gives a focused button is
    // made by hand. Without it a scanner's Enter could never set off the tile or charge button
    // that has the focus.
    if (key === 'Enter' && target instanceof HTMLButtonElement) target.click();
    // Named keys such as "Enter" are longer than one character and type nothing.
    if (key.length > 1 || !(target instanceof HTMLInputElement)) continue;
    // A number input gives null for its selection, so the new value can't be spliced together as
    // below; `insertText` lets the browser replace what is selected.
    if (target.type === 'number') document.execCommand('insertText', false, key);
    else {
      // The key takes the place of the selection, as in real typing: with "110.00" fully selected,
      // "2" leaves "2" and not "110.002".
      const { value, selectionStart, selectionEnd } = target;
      setNativeValue(target, value.slice(0, selectionStart!) + key + value.slice(selectionEnd!));
    }
  }
}

/** Far from any real key, as after a pause. */
const afterPause = () => performance.now() + 60_000;

/**
 * With `keyMs` 0 the whole code and its Enter carry one time stamp, the fastest scanner there can
 * be. An empty code sends just the Enter.
 */
const scan = (code: string, keyMs = 0) => sendKeys([...code.split(''), 'Enter'], afterPause(), keyMs);

async function chooseClient(name: string) {
  // The option must be there before Enter is pressed, or there is nothing to choose. The space
  // after the name in the pattern makes it match a first name that a last name follows, as in "Ana
  // Ruiz".
  await cart.getByRole('combobox').fill(name);
  await expect.element(page.getByRole('option', { name: new RegExp(`${name} `) })).toBeVisible();
  await keyboard('{Enter}');
  await expect.element(button('Quitar cliente')).toBeVisible();
}

async function addPlan() {
  // Enter goes to whatever has the focus, so the plan must have it before the two Enters that take
  // the plan and confirm it. On return the line is in the cart.
  await keyboard('{Alt>}m{/Alt}');
  await expect.element(page.getByRole('button', { name: /^Mensual/ })).toHaveFocus();
  await keyboard('{Enter}{Enter}');
  await expect.poll(lines).toContain('1 Membresía: Mensual');
}

const WITH_INSCRIPTION = ['1 Membresía: Mensual', '1 Inscripción'];

// Beto never paid an inscription, so he owes it. Ana paid hers in January 2025 and has no
// maintenance date, so the annual fee is due. Caro joined in 2020 but paid the fee 300 days ago,
// within the year, and owes neither. Ana comes twice to show that going back to a member works her
// fees out again.
test('the inscription and the annual fee follow the member, also back to one who was chosen before', async () => {
  const { replica } = await openTill({
    branches: [{ id: 'b1', name: 'Centro', inscription_amount: 300, annual_maintenance_amount: 350 }],
    users: [...ROWS.users, { id: 'u-caro', name: 'Caro', last_name: 'Vega', branch_id: 'b1' }],
    members: [
      ...ROWS.members,
      { id: 'caro', user_id: 'u-caro', inscription_paid_at: '2020-01-10', last_maintenance_paid_at: daysAgo(300) },
    ],
  });
  await addPlan();
  for (const [name, expected] of [
    ['Beto', WITH_INSCRIPTION],
    ['Ana', ['1 Membresía: Mensual', '1 Mantenimiento Anual']],
    ['Caro', ['1 Membresía: Mensual']],
    ['Ana', ['1 Membresía: Mensual', '1 Mantenimiento Anual']],
  ] as const) {
    // The first round has no client to take away, and the cash button is pressed just when it is
    // on offer, so the loop works from either state.
    if (button('Quitar cliente').query()) await button('Quitar cliente').click();
    await chooseClient(name);
    if (button('Efectivo').query()) await button('Efectivo').click();
    // The charge becomes available once the fees are settled. This wait is what allows the single,
    // unpolled look at the lines that follows.
    await expect.element(button('Completar Venta')).not.toHaveAttribute('aria-disabled');
    expect(lines()).toEqual(expected);
  }
  await button('Completar Venta').click();
  // Ana was the last in the loop: 600 for the plan and 350 for the fee make 950. The tax of 48.28
  // is the 16% contained in the 350, that is 350 − 350 / 1.16. `toMatchObject` also compares the
  // length of an array, so a second sale would fail here.
  await expect.poll(() => replica.rows('sales')).toMatchObject([{ user_id: 'u-ana', total: 950 }]);
  expect(await replica.rows('saleDetails')).toMatchObject([
    { item_type: 'MEMBERSHIP', total: 600 },
    { item_type: 'MAINTENANCE', total: 350, tax_amount: 48.28 },
  ]);
  await button('Continuar').click();

  // The server hasn't marked her as paid yet.
  await addPlan();
  await chooseClient('Ana');
  await button('Efectivo').click();
  await expect.element(button('Completar Venta')).not.toHaveAttribute('aria-disabled');
  // Her row still has no maintenance date, so the row alone would bring the 350 back. The sale
  // just made has to count as well.
  expect(lines()).toEqual(['1 Membresía: Mensual']);
});

test('a fee whose membership was never charged leaves the cart with it', async () => {
  await openTill();
  await addPlan();
  // The client comes minutes after the plan.
  const added = usePosCartStore.getState().items[0]!;
  // The id of a line ends in the time it was added, in milliseconds. Rewriting those digits makes
  // the plan 29 minutes old without waiting, while the inscription that Beto brings next gets the
  // present time.
  const old = { ...added, id: added.id.replace(/\d+$/, String(Date.now() - 29 * MINUTE_MS)) };
  usePosCartStore.setState({ items: [old] });
  await chooseClient('Beto');
  await expect.poll(lines).toEqual(WITH_INSCRIPTION);
  // The plan is now 31 minutes old and past its limit, but the fee just 2. By its own age the fee
  // would stay, so it has to go because its plan does. Without fake timers this call moves `Date`
  // alone and timeouts run on as usual.
  vi.setSystemTime(Date.now() + 2 * MINUTE_MS);
  onTestFinished(() => void vi.useRealTimers());
  scan(WATER);
  // The water shows that the cart has taken the change. Looking for the missing fee before that
  // would prove nothing.
  await expect.element(cart.getByText('Agua 600 ml')).toBeVisible();
  await expect.element(cart.getByText('Inscripción')).not.toBeInTheDocument();
});

test('a member who cannot be read is not charged the inscription of the member before', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const { replica } = await openTill();
  await addPlan();
  await chooseClient('Beto');
  await expect.poll(lines).toEqual(WITH_INSCRIPTION);
  await button('Quitar cliente').click();
  // The inscription's amount is in the branch row, so from here on Ana's fees can't be worked out.
  // The order counts: Beto's fee must have been in the cart while reads still worked, or there
  // would be nothing to carry over to her.
  await replica.failReads('branches');
  await chooseClient('Ana');
  await expect.poll(lines).toEqual(['1 Membresía: Mensual']);
});

test('the focused cash field follows the total through further scans, and typing replaces it', async () => {
  await openTill();
  scan(WATER);
  // The cash field opens with the total, 20, and has the focus. The next scan's digits are
  // therefore aimed at it, yet it must end at 20 + 35 = 55.00 and not hold the barcode.
  await button('Efectivo').click();
  scan(BAR);
  await expect.element(cash).toHaveValue('55.00');

  // The second code begins before the first one's line is in the cart, and ends after it.
  scan(WATER);
  // Both halves of the code get this one time stamp. The poll between them takes real time, but
  // the till must still see a single burst of keys.
  const time = afterPause();
  sendKeys(BAR.slice(0, 6).split(''), time);
  await expect.poll(lines).toContain('2 Agua 600 ml');
  sendKeys([...BAR.slice(6).split(''), 'Enter'], time);
  // Two waters and two bars: 2 × 20 + 2 × 35 = 110.
  await expect.element(cash).toHaveValue('110.00');

  // The amount that was filled in is replaced, not added to. From now on the field is the
  // cashier's: one more water lifts the total to 130 while the 200 stays, and the change drops
  // from 90 to 70.
  await keyboard('200');
  await expect.element(cart.getByRole('status')).toHaveTextContent('Total a pagar$110.00Pagado$200.00Cambio$90.00');
  scan(WATER);
  await expect.element(cart.getByRole('status')).toHaveTextContent('Total a pagar$130.00Pagado$200.00Cambio$70.00');
  await expect.element(cash).toHaveValue('200');
});

test('twenty quick scans arrive in their order, also after a product that must be looked up', async () => {
  const { replica } = await openTill();
  const isNew = Array.from({ length: 18 }, (_, at) => String(7502000000000 + at));
  // These products arrive after the till has opened, so a scan may have to look them up, while the
  // water and the bar were there from the start. A quick answer for those two must not overtake a
  // slow one for the others.
  await replica.sync({
    products: isNew.map((code) => ({ ...onShelf, id: code, name: code, sku: code, barcode: code })),
  });
  // Nothing is awaited between the scans, so the later codes are in before the first lookups have
  // answered.
  [...isNew, WATER, BAR].forEach((code) => scan(code));
  await expect.poll(lines).toEqual([...isNew, 'Agua 600 ml', 'Barra de avena'].map((name) => `1 ${name}`));
});

test('after a sale the tiles keep their places, whatever else was sold meanwhile', async () => {
  const { replica, cache } = await openTill();
  const tiles = () =>
    Array.from(page.getByRole('toolbar', { name: 'Productos' }).element().querySelectorAll('button'), (tile) =>
      tile.getAttribute('aria-label'),
    );
  const before = tiles();
  // The water must start out ahead of the bar. Otherwise the eight bars sold elsewhere, which
  // could move the bar forward, would change nothing that can be seen.
  expect(before.indexOf('Agua 600 ml')).toBeLessThan(before.indexOf('Barra de avena'));
  const created_at = new Date().toISOString();
  const line = {
    sale_id: 'elsewhere',
    item_type: 'PRODUCT',
    item_reference_id: 'bar',
    quantity: 8,
    created_at,
  } as const;
  await replica.sync({
    salesPublic: [{ id: 'elsewhere', status: 'COMPLETED', created_at }],
    saleDetailsPublic: [line],
  });

  scan(WATER);
  await button('Tarjeta').click();
  await button('Completar Venta').click();
  await button('Continuar').click();
  // A sale sets off new reads. Comparing before they are done would pass even if the tiles moved a
  // moment later.
  await expect.poll(() => cache.isFetching()).toBe(0);
  expect(tiles()).toEqual(before);
});

test('cash that was typed stays, also after a scan made it the exact total', async () => {
  await openTill();
  scan(WATER);
  await button('Efectivo').click();
  // The typed 55 is more than the 20 due. The bar then makes the total 55 as well, so the field
  // looks as if it had been filled in by itself. It must still count as typed: after one more
  // water it stays at 55 and 20 are missing from 75.
  await keyboard('55');
  scan(BAR);
  await expect.element(cart.getByRole('status')).toHaveTextContent('Total a pagar$55.00Pagado$55.00');
  scan(WATER);
  await expect.element(cart.getByRole('status')).toHaveTextContent('Total a pagar$75.00Pagado$55.00Faltante$20.00');
});

test('notices of what was added leave every button of the till free, however often "Visita" is pressed', async () => {
  await page.viewport(1366, 700);
  onTestFinished(() => page.viewport(1366, 900));
  // Twenty more tiles fill the catalogue, so there are buttons wherever a notice could come to
  // lie.
  const more = Array.from({ length: 20 }, (_, at) => ({ ...onShelf, id: `more-${at}`, name: `Toalla ${at}` }));
  await openTill({ products: [...ROWS.products, ...more] });
  const notices = page.getByLabelText('Avisos');
  for (const count of [1, 2, 3]) {
    await button('Visita').click();
    // Each press gives the visit a line of its own instead of raising a quantity, hence the length
    // of 1, 2 and 3.
    await expect.poll(lines).toHaveLength(count);
  }
  scan(WATER);
  await expect.element(notices).toHaveTextContent('Agua 600 ml agregadoCódigo: 7501000000011');
  const { left, right, top, bottom } = notices.element().getBoundingClientRect();
  // Two boxes overlap when each begins before the other ends, both across and down. Edges that
  // merely touch don't count. Listing the elements makes a failure show which controls were
  // covered.
  const covered = [...document.querySelectorAll('main :is(button, input, a)')].filter((control) => {
    const box = control.getBoundingClientRect();
    return box.left < right && box.right > left && box.top < bottom && box.bottom > top;
  });
  expect(covered).toEqual([]);
});

test('"Visita" takes a click on the notices that cover it, but no dialog does', async () => {
  await page.viewport(1366, 700);
  onTestFinished(() => page.viewport(1366, 900));
  await openTill();
  // Without an end these notices can't vanish before the click, which would then reach the button
  // with nothing in between.
  toast.warning('Ana Ruiz', { description: 'Su membresía vence mañana', duration: Infinity });
  toast.info('Beto Lara entró', { duration: Infinity });
  const notice = page.getByLabelText('Avisos').getByText('Ana Ruiz');
  await expect.element(notice).toBeVisible();
  // Where the button is, whatever lies over it.
  await button('Visita').click({ force: true });
  await expect.poll(lines).toEqual(['1 Visita']);

  await page.getByLabelText('Cerrar aviso').first().click();
  await button('Agregar Membresía').click({ force: true });
  const dialog = page.getByRole('dialog', { name: /membresía/i });
  await expect.element(dialog).toBeVisible();
  // The notices lie outside the dialog, so a click on them could count as a click beside it and
  // close it. The position keeps the pointer near the corner of the notices.
  await page.getByLabelText('Avisos').click({ position: { x: 30, y: 20 } });
  await expect.element(dialog).toHaveAttribute('data-open');
});

test('a notice with a button stays while the mouse rests on it, and a click beside the button sells nothing', async () => {
  await page.viewport(1366, 700);
  onTestFinished(() => page.viewport(1366, 900));
  await openTill({ employees: [{ user_id: 'u-ana', is_active: true }], employeeDiscountConfig: [{}] });
  scan(WATER);
  await expect.poll(lines).toEqual(['1 Agua 600 ml']);
  // Faked before the client is chosen, so that the notice's own timer is under control.
  // `shouldAdvanceTime` lets the faked timeouts go on with real time; otherwise whatever else on
  // the page waits for one would stand still.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  await chooseClient('Ana');
  const notices = page.getByLabelText('Avisos');
  // Forced, like a real mouse: whatever lies there takes it.
  await notices.getByText('Ana Ruiz es empleado. Descuento del 15% disponible.').hover({ force: true });
  // Ten seconds pass with the mouse at rest on the notice, which must outlast them.
  await vi.advanceTimersByTimeAsync(10_000);
  // The click lands on the notice beside its "Aplicar". Unlike the notices of the test above, one
  // that offers an action keeps the click, so no visit may join the water at the end.
  await button('Visita').click({ force: true });
  await notices.getByRole('button', { name: 'Aplicar' }).click();
  // 15% of the 20 for the water is 3.00.
  await expect.element(cart.getByRole('button', { name: /^Descuentos/ })).toHaveTextContent('-$3.00');
  expect(lines()).toEqual(['1 Agua 600 ml']);
});

test('a charge pressed right after the last scan includes that product', async () => {
  const { replica } = await openTill();
  scan(WATER);
  await button('Tarjeta').click();
  const charge = button('Completar Venta');
  // The charge button has the focus, so the Enter at the end of the next scan would press it if
  // the till didn't claim that key.
  await expect.element(charge).toHaveFocus();
  scan(BAR);
  // As the browser does with the next click, however soon it comes.
  setTimeout(() => (charge.element() as HTMLElement).click());
  await expect.element(button('Continuar')).toBeVisible();
  // The click comes while the bar may still be looked up. The charge has to wait for it: 20 + 35 =
  // 55, and the card amount follows the total.
  expect(await replica.rows('sales')).toMatchObject([{ total: 55, paid_amount: 55 }]);
});

test.each(['a tile', 'the search'])('a scanner that ends with two Enters adds nothing else from %s', async (place) => {
  await openTill();
  if (place === 'a tile') button('Agua 600 ml').element().focus();
  else await page.getByLabelText('Buscar producto').fill('agua');
  const time = afterPause();
  // Flushing after each key lets React render in between, as it would between real key events, so
  // the second Enter meets the page as the first one left it. That second Enter has the scan's
  // time stamp and so still belongs to the scanner.
  for (const key of [...BAR.split(''), 'Enter', 'Enter']) flushSync(() => sendKeys([key], time));
  // Both Enters have been dealt with once the lookup is over, so a stray water would be in the
  // lines by now.
  await expect.poll(() => usePosCartStore.getState().isLoading).toBe(false);
  expect(lines()).toEqual(['1 Barra de avena']);

  // The cashier's own Enter, a moment later.
  sendKeys(['Enter'], time + 200);
  await expect.poll(lines).toEqual(['1 Barra de avena', '1 Agua 600 ml']);
});

test.each([
  ['its product', WATER, 7],
  ['another product', BAR, 6],
])('a quantity that was typed follows a scan of %s, and what is typed next replaces it', async (_, code, shown) => {
  await openTill();
  scan(WATER);
  const quantity = page.getByLabelText('Cantidad de Agua 600 ml');
  // The first round types on right after the scan, the second clicks into the field first. In both
  // the 8 must replace the number shown, not give 78 or 68.
  for (const clicks of [0, 1]) {
    await quantity.click();
    await keyboard('6');
    // The barcode's digits are aimed at the quantity field, which has the focus. They must leave
    // no trace there: the typed 6 counts, and becomes 7 if the water itself was scanned or stays 6
    // beside the bar.
    scan(code);
    // The water's typed 6 starts afresh in both rounds and ends at 7 each time, while the bar is
    // never reset and goes from 1 to 2.
    await expect.poll(lines).toContain(code === WATER ? '7 Agua 600 ml' : `${clicks + 1} Barra de avena`);
    await expect.element(quantity).toHaveValue(shown);
    if (clicks) await quantity.click();
    await keyboard('8');
    await expect.element(quantity).toHaveValue(8);
    (quantity.element() as HTMLElement).blur();
  }
});

// A scanned text has to be a complete code, in either case of letters: "600" is part of the
// water's name but adds nothing. Typed, the same "600" finds the water by name. An exact SKU wins
// over a longer one that begins with it, so "sue-1" is Coco although "SUE-10" exists, and a
// cut-off "BEB-001" adds nothing either way.
test.each([
  ['scanned', WATER, 'Agua 600 ml'],
  ['scanned', 'beb-0010', 'Agua 600 ml'],
  ['scanned', 'BEB-001', null],
  ['scanned', '600', null],
  ['scanned', 'SUE', null],
  ['typed', 'BEB-001', null],
  ['typed', '600', 'Agua 600 ml'],
  ['typed', 'sue-1', 'Suero Coco'],
])('%s into the search field, "%s" adds %s', async (way, text, added) => {
  await openTill();
  const search = page.getByLabelText('Buscar producto');
  await search.fill(way === 'typed' ? text : '');
  // What was typed is in the field already, so the empty code sends the closing Enter alone.
  scan(way === 'typed' ? '' : text);
  // A scanned SKU takes longest to add, so its line shows that the first attempt is over.
  (search.element() as HTMLElement).blur();
  scan('BAR-0020');
  await expect.poll(lines).toEqual([...(added ? [`1 ${added}`] : []), '1 Barra de avena']);
  // A text that fits both flavours, such as "SUE", must not open their picker either.
  expect(page.getByRole('dialog', { name: 'Suero', exact: true }).query()).toBeNull();
});

// People and slow scanners overlap at 95 ms a key, so speed alone can't tell them apart, and both
// readings of the keys must lead to the same product. Caps Lock swaps the case of letters, which
// is why "abc-123X" has to find the barcode "ABC-123x".
test.each([
  // Typed by a person.
  ['600', 60, 'Agua 600 ml'],
  ['600', 95, 'Agua 600 ml'],
  ['bar', 95, 'Barra de avena'],
  ['agua', 60, 'Agua 600 ml'],
  // By a slow scanner, also with Caps Lock on.
  [WATER, 95, 'Agua 600 ml'],
  ['ABC-123x', 95, 'Vaso'],
  ['abc-123X', 95, 'Vaso'],
  ['abc-123X', 5, 'Vaso'],
])('"%s" and Enter in the search, a key every %i ms, add %s', async (text, keyMs, added) => {
  const vaso = { ...onShelf, id: 'vaso', name: 'Vaso', sku: 'ACC-1', barcode: 'ABC-123x' };
  await openTill({ products: [...ROWS.products, vaso] });
  await page.getByLabelText('Buscar producto').click();
  scan(text, keyMs);
  // The whole list is compared, so the product can't have been added twice, once as a scan and
  // once as a search.
  await expect.poll(lines).toEqual([`1 ${added}`]);
});

// The member stays if the till was left with a drawer that wasn't open and the way led through the
// drawer's own pages. One other page on the way, or a drawer that was open already, and the member
// is dropped.
test.each([
  ['CLOSED', ['/day-sales'], true],
  ['PAUSED', ['/cash-cut', '/day-sales'], true],
  ['CLOSED', ['/members'], false],
  ['CLOSED', ['/day-sales', '/members'], false],
  ['OPEN', ['/day-sales'], false],
] as const)('a handed-over member, drawer %s, back from %j: still there %s', async (status, paths, isKept) => {
  // Handed over before the till is rendered, since the page picks it up when it opens.
  handOffToPos('pos_preselected_member', {
    memberId: 'ana',
    userId: 'u-ana',
    memberName: 'Ana Ruiz',
    needsMembership: true,
  });
  const { navigate, replica } = await openTill({ cashRegisterSessions: [{ ...drawer, status }] });
  await expect.element(cart).toHaveTextContent(/Ana Ruiz.*Carrito vacío/);

  for (const path of paths) {
    // Flushed, so that the till has unmounted with the drawer in its first state before the sync
    // opens it. In the paused case the drawer is thus open by the second page, and the member
    // still stays.
    flushSync(() => navigate(path));
    await replica.sync({ cashRegisterSessions: [{ id: 's', status: 'OPEN' }] });
  }
  navigate('/sales');
  // The cart has to be on the page again before the name is looked for, because `query` doesn't
  // wait.
  await expect.element(cart).toHaveTextContent('Carrito vacío');
  expect(cart.getByText('Ana Ruiz').query() !== null).toBe(isKept);
});

const ANA = { memberId: 'ana', userId: 'u-ana', memberName: 'Ana Ruiz' };
const BETO = { memberId: 'beto', userId: 'u-beto', memberName: 'Beto Lara' };

/** As their own pages put them into the cart. */
const lockerOf = ({ memberId, userId, memberName }: typeof ANA): CartItem => ({
  ...topupCartItem(50),
  id: `locker-${memberId}-${Date.now()}`,
  name: `Casillero de ${memberName}`,
  itemType: 'LOCKER_RENTAL',
  lockerData: { lockerId: memberId, clientId: userId, clientMemberId: memberId, clientName: memberName },
});
/**
 * Like the locker, its id ends in the time it was made, so build it at the moment it goes into the
 * cart. The cast is needed because just the person's fields are filled in.
 */
const placeOf = ({ memberName, ...person }: typeof ANA): CartItem => ({
  ...topupCartItem(50),
  id: `class-enrollment-${person.memberId}-${Date.now()}`,
  name: `Clase de ${memberName}`,
  itemType: 'CLASS_ENROLLMENT',
  classEnrollmentData: { ...person, memberName } as NonNullable<CartItem['classEnrollmentData']>,
});

/**
 * Two hand-offs make a renewal, the person and the plan. An appointment below hands over the
 * person alone and asks for no membership.
 */
const renewal = (person: typeof ANA) => {
  handOffToPos('pos_preselected_member', { ...person, needsMembership: true });
  const plan = { membershipId: 'year', membershipName: 'Anual', price: 6000, durationDays: 365, description: '' };
  handOffToPos('pos_preselected_membership', plan);
};
const appointment = (person: typeof ANA) =>
  handOffToPos('pos_preselected_member', { ...person, needsMembership: false });

const addWater = () => button('Agua 600 ml').click();
const chooseAna = () => chooseClient('Ana');
/**
 * Returns a step instead of running at once: the table is built before a till exists, and the wait
 * has to happen in its turn.
 */
const isFor = (name: string) => () => expect.element(cart.getByText(name, { exact: true }).first()).toBeVisible();
const remove = (name: string) => () => button(`Quitar ${name} del carrito`).click();
const dropClient = async () => {
  await button('Quitar cliente').click();
  await keyboard('{Escape}');
};

/**
 * Flushing the navigation unmounts the till before `act` runs, so the change is made as from
 * another page and the till finds it on its return. The tile shows that the till is back and ready
 * for the next step.
 */
const elsewhere = (act: () => unknown) => async (navigate: (path: string) => void) => {
  flushSync(() => navigate('/lockers'));
  await act();
  flushSync(() => navigate('/sales'));
  await expect.element(button('Agua 600 ml')).toBeVisible();
};

// The steps run in order, and the buyer is the `user_id` of the sale, null for nobody. A plan for
// Ana holds the cart for her, whatever arrives for Beto. Her water alone doesn't hold it against
// Beto's renewal, and once her lines are gone his locker makes the cart his.
test.each<[string, steps: ((navigate: (path: string) => void) => unknown)[], buyer: string | null]>([
  ['a locker for Beto', [addPlan, chooseAna, elsewhere(() => addItem(lockerOf(BETO)))], 'u-ana'],
  [
    'a locker for Beto, when the class place that had named Ana leaves',
    [
      elsewhere(() => addItem(placeOf(ANA))),
      isFor('Ana Ruiz'),
      addPlan,
      elsewhere(() => addItem(lockerOf(BETO))),
      remove('Clase de Ana Ruiz'),
    ],
    'u-ana',
  ],
  [
    'a locker for Beto, which came first',
    [elsewhere(() => addItem(lockerOf(BETO))), isFor('Beto Lara'), addPlan, dropClient, chooseAna],
    'u-ana',
  ],
  ["Beto's appointment", [addPlan, chooseAna, elsewhere(() => appointment(BETO))], 'u-ana'],
  [
    "Beto's renewal, which has to wait",
    [
      addPlan,
      chooseAna,
      elsewhere(() => renewal(BETO)),
      () => expect.element(page.getByText('El carrito tiene una membresía para Ana Ruiz').first()).toBeVisible(),
      () => expect(lines()).toEqual(['1 Membresía: Mensual']),
    ],
    'u-ana',
  ],
  ["Beto's renewal, beside Ana's water", [addWater, chooseAna, elsewhere(() => renewal(BETO))], 'u-beto'],
  ['nothing, without Ana', [addWater, chooseAna, dropClient, elsewhere(() => {})], null],
  [
    "a locker for Beto, without Ana's water",
    [addWater, chooseAna, remove('Agua 600 ml'), elsewhere(() => addItem(lockerOf(BETO)))],
    'u-beto',
  ],
  [
    "a locker for Beto, when Ana's plan has waited too long",
    [
      addPlan,
      chooseAna,
      elsewhere(() => {
        // The clock moves first, so the plan is 31 minutes old while the locker made in the next
        // line is new. The other way round the locker would have aged with it.
        vi.setSystemTime(Date.now() + 31 * MINUTE_MS);
        addItem(lockerOf(BETO));
      }),
    ],
    'u-beto',
  ],
])('a cart of Ana that goes on with %s is charged to the right person', async (_, steps, buyer) => {
  onTestFinished(() => void vi.useRealTimers());
  const { navigate, replica } = await openTill();
  // Each step gets `navigate`; those that stay on the till ignore it. Waiting for one before the
  // next keeps the order of events that the case is about.
  for (const step of steps) await step(navigate);
  await button('Tarjeta').click();
  await button('Completar Venta').click();
  await button('Continuar').click();
  expect(await replica.rows('sales')).toMatchObject([{ user_id: buyer }]);
});

test('a cashier who leaves the till is told that the discount of the waiting cart is gone', async () => {
  // The wide range of dates keeps the discount valid whenever the test runs.
  const { navigate } = await openTill({
    discounts: [{ name: 'Promo', percentage_value: 10, valid_from: '2020-01-01', valid_until: '2099-01-01' }],
  });
  await addWater();
  await cart.getByRole('button', { name: /^Descuentos/ }).click();
  await cart.getByRole('button', { name: 'Aplicar' }).click();
  await expect.element(cart.getByRole('button', { name: 'Quitar descuento' })).toBeVisible();
  // The till is gone after this, so the notice must be shown by something that outlives the page.
  flushSync(() => navigate('/lockers'));
  await expect
    .element(page.getByText('Se quitó el descuento «Promo»: saliste del punto de venta.').first())
    .toBeVisible();
});

test('Enter goes on from the plan to the member, the payment and the charge; the change is the largest figure', async () => {
  await openTill();
  await addPlan();
  await expect.element(cart.getByRole('combobox')).toHaveFocus();
  await chooseClient('Ana');
  await keyboard('{Enter}');
  await expect.element(button('Efectivo')).toHaveFocus();
  // The first Enter adds the cash payment, Tab moves on to its remove button, and the second Enter
  // presses that.
  await keyboard('{Enter}{Tab}{Enter}');
  // The payment was removed again; the focus stays with the methods.
  await expect.element(button('Efectivo')).toHaveFocus();
  await keyboard('{Enter}1000');
  await expect.element(button('Completar Venta')).not.toHaveAttribute('aria-disabled');
  // One Enter leaves the cash field for the charge, the next one charges. 1000 paid for 600 leaves
  // 400, which the summary has to show larger than the total.
  await keyboard('{Enter}{Enter}');

  const summary = page.getByRole('dialog', { name: 'Venta Completada', exact: true });
  await expect.element(summary).toBeVisible();
  // The computed size is text such as "32px", of which `parseFloat` takes the number.
  const sizeOf = (text: string) => Number.parseFloat(getComputedStyle(summary.getByText(text).element()).fontSize);
  expect(sizeOf('$400.00')).toBeGreaterThan(sizeOf('$600.00'));
});

test('in the variant picker + and − count, and Enter adds one and goes on', async () => {
  await openTill();
  await button('Suero').click();
  await expect.element(button('Agregar Suero Coco')).toHaveFocus();
  await keyboard('+');
  await expect.poll(lines).toEqual(['1 Suero Coco']);
  // Minus takes the one Coco out again, the arrow moves to Uva, the first Enter adds it and the
  // second closes the picker. Uva is therefore the single line left.
  await keyboard('-{ArrowRight}{Enter}{Enter}');
  await expect.element(button('Listo')).not.toBeInTheDocument();
  await expect.poll(lines).toEqual(['1 Suero Uva']);
});

test('two quick clicks on a tile sell two pieces where its "−" appears; on "−" they take one piece out', async () => {
  await openTill();
  const tile = button('Agua 600 ml');
  const takeOut = button('Quitar un Agua 600 ml');
  await tile.click();
  // Measured while one piece is in the cart, because the "−" is there just as long as there is
  // something to take out.
  const { left, top } = tile.element().getBoundingClientRect();
  const minus = takeOut.element().getBoundingClientRect();
  // The first click removes the piece and with it the "−", so the second falls on the bare tile.
  // It must not sell the water again.
  await takeOut.dblClick();
  expect(lines()).toEqual([]);
  // `position` counts from the tile's own corner, so that corner is subtracted from the centre of
  // the "−". The first click makes the "−" appear under the mouse, and the second still has to
  // add.
  await tile.dblClick({ position: { x: minus.x + minus.width / 2 - left, y: minus.y + minus.height / 2 - top } });
  expect(lines()).toEqual(['2 Agua 600 ml']);
});

test.each([
  ['tile', 'Agua 600 ml', 'Agua 600 ml'],
  ['flavour', 'Agregar Suero Coco', 'Suero Coco'],
])(
  'three quick clicks on a %s sell three pieces where its "−" appears, which elsewhere works at once',
  async (_, adds, name) => {
    await openTill();
    // A flavour's buttons are in the picker, which has to be opened first; a plain tile is its own
    // button.
    if (adds !== name) await button('Suero').click();
    const tile = button(adds);
    const takeOut = button(`Quitar un ${name}`);
    await tile.click();
    await expect.element(takeOut).toBeVisible();
    const { left, top } = tile.element().getBoundingClientRect();
    const minus = takeOut.element().getBoundingClientRect();
    await takeOut.click();
    await expect.poll(lines).toEqual([]);
    const position = { x: minus.x + minus.width / 2 - left, y: minus.y + minus.height / 2 - top };
    await tile.tripleClick({ position });
    expect(lines()).toEqual([`3 ${name}`]);
    // Away from the "−" this makes four pieces. As the mouse wasn't where the "−" is, a click
    // there now isn't the rest of a quick series and takes one out at once, back to three.
    await tile.click({ position: { x: 20, y: 20 } });
    // At once, whatever lies there.
    await takeOut.click({ force: true });
    expect(lines()).toEqual([`3 ${name}`]);
  },
);

test('the till opens with the focus outside its search, and shows "+" and "−" only on a product', async () => {
  await openTill();
  const hint = page.getByText('cantidad');
  await expect.element(page.getByLabelText('Buscar producto')).not.toHaveFocus();
  await expect.element(hint).not.toBeVisible();
  // The arrow key puts the focus on a product. "Suero" below is a group of flavours, not one
  // product to count, so the hint goes again.
  await keyboard('{ArrowDown}');
  await expect.element(hint).toBeVisible();
  button('Suero').element().focus();
  await expect.element(hint).not.toBeVisible();
});

test('five lines, two payments and room for the discount panel fit without scrolling', async () => {
  await openTill();
  // The visit is the first of the five lines; the four codes add the others.
  await keyboard('{Alt>}v{/Alt}');
  for (const code of [WATER, BAR, 'SUE-1', 'SUE-10']) scan(code);
  await expect.poll(lines).toHaveLength(5);
  await button('Tarjeta').click();
  await button('Efectivo').click();
  await cart.getByLabelText('Importe en tarjeta').fill('20');
  const boxOf = (locator: typeof cart) => locator.element().getBoundingClientRect();
  // If the list had to scroll or the panel were too short, the lines would slide under the client
  // field. The gap measured next, at least 32 pixels, is the room that the discount panel needs.
  expect(boxOf(cart.getByRole('list')).top).toBeGreaterThanOrEqual(boxOf(cart.getByRole('combobox')).bottom);
  const room = boxOf(cart.getByLabelText('Método de pago')).top - boxOf(cart.getByText('Desglose fiscal')).bottom;
  expect(room).toBeGreaterThanOrEqual(32);
});

test('what cannot be read is neither a closed drawer, nor a missing price, nor an unknown product', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const { replica } = await openTill();
  const notice = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();

  await replica.failReads('products');
  await notice('No se pudieron leer los productos');
  // With the products unreadable nobody can say whether this code exists, so the notice has to
  // speak of a failed lookup.
  scan('BEB-0010');
  await notice('No se pudo buscar el producto: BEB-0010');

  await replica.failReads('cashRegisterSessions', 'branches');
  await notice('No se pudo leer el corte');
  // The link to open a drawer would be wrong here: one may well be open.
  expect(page.getByText('Abrir Corte').query()).toBeNull();
  await button('Visita').click();
  await notice(/^No se pudo leer el corte de caja/);

  replica.repair();
  // Reads work again, but the page keeps its failure until someone asks for a new try. This button
  // asks for the drawer alone, so the branch with the visit's price is still unread in the next
  // step.
  await page.getByRole('alert').filter({ hasText: 'No se pudo leer el corte' }).getByRole('button').click();
  await expect.element(page.getByRole('link', { name: /Corte Activo/ })).toBeVisible();
  // By its keys: two notices cover the button for a moment.
  await keyboard('{Alt>}v{/Alt}');
  await notice('No se pudo leer el precio de la visita');
  // Neither press of "Visita" may have left a line, least of all one without a price.
  expect(lines()).toEqual([]);
});

test("who sells into a colleague's drawer reads whose it is", async () => {
  const { replica } = await openTill();
  const badge = page.getByRole('link', { name: /Corte Activo/ });
  await expect.element(badge).not.toHaveTextContent('de Laura');
  // The synced session names just its id and the new owner. It stays open, so the badge changes by
  // the owner alone.
  await replica.sync({ users: [{ id: 'u2', name: 'Laura' }], cashRegisterSessions: [{ id: 's', user_id: 'u2' }] });
  await expect.element(badge).toHaveTextContent('de Laura');
});

test('a scan that comes before the drawer is read waits for it', async () => {
  const replica = await openTestReplica(ROWS);
  // Reads are held before the page is rendered, so the scan is certain to come first. `openTill`
  // can't be used, as it waits for a tile.
  const resume = replica.holdReads();
  await renderScreen(<SalesPage />, { replica, path: '/sales' });
  scan(WATER);
  resume();
  await expect.poll(lines).toEqual(['1 Agua 600 ml']);
});

test('a till without products leads to the import of a catalogue', async () => {
  const { history } = await renderScreen(<SalesPage />, { rows: { ...ROWS, products: [] }, path: '/sales' });
  await button('Importar archivo').click();
  expect(history.at(-1)).toBe('/inventory/import');
});

test('the last product scrolls clear of the entries that wait for their visitors', async () => {
  onTestFinished(() => useVisitCredits.setState({ credits: 0, paidBy: [] }));
  // Sixty more products make the catalogue longer than its box, so that there is an end to scroll
  // to.
  const many = Array.from({ length: 60 }, (_, at) => ({
    ...onShelf,
    id: `p${at}`,
    name: `Producto ${at}`,
    sku: `P${at}`,
  }));
  await openTill({ products: [...ROWS.products, ...many] });
  useVisitCredits.getState().addCredits(1, 'b1', 'sale');
  const entries = page.getByRole('button', { name: /^1 Entrada/ });
  await expect.element(entries).toBeVisible();
  const catalogue = page.getByRole('toolbar', { name: 'Productos' }).element();
  // The browser limits this to the furthest position, so a number well beyond the height means the
  // very end.
  catalogue.parentElement!.scrollTop = 100_000;
  // The entries button floats over the catalogue. The last row has to end above it, or its tiles
  // could never be pressed.
  expect(catalogue.getBoundingClientRect().bottom).toBeLessThan(entries.element().getBoundingClientRect().top);
});
