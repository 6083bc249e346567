/*
 * Renders the page of one expense in a browser over a local replica and checks its buttons, facts,
 * history and what its dialogs send. The show function stores the expense "Renta" and waits for
 * its heading, after which a test can read the action bar or press a button and confirm in the
 * dialog. Approving, rejecting and cancelling are followed through the requests that
 * serverAnswering collects, so it is called before show; deleting is followed through the
 * replica's writes. Syncing or updating rows while a dialog is open plays the part of a change
 * made elsewhere.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import { button, drawerRows, expenseRow, serverAnswering } from '../testing/expense-fixtures';
import { ExpenseDetailPage } from './expense-detail-page';

async function show(expense: TestRow<'expenses'>, options: ScreenOptions = {}) {
  // The expense comes last in the spread, so it replaces any expenses in options.rows and keeps
  // the other tables.
  const rows = { ...options.rows, expenses: [expenseRow('Renta', expense)] };
  const screen = await renderScreen(<ExpenseDetailPage id="Renta" />, { ...options, rows });
  // Until the row is read the title is "Gasto" and there is no bar. Waiting for the concept lets
  // the tests read bar.element() at once.
  await expect.element(page.getByRole('heading', { name: 'Renta' })).toBeVisible();
  return screen;
}

/**
 * A locator searches when it is used, so it can be made once, before anything is rendered.
 */
const bar = page.getByRole('group', { name: 'Acciones del gasto' });
const PAID_AT = '2026-03-09T18:00:00Z';

/**
 * Searches inside the dialog, because the button that opened it can bear the same name, as
 * "Cancelar Gasto" does.
 */
async function confirm(name: string, title: string) {
  await page.getByRole('dialog', { name: title }).getByRole('button', { name, exact: true }).click();
}

// The pairs differ in one fact at a time: an order turns "Eliminar" into "Cancelar Gasto", and a
// transaction does away with paying and deleting an approved expense.
test.each<[TestRow<'expenses'>, string]>([
  [{ status: 'PENDING' }, 'Editar, Aprobar, Rechazar, Eliminar'],
  [{ status: 'PENDING', purchase_order_id: 'o' }, 'Editar, Aprobar, Rechazar, Cancelar Gasto'],
  [{ status: 'APPROVED' }, 'Marcar como Pagado, Eliminar'],
  [{ status: 'APPROVED', transaction_id: 't' }, 'Cancelar Gasto'],
  [{ status: 'PAID', paid_at: PAID_AT }, 'Cancelar Gasto'],
  [{ status: 'REJECTED' }, 'Eliminar'],
  [{ status: 'CANCELLED', transaction_id: 't' }, ''],
])('%o offers "%s"', async (expense, offered) => {
  await show(expense);
  // Joining the texts checks order and absence together; a bar without buttons gives an empty
  // string.
  expect([...bar.element().querySelectorAll('button')].map(({ textContent }) => textContent).join(', ')).toBe(offered);
});

// Midnight UTC of 5 March is still 18:00 of the 4th in a zone six hours behind, so converting this
// date like an instant would show the day before.
test('a date that carries a time stays the day that it names', async () => {
  await show({ date: '2026-03-05T00:00:00.000Z' });
  await expect.element(page.getByLabelText('Datos del gasto')).toHaveTextContent('Fecha del gasto5 mar 2026');
});

test('a reader gets no button and no amount', async () => {
  await show({}, { grants: { finance: 'on', 'finance.expenses': 'on', 'finance.expenses.amounts': 'mask' } });
  expect([bar.element().textContent, document.body.textContent.includes('$100')]).toEqual(['', false]);
});

// The last number counts the different keys over both sends: approving and rejecting take a new
// key each time, while cancelling repeats the first one.
test.each([
  ['Aprobar', 'Aprobar Gasto', '/Renta/approve', { comments: 'Gasto aprobado' }, 2],
  ['Rechazar', 'Rechazar Gasto', '/Renta/reject', { comments: 'Gasto rechazado' }, 2],
  ['Cancelar Gasto', 'Cancelar Gasto', '/Renta/cancel', {}, 1],
])('"%s" with a blank comment, sent again after a lost answer', async (name, title, path, body, keys) => {
  const requests = serverAnswering('lost');
  await show({ purchase_order_id: 'o' });
  await button(name).click();
  // Two spaces count as no comment, so the default texts go out, or an empty body when cancelling.
  await page.getByRole('textbox').fill('  ');
  await confirm(name, title);
  await expect.element(page.getByRole('alert')).toHaveTextContent('No hubo respuesta del servidor');
  await confirm(name, title);
  // The field disappears with its dialog, which shows that the second send was answered and both
  // requests can be compared.
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
  expect(requests.map((request) => [request.path, request.body])).toEqual([0, 1].map(() => [path, body]));
  expect(new Set(requests.map(({ key }) => key)).size).toBe(keys);
});

test('money does not return to a cut whose close still waits for its upload', async () => {
  const requests = serverAnswering();
  const { replica } = await show({ status: 'APPROVED', session_id: 's', transaction_id: 't' }, { rows: drawerRows() });
  // Closes the cut in the replica alone. The empty list of requests below shows that the refusal
  // comes before anything is sent.
  await replica.adapter.execute("UPDATE cash_register_sessions SET status = 'CLOSED'");
  await button('Cancelar Gasto').click();
  await confirm('Cancelar Gasto', 'Cancelar Gasto');
  await expect.element(page.getByRole('alert')).toHaveTextContent('todavía no llega al servidor');
  expect(requests).toEqual([]);
});

test('deleting returns to the list, but is refused once the money has left', async () => {
  const { replica, history } = await show({});
  await button('Eliminar').click();
  // The money leaves while the dialog is already open, so its button can't prevent the deletion:
  // the check has to happen on confirming.
  await replica.sync({ expenses: [{ id: 'Renta', transaction_id: 't' }] });
  await confirm('Eliminar', 'Eliminar Gasto');
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('No se pueden eliminar gastos que ya han sido pagados');

  // With the transaction gone again, the same open dialog succeeds. The single DELETE at the end
  // shows that the refused attempt wrote nothing.
  await replica.sync({ expenses: [{ id: 'Renta', transaction_id: null }] });
  await confirm('Eliminar', 'Eliminar Gasto');
  await expect.poll(() => history?.at(-1)).toBe('/expenses');
  expect(await replica.writes()).toMatchObject([{ op: 'DELETE', id: 'Renta' }]);
});

// The two dates are stored in different shapes. Compared as text, the space in "2026-03-09
// 18:00:00Z" sorts before the "T" of the 17:00 entry and would make the later one look older.
test("the history is newest first in the gym's time, also with an unknown user or action; a failure is not empty", async () => {
  serverAnswering();
  const { replica } = await show(
    {},
    {
      rows: {
        users: [{ id: 'u2', name: 'ana', last_name: null }],
        expenseHistory: [
          { expense_id: 'Renta', changed_by: 'u2', action: 'CREATED', change_date: '2026-03-09T17:00:00.000Z' },
          {
            expense_id: 'Renta',
            changed_by: 'x',
            action: 'MOVED',
            change_date: '2026-03-09 18:00:00Z',
            comments: 'ya',
          },
        ],
      },
    },
  );
  const entries = page.getByRole('list', { name: 'Historial del gasto' }).getByRole('listitem');
  // The text begins with the avatar's initials: "??" for an unknown user, and "A" before "ana" in
  // the next entry. 18:00 UTC reads 12:00 in the gym's zone.
  await expect.element(entries.nth(0)).toHaveTextContent(/^\?\?Usuario desconocido moved9 mar 2026, 12:00"ya"$/);
  await expect.element(entries.nth(1)).toHaveTextContent(/^Aana creó este gasto9 mar 2026, 11:00$/);
  await replica.failReads('expenseHistory');
  await expect.element(page.getByRole('alert')).toHaveTextContent('Error al cargar el historial');
});
