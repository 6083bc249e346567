/*
 * Renders the whole counts page in a browser over prepared rows and checks it as a user would, by
 * roles, names and visible text. The tests cover agreement between the figures and the tabs,
 * extreme settings, the start of a count, limited rights and failed reads. They share a fixed date
 * and cleared browser storage, so expected texts such as "5 mar" or "5 days" hold on any day.
 * Where the outcome leaves the screen, the tests look at the address history, the saved drafts or
 * the writes of the replica.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field, openTab } from '@/common/testing/screen-actions';
import { EMPTY_ENTRY, listCountSheetDrafts, saveCountSheetDraft } from '../sheet/count-sheet-drafts';
import { COUNT_ROWS, countLine, countRow } from '../testing/count-rows';
import { InventoryCountsPage } from './inventory-counts-page';

const COUNTS = 'resources.inventory.counts';

const tile = (name: string) => page.getByRole('group', { name });
const todayRows = () => page.getByRole('dialog').getByRole('listitem');

beforeEach(async () => {
  // Silences warnings on the console, so they do not clutter the output of the run.
  vi.spyOn(console, 'warn').mockReturnValue();
  // Only `Date` is faked. Real timers keep running, which the waiting assertions need in order to
  // poll. At this moment a count of 5 March is 5 days old.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-10T18:00:00Z') });
  // Drafts outlive a render, so storage is emptied to keep one test's sheets out of the next.
  localStorage.clear();
  // Vitest runs a function returned from `beforeEach` as the cleanup after each test.
  return () => vi.useRealTimers();
});

// Follows one set of rows through cards, log, pending tab and coverage. The texts of neighbouring
// elements run together without a space, so "1de 3 en rotación" is the value 1 followed by its
// note.
test('the figures, the log, what is pending and the coverage tell the same story', async () => {
  const { replica, history } = await renderScreen(<InventoryCountsPage />, { rows: COUNT_ROWS });
  await expect
    .element(tile('Días desde el último conteo'))
    .toHaveTextContent('5Al día. El próximo conteo toca en 2 días');
  await expect.element(tile('Faltante no explicado (90 d)')).toHaveTextContent('−$60.001 producto');
  await expect.element(tile('Productos vencidos de conteo')).toHaveTextContent('1de 3 en rotación');
  await expect
    .element(page.getByRole('row', { name: /5 mar · 14:30/ }))
    .toHaveTextContent('5 mar · 14:30Ana Ruiz Conteo del ciclo3 de 43 de diferencia−$50.00Pendiente de aprobación');

  // This button is the one laid over the summary card, so the click proves that the card opens the
  // pending tab.
  await button('Ver las diferencias pendientes').click();
  await expect.element(page.getByRole('tab', { name: 'Pendientes (2)' })).toHaveAttribute('aria-selected', 'true');
  await button('Resolver la diferencia de Barra').click();
  await expect.element(page.getByRole('dialog').getByRole('listitem')).toHaveTextContent('Barracontó 5 · sistema 7');
  await button('Cancelar').click();
  // Approves one line from outside the page. The tab must drop from 2 to 1 without a reload.
  await replica.sync({ inventoryCountLines: [{ id: 'line-barra', status: 'APPROVED' }] });
  await expect.element(page.getByRole('tab', { name: 'Pendientes (1)' })).toBeVisible();
  await page.getByRole('link', { name: 'Creatina' }).click();
  // Allows exactly one segment after the counts path, which is the record of a count and nothing
  // deeper.
  expect(history.at(-1)).toMatch(/^\/inventory\/counts\/[^/]+$/);

  await openTab('Cobertura');
  await page.getByRole('button', { name: /^Clase C/ }).click();
  await expectText('5 en anaquel · *****');
  await expectText('Barra');
});

test('with a barcode stored as days the page and its settings still open, and take the right number', async () => {
  // Taken as days this is about 6.5e20 milliseconds, far past the 8.64e15 that a JavaScript Date
  // can hold. Date arithmetic done with it unguarded would give an invalid date.
  const barcode = 7_501_234_567_890;
  const days = {
    cadence_days: barcode,
    rotation_window_days: barcode,
    watch_days: barcode,
    watch_lookback_days: barcode,
  };
  const { replica } = await renderScreen(<InventoryCountsPage />, {
    rows: { ...COUNT_ROWS, inventoryCountPolicies: [{ id: 'p1', ...days }] },
  });
  await expect.element(tile('Días desde el último conteo')).toHaveTextContent('Al día');
  await expect.element(tile('Productos vencidos de conteo')).toHaveTextContent('de 3 en rotación');
  await button('Configuración').click();
  await field('Contar cada').fill('7');
  await button('Guardar').click();
  // Saving is asynchronous, so the writes are polled. The field was filled with text, but the
  // number 7 must be stored.
  await expect.poll(async () => (await replica.writes())[0]?.data).toMatchObject({ cadence_days: 7 });
});

// The products are given out of order to show that the sheet sorts them. Unticking the second row,
// Barra, leaves Agua and Té.
test('today’s count opens a sheet with what was left ticked, in the order of the shelves', async () => {
  const products = ['Té', 'Agua', 'Barra'].map((name) => ({ id: name, name, current_stock: 3 }));
  const { history } = await renderScreen(<InventoryCountsPage />, { rows: { products } });
  await button('Hacer el primer conteo').click();
  await expectText('Es tu primer conteo: empezamos por la clase A');
  await expect.element(button('Contar 3')).toBeVisible();
  await todayRows().nth(1).getByRole('checkbox').click();
  const begun = { scope: 'SPOT', scopeRefId: null, startedAt: '', plannedCount: 0, branchId: 'b1' } as const;
  const counted = { ...EMPTY_ENTRY, countedQty: 4 };
  saveCountSheetDraft({ ...begun, countId: 'begun', productIds: ['Agua'], entries: { Agua: counted } });
  // The two drafts differ only in their entry: 'begun' has a counted quantity, 'untouched' has
  // none. Starting a new count must keep the first and drop the second.
  saveCountSheetDraft({ ...begun, countId: 'untouched', productIds: ['Agua'], entries: { Agua: EMPTY_ENTRY } });
  await button('Contar 2').click();
  // The draft just made comes first in the list.
  const [draft, ...others] = listCountSheetDrafts();
  expect(others.map(({ countId }) => countId)).toEqual(['begun']);
  expect(draft).toMatchObject({
    scope: 'FULL',
    branchId: 'b1',
    plannedCount: 2,
    productIds: ['Agua', 'Té'],
    entries: { Té: { countedQty: null, abcClass: 'C', selectionReason: 'BOOTSTRAP' } },
  });
  // The new sheet is opened through the same `resume` address that the log uses for unfinished
  // counts.
  expect(history.at(-1)).toBe(`/inventory/counts/new?resume=${draft!.countId}`);
});

test('nobody sees more of the values, or may do more, than their rights allow', async () => {
  // Grants the page and the log with masked values, and nothing for pending, planning or
  // resolving.
  const log = { [COUNTS]: 'on', [`${COUNTS}.log`]: 'on', [`${COUNTS}.log.values`]: 'mask' } as const;
  const { container } = await renderScreen(<InventoryCountsPage />, { rows: COUNT_ROWS, grants: log });
  // Units stay readable under a mask; only the money turns into asterisks. The search for "$"
  // below covers the rest of the page.
  await expect.element(page.getByRole('row', { name: /5 mar/ })).toHaveTextContent('3 de diferencia*****');
  await expect.element(tile('Faltante no explicado (90 d)')).toHaveTextContent('*****1 producto');
  expect(container.textContent).not.toContain('$');
  await expect.element(page.getByRole('tab', { name: 'Pendientes' })).not.toBeInTheDocument();
  await expectNoText('Nuevo conteo');
  await expect.element(button('Abrir el conteo de hoy')).not.toBeInTheDocument();
});

// The rows do exist but cannot be read, so a message saying there are no counts would be false.
// The cards must report the failure too, and the dialog must not let a count of 0 products start.
test('after a failed read neither the log nor the plan is shown as empty', async () => {
  await renderScreen(<InventoryCountsPage />, {
    rows: { inventoryCounts: [countRow()], inventoryCountLines: [countLine('agua')] },
    unreadable: ['inventoryCounts', 'inventoryCountLines'],
  });
  await expectText(READ_FAILED_TEXT);
  await expectNoText('Aún no hay conteos');
  for (const name of ['Productos vencidos de conteo', 'Días desde el último conteo', 'Faltante no explicado (90 d)'])
    await expect.element(tile(name)).toHaveTextContent('No se pudo calcular');
  await button('Nuevo conteo').click();
  await expectText('No se pudieron leer los productos que toca contar');
  await expect.element(button('Contar 0')).toBeDisabled();
});
