/** Filling the cart in the real window with nothing but keyboard and scanner. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { productCategories, products, productVariantGroups } from '@main/powersync/tables/products.tables';
import { buildInsert } from '../src/common/powersync/write-builders';
import { openGym } from './gym';

interface StoredLine {
  name: string;
  quantity: number;
}

test('search, scan, count, choose a flavour, sell a visit and take over a renewal without the mouse', async () => {
  const { service, page, press, type, see, scan } = await openGym({ as: 'caja' });
  const write = (...statements: ReturnType<typeof buildInsert>[]) =>
    page.evaluate((batch) => window.api!.db.executeBatch(batch), statements);
  const cart = () =>
    page.evaluate<StoredLine[]>(`JSON.parse(localStorage.getItem('pos-cart-storage') ?? '{}').state?.items ?? []`);
  const expectCart = (...lines: [name: string, quantity: number][]) =>
    expect.poll(async () => (await cart()).map(({ name, quantity }) => [name, quantity])).toEqual(lines);

  const [me] = (
    await page.evaluate(() => window.api!.db.query(`SELECT id, branch_id FROM "USERS" WHERE email LIKE 'caja@%'`))
  ).data as { id: string; branch_id: string }[];
  const now = new Date().toISOString();
  const common = { created_at: now, updated_at: now, is_synced: 0 };
  const { store } = service;
  store.transaction(() => {
    const gym_id = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
    const category_id = store.insert(productCategories, { gym_id, name: 'Bebidas', icon_url: 'CupSoda' });
    const variant_group_id = store.insert(productVariantGroups, { gym_id, name: 'Suero', option_name: 'Sabor' });
    const product = { gym_id, category_id, sale_price: 20, current_stock: 9, tax_mode: 'INHERIT' };
    store.insert(products, { ...product, name: 'Agua', sku: 'BEB-1', barcode: '7501234567890' });
    store.insert(products, { ...product, name: 'Té helado', sku: 'BEB-2' });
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
  await page.evaluate("location.hash = '#/sales'");
  await page.getByRole('button', { name: 'Agua' }).waitFor();

  await scan('7501234567890');
  await see('Abre una sesión de caja para usar el escáner');
  await write(
    buildInsert('cash_register_sessions', {
      ...common,
      id: randomUUID(),
      register_id: 'MAIN-REGISTER',
      user_id: me!.id,
      branch_id: me!.branch_id,
      status: 'OPEN',
      opening_balance: 500,
      opened_at: now,
    }),
  );
  await see('Corte Activo');

  await scan('7501234567890');
  await see('Código: 7501234567890');
  // Inside a code "/" doesn't focus the search.
  await scan('no/1');
  await see('Producto no encontrado: no/1');
  await scan('beb-2');
  await expectCart(['Agua', 1], ['Té helado', 1]);

  // "/" focuses the search, each Enter adds the match once, and + and − change the tile's quantity.
  await press('/');
  await type('te hel');
  await press('Enter');
  await expectCart(['Agua', 1], ['Té helado', 2]);
  await press('Enter');
  await expectCart(['Agua', 1], ['Té helado', 3]);
  await press('ArrowDown', '-');
  await expectCart(['Agua', 1], ['Té helado', 2]);
  await press('+');
  await expectCart(['Agua', 1], ['Té helado', 3]);
  // Held down a moment too long.
  for (let repeats = 0; repeats < 5; repeats++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await expectCart(['Agua', 1], ['Té helado', 4]);
  await press('-');
  await expectCart(['Agua', 1], ['Té helado', 3]);

  // A scan into the search field works too, whatever the field already holds.
  await press('/');
  await page.keyboard.type('suero', { delay: 120 });
  await scan('7501234567890');
  await expectCart(['Agua', 2], ['Té helado', 3]);
  expect(await page.getByLabel('Buscar producto').inputValue()).toBe('suero');

  await press('Enter');
  await page.locator('[data-variant]:focus').waitFor();
  await press('ArrowRight', 'Enter');
  await see('1 Suero en el carrito · 1 sabor · $20.00');
  // The scanner still works while a dialog is open.
  await scan('7501234567890');
  await expectCart(['Agua', 3], ['Té helado', 3], ['Suero Uva', 1]);
  await press('Escape', 'Alt+v');
  const filled: [string, number][] = [
    ['Agua', 3],
    ['Té helado', 3],
    ['Suero Uva', 1],
    ['Visita', 1],
  ];
  await expectCart(...filled);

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
  expect(await page.evaluate('Object.keys(sessionStorage).filter((key) => key.startsWith("pos_pre"))')).toEqual([]);
});
