/*
 * Drives the whole count sheet in a browser: keys and scans go into the rendered page, and the
 * outcome is read from the focus, the field values, the texts, the drafts in localStorage and the
 * rows written to the replica. Scans are played with a chosen time between keys, because the sheet
 * must tell a reader's code, which is taken out of the field again and leads to its product, from
 * what a person types, which stays. Drafts tie some tests together: one is saved or left behind,
 * and the sheet is then opened with its id in the path.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { buildInsert } from '@/common/powersync/write-builders';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import type { TestRows } from '@/common/testing/test-rows';
import { guardAgainstScans } from '@/common/ui/scan-guard';
import { pressKey, scan } from '../testing/scan-keys';
import { EMPTY_ENTRY, listCountSheetDrafts, saveCountSheetDraft } from './count-sheet-drafts';
import { CountSheetPage } from './count-sheet-page';

const NEW = '/inventory/counts/new';
const VALUES = 'resources.inventory.counts.new.values';

/**
 * Agua, Barra and Proteína have stock and form the sheet that most tests start with. Vaso has
 * none, so it has to be scanned or searched before it gets a row.
 */
const ROWS: TestRows = {
  products: [
    { id: 'agua', name: 'Agua', sku: 'BEB-1', barcode: '7501234567890', current_stock: 10 },
    { id: 'barra', name: 'Barra', sku: 'BOT-1', current_stock: 8 },
    { id: 'proteina', name: 'Proteína', sku: 'PRO-1', current_stock: 4 },
    { id: 'vaso', name: 'Vaso', sku: 'ACC-1', current_stock: 0 },
  ],
  productCosts: [
    { id: 'agua', cost: 15 },
    { id: 'barra', cost: 20 },
    { id: 'proteina', cost: 600 },
  ],
};

const SEARCH = 'Buscar por nombre o SKU';
const quantityOf = (name: string) => field(`Cantidad contada de ${name}`);
/**
 * The options are spread last, so rows or a path given by a test replace the shared ones whole. A
 * test that wants the usual products as well must spread ROWS itself.
 */
const open = (options: ScreenOptions = {}) => renderScreen(<CountSheetPage />, { rows: ROWS, path: NEW, ...options });

/** What the browser finds out when the window is closed. */
const asksBeforeClosing = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

/** Names, as listed. */
const differences = () =>
  Array.from(document.querySelectorAll('section h2:first-child'), (heading) => heading.textContent);

// The program listens for scans before the sheet opens.
let stopGuard: () => void;
beforeEach(() => {
  // The tests share the browser's localStorage, and a draft left by one would turn up in the next
  // one's list.
  localStorage.clear();
  stopGuard = guardAgainstScans();
});
afterEach(() => stopGuard());

async function reasonFor(name: string, reason: string) {
  // Anchored at the end only: whatever the label begins with, it must close with the product's
  // name.
  await page.getByRole('combobox', { name: new RegExp(`${name}$`) }).click();
  await page.getByRole('option', { name: reason }).click();
  // The next list has the same options, and this one fades out.
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
}

test('counts by keyboard and scanner; what is sold meanwhile is no difference, and the signed count is stored whole', async () => {
  const { replica } = await open();
  await expect.element(quantityOf('Agua')).toHaveFocus();
  await expectNoText('Vaso');
  scan('7500000000017');
  await expectText('7500000000017 no está en esta hoja');
  // A code that leads nowhere is no work to lose: no draft is written, and the window closes
  // without a question.
  expect(listCountSheetDrafts()).toEqual([]);
  expect(asksBeforeClosing()).toBe(false);

  await quantityOf('Agua').click();
  // The Enter moves on to Barra, so the 9 stays with Agua and the 6 is typed into the next row.
  await userEvent.keyboard('9{Enter}6');
  await expect.element(quantityOf('Barra')).toHaveFocus();
  // Three bars are sold. The scan that follows types into the same field, and takes its digits back.
  await replica.sync({ products: [{ id: 'barra', current_stock: 5 }] });
  // Agua doesn't match this search, and the scan below must reach its row all the same.
  await page.getByPlaceholder('Buscar por nombre o SKU').fill('barra');
  await quantityOf('Barra').click();
  // By a slow reader.
  scan('7501234567890', ['Enter'], 80);
  await expect.element(quantityOf('Agua')).toHaveFocus();
  await expect.element(quantityOf('Barra')).toHaveValue('6');
  await quantityOf('Proteína').click();
  await userEvent.keyboard('3{Enter}');
  await expect.element(button('Revisar diferencias')).toHaveFocus();
  expect(listCountSheetDrafts()).toMatchObject([{ plannedCount: 0, productIds: ['agua', 'barra', 'proteina'] }]);

  expect(asksBeforeClosing()).toBe(true);

  await button('Revisar diferencias').click();
  // Barra was counted while the stock was 8. The sale that came in afterwards must not turn this
  // into 6 against 5.
  await expectText('Contaste 6 · el sistema esperaba 8');
  // Barra and Proteína need one each. Agua, with a single piece missing, is listed as a difference
  // but asks for none.
  await expectText('Faltan 2 explicaciones para poder enviar.');
  // The largest loss comes first: Proteína 1 × 600, Barra 2 × 20, Agua 1 × 15. Together they make
  // the 655 below.
  expect(differences()).toEqual(['Proteína', 'Barra', 'Agua']);
  await expectText('Valor neto −$655.00');
  await reasonFor('Proteína', 'No lo sé');
  await reasonFor('Barra', 'Se rompió o se dañó');
  // Spaces at the end don't help: these ten characters trim to eight, and the count can't be sent
  // yet.
  await field('Explicación de Barra').fill('Se cayó.  ');
  await expect.element(button('Enviar conteo')).toBeDisabled();
  await field('Explicación de Barra').fill(' Se cayó una caja ');
  // The same reason once more keeps what was typed.
  await reasonFor('Barra', 'Se rompió o se dañó');

  await button('Volver y corregir').click();
  // The correction brings Agua back to the expected 10, but the 9 isn't forgotten: it is signed as
  // the first counted quantity.
  await quantityOf('Agua').fill('10');
  await button('Revisar diferencias').click();
  await button('Enviar conteo').click();
  await expectText('Pendiente de enviar');
  await expect.element(page.getByRole('status').filter({ hasText: 'Conteo guardado' })).toHaveFocus();
  expect(asksBeforeClosing()).toBe(false);
  expect(listCountSheetDrafts()).toEqual([]);

  const [count, ...lines] = await replica.writes();
  expect(count).toMatchObject({
    table: 'inventory_counts',
    data: { status: 'SUBMITTED', lines_total: 3, planned_count: 0 },
  });
  // Agua's line must carry the count's own transaction. Written apart, a failure in between could
  // leave a count without its lines.
  expect(lines.map(({ data, transaction }) => ({ ...data, transaction }))).toMatchObject([
    { product_id: 'agua', counted_qty: 10, first_counted_qty: 9, expected_qty: 10, transaction: count!.transaction },
    { product_id: 'barra', counted_qty: 6, expected_qty: 8, reason: 'BREAKAGE', reason_note: 'Se cayó una caja' },
    { product_id: 'proteina', counted_qty: 3, reason: 'UNKNOWN', not_found: 0 },
  ]);
  // Until now the count was only on this computer. The server's row with the same id is what turns
  // the text from pending to sent.
  await replica.sync({ inventoryCounts: [{ id: count!.id, status: 'PENDING_REVIEW', branch_id: 'b1' }] });
  await expectText('Conteo enviado');
});

test('a quantity that is clicked again is counted anew, not continued', async () => {
  await open();
  for (const [name, quantity] of [
    ['Barra', '12'],
    ['Agua', '4'],
    ['Barra', '36'],
  ] as const) {
    // If the click only put the caret behind the 12, the second visit to Barra would leave 1236
    // instead of 36.
    await quantityOf(name).click();
    await userEvent.keyboard(quantity);
    await expect.element(quantityOf(name)).toHaveValue(quantity);
  }
});

test('a reader that ends codes with two Enters stays on the scanned row; a person’s Enter goes on', async () => {
  await open();
  await expect.element(quantityOf('Agua')).toHaveFocus();
  const scannedAt = scan('BOT-1', ['Enter', 'Enter']);
  await expect.element(quantityOf('Barra')).toHaveFocus();
  // The second Enter of the scan must not leave Barra's row. This one is stamped 150 ms after the
  // time that scan returned, and so passes for a person's.
  pressKey('Enter', scannedAt + 150);
  await expect.element(quantityOf('Proteína')).toHaveFocus();
  // With an unknown code there is no row to stay on, so the focus goes to the search, and the
  // second Enter doesn't move it from there.
  scan('7500000000017', ['Enter', 'Enter']);
  await expectText('7500000000017 no está en esta hoja');
  await expect.element(field(SEARCH)).toHaveFocus();
});

// The last column is what the field holds afterwards: a quantity gets back the 45 it had before
// the scan, while the search is emptied. Barra is reached by its SKU in the first two rows and by
// its barcode in the third.
test.each([
  ['Cantidad contada de Agua', 'BOT-1', 5, '45'],
  [SEARCH, 'BOT-1', 5, ''],
  [SEARCH, '7509876543210', 60, ''],
])('from "%s" %s leads to its product with Tab too, a key every %i ms', async (name, code, keyMs, left) => {
  const products = ROWS.products!.map((product) =>
    product.id === 'barra' ? { ...product, barcode: '7509876543210' } : product,
  );
  await open({ rows: { ...ROWS, products } });
  await field(name).fill('45');
  scan(code, ['Tab'], keyMs);
  await expect.element(quantityOf('Barra')).toHaveFocus();
  await expect.element(field(name)).toHaveValue(left);
});

test('a code whose second half comes late, because the computer was busy, is still one', async () => {
  await open();
  await quantityOf('Barra').fill('6');
  const at = scan('75012345', []);
  // Longer than a run waits for its next key.
  await new Promise((resolve) => setTimeout(resolve, 500));
  // The six keys carry one time, 5 ms after the first half, although they are dispatched half a
  // second later. What counts is when a key was pressed, not when the page got round to it.
  for (const key of ['6', '7', '8', '9', '0', 'Enter']) pressKey(key, at + 5);
  await expect.element(quantityOf('Agua')).toHaveFocus();
  await expect.element(quantityOf('Barra')).toHaveValue('6');
});

const AGUA = 'Cantidad contada de Agua';
const BARRA = 'Cantidad contada de Barra';
const VASO = 'Cantidad contada de Vaso';

// The columns are the field, its text before, the keys, their pace, the field with the focus
// afterwards and what the first field then holds. Pace alone decides nothing. Into Barra with 12,
// the keys 12500 at 90 ms are a new quantity, and Enter goes on to Proteína, the next row. 20417
// at 5 ms also ends on Proteína, but because it is that product's barcode, and Barra has its 12
// back.
test.each([
  // What a person types stays, however fast: in the search, and as a quantity. Keys that waited for the computer carry one time.
  [SEARCH, '', 'proteina', 0, SEARCH, 'proteina'],
  [SEARCH, '', 'proteina', 90, SEARCH, 'proteina'],
  [SEARCH, '', 'prote1na', 0, SEARCH, 'prote1na'],
  [SEARCH, '', 'barra 35', 55, SEARCH, 'barra 35'],
  [SEARCH, 'barra', ' con 35', 90, SEARCH, 'barra con 35'],
  [BARRA, '12', '12500', 90, 'Cantidad contada de Proteína', '12500'],
  [BARRA, '12', '12500', 0, BARRA, '12500'],
  [BARRA, '12', '125000', 0, BARRA, '125000'],
  [BARRA, '12', '120 pz', 0, BARRA, '120'],
  // A reader's code is taken out again, and leads to its product.
  [SEARCH, '', '7501234567890', 95, AGUA, ''],
  [SEARCH, 'barra', '7501234567890', 5, AGUA, ''],
  [SEARCH, 'barra', '7501234567890', 60, AGUA, ''],
  [SEARCH, 'barra', 'ABC-123x', 5, AGUA, ''],
  [SEARCH, 'barra', 'ABC-123x', 60, AGUA, ''],
  [SEARCH, 'agua', 'BOT-1', 60, BARRA, ''],
  // The search shows this product already.
  [SEARCH, '', 'BOT-1', 90, BARRA, ''],
  // One that isn't on the sheet yet.
  [SEARCH, 'barra', 'ACC-1', 60, VASO, ''],
  [BARRA, '12', 'ACC-1', 60, VASO, '12'],
  [BARRA, '12', '7501234567890', 95, AGUA, '12'],
  [BARRA, '12', 'ABC-123x', 60, AGUA, '12'],
  // Digits alone, as a quantity has them.
  [BARRA, '12', '20417', 5, 'Cantidad contada de Proteína', '12'],
])(
  'into "%s" with "%s" comes "%s" and Enter, a key every %i ms: on to "%s"',
  async (name, before, text, keyMs, next, left) => {
    // Agua takes the row's own code where that begins with ABC, and the thirteen digits otherwise.
    // Barra and Vaso get null, so only their SKU leads to them.
    const codes: Record<string, string> = { agua: text.startsWith('ABC') ? text : '7501234567890', proteina: '20417' };
    const products = ROWS.products!.map((product) => ({ ...product, barcode: codes[product.id as string] ?? null }));
    await open({ rows: { ...ROWS, products } });
    // The sheet puts the focus on its first row as it opens. Typing before that could have the
    // focus pulled away in the middle of a scan.
    await expect.element(quantityOf('Agua')).toHaveFocus();
    const typedInto = field(name);
    await typedInto.fill(before);
    // As on coming into a quantity.
    if (name !== SEARCH) (typedInto.element() as HTMLInputElement).select();
    scan(text, ['Enter'], keyMs);
    await expect.element(field(next)).toHaveFocus();
    await expect.element(typedInto).toHaveValue(left);
  },
);

test('after a scanned product that a planned count doesn’t have, the next number changes no other product', async () => {
  const productIds = ['agua', 'barra'];
  const [branchId, startedAt] = ['b1', '2026-03-10T18:00:00.000Z'];
  const plan = { countId: 'plan', branchId, scope: 'CYCLE_ABC' as const, scopeRefId: null, startedAt, plannedCount: 2 };
  saveCountSheetDraft({ ...plan, productIds, entries: {} });
  await open({ path: `${NEW}?resume=plan` });
  await expect.element(quantityOf('Agua')).toHaveFocus();
  await quantityOf('Agua').fill('5');
  // Proteína exists and has stock, but a planned sheet takes in no product beyond its own.
  scan('PRO-1');
  await expectText('PRO-1 no está en esta hoja');
  // The person holds a product that has no row here and types its quantity. The focus must have
  // left Agua by then, or its 5 would become something else.
  await userEvent.keyboard('12');
  await expect.element(field(SEARCH)).toHaveValue('12');
  scan('ACC-1');
  await expectText('ACC-1 no está en esta hoja');
  scan('BEB-1', ['Enter', 'Enter'], 60);
  await expect.element(quantityOf('Agua')).toHaveFocus();
  // Coming back to a counted row by a scan leaves its number alone until something is typed.
  await expect.element(quantityOf('Agua')).toHaveValue('5');
});

test('a number begun while the scanned product is looked up is not split between the search and its quantity', async () => {
  await open();
  await expect.element(quantityOf('Agua')).toHaveFocus();
  // The 1 comes 300 ms after the scan, while Vaso is still being looked up. Vaso does get its row,
  // hence the 4 products, but the focus stays in the search so that the 2 lands beside the 1.
  pressKey('1', scan('ACC-1') + 300);
  await expectText('0 de 4 productos');
  await userEvent.keyboard('2');
  await expect.element(field(SEARCH)).toHaveValue('12');
  await expectText('0 de 4 productos');
});

test('a typed word that names no product goes on where it ended', async () => {
  await open();
  await field(SEARCH).click();
  scan('vaso', ['Enter'], 90);
  // The word must be neither selected nor removed by the Enter, or these keys would replace it
  // instead of continuing it.
  await userEvent.keyboard(' 600');
  await expect.element(field(SEARCH)).toHaveValue('vaso 600');
});

test('what was typed fast stays when no Enter follows, also after a pause; a code without its Enter is taken out', async () => {
  await open();
  await expect.element(quantityOf('Agua')).toHaveFocus();
  scan('7501234567890', []);
  await expect.element(quantityOf('Agua')).toHaveValue('');
  const search = field(SEARCH);
  await search.click();
  // A full second later, so that these keys can't pass for the rest of the scan above. The eight
  // pauses, one for each letter, are as uneven as a person's, and some are as short as a slow
  // reader's.
  let at = performance.now() + 1000;
  for (const [index, pause] of [110, 90, 55, 55, 55, 55, 120, 55].entries())
    pressKey('proteina'[index]!, (at += pause));
  await expect.element(search).toHaveValue('proteina');
  // Longer than a run waits for its next key.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await expect.element(search).toHaveValue('proteina');
});

test('in the search of an empty sheet a slow reader’s code adds its product, and its second Enter does nothing', async () => {
  const vaso = { id: 'vaso', name: 'Vaso', sku: 'ACC-1', barcode: 'ABC-123x', current_stock: 0 };
  await open({ rows: { products: [vaso] } });
  await expect.element(field(SEARCH)).toHaveFocus();
  scan('ABC-123x', ['Enter', 'Enter'], 80);
  await expect.element(quantityOf('Vaso')).toHaveFocus();
  await expect.element(field(SEARCH)).toHaveValue('');
});

test('a code that another desk gives to another product during a count leads there', async () => {
  const { replica } = await open();
  await expect.element(quantityOf('Agua')).toHaveFocus();
  // Scans again on each try, because the page learns of a sync a little later and an early scan
  // may still lead to the former product. The short timeout leaves room for further tries.
  const leadsTo = (name: string) =>
    vi.waitFor(async () => {
      scan('7501234567890');
      await expect.element(quantityOf(name), { timeout: 200 }).toHaveFocus();
    });
  await replica.sync({
    products: [
      { id: 'agua', barcode: null },
      { id: 'barra', barcode: '7501234567890' },
    ],
  });
  await leadsTo('Barra');
  // Barra's row keeps the code in the table even when deleted. The live query blanks the codes of
  // deleted products, so that only Proteína answers to it now.
  await replica.sync({
    products: [
      { id: 'barra', deleted_at: '2026-03-09T12:00:00Z' },
      { id: 'proteina', barcode: '7501234567890' },
    ],
  });
  await leadsTo('Proteína');
});

test('a count by hand takes any product that is scanned or searched, and keeps it when it goes on later', async () => {
  const { replica, unmount } = await open({
    rows: {
      ...ROWS,
      products: [...ROWS.products!, { id: 'te', name: 'Té de limón', sku: 'TE-1', current_stock: 0, is_active: false }],
    },
  });
  await expect.element(quantityOf('Agua')).toHaveFocus();
  // A code has to match whole, so ACC-1X is not Vaso's ACC-1. In small letters it is, as no other
  // product's code differs only in capitals.
  scan('ACC-1X');
  await expectText('ACC-1X no está en esta hoja');
  scan('acc-1');
  await expect.element(quantityOf('Vaso')).toHaveFocus();
  await userEvent.keyboard('2');
  const search = page.getByPlaceholder('Buscar por nombre o SKU');
  await search.fill('nada');
  await expectText('No hay productos que coincidan con la búsqueda.');
  // The words match in another order and without their accents. The product is also inactive and
  // without stock, which keeps it off a new sheet but not out of this search.
  await search.fill('limon te');
  await button('Añadir Té de limón').click();
  await expect.element(quantityOf('Té de limón')).toHaveFocus();
  await expect.element(search).toHaveValue('');
  await userEvent.keyboard('1');
  const [{ countId, productIds }] = listCountSheetDrafts() as [ReturnType<typeof listCountSheetDrafts>[number]];
  expect(productIds).toEqual(['agua', 'barra', 'proteina', 'vaso', 'te']);
  await unmount();

  // The replica is handed on so that both sheets read the same products. The count itself comes
  // back from the draft alone.
  await renderScreen(<CountSheetPage />, { replica, path: `${NEW}?resume=${countId}` });
  await expectText('2 de 5 productos');
  await button('Revisar diferencias').click();
  await expectText('Contaste 2 · el sistema esperaba 0');
  for (const name of ['Vaso', 'Té de limón']) await reasonFor(name, 'No lo sé');
  await button('Enviar conteo').click();
  await expectText('Conteo guardado');
  // The lines follow the products' names and not the order of adding: the draft had vaso before
  // te. The three products without a number get no line.
  expect((await replica.writes()).slice(1).map(({ data }) => data)).toMatchObject([
    { product_id: 'te', counted_qty: 1, selection_reason: 'MANUAL_ADD' },
    { product_id: 'vaso', counted_qty: 2, selection_reason: 'MANUAL_ADD' },
  ]);
});

test('a sheet offers 500 products; one left with more goes on with all of them', async () => {
  const products = Array.from({ length: 502 }, (_, at) => ({ id: `p${at}`, name: `Producto ${at}`, current_stock: 1 }));
  const { replica, unmount } = await open({ rows: { products } });
  // Names are ordered as text, which puts Producto 99 at the very end and so beyond the first 500.
  // That is why it can be added below.
  await expectText('0 de 500 productos');
  await page.getByPlaceholder('Buscar por nombre o SKU').fill('producto 99');
  await expect.element(button('Añadir Producto 99')).toBeVisible();
  await unmount();
  // A draft names its products, and these are read without a limit. Cutting them at 500 would
  // silently drop two from a count already begun.
  saveCountSheetDraft({
    countId: 'large',
    branchId: 'b1',
    scope: 'SPOT',
    scopeRefId: null,
    startedAt: '2026-03-10T18:00:00.000Z',
    plannedCount: 0,
    productIds: products.map(({ id }) => id),
    entries: {},
  });
  await renderScreen(<CountSheetPage />, { replica, path: `${NEW}?resume=large` });
  await expectText('0 de 502 productos');
});

test('a gym whose stock is all at zero begins with an empty sheet', async () => {
  await open({ rows: { products: [{ id: 'vaso', name: 'Vaso', sku: 'ACC-1', current_stock: 0 }] } });
  await expectText('Busca o escanea un producto para añadirlo.');
  // There is no row to go to, so the focus starts in the search.
  await expect.element(page.getByPlaceholder('Buscar por nombre o SKU')).toHaveFocus();
  scan('ACC-1');
  await expect.element(quantityOf('Vaso')).toHaveFocus();
});

test('what this computer sold without a network is no difference either', async () => {
  const { replica } = await open();
  await expect.element(quantityOf('Barra')).toBeVisible();
  const line = { id: 'l1', saleId: 's1', itemType: 'PRODUCT', itemReferenceId: 'barra', quantity: 3 };
  // Written through the local database, the sale waits for its upload and current_stock still says
  // 8. The sheet has to take the unsent units off itself: 8 − 3 = 5.
  await replica.adapter.executeBatch([buildInsert('sale_details', line)]);
  await expect
    .poll(async () => {
      // The expected stock is taken when a quantity is captured. Each try therefore clears the
      // field and types again, until the live query has seen the sale.
      await quantityOf('Barra').fill('');
      await quantityOf('Barra').fill('5');
      return listCountSheetDrafts()[0]?.entries.barra;
    })
    .toMatchObject({ countedQty: 5, expectedQty: 5 });
});

test('a product that was not found is signed as such, never as a zero', async () => {
  const { replica } = await open();
  await quantityOf('Agua').fill('4');
  const notFound = page.getByRole('button', { name: 'No lo hallé' }).first();
  await notFound.click();
  await expect.element(quantityOf('Agua')).toHaveValue('');
  // Once it is scanned it was found, and takes a number again.
  scan('7501234567890');
  await expect.element(quantityOf('Agua')).toHaveFocus();
  // The scan had lifted the mark, so this click sets it anew.
  await notFound.click();
  // Going on by keyboard doesn't press its toggle again.
  await button('Revisar diferencias').click();
  await button('Volver y corregir').click();
  await expect.element(quantityOf('Barra')).toHaveFocus();
  // Enter with Shift goes back to Agua's row and Enter goes on from it. Agua must still be marked
  // afterwards, as the (1) below shows.
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}{Enter}');
  await button('Revisar diferencias').click();
  // Nothing is known of the stock of a product that wasn't found, so Agua is not listed as 10
  // missing.
  await expectText('Todo cuadra');
  await expectText('Marcados como no encontrado (1).');
  await expectText('Sin contar (2).');
  vi.spyOn(console, 'error').mockReturnValue();
  // The first attempt fails and the sheet must stay as it was, ready to be sent again.
  replica.failWrites();
  await button('Enviar conteo').click();
  await expectText('No se pudo guardar el conteo');
  replica.repair();
  await button('Enviar conteo').click();
  await expectText('Conteo guardado');
  const [, line, ...others] = await replica.writes();
  expect(line!.data).toMatchObject({ product_id: 'agua', not_found: 1, status: 'NOT_FOUND' });
  expect(line!.data.counted_qty ?? null).toBeNull();
  // One count and one line in all: the failed attempt left nothing behind, and the two uncounted
  // products are not signed.
  expect(others).toEqual([]);
});

test.each([
  ['hidden', {}, false],
  ['masked', { [VALUES]: 'mask' }, true],
] as const)('a value that is %s doesn’t show, not even by the order', async (_, values, isMarked) => {
  await open({ grants: { 'resources.inventory.counts.new': 'on', ...values } });
  await quantityOf('Barra').fill('2');
  await quantityOf('Proteína').fill('1');
  await button('Revisar diferencias').click();
  await expectText('Contaste 1 · el sistema esperaba 4');
  // By value Proteína would lead, with 3 × 600 missing against Barra's 6 × 20. Barra comes first
  // here, so the order doesn't tell which product is worth more.
  expect(differences()).toEqual(['Barra', 'Proteína']);
  expect(document.body.textContent).not.toContain('$');
  expect(document.body.textContent.includes('*****')).toBe(isMarked);
});

test('an unfinished count goes on where it was left, with its plan; a signed one does not come back', async () => {
  const draft = {
    branchId: 'b1',
    scope: 'CYCLE_ABC' as const,
    scopeRefId: null,
    startedAt: '2026-03-10T18:00:00.000Z',
    plannedCount: 5,
    productIds: ['barra', 'vaso'],
    entries: { barra: { ...EMPTY_ENTRY, countedQty: 8, expectedQty: 8, abcClass: 'A' as const } },
  };
  saveCountSheetDraft({ ...draft, countId: 'left' });
  const { replica, unmount } = await open({ path: `${NEW}?resume=left` });
  await expectText('1 de 2 productos');
  // Barra has its number from the draft, so the focus goes to the first product still without one.
  await expect.element(quantityOf('Vaso')).toHaveFocus();
  // What a scan typed into a counted field is taken back out of the draft too.
  await quantityOf('Barra').click();
  scan('7501234567890');
  await expectText('7501234567890 no está en esta hoja');
  expect(listCountSheetDrafts()[0]!.entries).toEqual(draft.entries);
  await button('Salir').click();
  await expectText('¿Salir sin enviar el conteo?');
  await button('Seguir contando').click();
  await button('Revisar diferencias').click();
  await button('Enviar conteo').click();
  await expectText('Conteo guardado');
  const [count] = await replica.writes();
  // The count is signed with the draft's id and keeps the planned 5, although the sheet has two
  // products and only one was counted.
  expect(count).toMatchObject({ id: 'left', data: { scope: 'CYCLE_ABC', planned_count: 5 } });
  await unmount();

  // The draft is back in storage, but a count with its id is signed already. Going on with it
  // would sign the same count twice, so the sheet starts anew with the three products in stock and
  // the draft is removed.
  saveCountSheetDraft({ ...draft, countId: 'left' });
  await renderScreen(<CountSheetPage />, { replica, path: `${NEW}?resume=left` });
  await expectText('0 de 3 productos');
  expect(listCountSheetDrafts()).toEqual([]);
});

test('an account without a branch and a failed read are told at once', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { unmount } = await open({ session: { currentGymContext: { gymId: 'g1', branchId: null, role: null } } });
  await expectText('Usuario sin sucursal asignada');
  await unmount();
  // A failed read must not look like a gym without stock, which would get an empty sheet to fill.
  await open({ unreadable: ['products'] });
  await expectText('No se pudieron leer los productos');
});
