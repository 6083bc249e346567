/*
 * Renders the whole projections page over one set of rows and checks what a user reads and
 * presses. Two products sell one piece a day and three sell nothing, so the expected days, money
 * and order can be worked out from the rows by hand. The tests go through sorting and filters, the
 * tab in the address, a role with masked values, and a failed read. Each test renders its own
 * screen and changes only the options it needs.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, openTab } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { StockProjectionsPage } from './stock-projections-page';

const OLD = '2020-01-01T00:00:00Z';
const daysAgo = (days: number) => new Date(Date.now() - days * DAY_MS).toISOString();
/**
 * Lots expire on calendar days, so the offsets below count from the day in this zone, not from a
 * UTC instant.
 */
const today = todayInZone('America/Mexico_City');

/** One piece a day, so that the stock is also the days that it lasts. */
const dailySales = (product: string) =>
  Array.from({ length: 90 }, (_, days) => ({ id: `${product}-${days}`, product, created_at: daysAgo(days) }));
/**
 * Only these two have sales. With one piece a day, 12 of water last 12 days and 4 of bar last 4;
 * the other three products have no such figure.
 */
const SALES = ['water', 'bar'].flatMap(dailySales);

const ROWS: TestRows = {
  suppliers: [{ id: 's', name: 'Aguas del Valle' }],
  products: [
    { id: 'water', name: 'Agua', current_stock: 12, supplier_id: 's', created_at: OLD },
    { id: 'bar', name: 'Barra', current_stock: 4, created_at: OLD },
    { id: 'towel', name: 'Toalla', current_stock: 1, created_at: OLD },
    { id: 'cap', name: 'Gorra', current_stock: 0, minimum_stock: 2, created_at: OLD },
    { id: 'belt', name: 'Cinturón', current_stock: 9, created_at: OLD },
  ],
  productCosts: [
    { id: 'towel', cost: 500 },
    { id: 'belt', cost: 10 },
    { id: 'bar', cost: 20 },
  ],
  productBatches: [
    { product_id: 'bar', quantity: 4, expiration_date: addDaysToDay(today, -2), created_at: daysAgo(40) },
    { product_id: 'water', quantity: 12, expiration_date: addDaysToDay(today, 300), created_at: daysAgo(0) },
  ],
  salesPublic: SALES.map(({ id, created_at }) => ({ id, created_at, status: 'COMPLETED' })),
  saleDetailsPublic: SALES.map(({ id, product }) => ({
    id: `${id}-line`,
    sale_id: id,
    item_type: 'PRODUCT',
    item_reference_id: product,
    quantity: 1,
  })),
};

const show = (options: ScreenOptions = {}) => renderScreen(<StockProjectionsPage />, { rows: ROWS, ...options });

/**
 * Reads the product names in table order, from either cell layout: a paragraph inside the first
 * cell or the cell itself. Taking only the first child node keeps whatever follows the name in the
 * same element out of the result.
 */
const names = () =>
  Array.from(document.querySelectorAll('tbody td:first-child p.font-medium, tbody td.font-medium:first-child'), (one) =>
    one.childNodes[0]!.textContent!.trim(),
  );
/**
 * Polls because the rows change some time after a press or a sync, so a single reading could still
 * see the old list.
 */
const expectRows = (...expected: string[]) => expect.poll(names).toEqual(expected);
/**
 * Anchored at the start because a tile's button also holds its count and hint after the label.
 */
const tile = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) });

test('the most urgent stand first; a tile opens its list, and headings sort with missing figures last', async () => {
  const { replica } = await show();
  await expectRows('Gorra', 'Barra', 'Agua');
  await expectText('3 de 5 productos');
  // The lot of bar expired two days before `today`, which gives the text below.
  await openTab('Caducidades');
  await expectText('Venció hace 2 días: no se debe vender');
  // Pressed from the expiry tab, so it must both switch the tab and set the level.
  await tile('Pronto').click();
  await expect.element(tile('Pronto')).toHaveAttribute('aria-pressed', 'true');
  await expectRows('Agua');

  await button('Restablecer filtros').click();
  // The first view shows 3 of the 5 products, so the status filter has to be opened up before the
  // order of all five can be checked.
  await page.getByRole('combobox', { name: 'Filtrar por estado' }).click();
  await page.getByRole('option', { name: 'Todos los productos' }).click();
  await button('Alcanza').click();
  await expectRows('Barra', 'Agua', 'Gorra', 'Cinturón', 'Toalla');
  // Descending swaps only the two products that have a figure, 12 before 4. The three without
  // sales stay last, in the same order as before.
  await button('Alcanza').click();
  await expectRows('Agua', 'Barra', 'Gorra', 'Cinturón', 'Toalla');

  // Typed without the accent, it still has to find "Cinturón".
  await page.getByPlaceholder('Buscar producto o SKU…').fill('cinturon');
  await expectRows('Cinturón');
  // The open screen must follow a synced change: a minimum of 20 puts the 9 pieces left below it.
  await replica.sync({ products: [{ id: 'belt', minimum_stock: 20 }] });
  await expectText('Sin ventas registradas · quedan 9 (mín. 20)');
});

test('the address names the tab; what ties up most money stands first', async () => {
  await show({ path: '/?tab=stock-muerto' });
  // One towel at 500 and nine belts at 10 make 590, and the towel stands first with the larger
  // sum. The 80 at risk further down are the four expired pieces of bar at 20.
  await expectText('$590.00 congelados');
  await expectRows('Toalla', 'Cinturón');
  await page.getByRole('tab', { name: 'Caducidades' }).click();
  await expectText('$80.00 en riesgo');
});

/**
 * Neither expiry nor the settings are granted, and the value of dead stock may be seen only
 * masked.
 */
const GRANTS: AccessGrants = {
  'resources.inventory.projections.restock': 'on',
  'resources.inventory.projections.dead_stock': 'on',
  'resources.inventory.projections.dead_stock.value': 'mask',
};

test('a role sees its tabs only, and masked values neither in figures nor in the order', async () => {
  // The address asks for a tab that this role lacks, so the page falls back to the default one and
  // rewrites the address.
  const { history } = await show({ grants: GRANTS, path: '/?tab=caducidades' });
  await expectRows('Gorra', 'Barra', 'Agua');
  expect(history.at(-1)).toContain('tab=reabastecimiento');
  await expectNoText(/Caducidades|Por caducar|Configuración/);
  await tile('Stock muerto').click();
  await expectText('***** congelados');
  // By value the towel would come first, 500 against 90. The belt leading, even after a press on
  // the value heading, shows that the order doesn't give the hidden sums away.
  await expectRows('Cinturón', 'Toalla');
  await button('Valor congelado').click();
  await expectRows('Cinturón', 'Toalla');
});

test('a failed read shows no zeros', async () => {
  await show({ unreadable: ['inventoryAdjustments'] });
  await expectText('No se pudo calcular el reabastecimiento');
  await expectNoText('Agotados');
  // The header is drawn apart from the failed lists, so its buttons keep working.
  await expect.element(button('Configuración')).toBeEnabled();
});
