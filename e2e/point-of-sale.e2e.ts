/** Selling in the real window with keyboard and scanner, also as fast as a practised cashier. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { productCategories, products, productVariantGroups } from '@main/powersync/tables/products.tables';
import { buildInsert } from '../src/common/powersync/write-builders';
import { openGym } from './gym';

/**
 * The two fields of a stored cart line that the tests compare.
 */
interface StoredLine {
  name: string;
  quantity: number;
}

/** The cashier's point of sale with a few products, and no open drawer yet. */
async function openTill() {
  const gym = await openGym({ as: 'caja' });
  const { page, rows, store } = gym;
  // Reads the cart from where the window stores it. Before anything is stored the fallback `{}`
  // has no state, which gives an empty cart.
  const cart = () =>
    page.evaluate<StoredLine[]>(`JSON.parse(localStorage.getItem('pos-cart-storage') ?? '{}').state?.items ?? []`);
  store.transaction(() => {
    const gym_id = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
    const category_id = store.insert(productCategories, { gym_id, name: 'Bebidas', icon_url: 'CupSoda' });
    const variant_group_id = store.insert(productVariantGroups, { gym_id, name: 'Suero', option_name: 'Sabor' });
    const product = { gym_id, category_id, sale_price: 20, current_stock: 9, tax_mode: 'INHERIT' };
    store.insert(products, { ...product, name: 'Agua', sku: 'BEB-1', barcode: '7501234567890' });
    store.insert(products, { ...product, name: 'Té helado', sku: 'BEB-2' });
    // The index becomes the position of the flavour: Coco is 0 and Uva is 1, so one step to the
    // right from Coco reaches Uva.
    for (const [variant_position, sku] of ['Coco', 'Uva'].entries())
      store.insert(products, {
        ...product,
        name: `Suero ${sku}`,
        sku,
        variant_group_id,
        variant_name: sku,
        variant_position,
      });
  });
  await gym.goTo('#/sales');
  // The products were written to the service's store, so the till is ready only when they have
  // reached the window.
  await page.getByRole('button', { name: 'Agua' }).waitFor();
  return {
    ...gym,
    // Polls until the stored cart has exactly these lines in this order. A missing, extra or
    // doubled line fails, and so does a wrong quantity.
    expectCart: (...lines: [name: string, quantity: number][]) =>
      expect.poll(async () => (await cart()).map(({ name, quantity }) => [name, quantity])).toEqual(lines),
    // Writes an open session into the window's own database, without the dialog for opening a
    // drawer, and waits until the screen shows it. Call it after `openTill` has reached the sales
    // screen.
    async openDrawer() {
      const [me] = await rows(`SELECT id, branch_id FROM "USERS" WHERE email LIKE 'caja@%'`);
      const now = new Date().toISOString();
      const session = {
        id: randomUUID(),
        register_id: 'MAIN-REGISTER',
        user_id: me!.id,
        branch_id: me!.branch_id,
        status: 'OPEN',
        opening_balance: 500,
        opened_at: now,
        created_at: now,
        updated_at: now,
        is_synced: 0,
      };
      const insert = buildInsert('cash_register_sessions', session);
      await page.evaluate((statement) => window.api!.db.executeBatch([statement]), insert);
      await gym.see('Corte Activo');
    },
  };
}

test('search, scan, count, choose a flavour, sell a visit and take over a renewal without the mouse', async () => {
  const { page, press, type, see, scan, expectCart, openDrawer } = await openTill();

  // Without an open drawer the scan is refused. The cart below has just one Agua, so this first
  // scan must not be added later either.
  await scan('7501234567890');
  await see('Abre una sesión de caja para usar el escáner');
  await openDrawer();

  await scan('7501234567890');
  await see('Código: 7501234567890');
  // Inside a code "/" doesn't focus the search.
  await scan('no/1');
  await see('Producto no encontrado: no/1');
  // The stored code is `BEB-2`, so case must not matter.
  await scan('beb-2');
  await expectCart(['Agua', 1], ['Té helado', 1]);

  // "/" focuses the search, each Enter adds the match once, and + and − change the tile's quantity.
  await press('/');
  // Typed without the accent of "Té" and cut short, and it must still find the product.
  await type('te hel');
  await press('Enter');
  await expectCart(['Agua', 1], ['Té helado', 2]);
  await press('Enter');
  await expectCart(['Agua', 1], ['Té helado', 3]);
  // The arrow moves from the search field to the tile, where "-" changes the quantity instead of
  // being typed.
  await press('ArrowDown', '-');
  await expectCart(['Agua', 1], ['Té helado', 2]);
  await press('+');
  await expectCart(['Agua', 1], ['Té helado', 3]);
  // Held down a moment too long.
  for (let repeats = 0; repeats < 5; repeats++) await page.keyboard.down('Enter');
  // Five presses without a release count as one held key, so the quantity goes from 3 to 4 and not
  // to 8.
  await page.keyboard.up('Enter');
  await expectCart(['Agua', 1], ['Té helado', 4]);
  await press('-');
  await expectCart(['Agua', 1], ['Té helado', 3]);

  // A scan into the search field works too, whatever the field already holds.
  await press('/');
  await page.keyboard.type('suero', { delay: 120 });
  await scan('7501234567890');
  await expectCart(['Agua', 2], ['Té helado', 3]);
  // The scanned digits must neither stay in the field nor replace what was typed.
  expect(await page.getByLabel('Buscar producto').inputValue()).toBe('suero');

  // "suero" matches a product with flavours, so Enter opens the choice and adds nothing yet.
  await press('Enter');
  await page.locator('[data-variant]:focus').waitFor();
  await press('ArrowRight', 'Enter');
  await see('1 Suero en el carrito · 1 sabor · $20.00');
  // The scanner still works while a dialog is open.
  await scan('7501234567890');
  await expectCart(['Agua', 3], ['Té helado', 3], ['Suero Uva', 1]);
  // Escape leaves the dialog first, then the shortcut adds a visit.
  await press('Escape', 'Alt+v');
  const filled: [string, number][] = [
    ['Agua', 3],
    ['Té helado', 3],
    ['Suero Uva', 1],
    ['Visita', 1],
  ];
  await expectCart(...filled);

  // Puts into the session storage what a renewal hands over, then goes to another screen, so that
  // the sales screen is entered anew and picks it up.
  await page.evaluate(() => {
    const member = { memberId: 'm', userId: 'u', memberName: 'Ana Ruiz', needsMembership: false };
    const plan = { membershipId: 'p', membershipName: 'Mensual', price: 500, durationDays: 30, description: '' };
    sessionStorage.setItem('pos_preselected_member', JSON.stringify(member));
    sessionStorage.setItem('pos_preselected_membership', JSON.stringify(plan));
    location.hash = '#/members';
  });
  await page.getByRole('heading', { name: 'Socios' }).waitFor();
  await page.evaluate("location.hash = '#/sales'");
  await see('Ana Ruiz y membresía "Mensual" agregados');
  await expectCart(...filled, ['Membresía: Mensual', 1]);
  // Both entries must be gone once they are taken over, or the next visit to the screen would add
  // the membership again.
  expect(await page.evaluate('Object.keys(sessionStorage).filter((key) => key.startsWith("pos_pre"))')).toEqual([]);
});

/** The shortest time from one press to the next, and from one key to the next, of somebody who does this all day. */
const PRESS_MS = 280;
/**
 * Used between typed characters, and also as the time for which a click holds the button down.
 */
const KEY_MS = 70;

test('at the pace of a practised cashier every key, click and scan counts once', async () => {
  const { page, pressEvery, scan, rows, expectCart, openDrawer } = await openTill();
  await openDrawer();
  /** Once the cashier sees where it goes. */
  const press = async (key: string, place: string) => {
    // Waits until the focus is really on an element of this kind. A press sent earlier would land
    // on whatever had the focus before.
    await page.locator(place).and(page.locator(':focus')).waitFor();
    await pressEvery(PRESS_MS, key);
  };
  const click = (name: string) => page.getByRole('button', { name, exact: true }).click({ delay: KEY_MS });
  const done = 'button:text-is("Listo")';

  await pressEvery(PRESS_MS, '/');
  await page.locator('[data-search]:focus').waitFor();
  // Typed key by key at the cashier's pace, so the search has little time to catch up before
  // Enter.
  await pressEvery(KEY_MS, ...'suero'.split(''));
  await press('Enter', '[data-search]');
  await press('Enter', '[data-variant]');
  // After Coco is added the focus goes to "Listo". ArrowUp returns to the flavours, ArrowRight
  // moves on to Uva, and Enter adds it.
  await press('ArrowUp', done);
  await press('ArrowRight', '[data-variant]');
  await press('Enter', '[data-variant]');
  await press('Enter', done);
  // Also when it has not begun to fade out yet.
  await page.locator(done).waitFor({ state: 'detached' });
  // Scanned as soon as the dialog has gone, so the first characters must not be lost to it.
  await scan('7501234567890');
  await expectCart(['Suero Coco', 1], ['Suero Uva', 1], ['Agua', 1]);

  await click('Efectivo');
  await click('Completar Venta');
  await press('Enter', 'button:text-is("Continuar")');
  // Scanned right after the sale is confirmed: it must start the next cart and not join the one
  // just sold.
  await scan('7501234567890');
  await expectCart(['Agua', 1]);
  // Three products at $20 make $60. A single row in each table also shows that no press charged
  // twice.
  expect(await rows('SELECT total FROM sales')).toEqual([{ total: 60 }]);
  expect(await rows('SELECT amount FROM sale_payments')).toEqual([{ amount: 60 }]);
});
