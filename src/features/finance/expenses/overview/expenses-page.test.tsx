/*
 * Runs the whole page in a browser over rows of a test replica and checks the figures, list,
 * charts, masking and row menus together. Most tests begin with `show`, which waits for the
 * default list, so later checks start from a known order. Rows are compared as one string of cell
 * texts, which tests their presence and their order at once.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import { todayInZone } from '@/common/days/calendar-days';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import { button, expenseRow, serverAnswering } from '../testing/expense-fixtures';
import { ExpensesPage } from './expenses-page';

const today = todayInZone('America/Mexico_City');
/**
 * Today's date puts a row in the month that the page opens with; `changes` come last, so a row can
 * override it.
 */
const row = (concept: string, changes: TestRow<'expenses'>) => expenseRow(concept, { date: today, ...changes });
const PETTY = { expense_type: 'PETTY_CASH', status: 'APPROVED', transaction_id: 't' } as const;

/**
 * The list's order comes from `created_at`, as these dates are equal. «Ñandú» is written with a
 * space and «Nube» with a «T»: compared as text, 08:00 would come out later than 09:00, so the
 * order also proves that instants are compared.
 */
const expenses = [
  row('Nómina', { amount: 900, category: 'PAYROLL', status: 'APPROVED', created_at: '2026-01-04T00:00:00Z' }),
  row('Ñandú', { ...PETTY, petty_cash_category: 'PAYROLL', created_by: 'u1', created_at: '2026-01-03 09:00:00Z' }),
  row('Nube', { amount: 5, branch_id: null, invoice_number: 'F-77', created_at: '2026-01-03T08:00:00Z' }),
  row('Ollas', { ...PETTY, status: 'CANCELLED', amount: 300, created_by: 'u1', created_at: '2026-01-01T00:00:00Z' }),
  row('De otra sucursal', { branch_id: 'b2', status: 'PAID', amount: 50 }),
  row('Del año pasado', { date: '2020-01-01', status: 'PAID' }),
];

const MASKED: AccessGrants = { finance: 'on', 'finance.expenses': 'on', 'finance.expenses.amounts': 'mask' };

/**
 * Returns a function, not a text, so that `expect.poll` can read the cells again until they match.
 */
const column = (index: number) => () =>
  [...document.querySelectorAll(`tbody td:nth-child(${index})`)].map((cell) => cell.textContent.trim()).join(' ');
const concepts = column(1);

/**
 * The expected list also shows what is left out: the other branch's expense and the one from 2020.
 * The cancelled «Ollas» stays in.
 */
async function show(options?: ScreenOptions) {
  const screen = await renderScreen(<ExpensesPage />, { rows: { expenses }, ...options });
  await expect.poll(concepts).toBe('Nómina Ñandú Nube Ollas');
  return screen;
}

/**
 * The clicks add up: naming the same header twice in a row tests both directions of its sorting.
 */
async function expectOrders(...orders: [header: string, order: string][]) {
  for (const [header, order] of orders) {
    await button(header).click();
    await expect.poll(concepts).toBe(order);
  }
}

test("the figures cover every branch, the list this one's and the gym's; a failed read is no zero", async () => {
  serverAnswering();
  const { replica } = await show();
  // The total is 900 + 100 + 50 from three expenses, the other branch's included. The cancelled
  // 300 isn't counted, and the pending 5 stands apart. In the chart, «Nómina» joins the general
  // 900 and the petty cash 100.
  const total = page.getByRole('group', { name: 'Total Gastos' });
  await expect.element(total).toHaveTextContent('$1,050.003 gastos registrados+ $5.00 pendientes de aprobar (1)');
  await page.getByRole('tab', { name: 'Gráficas' }).click();
  await expect.element(page.getByRole('table', { name: 'Gastos por Categoría' })).toHaveTextContent('Nómina$1,000.00');

  // The charts tab is still open, so the two messages awaited below are those of its two cards.
  await replica.failReads('expenses');
  await expect.element(total).toHaveTextContent('No se pudo calcular');
  await expect.poll(() => page.getByText('No se pudieron leer los gastos').elements()).toHaveLength(2);
});

test('it sorts in Spanish with missing values last, filters by label and searches invoice numbers', async () => {
  await show();
  // «Ñ» is a letter of its own after «N», so «Ñandú» follows «Nube». Under «Sucursal», «Nube» has
  // no branch and stays last in both directions.
  await expectOrders(
    ['Concepto', 'Nómina Nube Ñandú Ollas'],
    ['Sucursal', 'Nómina Ñandú Ollas Nube'],
    ['Sucursal', 'Nómina Ñandú Ollas Nube'],
  );
  await page.getByPlaceholder('Buscar...').fill('f-7');
  await expect.poll(concepts).toBe('Nube');
  await page.getByPlaceholder('Buscar...').fill('');
  await button('Filtrar Categoría').click();
  await page.getByRole('dialog').getByText('Nómina').click();
  await button('Aplicar').click();
  await expect.poll(concepts).toBe('Nómina Ñandú');
});

test("masked amounts show neither in a cell, the sort order, the figures nor the charts; one's own do", async () => {
  await show({ grants: MASKED });
  // The user's own «Ñandú» and «Ollas» keep their amounts; the other two are masked.
  expect(column(3)()).toBe('***** $100.00 ***** $300.00');
  await button('Importe').click();
  // Either direction may come first, so both orders of the user's own rows pass. The second click
  // must swap them, with the masked rows last again.
  await expect.poll(concepts).toMatch(/^(Ñandú Ollas|Ollas Ñandú) Nómina Nube$/);
  const first = concepts();
  await button('Importe').click();
  await expect.poll(concepts).not.toBe(first);
  expect(concepts()).toMatch(/Nómina Nube$/);

  await page.getByRole('tab', { name: 'Gráficas' }).click();
  await expect.element(page.getByText('tu rol no los incluye')).toBeVisible();
  // The list, with the user's own amounts, leaves a frame after the charts appear.
  await expect.poll(concepts).toBe('');
  expect(document.body.textContent).not.toMatch(/\$|gastos registrados/);
});

test.each([
  [['cash_cut', 'read'], []],
  [['expenses', 'read'], ['Tu perfil sólo muestra los gastos que registraste tú. Puede haber otros.']],
  [
    ['expenses', 'update'],
    ['Tu perfil sólo muestra los gastos que registraste tú y los programados de tu sucursal. Puede haber otros.'],
  ],
] as const)('whoever is sent only some of the expenses is told so: %j', async ([module, accessLevel], notices) => {
  const session = { permissions: [{ module, accessLevel, description: null }] };
  await renderScreen(<ExpensesPage />, { grants: MASKED, session });
  // Waiting for the empty list first gives the notice time to appear; otherwise the case that
  // expects none could pass too early.
  await expect.element(page.getByText('Sin resultados')).toBeVisible();
  const shown = page.getByText('Tu perfil sólo muestra').elements();
  expect(shown.map(({ textContent }) => textContent)).toEqual(notices);
});

test('a row offers to cancel money that left, to delete what was never paid, and neither once cancelled', async () => {
  const requests = serverAnswering();
  await show();
  const openMenuOf = (concept: string) => page.getByRole('row', { name: concept }).getByRole('button').click();
  // «Ñandú» comes last because its menu must still be open for the cancellation after the loop.
  for (const [concept, entries] of [
    ['Nube', 'Ver detallesEditarEliminar'],
    ['Ollas', 'Ver detalles'],
    ['Ñandú', 'Ver detallesEditarCancelar gasto'],
  ] as const) {
    // The previous menu must be gone before the next opens, or the check could read the old one.
    // The anchored pattern below also fails on an entry too many.
    await userEvent.keyboard('{Escape}');
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
    await openMenuOf(concept);
    await expect.element(page.getByRole('menu')).toHaveTextContent(new RegExp(`^${entries}$`));
  }
  await page.getByRole('menuitem', { name: 'Cancelar gasto' }).click();
  await button('Cancelar gasto').click();
  await expect.element(page.getByText('Gasto anulado.')).toBeVisible();
  expect(requests).toMatchObject([{ key: 'expense-cancel:Ñandú' }]);
});
