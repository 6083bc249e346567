/*
 * Renders the whole page in a browser, over a local replica filled with rows and a replaced fetch.
 * Both cards are on the screen in every test, so a test of the local list usually sets an answer
 * of the server as well, and does so before rendering. Afterwards the tests act through buttons or
 * keyboard, or change the replica, and check the texts, the focus and the stored rows.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { replicaWithStatus } from '@/common/testing/test-replica';
import type { TestRow } from '@/common/testing/test-rows';
import { SyncErrorsPage } from './sync-errors-page';

type Letter = TestRow<'uploadDeadLetters'>;

/**
 * One refused change whose record has the same id as the entry. The position in "cba" gives the
 * seconds: a gets 02, b 01 and c 00. Any other id gives -1 and an invalid time, so such a letter
 * must bring its own created_at.
 */
const letter = (id: string, status: Letter['status']): Letter => ({
  id,
  transaction_id: '1',
  table_name: 'products',
  op_type: 'PUT',
  row_id: id,
  status_code: 409,
  error_message: null,
  ops_json: `[{"table":"products","op":"PUT","id":"${id}","opData":{"name":"Agua"}}]`,
  status,
  // The list shows the newest first: a, b, c.
  created_at: `2026-12-26T18:00:0${'cba'.indexOf(id)}.000Z`,
  retried_at: status === 'retried' ? '2026-12-26T19:00:00.000Z' : null,
});

const fetched = vi.fn<typeof fetch>();
/**
 * Each call gets the same Response, whose body can be read only once; a test in which the page
 * asks again has to set a new answer.
 */
const answer = (status: number, body: unknown) => fetched.mockResolvedValue(Response.json(body, { status }));

beforeEach(() => {
  // The mock is shared by the whole module; without the reset, answers and recorded calls of one
  // test would reach the next.
  fetched.mockReset();
  vi.spyOn(window, 'fetch').mockImplementation(fetched);
  // Several tests provoke failures on purpose, and their messages would fill the output.
  for (const level of ['error', 'warn', 'debug'] as const) vi.spyOn(console, level).mockReturnValue();
});

/**
 * The options are spread last, so rows given there would replace the letters.
 */
async function open(uploadDeadLetters: Letter[], options?: ScreenOptions) {
  const screen = await renderScreen(<SyncErrorsPage />, { rows: { uploadDeadLetters }, ...options });
  // Reads the buttons anew at each call, in document order. The copy buttons are left out because
  // they are no action on a change.
  const buttons = () =>
    [...document.querySelectorAll('li button')].map((button) => button.textContent).filter((name) => name !== 'Copiar');
  return { screen, buttons, replica: screen.replica };
}

test('a list that could not be read never looks as if all were well', async () => {
  // The list may come wrapped in data, as here, or as a bare array, as in the test of the full
  // list.
  answer(200, { data: [] });
  const { screen } = await open([], { unreadable: ['uploadDeadLetters'] });
  await expect.element(screen.getByText(READ_FAILED_TEXT)).toBeVisible();
  // query() looks once and doesn't wait, so this means something only after the failure text has
  // appeared.
  expect(screen.getByText(/^Todo en orden/).query()).toBeNull();
  await expect.element(screen.getByText(/^Nada pendiente: en los últimos 30 días/)).toBeVisible();
});

test('all is well only when nothing waits; what holds the queue up is named, with its time and the reason', async () => {
  answer(200, { data: [] });
  const since = '2026-12-26T18:30:00Z';
  const stuckUpload = { tableName: 'products', opType: 'PATCH', since, statusCode: 500 };
  const replica = await replicaWithStatus({ stuckUpload }, { products: [{ id: 'agua' }, { id: 'barra' }] });
  // Without a WHERE the update touches both products, which makes the two waiting changes expected
  // below.
  await replica.adapter.execute(`UPDATE products SET name = 'Agua 1 L'`);
  const screen = await renderScreen(<SyncErrorsPage />, { replica });
  await expect.element(screen.getByText('2 cambios esperan su envío.')).toBeVisible();
  // 18:30 UTC reads 10:30 in the computer's zone. The sales further down show the same instant as
  // 12:30, the gym's time.
  await expect.element(screen.getByText(/^No se puede enviar el producto del 26\/12\/2026 10:30/)).toBeVisible();
  await expect.element(screen.getByText(/^El servidor responde con el error 500\./)).toBeVisible();
  expect(screen.getByText(/^Todo en orden/).query()).toBeNull();
});

test('what may be missing after damage is said with its time and file until somebody has read it', async () => {
  answer(200, { data: [] });
  const file = 'C:\\Nubo\\korvane.powersync.db.corrupto-1';
  const { screen } = await open([
    { id: 'm', status: 'missing', created_at: '2026-12-26T18:30:00Z', error_message: file },
  ]);
  const title = screen.getByText('Pueden faltar cambios hechos en esta computadora desde el 26/12/2026 10:30');
  await expect.element(title).toBeVisible();
  await expect.element(screen.getByText(/korvane\.powersync\.db\.corrupto-1/)).toBeVisible();
  // An entry about possible loss must not be counted among the settled changes.
  expect(screen.getByText('1 cambio ya resuelto.').query()).toBeNull();
  await screen.getByRole('button', { name: 'Ya lo revisé' }).click();
  await expect.element(title).not.toBeInTheDocument();
});

test('each change offers what can still be done with it, and discarding asks first', async () => {
  answer(200, { data: [] });
  const { screen, buttons, replica } = await open([
    letter('a', 'pending'),
    letter('b', 'orphaned'),
    letter('c', 'retried'),
  ]);
  await expect.element(screen.getByText('1 cambio pendiente de 3.')).toBeVisible();
  // The pending change gives the first two buttons, the orphaned one the last, and the one already
  // sent again none.
  expect(buttons()).toEqual(['Reintentar', 'Descartar', 'Descartar']);

  await screen.getByRole('button', { name: 'Descartar' }).first().click();
  const dialog = screen.getByRole('alertdialog');
  await expect.element(dialog.getByText('¿Descartar este cambio?')).toBeVisible();
  // Reads the replica and not the screen, to prove what was stored.
  const discarded = async () =>
    (await replica.rows('uploadDeadLetters')).filter(({ status }) => status === 'discarded');
  // Opening the dialog must not have written anything yet.
  expect(await discarded()).toEqual([]);
  // Searched within the dialog, as the rows behind it have buttons of the same name.
  await dialog.getByRole('button', { name: 'Descartar' }).click();
  await expect.element(screen.getByText('Registro descartado.').first()).toBeVisible();
  expect(await discarded()).toMatchObject([{ id: 'a' }]);
});

test('each refused change names its record, or whose it is, above the reason', async () => {
  answer(200, { data: [] });
  type Op = [table: string, op: 'PUT' | 'PATCH' | 'DELETE', id: string, opData?: object];
  // An empty text means that no name is shown. Names may come through links: m1 leads to u1, Ana
  // Ruiz. User u2 is not in the replica, so Beto Paz can come only from the operations sent
  // together. "borrado" is in neither place, and an unknown table gets no name even though its
  // data has one.
  const cases: [ops: Op[], text: string][] = [
    [[['products', 'PATCH', 'agua', { sale_price: 9 }]], 'Agua 1 L'],
    [[['EXPENSES', 'DELETE', 'luz']], 'Recibo de luz'],
    [[['LOCKERS', 'PATCH', 'l7', {}]], '7'],
    [[['members', 'PATCH', 'm1', {}]], 'Ana Ruiz'],
    [[['employee_attendance', 'PUT', 'turno', { employee_id: 'e1' }]], 'Ana Ruiz'],
    [[['sale_payments', 'PUT', 'abono', { sale_id: 'v1' }]], 'QRO-7'],
    [
      [
        ['members', 'PUT', 'm2', { user_id: 'u2' }],
        ['USERS', 'PUT', 'u2', { name: 'Beto', last_name: 'Paz' }],
      ],
      'Beto Paz',
    ],
    [[['products', 'PATCH', 'borrado', { sale_price: 9 }]], ''],
    [[['de_otra_version', 'PATCH', 'x', { name: 'X' }]], ''],
  ];
  // The seconds fall from 59 as the index rises, so the newest-first list keeps the order of the
  // cases. The first operation stands for the whole entry.
  const uploadDeadLetters = cases.map(([ops], at) => ({
    ...letter(String(at), 'pending'),
    created_at: `2026-12-26T18:00:${59 - at}.000Z`,
    table_name: ops[0]![0],
    op_type: ops[0]![1],
    row_id: ops[0]![2],
    ops_json: JSON.stringify(ops.map(([table, op, id, opData = null]) => ({ table, op, id, opData }))),
  }));
  await renderScreen(<SyncErrorsPage />, {
    rows: {
      uploadDeadLetters,
      users: [{ id: 'u1', name: 'Ana', last_name: 'Ruiz' }],
      members: [{ id: 'm1', user_id: 'u1' }],
      employees: [{ id: 'e1', user_id: 'u1' }],
      products: [{ id: 'agua', name: 'Agua 1 L' }],
      expenses: [{ id: 'luz', concept: 'Recibo de luz' }],
      lockers: [{ id: 'l7', number: '7' }],
      sales: [{ id: 'v1', folio: 'QRO-7', user_id: 'u1' }],
    },
  });
  // Takes the paragraphs between the first one and the reason, which is where the name belongs;
  // with nothing between them the result is an empty text, as two cases expect.
  const namesAboveReason = () =>
    [...document.querySelectorAll('li')].map((item) => {
      const lines = [...item.querySelectorAll('p')].map((line) => line.textContent);
      const reason = lines.findIndex((line) => line.startsWith('El registro cambió en el servidor'));
      return lines.slice(1, reason).join();
    });
  // Polled because the names may arrive later than the rows.
  await expect.poll(namesAboveReason).toEqual(cases.map(([, name]) => name));
});

test('names that could not be read hide no refused change', async () => {
  answer(200, { data: [] });
  const { screen } = await open([letter('a', 'pending')], { unreadable: ['products'] });
  await expect.element(screen.getByText('No se pudo crear el producto')).toBeVisible();
  await expect.element(screen.getByText(/No se pudo leer de quién o de qué son\./)).toBeVisible();
});

test('a refused person is named with their sale, as long as that names them', async () => {
  answer(200, { data: [] });
  const ops = [{ table: 'USERS', op: 'PUT', id: 'u1', opData: { name: 'Ana', last_name: null } }];
  const person = { ...letter('a', 'pending'), table_name: 'USERS', ops_json: JSON.stringify(ops) };
  const sale = { id: 'v', folio: 'QRO-7', total: 5400, status: 'COMPLETED' as const };
  // All three entries carry the same person, but the locator below has to match a single note. So
  // neither the unanswered entry nor the settled one may show it.
  const { screen, replica } = await open([
    person,
    // The first is still to be answered, the second was settled.
    { ...person, id: 'b', status_code: 0 },
    { ...person, id: 'c', status: 'retried' },
  ]);
  await replica.sync({ sales: [{ ...sale, user_id: 'u1' }] });
  const note = screen.getByText(/^Cliente: Ana\./);
  await expect.element(note).toHaveTextContent('Lo que se le cobró (venta #QRO-7 de $5,400.00) queda');
  // The same sale loses its customer, so the note can no longer name it and has to speak of
  // "Cliente general".
  await replica.sync({ sales: [{ ...sale, user_id: null }] });
  await expect.element(note).toHaveTextContent('Si se le cobró algo, queda para «Cliente general»: anula la venta');
});

test('the keyboard goes on with the next change when one was sent again, and stays where one was not', async () => {
  answer(200, []);
  const { screen, replica } = await open([letter('a', 'pending'), letter('b', 'pending')]);
  // Finds the button by position at each use, so index 0 means another entry once the first has
  // lost its button.
  const retry = (index: number) => screen.getByRole('button', { name: 'Reintentar' }).nth(index);
  await expect.element(retry(1)).toBeVisible();
  // The first attempt has to fail, to show that the focus then stays on the same button.
  replica.failWrites('disk full');
  retry(0).element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('No se pudo re-encolar la transacción').first()).toBeVisible();
  await expect.element(retry(0)).toHaveFocus();

  replica.repair();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Reintentado', { exact: true })).toBeVisible();
  // The first entry stays in the list but its button is gone, so SyncIssueList moves on to index 0
  // + 1. The second entry's button is now the first one left.
  await expect.element(retry(0)).toHaveFocus();
});

test('who may only look sees no actions, and the server is not asked for what they may not see', async () => {
  // Only the permission to see the page is granted, neither the one for the actions nor the one
  // for the server's list. No answer is set, as no request may be made.
  const { screen, buttons } = await open([letter('a', 'pending')], { grants: { 'settings.sync_errors': 'on' } });
  await expect.element(screen.getByText('No se pudo crear el producto')).toBeVisible();
  await expect.element(screen.getByText('Tu usuario no puede ver esta lista')).toBeVisible();
  expect(buttons()).toEqual([]);
  expect(fetched).not.toHaveBeenCalled();
});

// Status 0 stands for a request that got no answer.
test.each([
  [404, 'El servidor todavía no ofrece esta consulta', false],
  [500, 'El servidor tuvo un problema al responder', true],
  [0, 'Sin conexión con el servidor', true],
])('an answer %i of the server says "%s"', async (status, title, mayRetry) => {
  // fetch rejects with a TypeError when the network fails, whereas an error status still resolves.
  if (status) answer(status, {});
  else fetched.mockRejectedValue(new TypeError('Failed to fetch'));
  const { screen } = await open([]);
  await expect.element(screen.getByText(title)).toBeVisible();
  // There are no local changes here, so a retry button can come only from the notice of the
  // server's card.
  expect(screen.getByRole('button', { name: 'Reintentar' }).elements()).toHaveLength(mayRetry ? 1 : 0);
  await expect.element(screen.getByText(/^Todo en orden/)).toBeVisible();
});

test('a full list of the server says that there is more', async () => {
  const drop = {
    reason: 'SALE_DEGRADED',
    tableName: 'sales',
    rowId: 's',
    opType: 'PUT',
    opCount: 1,
    clientType: 'web',
  };
  // Exactly as many rows as the limit, each with its own id because the list uses it as key.
  // "ayer" is no date and is expected on the screen unchanged.
  answer(
    200,
    Array.from({ length: 100 }, (_, id) => ({ ...drop, id: String(id), createdAt: 'ayer', occurredAt: 'ayer' })),
  );
  const { screen } = await open([]);
  await expect.element(screen.getByText(/^100 pendientes de reparar de 100\. Se muestran las 100 más/)).toBeVisible();
  await expect.element(screen.getByText('ayer · desde el navegador').first()).toBeVisible();
  // Also fixes the period asked for at first and the limit that the summary relies on.
  expect(fetched.mock.calls[0]![0]).toMatch(/\/sync-telemetry\/drops\?days=30&limit=100$/);
});

test('what is to be repaired by hand names its record, and its sale as the list of sales does, also by a line or a payment of it', async () => {
  const drop = (id: string, tableName: string, rowId: string) => ({
    id,
    reason: 'SETTLE_FAILED',
    tableName,
    rowId,
    opType: 'PUT',
    opCount: 1,
    createdAt: '2026-12-26T18:40:00Z',
    occurredAt: '2026-12-26T18:40:00Z',
  });
  // In order: a sale itself, a line of v2, a payment of v3, a sale this computer doesn't have, and
  // a product. The first three must end in a folio, the fourth in none, the last in its name.
  answer(200, [
    drop('1', 'sales', 'v1'),
    drop('2', 'sale_details', 'l2'),
    drop('3', 'sale_payments', 'p3'),
    drop('4', 'sales', 'elsewhere'),
    drop('5', 'products', 'agua'),
  ]);
  const created_at = '2026-12-26 18:30:00.27Z';
  const screen = await renderScreen(<SyncErrorsPage />, {
    rows: {
      users: [{ id: 'u1', name: 'Ana', last_name: 'Ruiz' }],
      members: [{ id: 'm1', user_id: 'u1' }],
      products: [{ id: 'agua', name: 'Agua 1 L' }],
      sales: [
        { id: 'v1', folio: 'QRO-7', user_id: 'u1', created_at },
        { id: 'v3', folio: 'QRO-9', user_id: null, notes: 'Señora del 3', created_at },
      ],
      salePayments: [{ id: 'p3', sale_id: 'v3' }],
      salesPublic: [{ id: 'v2', folio: 'QRO-8', user_id: null, created_at }],
      saleDetailsPublic: [{ id: 'l2', sale_id: 'v2' }],
    },
  });
  const rows = screen.getByRole('listitem');
  await expect.element(rows.nth(0)).toHaveTextContent('Folio #QRO-7 · 26 dic 2026, 12:30 · Ana Ruiz');
  await expect.element(rows.nth(1)).toHaveTextContent('Folio #QRO-8 · 26 dic 2026, 12:30 · Cliente general');
  await expect.element(rows.nth(2)).toHaveTextContent('Folio #QRO-9 · 26 dic 2026, 12:30 · Señora del 3');
  await expect.element(rows.nth(3)).not.toHaveTextContent('#');
  await expect.element(rows.nth(4)).toHaveTextContent('Agua 1 L');
});

test('sales that could not be read are not left out without a word', async () => {
  const drop = { id: '1', reason: 'SETTLE_FAILED', tableName: 'sales', rowId: 'v1', opType: 'PUT', opCount: 1 };
  answer(200, [{ ...drop, createdAt: 'ayer', occurredAt: 'ayer' }]);
  // The drop itself comes from the server, so it is still listed and counted when the local sales
  // can't be read.
  const { screen } = await open([], { unreadable: ['sales'] });
  await expect.element(screen.getByText(/^1 pendiente de reparar de 1\. No se pudo leer a qué ventas/)).toBeVisible();
});
