/*
 * Mounts the table in a real browser, operates it by mouse and keyboard, and checks both what
 * shows and what the data hook was asked for. The hook `usePlans` answers from memory and records
 * its queries; `show` renders the table around it and returns helpers to press, read and render
 * again. The answers come from the variables `read` and `stored`, which a test may change halfway.
 * The table notices such a change only when it next renders, so a test that changes them then
 * calls `update` or does something that renders. Both variables, the recorded queries and
 * localStorage are reset before each test.
 */
import { Trash2 } from 'lucide-react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { type Locator, page, userEvent } from 'vitest/browser';
import { okListResult } from '@main/bridge/envelope';
import { setPreviewLabel } from '../preview/preview-writes';
import { Button } from '../ui/controls/button';
import { toast } from '../ui/feedback/toast';
import { Toaster } from '../ui/feedback/toaster';
import { Checkbox } from '../ui/fields/checkbox';
import { keepFocusAfterRemovals } from '../ui/focus-after-removal';
import { QueryDataTable, type QueryDataTableProps } from './query-data-table';
import { RowActionsMenu } from './row-actions-menu';
import type { DataTableColumn } from './table-columns';
import type { PageRead, TableQuery } from './table-query';

interface Plan {
  id: string;
  name: string;
  price: number;
}

/**
 * The columns differ on purpose: one for selecting, one sorted, one with a range filter, and one
 * whose key has a dot and whose header is a function. The name column draws a link with the row's
 * id, which is what `rows` reads and what the link tests press.
 */
const columns: DataTableColumn<Plan>[] = [
  {
    id: 'select',
    header: ({ table }) => (
      <input type="checkbox" aria-label="Página" onChange={() => table.toggleAllPageRowsSelected()} />
    ),
    // Labelled with the row's id, so a test can find the box of p1 by name. Such lookups need an
    // exact match, or p1 would also find p10 to p19.
    cell: ({ row }) => (
      <input type="checkbox" aria-label={row.id} checked={row.getIsSelected()} onChange={() => row.toggleSelected()} />
    ),
  },
  { accessorKey: 'name', header: 'Nombre', enableSorting: true, cell: ({ row }) => <a href="#x">{row.id}</a> },
  { accessorKey: 'price', header: 'Precio', enableSorting: false, meta: { filterVariant: 'range' } },
  { accessorKey: 'kind.of', header: () => 'Tipo', meta: { filterVariant: 'select', filterOptions: ['a', 'b'] } },
];

/**
 * At ten to a page, 23 plans make pages of 10, 10 and 3, so the last page starts at p20. The price
 * equals the index, which lets a test find a row by its price cell.
 */
const plans = Array.from({ length: 23 }, (_, index) => ({ id: `p${index}`, name: `Plan ${index}`, price: index }));

/**
 * While set, it replaces the answer from `stored` and is returned as it is, whatever page or
 * search was asked for.
 */
let read: Partial<PageRead<Plan>> | undefined;
let stored = plans;
const asked = vi.fn<(query: TableQuery) => void>();

/**
 * Called on each render of the table, so `asked` holds one entry per render and not per change of
 * the query. Page 3 starts at (3 - 1) * 10 = 20 and yields p20 to p22, with 23 as the total.
 */
function usePlans(query: TableQuery): PageRead<Plan> {
  asked(query);
  const from = (query.page - 1) * query.pageSize;
  const answer = read ?? { data: okListResult(stored.slice(from, from + query.pageSize), stored.length) };
  // The answer is spread last and overrides these defaults. A `read` with only `isFetching`
  // therefore means that there is no data yet.
  return { data: undefined, error: null, isLoading: false, isFetching: false, refetch() {}, ...answer };
}

beforeEach(() => {
  read = undefined;
  stored = plans;
  asked.mockClear();
  localStorage.clear();
});

/**
 * Changes passed to `update` are laid over the props first given here, not over those of the
 * previous update. `update({})` thus returns to the original props, besides making the table read
 * again.
 */
async function show(props: Partial<QueryDataTableProps<Plan>> = {}) {
  const table = (changes = {}) => <QueryDataTable queryHook={usePlans} columns={columns} {...props} {...changes} />;
  const screen = await render(table());
  return {
    screen,
    update: (changes: Partial<QueryDataTableProps<Plan>>) => screen.rerender(table(changes)),
    press: (name: string) => screen.getByRole('button', { name, exact: true }).click(),
    // Reads the links in the name column, so it gives an empty list for a table without that
    // column.
    rows: () => [...screen.container.querySelectorAll('tbody a')].map((link) => link.textContent),
    headers: () => [...screen.container.querySelectorAll('th')].map((header) => header.textContent.trim()),
  };
}

/**
 * The query of the latest render. It throws if the hook hasn't been called since the mock was
 * cleared.
 */
const lastQuery = () => asked.mock.lastCall![0];

test('asks for a page at a time and falls back to the last page when its rows are gone', async () => {
  const { screen, press, rows, update } = await show();
  expect(lastQuery()).toEqual({ page: 1, pageSize: 10, sorting: [], globalFilter: '', filters: {} });
  await press('Última página');
  expect(rows()).toEqual(['p20', 'p21', 'p22']);
  await expect.element(screen.getByText('Página 3 de 3')).toBeVisible();

  // The table still stands on page 3, whose slice from 20 is now empty. A total of 20 makes two
  // pages, so it has to move to page 2 and its ten rows.
  stored = plans.slice(0, 20);
  await update({});
  expect(rows()).toHaveLength(10);
  await expect.element(screen.getByText('Página 2 de 2')).toBeVisible();
});

test('another page begins at its first row, and the last one keeps the focus', async () => {
  const { screen, press } = await show();
  // The fixed height makes the rows overflow, so that the table's parent can scroll. The check
  // that 100 was accepted matters: on an element that can't scroll, the later 0 would prove
  // nothing.
  Object.assign(screen.container.style, { display: 'flex', height: '320px' });
  const scrolled = screen.container.querySelector('table')!.parentElement!;
  scrolled.scrollTop = 100;
  expect(scrolled.scrollTop).toBe(100);
  await press('Página siguiente');
  expect(scrolled.scrollTop).toBe(0);
  const last = screen.getByRole('button', { name: 'Última página' });
  await last.click();
  // Reaching the last page disables the very button that was pressed. It must keep the focus all
  // the same, or a keyboard user would lose their place.
  await expect.element(last).toBeDisabled();
  await expect.element(last).toHaveFocus();
});

test('a search applies after the debounce; one that is cleared before it causes no read', async () => {
  const { screen, press } = await show();
  await press('Página siguiente');
  const box = screen.getByPlaceholder('Buscar...');
  // Only these two timers are faked, so that the debounce waits for the test while the other
  // clocks of the page keep running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await box.fill('men');
  await press('Limpiar búsqueda');
  await box.fill('anual');
  // At 499 ms the old query still holds, page 2 included. One more millisecond completes the 500,
  // and the new search starts again at page 1.
  vi.advanceTimersByTime(499);
  expect(lastQuery()).toMatchObject({ page: 2, globalFilter: '' });
  vi.advanceTimersByTime(1);
  await vi.waitFor(() => expect(lastQuery()).toMatchObject({ page: 1, globalFilter: 'anual' }));
  expect(asked.mock.calls.map(([query]) => query.globalFilter)).not.toContain('men');

  // Enter applies the search at once: the faked clock isn't advanced here.
  await box.fill('mes');
  await userEvent.keyboard('{Enter}');
  expect(lastQuery().globalFilter).toBe('mes');
});

test('the selection survives paging and sorting, but not another search or filter', async () => {
  const onConfirm = vi.fn();
  const { screen, press, update, headers } = await show({
    enableSelection: true,
    enableMultiRowSelection: true,
    hideConfirmWhenEmpty: true,
    onConfirmRowSelection: onConfirm,
  });
  const confirm = screen.getByRole('button', { name: 'Confirmar selección' });
  const mark = (id: string) => screen.getByRole('checkbox', { name: id, exact: true }).click();
  await mark('p1');
  await press('Página siguiente');
  await mark('p11');
  // Sorting leads back to page 1, where p11 isn't shown, yet the confirmation below still holds
  // both rows, keyed by id. Confirming empties the selection, and the button goes with it.
  await press('Nombre');
  expect(lastQuery()).toMatchObject({ page: 1, sorting: [{ id: 'name', desc: false }] });
  await confirm.click();
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith({ p1: true, p11: true });
  await expect.element(confirm).not.toBeInTheDocument();

  await mark('p1');
  // Filters that come from the screen clear the selection too, since a marked row may no longer
  // match them.
  await update({ externalFilters: { filters: { state: 'off' } } });
  await expect.element(confirm).not.toBeInTheDocument();
  expect(lastQuery().filters).toEqual({ state: 'off' });

  await mark('p1');
  // With selection off, the column of checkboxes is gone. Turned on again by the original props,
  // the table starts with nothing marked.
  await update({ enableSelection: false });
  expect(headers()).toEqual(['Nombre', 'Precio', 'Tipo']);
  await update({});
  await expect.element(confirm).not.toBeInTheDocument();
});

test("columns have filters, over which the screen's own win", async () => {
  const { screen, press, update } = await show();
  // By its title: the panel before it may still be fading away.
  const inPanel = (title: string, button: string) =>
    screen.getByRole('dialog', { name: title }).getByRole('button', { name: button }).click();
  await press('Filtrar Precio');
  await expect.element(screen.getByPlaceholder('Mínimo')).toHaveFocus();
  await screen.getByPlaceholder('Máximo').click();
  // "1e" is no whole number, so Enter explains this on the button instead of applying the filter.
  await userEvent.keyboard('1e{Enter}');
  const apply = screen.getByRole('button', { name: 'Aplicar' });
  await expect.element(apply).toHaveAccessibleDescription('Escribe números completos');
  await screen.getByPlaceholder('Máximo').fill('100');
  await userEvent.keyboard('{Enter}');
  expect(lastQuery().filters).toEqual({ price: ['', '100'] });

  await press('Filtrar kind_of');
  await screen.getByText('b', { exact: true }).click();
  await expect.element(screen.getByText('1 seleccionado(s)')).toBeVisible();
  // Cancelling drops the tick. That is why the second visit clicks b again to select it; had the
  // tick been kept, that click would have removed it.
  await inPanel('Filtrar por', 'Cancelar');
  expect(lastQuery().filters).toEqual({ price: ['', '100'] });
  await press('Filtrar kind_of');
  await screen.getByText('b', { exact: true }).click();
  await inPanel('Filtrar por', 'Aplicar');
  expect(lastQuery()).toMatchObject({ sorting: [], filters: { price: ['', '100'], kind_of: ['b'] } });

  // The screen's value for `kind_of` replaces the column's own ['b'], while the price range, which
  // the screen says nothing about, stays in force.
  await update({ externalFilters: { filters: { kind_of: 'a' }, globalFilter: 'preset' } });
  expect(lastQuery()).toMatchObject({ globalFilter: 'preset', filters: { price: ['', '100'], kind_of: 'a' } });
  await press('Filtrar Precio');
  await inPanel('Rango', 'Limpiar');
  expect(lastQuery().filters).toEqual({ kind_of: 'a' });
});

test('a column is not filtered by a day that does not exist, or whose year has two digits', async () => {
  // The filter is stored under the column's id, here taken from the key `name`, although the panel
  // is found by the heading "Alta".
  const day: (typeof columns)[number] = { accessorKey: 'name', header: 'Alta', meta: { filterVariant: 'date' } };
  const { screen, press } = await show({ columns: [day] });
  await press('Filtrar Alta');
  const apply = screen.getByRole('button', { name: 'Aplicar' });
  // The digits stand for February 31, 2027.
  await userEvent.keyboard('02312027{Enter}');
  await expect.element(apply).toHaveAccessibleDescription(/^Esa fecha no existe/);
  // The year 27, padded to four digits, is a valid date to the browser, so it needs a refusal of
  // its own.
  await screen.getByLabelText('Día', { exact: true }).last().fill('0027-03-31');
  await userEvent.keyboard('{Enter}');
  await expect.element(apply).toHaveAccessibleDescription('Escribe el año con cuatro cifras');
  // Forced, because an ordinary click would wait for the button to become enabled. Neither this
  // click nor Enter may let the date through.
  await apply.click({ force: true });
  expect(lastQuery().filters).toEqual({});
  await screen.getByLabelText('Día', { exact: true }).last().fill('2027-03-31');
  await userEvent.keyboard('{Enter}');
  expect(lastQuery().filters).toEqual({ name: '2027-03-31' });
});

const KEY = 'nubo.columnas.prueba';

// Each case gives the stored text, the headings that show, and what storage holds after the first
// render. Of "price" and "gone" only price is a column, so the layout is stored again without the
// other. Hiding three of three columns counts as hiding none, as do an object and text that isn't
// JSON.
test.each([
  ['["price","gone"]', ['Nombre', 'Tipo'], '["price"]'],
  ['["name","price","kind_of"]', ['Nombre', 'Precio', 'Tipo'], '[]'],
  ['{"price":true}', ['Nombre', 'Precio', 'Tipo'], '[]'],
  ['not json', ['Nombre', 'Precio', 'Tipo'], '[]'],
])('of the stored layout %s the columns %j show', async (layout, shown, next) => {
  localStorage.setItem(KEY, layout);
  const { headers } = await show({ columnPicker: { storageKey: KEY } });
  expect(headers()).toEqual(shown);
  expect(localStorage.getItem(KEY)).toBe(next);
});

test('hidden columns are stored, except in a role preview, and one column always stays', async () => {
  const { screen, press, headers } = await show({ columnPicker: { storageKey: KEY } });
  await press('Columnas');
  const toggle = (name: string) => screen.getByRole('checkbox', { name }).click();
  // During the preview the column disappears from the screen, but storage keeps the '[]' written
  // when the table was first shown.
  setPreviewLabel('Caja');
  await toggle('Precio');
  expect([headers(), localStorage.getItem(KEY)]).toEqual([['Nombre', 'Tipo'], '[]']);
  setPreviewLabel(null);
  // The first change after the preview stores the whole set, so price, hidden during the preview,
  // is now written along with name. That leaves "Tipo" as the last column, whose box is locked.
  await toggle('Nombre');
  expect(localStorage.getItem(KEY)).toBe('["name","price"]');
  await expect.element(screen.getByRole('checkbox', { name: 'Tipo' })).toBeDisabled();
  await press('Mostrar todas');
  expect(headers()).toEqual(['Nombre', 'Precio', 'Tipo']);
});

test('a narrow table hides the columns that yield, says so in the picker, and shows one that is asked for', async () => {
  await page.viewport(900, 900);
  // The tests share one browser window, so its width has to be put back for those that follow.
  onTestFinished(() => page.viewport(1366, 900));
  const yielding = columns.map((column) =>
    column.header === 'Precio' ? { ...column, meta: { yields: true } } : column,
  );
  const { screen, press, headers } = await show({
    columns: yielding as DataTableColumn<Plan>[],
    columnPicker: { storageKey: KEY },
  });
  expect(headers()).toEqual(['Nombre', 'Tipo']);
  await press('Columnas');
  const price = screen.getByRole('checkbox', { name: 'Precio' });
  await expect.element(price).not.toBeChecked();
  // Only the column the user hid is stored. Price gave way to the narrow window, which says
  // nothing about what the user wants on a wider one.
  await screen.getByRole('checkbox', { name: 'Tipo' }).click();
  expect([headers(), localStorage.getItem(KEY)]).toEqual([['Nombre'], '["kind_of"]']);
  await price.click();
  expect([headers(), localStorage.getItem(KEY)]).toEqual([['Nombre', 'Precio'], '["kind_of"]']);
  // Now the user has hidden price by hand, so it stays hidden when the window grows wide again.
  await price.click();
  await page.viewport(1366, 900);
  await expect.poll(headers).toEqual(['Nombre']);
});

test('an empty list says what to do first, and one that was narrowed down says to change that', async () => {
  read = { data: okListResult([], 0) };
  // With `areGiven`, the screen's filters don't count as the user's narrowing, and an empty list
  // still shows the first step.
  const given = { filters: { from: '2026-03-01' }, areGiven: true };
  const { screen, press, update } = await show({ firstStep: 'Crea el primer plan.', externalFilters: given });
  const hint = () => screen.getByText('Sin resultados').element().nextSibling?.textContent;
  expect(hint()).toBe('Crea el primer plan.');

  await screen.getByRole('textbox', { name: 'Buscar' }).fill('anual');
  await expect.poll(hint).toBe('Revisa cómo está escrito o busca con menos palabras.');
  // The same filter without `areGiven` counts as narrowing. Together with the search it gives the
  // hint that names both; with the search cleared, the one about filters remains.
  await update({ externalFilters: { filters: { from: '2026-03-01' } } });
  expect(hint()).toBe('Busca con menos palabras o quita algún filtro.');
  await press('Limpiar búsqueda');
  await expect.poll(hint).toBe('Cambia los filtros o quita alguno.');
  // A filter whose value is undefined narrows nothing, so the hint is the first step again.
  await update({ externalFilters: { filters: { from: undefined } } });
  expect(hint()).toBe('Crea el primer plan.');
});

test('a read that fails says why and can be retried; rows already loaded stay', async () => {
  const refetch = vi.fn();
  // The message is only blanks, so the general text has to stand in for it.
  read = { data: { success: false, error: { code: 'X', message: '  ' } }, refetch };
  const { screen, press, update, rows } = await show();
  await expect.element(screen.getByText('No se pudieron cargar los datos')).toBeVisible();
  await expect.element(screen.getByText('Ocurrió un error al leer la información.', { exact: false })).toBeVisible();
  await press('Reintentar');
  expect(refetch).toHaveBeenCalledOnce();

  // An error next to data doesn't take the rows away. Nor does a fetch that has no data yet; only
  // an answer that is really empty does.
  read = { data: okListResult(plans.slice(0, 2), 2), error: { message: 'closed' } };
  await update({});
  expect(rows()).toEqual(['p0', 'p1']);
  read = { isFetching: true };
  await update({});
  expect(rows()).toEqual(['p0', 'p1']);
  read = { data: okListResult([], 0) };
  await update({});
  await expect.element(screen.getByText('Sin resultados')).toBeVisible();
});

test('the focus starts in the search, and the keyboard leads from there through the rows and pages', async () => {
  const { screen, rows } = await show({ enableSelection: true });
  // The position of the focused row on the page, or -1 when the focus is elsewhere, even on a
  // control inside a row.
  const place = () => [...screen.container.querySelectorAll('tbody tr')].indexOf(document.activeElement!);

  // The first arrow goes from the search to row 0, the second to row 1, and the space bar ticks
  // it.
  await userEvent.keyboard('{ArrowDown}{ArrowDown} ');
  expect(place()).toBe(1);
  await expect.element(screen.getByRole('checkbox', { name: 'p1', exact: true })).toBeChecked();

  // Two presses reach page 3 and the third has nowhere to go. The focus is then on the first row
  // of that page, and the arrows below stop at its third row, index 2.
  await userEvent.keyboard('{PageDown}{PageDown}{PageDown}');
  expect([rows()[0], place()]).toEqual(['p20', 0]);
  await userEvent.keyboard('{End}{ArrowDown}');
  expect(place()).toBe(2);
  await userEvent.keyboard('{Home}{ArrowUp}');
  expect(document.activeElement).toBe(screen.getByPlaceholder('Buscar...').element());
});

test('all rows that match are selected at once; a failure keeps the selection', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  // The first call answers with p1 and p22, the second fails. As p22 isn't on the page shown, the
  // count of 2 proves that ids without a loaded row are selected too.
  const resolveAllMatchingIds = vi
    .fn<() => Promise<string[]>>()
    .mockResolvedValueOnce(['p1', 'p22'])
    .mockRejectedValueOnce(new Error('closed'));
  const { screen, press } = await show({
    enableSelection: true,
    resolveAllMatchingIds,
    renderSelectionBanner: ({ selectedCount, rowCount, seleccionarTodoElCriterio }) => (
      <button type="button" onClick={seleccionarTodoElCriterio}>
        {`${selectedCount} de ${rowCount}`}
      </button>
    ),
  });
  await press('0 de 23');
  await press('2 de 23');
  // The logged error shows that the failure has arrived. Checking the count before that would pass
  // too early.
  await vi.waitFor(() => expect(logged).toHaveBeenCalledOnce());
  await expect.element(screen.getByText('2 de 23')).toBeVisible();
});

test('a field that the page focuses keeps the focus', async () => {
  // The table normally puts the focus in its search when it appears, so here it has to give way to
  // the other field.
  const screen = await render(
    <>
      <input aria-label="Código" autoFocus />
      <QueryDataTable queryHook={usePlans} columns={columns} />
    </>,
  );
  await expect.element(screen.getByLabelText('Código')).toHaveFocus();
});

const onAction = vi.fn();
/**
 * The long description makes the table wider than the window, so that the actions column has
 * something to stay in view against.
 */
const withActions: DataTableColumn<Plan>[] = [
  ...columns,
  { id: 'about', header: 'Descripción', cell: () => 'Un texto más largo que una ventana angosta. '.repeat(8) },
  {
    id: 'actions',
    header: 'Acciones',
    cell: ({ row }) => (
      <RowActionsMenu
        label={`Acciones de ${row.id}`}
        groups={[[false], [{ action: 'remove', label: 'Quitar', Icon: Trash2 }]]}
        onAction={onAction}
      />
    ),
  },
];

test('rows are 36 px high and their actions stay in view when the columns overflow', async () => {
  const { screen } = await show({ columns: withActions });
  const heights = [...screen.container.querySelectorAll('tr')].map((row) => row.getBoundingClientRect().height);
  // The set keeps each distinct height once, so a single 36 covers the heading and the rows, the
  // long description included.
  expect(new Set(heights)).toEqual(new Set([36]));
  const scroller = screen.container.querySelector('table')!.parentElement!;
  expect(scroller.scrollWidth).toBeGreaterThan(scroller.clientWidth);
  const actions = screen.getByRole('button', { name: 'Acciones de p0' });
  await expect.element(actions).toBeInViewport({ ratio: 0.99 });
  // Focusing an element makes the browser scroll it into view. The button is already in view, so
  // the table must not move sideways.
  (actions.element() as HTMLElement).focus();
  expect(scroller.scrollLeft).toBe(0);
});

test('the down arrow goes to the rows that were searched, however soon after the last letter', async () => {
  const onOpenRow = vi.fn();
  // This hook really searches: "Plan 17" matches one plan. If the arrow acted before the typed
  // text was applied, Enter would open p0 instead.
  const useFound = (query: TableQuery) => {
    const found = plans.filter(({ name }) => name.includes(query.globalFilter));
    return { ...usePlans(query), data: okListResult(found.slice(0, query.pageSize), found.length) };
  };
  const { screen } = await show({ queryHook: useFound, onOpenRow });
  await screen.getByPlaceholder('Buscar...').click();
  await userEvent.keyboard('Plan 17{ArrowDown}{Enter}');
  expect(onOpenRow.mock.calls).toEqual([[plans[17]]]);
});

test.each([
  ['after a search without results', []],
  ['while the rows of another search still show', plans],
])('the down arrow and Enter open what was searched, %s', async (_, before) => {
  const onOpenRow = vi.fn();
  const { screen, update } = await show({ onOpenRow });
  const box = screen.getByPlaceholder('Buscar...');
  // Set before typing, so the renders caused by the search find old or empty rows and a read still
  // under way.
  read = { data: okListResult(before, before.length), isFetching: true };
  await box.fill('Plan 17');
  await userEvent.keyboard('{ArrowDown}{Enter}');
  // The keys are held back until the answer is there. Acting at once would open p0 in the second
  // case and nothing in the first.
  expect(onOpenRow).not.toHaveBeenCalled();
  read = { data: okListResult([plans[17]!], 1) };
  await update({});
  expect(onOpenRow.mock.calls).toEqual([[plans[17]]]);

  // Whoever types on stays in the search.
  read = { ...read, isFetching: true };
  await box.fill('Plan 1');
  // The arrow is waiting for rows when the 8 is typed, and this cancels the wait. The rows that
  // arrive must neither take the focus nor be opened, so the count stays at one.
  await userEvent.keyboard('{ArrowDown}8');
  read = undefined;
  await update({});
  await expect.element(box).toHaveFocus();
  expect(onOpenRow).toHaveBeenCalledOnce();
});

test('two down arrows pressed before the rows are there lead to the second one', async () => {
  const onOpenRow = vi.fn();
  const { screen, update } = await show({ onOpenRow });
  read = { data: okListResult([], 0), isFetching: true };
  await screen.getByPlaceholder('Buscar...').fill('Plan');
  // Both arrows are remembered, not just the last: they lead to index 1, and Enter opens p1.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  read = { data: okListResult(plans.slice(0, 3), 3) };
  await update({});
  expect(onOpenRow.mock.calls).toEqual([[plans[1]]]);
});

test('a click or Enter opens a row, but not from its menu; while selecting they select it', async () => {
  const onOpenRow = vi.fn();
  const { screen, press, update } = await show({ columns: withActions, onOpenRow, enableMultiRowSelection: true });
  // Exact, because the price 2 would otherwise also match 12, 20 and others.
  const priceOf = (price: string) => screen.getByRole('cell', { name: price, exact: true });
  await priceOf('2').click();
  // The click left the keyboard's place at p2, so the arrow goes on to p3 and Enter opens that.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await press('Acciones de p5');
  await screen.getByRole('menuitem', { name: 'Quitar' }).click();
  expect(onAction).toHaveBeenCalledExactlyOnceWith('remove');
  expect(onOpenRow.mock.calls).toEqual([[plans[2]], [plans[3]]]);

  await update({ enableSelection: true });
  await priceOf('2').click();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  // While selecting, a click on the link ticks its row and isn't followed, hence the empty hash
  // below. The click on the box of p5 must count once: if the row toggled it as well, the two
  // would cancel out.
  await screen.getByRole('link', { name: 'p4' }).click();
  await screen.getByRole('checkbox', { name: 'p5' }).click();
  const marked = screen.getByRole('checkbox', { checked: true }).elements();
  expect(marked.map((box) => box.ariaLabel)).toEqual(['p2', 'p3', 'p4', 'p5']);
  expect(location.hash).toBe('');
  expect(onOpenRow).toHaveBeenCalledTimes(2);
});

test('a click in which the mouse moves a little opens a row, marking its text does not', async () => {
  const onOpenRow = vi.fn();
  const name: DataTableColumn<Plan> = { accessorKey: 'name', header: 'Nombre' };
  const { screen } = await show({ columns: [name], onOpenRow });
  const text = screen.getByText('Plan 3');
  // Presses inside the text and lets go some pixels to the right. At 40 pixels this is marking
  // text; at 8 it still counts as a click, even though a letter gets marked.
  const press = (pixels: number) =>
    userEvent.dragAndDrop(text, text, { sourcePosition: { x: 18, y: 18 }, targetPosition: { x: 18 + pixels, y: 18 } });
  await press(40);
  expect(getSelection()?.toString()).not.toBe('');
  expect(onOpenRow).not.toHaveBeenCalled();
  // Cleared so that the next check of the selection speaks for the second press alone.
  getSelection()?.removeAllRanges();
  // Far enough to mark a letter, wherever it begins.
  await press(8);
  expect(getSelection()?.toString()).not.toBe('');
  expect(onOpenRow).toHaveBeenCalledOnce();
});

test('a press that slips off its control in a row opens nothing, and still ticks the box', async () => {
  const [onOpenRow, onTick, onRenew] = [vi.fn(), vi.fn(), vi.fn()];
  const box: DataTableColumn<Plan> = {
    id: 'box',
    header: '',
    cell: ({ row }) => <Checkbox aria-label={row.id} onCheckedChange={onTick} />,
  };
  const renew: DataTableColumn<Plan> = {
    id: 'renew',
    header: '',
    cell: () => <Button onClick={onRenew}>Renovar</Button>,
  };
  const { screen } = await show({ columns: [box, renew], onOpenRow });
  const slipOff = async (control: Locator, pixels: number) => {
    const { width } = control.element().getBoundingClientRect();
    const cell = page.elementLocator(control.element().closest('td')!);
    const { left } = cell.element().getBoundingClientRect();
    // The control's right edge, measured from the left of its cell. The press starts 3 pixels
    // inside that edge and ends the given distance beyond it.
    const x = control.element().getBoundingClientRect().left - left + width;
    await userEvent.dragAndDrop(cell, cell, {
      sourcePosition: { x: x - 3, y: 18 },
      targetPosition: { x: x + pixels, y: 18 },
    });
  };
  await slipOff(screen.getByRole('checkbox', { name: 'p3', exact: true }), 3);
  expect(onTick).toHaveBeenCalledOnce();
  // Let go 40 pixels away, the button isn't clicked, and the row doesn't take the click for itself
  // either.
  await slipOff(screen.getByRole('button', { name: 'Renovar' }).nth(3), 40);
  expect(onRenew).not.toHaveBeenCalled();
  expect(onOpenRow).not.toHaveBeenCalled();
});

test('a press that slips off the link of a row, or onto it, means the row; one on the link only the link', async () => {
  const onOpenRow = vi.fn();
  const { screen, update } = await show({ onOpenRow, enableMultiRowSelection: true });
  // The link changes the address of the page the tests share, and other tests expect an empty
  // hash.
  onTestFinished(() => history.replaceState(null, '', location.pathname + location.search));
  const link = screen.getByRole('link', { name: 'p3' });
  const cell = page.elementLocator(link.element().closest('td')!);
  const edge = link.element().getBoundingClientRect().right - cell.element().getBoundingClientRect().left;
  const press = (from: number, to: number) =>
    userEvent.dragAndDrop(cell, cell, {
      sourcePosition: { x: edge + from, y: 18 },
      targetPosition: { x: edge + to, y: 18 },
    });
  // One press starts on the link and ends beside it, the next the other way round. Both open the
  // row and leave the hash alone; the third, with both ends on the link, only follows it.
  await press(-3, 4);
  await press(4, -3);
  expect(onOpenRow.mock.calls).toEqual([[plans[3]], [plans[3]]]);
  expect(location.hash).toBe('');
  await press(-6, -3);
  expect(location.hash).toBe('#x');
  expect(onOpenRow).toHaveBeenCalledTimes(2);

  await update({ enableSelection: true });
  await press(-3, 4);
  await expect.element(screen.getByRole('checkbox', { name: 'p3' })).toBeChecked();
  expect(onOpenRow).toHaveBeenCalledTimes(2);
});

test('the menu of a row stays open while the columns are built anew', async () => {
  const { screen, press, update } = await show({ columns: withActions });
  await press('Acciones de p5');
  const entry = screen.getByRole('menuitem', { name: 'Quitar' });
  await expect.element(entry).toBeVisible();
  // The cells get new functions that draw the same as before. Mounted as components they would
  // count as different ones, and the open menu would be lost.
  const builtAnew = withActions.map(({ cell, ...column }) => ({
    ...column,
    cell: typeof cell === 'function' ? (context: Parameters<typeof cell>[0]) => cell(context) : cell,
  }));
  await update({ columns: builtAnew as typeof withActions });
  expect(entry.query()).not.toBeNull();
});

test('the menu of a row stays open on a computer that draws slowly', async () => {
  onTestFinished(keepFocusAfterRemovals());
  const screen = await render(
    <main>
      <QueryDataTable queryHook={usePlans} columns={withActions} />
    </main>,
  );
  // The real function is kept before the spy takes its place, because the replacement still calls
  // it, 150 ms late. Calling `window.requestAnimationFrame` there would lead back into the mock.
  const draw = window.requestAnimationFrame.bind(window);
  const frames = vi.spyOn(window, 'requestAnimationFrame');
  onTestFinished(() => frames.mockRestore());
  frames.mockImplementation((callback) => window.setTimeout(() => draw(callback), 150));
  await screen.getByRole('button', { name: 'Acciones de p0' }).click();
  await expect.poll(() => document.activeElement?.closest('[role=menu]')).not.toBeNull();
});

test('a toast leaves the pager free', async () => {
  const screen = await render(
    <Toaster>
      <div className="fixed inset-4 flex">
        <QueryDataTable queryHook={usePlans} columns={columns} />
      </div>
    </Toaster>,
  );
  // It never expires, so it is still there when the positions are measured. The table fills the
  // window, which puts the pager near the bottom edge, and the toasts have to end above it.
  toast.success('Guardado', { duration: Infinity });
  const toasts = screen.getByLabelText('Avisos');
  await expect.element(toasts).toHaveTextContent('Guardado');
  const pager = screen.getByRole('button', { name: 'Página siguiente' }).element();
  expect(toasts.element().getBoundingClientRect().bottom).toBeLessThan(pager.getBoundingClientRect().top);
});
