/*
 * Creates a product with three flavours while the gym is offline, lets it upload, and then sells
 * one flavour to see the figures that depend on it. The stock value is read three times from the
 * same group on the inventory page: empty, after the offline creation and after the sale. The
 * upload has to finish before the drawer is opened and the sale is made, and the projections rely
 * on the stock that the sale leaves.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { productCategories } from '@main/powersync/tables/products.tables';
import { openGym } from './gym';

test('a product with variants made offline is sold once it is online, and stock value and projections follow', async () => {
  const gym = await openGym({
    as: 'gerencia',
    // The category exists before the desk starts, so it is already in the replica when the
    // connection goes.
    prepare({ store }) {
      const { id: gym_id } = store.get<{ id: string }>('SELECT id FROM "GYMS"')!;
      store.insert(productCategories, { gym_id, name: 'Bebidas' });
    },
  });
  const { page, store, goTo, see, press, type, scan, unsent } = gym;
  const value = page.getByRole('group', { name: 'Valor del Inventario' });

  gym.goOffline();
  await goTo('#/inventory');
  await value.getByText('$0.00').waitFor();
  await page.getByRole('button', { name: 'Agregar Producto' }).click();
  await page.getByLabel('Nombre', { exact: true }).fill('MONSTER');
  await page.getByLabel('Categoría', { exact: true }).click();
  await page.getByRole('option', { name: 'Bebidas' }).click();
  await page.getByRole('switch', { name: 'Tiene variantes' }).click();

  await page.getByRole('button', { name: 'Agregar sabor' }).click();
  await page.getByLabel('Mismo precio para todas').fill('116');
  await page.getByLabel('SKU base').fill('MON');
  // The fields are numbered from 1, and the stock field is named after the flavour, so the name
  // must be filled in first.
  for (const [at, flavour] of ['Mango', 'Fresa', 'Limón'].entries()) {
    await page.getByLabel(`Sabor ${at + 1}`, { exact: true }).fill(flavour);
    await page.getByLabel(`Stock inicial de ${flavour}`).fill('4');
  }
  await page.getByLabel('Código de barras de Mango').fill('7501234567890');
  await page.getByLabel('Código de barras de Fresa').fill('7509876543210');
  // Only Mango gets a minimum, which the sale of two will later undercut.
  await page.getByLabel('Stock mínimo de Mango').fill('3');
  await page.getByLabel('Mismo costo para todas').fill('58');
  // The date input takes YYYY-MM-DD, and the first ten characters of the ISO text are that, as a
  // UTC day.
  const expiry = new Date(Date.now() + 10 * DAY_MS).toISOString().slice(0, 10);
  await page.getByLabel(/^Caducidad del lote/).fill(expiry);
  await page.getByRole('button', { name: 'Guardar 3 sabores' }).click();
  await see('MONSTER con 3 sabores.');
  // Three flavours with 4 pieces each at a cost of 58 make 12 x 58 = 696, worked out from the
  // local replica.
  await value.getByText('$696.00').waitFor();
  // Nothing may have reached the server yet; otherwise the value above would not prove that it
  // works offline.
  expect(store.all('SELECT id FROM products')).toEqual([]);

  gym.goOnline();
  // A refused transaction also leaves the waiting list, so both numbers have to be zero.
  await expect.poll(unsent, { timeout: 30_000 }).toEqual({ waiting: 0, refused: 0 });
  // The inner joins drop a product that lacks its cost, its lot or its group, so three full rows
  // prove that all the parts arrived together.
  expect(
    store.all(
      `SELECT p.name, p.sku, p.current_stock AS stock, c.cost, b.quantity AS lot, b.expiration_date AS expiry
        FROM products p JOIN product_costs c ON c.id = p.id JOIN product_batches b ON b.product_id = p.id
        JOIN product_variant_groups g ON g.id = p.variant_group_id ORDER BY p.variant_position`,
    ),
  ).toEqual(
    [
      ['MONSTER Mango', 'MON-MANGO'],
      ['MONSTER Fresa', 'MON-FRESA'],
      ['MONSTER Limón', 'MON-LIMON'],
    ].map(([name, sku]) => ({ name, sku, stock: 4, cost: 58, lot: 4, expiry })),
  );

  await goTo('#/day-sales');
  await page.getByRole('button', { name: 'Abrir Corte de Caja' }).press('Enter');
  await see('Balance Inicial');
  // A product that is scanned too early opens no drawer with billions in it.
  await scan('7501234567890');
  // The scanner types like a keyboard, and its digits must not stay in the focused amount field.
  expect(await page.getByLabel(/^Balance Inicial/).inputValue()).toBe('');
  await type('500');
  await press('Enter');
  await page.waitForURL(/#\/sales$/);
  await see('Corte Activo');
  await page.getByRole('button', { name: 'MONSTER' }).waitFor();
  await scan('7501234567890');
  // The first scan has to be handled before the second, so that the two count as two pieces.
  await see('Código: 7501234567890');
  await scan('7501234567890');
  // Two pieces at 116 make 232, and 300 in cash then gives 68 back.
  await see('$232.00');
  await press('Alt+c', 'Enter');
  await page.locator('input:focus').waitFor();
  await type('300');
  await press('Enter');
  await page.getByRole('button', { name: 'Completar Venta' }).press('Enter');
  await see('Cambio $68.00');

  await goTo('#/inventory');
  // The two sold pieces take 2 x 58 = 116 off the value, at cost and not at price: 696 - 116 =
  // 580.
  await value.getByText('$580.00').waitFor();
  await page.getByRole('textbox', { name: 'Buscar', exact: true }).click();
  await scan('7501234567890');
  await page.getByRole('row', { name: 'MONSTER Fresa' }).waitFor({ state: 'hidden' });
  // The second code must replace the first in the search field; appended to it, it would match no
  // product.
  await scan('7509876543210');
  await page.getByRole('row', { name: 'MONSTER Fresa' }).waitFor();
  await goTo('#/inventory/projections');
  // Mango has 4 - 2 = 2 left, below its minimum of 3.
  await page.getByRole('row', { name: 'MONSTER Mango' }).getByText('Urgente').waitFor();
  await page.getByRole('tab', { name: 'Caducidades' }).click();
  await page.getByRole('combobox').filter({ hasText: 'Piden acción' }).click();
  await page.getByRole('option', { name: 'Todos los lotes' }).click();
  await page.getByRole('row', { name: 'MONSTER Mango' }).getByText('~2', { exact: true }).waitFor();
});
