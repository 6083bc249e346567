/*
 * Drives the whole day-sales page in a browser against a test replica, from what the cashier
 * presses to the rows that are written. `showSales` builds one open drawer with six sales and
 * waits for the list; the tests then sync changes into the replica and read the folios on screen.
 * They cover sorting with masked amounts, tabs, keyboard focus, layout, debts from other drawers,
 * and the texts that say whose cash is moved. Most depend on the starting order #A #B #C #D.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { AccessGrants } from '@/common/access/effective-access';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import type { UnknownCode } from '@main/powersync/tables/define-table';
import { DaySalesPage } from './day-sales-page';

/**
 * A completed, fully paid sale in drawer 's' whose id equals its folio; `changes` comes last and
 * overrides anything. The minute is 99 minus the letter's code: A (65) gives 16:34, B gives 16:33,
 * J (74) gives 16:25. Two digits are needed for a valid time, which capital letters give.
 */
const sale = (folio: string, cashier: string, total: number, changes: TestRow<'sales'> = {}): TestRow<'sales'> => ({
  id: folio,
  folio,
  cashier_user_id: cashier,
  session_id: 's',
  branch_id: 'b1',
  status: 'COMPLETED',
  payment_status: 'paid',
  total,
  paid_amount: total,
  // Later letters are older.
  created_at: `2026-03-10T16:${99 - folio.charCodeAt(0)}:00.000Z`,
  ...changes,
});

/**
 * Sees the drawer's figures, but a colleague's sale amounts come masked. What isn't listed here,
 * such as settling expenses, isn't granted.
 */
const CASHIER: AccessGrants = {
  sales: 'on',
  'sales.day_sales': 'on',
  'sales.day_sales.cut_figures': 'on',
  'sales.day_sales.sale_amounts': 'mask',
};

/**
 * The drawer is u1's, the user of these tests, while B and D were sold by u2. That split is what
 * the masking relies on. F is pending and E cancelled, so that each of the other two tabs has a
 * sale to show.
 */
async function showSales(grants: AccessGrants | 'all' = CASHIER) {
  const screen = await renderScreen(<DaySalesPage />, {
    grants,
    rows: {
      cashRegisterSessions: [{ id: 's', user_id: 'u1', branch_id: 'b1', register_id: 'MAIN-REGISTER', status: 'OPEN' }],
      sales: [
        sale('A', 'u1', 100),
        sale('B', 'u2', 900),
        sale('C', 'u1', 25),
        sale('D', 'u2', 5),
        sale('F', 'u1', 60, { status: 'PENDING', payment_status: 'pending', paid_amount: 0, remaining_amount: 60 }),
        sale('E', 'u1', 40, { status: 'CANCELLED' }),
      ],
    },
  });
  // Reads the first cell of each body row as one string, so that order and content are checked
  // together. An empty table yields its "Sin resultados" text instead.
  const folios = () =>
    [...screen.container.querySelectorAll('tbody td:first-child')].map((cell) => cell.textContent).join(' ');
  // Waits for the completed sales before any test acts. F and E are missing because they belong to
  // other tabs.
  await expect.poll(folios).toBe('#A #B #C #D');
  return { screen, folios };
}

// Ascending by total, the masked B and D tie below everything and come first, then C with 25 and A
// with 100. Descending gives #A #C #B #D: B stays before D although it is worth 900 against 5, so
// flipping the order tells nothing about them.
test("the headers sort, and a colleague's masked amounts keep their order in both directions", async () => {
  const { screen, folios } = await showSales();
  for (const [header, order] of [
    ['Total', '#B #D #C #A'],
    ['Total', '#A #C #B #D'],
    ['Pagado', '#B #D #C #A'],
    ['Hora', '#D #C #B #A'],
  ] as const) {
    // The clicks build on each other: the second on Total turns it descending, and moving to
    // Pagado starts ascending again.
    await screen.getByRole('button', { name: header }).click();
    await expect.poll(folios).toBe(order);
  }
});

test('the keyboard goes from the search to a sale, opens it and comes back', async () => {
  const { screen } = await showSales();
  // Nothing is clicked first, so this also proves that the search has the focus from the start.
  // Three steps down pass A and B and stop at C.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(screen.getByRole('dialog', { name: 'Venta C' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('row', { name: '#C' })).toHaveFocus();
});

test('sales in a state of a newer server have a tab of their own, and are neither paid nor owed', async () => {
  const { screen, folios } = await showSales('all');
  // The casts let in codes that the row types don't know. `remaining_amount` is 70 on purpose: an
  // amount left over must not be enough to offer a payment.
  const newer = { status: 'REFUNDED' as UnknownCode, payment_status: 'refunded' as UnknownCode, remaining_amount: 70 };
  await screen.replica.sync({ sales: [sale('G', 'u1', 70, newer)] });
  await screen.getByRole('tab', { name: 'REFUNDED' }).click();
  await expect.poll(folios).toBe('#G');
  await expect.element(screen.getByRole('cell', { name: 'REFUNDED' })).toBeVisible();
  await screen.getByRole('button', { name: 'Acciones de la venta G' }).click();
  // Seeing this item first proves that the menu is open; otherwise the absence checked next would
  // hold before anything had appeared.
  await expect.element(screen.getByRole('menuitem', { name: 'Ver Detalles' })).toBeVisible();
  await expect.element(screen.getByRole('menuitem', { name: 'Registrar Pago' })).not.toBeInTheDocument();
});

// B keeps its status COMPLETED and changes only in its payments, 400 of 900. What is owed decides
// the tab, so B has to leave one list and join the other, and the count falls from 4 to 3.
test('a completed sale of which one payment was undone is listed once, among those that are owed', async () => {
  const { screen, folios } = await showSales('all');
  await expect.element(screen.getByRole('tab', { name: 'Completadas' })).toHaveTextContent('4');
  await screen.replica.sync({
    sales: [sale('B', 'u2', 900, { payment_status: 'partial', paid_amount: 400, remaining_amount: 500 })],
  });
  await expect.poll(folios).toBe('#A #C #D');
  await expect.element(screen.getByRole('tab', { name: 'Completadas' })).toHaveTextContent('3');
  await screen.getByRole('tab', { name: 'Pendientes' }).click();
  await expect.poll(folios).toBe('#B #F');
});

test('the tabs and the figures toggle keep the focus, also when they are pressed twice', async () => {
  const { screen, folios } = await showSales();
  await screen.getByRole('tab', { name: 'Canceladas' }).click();
  await expect.poll(folios).toBe('#E');
  await expect.element(screen.getByRole('tab', { name: 'Canceladas' })).toHaveFocus();

  await screen.getByRole('button', { name: 'Mostrar' }).hover();
  await expect.element(screen.getByText('Mostrar indicadores')).toBeVisible();
  // The second click of the pair must not undo the first: the figures end up shown, and the
  // button, now named "Ocultar", still has the focus.
  await screen.getByRole('button', { name: 'Mostrar' }).dblClick();
  await expect.element(screen.getByRole('button', { name: 'Ocultar' })).toHaveFocus();
});

// The payment dialog takes the place of the detail, so the button that opened it is gone by the
// time Escape is pressed. The focus has to fall back to the row, or a keyboard user would lose
// their place in the list.
test("leaving a payment that was started from a sale's detail returns the focus to the sale's row", async () => {
  const { screen } = await showSales('all');
  await screen.getByRole('tab', { name: 'Pendientes' }).click();
  await screen.getByText('#F').click();
  await screen.getByRole('button', { name: 'Registrar abono' }).click();
  await expect.element(screen.getByLabelText('Monto a Pagar')).toHaveFocus();
  await expect.element(screen.getByText('Venta F')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('row', { name: '#F' })).toHaveFocus();
});

test('showing the figures on a reception screen neither narrows their tiles nor cuts a label', async () => {
  const { screen } = await showSales('all');
  // What the sidebar leaves.
  screen.container.style.width = '1092px';
  // One large payment per method fills several tiles with long figures, the case in which a label
  // would be squeezed.
  await screen.replica.sync({
    salePayments: (['CASH', 'CARD', 'TRANSFER'] as const).map((method) => ({
      sale_id: 'A',
      session_id: 's',
      payment_method: method,
      amount: 12_345,
    })),
  });
  // Measured while the figures are still hidden, as the width to compare with afterwards.
  const label = screen.getByText('Salidas de efectivo').element();
  const width = label.clientWidth;
  await screen.getByRole('button', { name: 'Mostrar' }).click();
  await expect.element(screen.getByText('$12,345.00').last()).toBeVisible();
  // An equal `clientWidth` means that the tile didn't shrink. `scrollWidth` would exceed it if the
  // label's text no longer fitted.
  expect([label.clientWidth, label.scrollWidth]).toEqual([width, width]);
});

test('what customers owe is found and collected whatever drawer it was sold in, also by whom', async () => {
  const { screen, folios } = await showSales('all');
  const owed = { status: 'PENDING', payment_status: 'pending', paid_amount: 0, remaining_amount: 60 } as const;
  // The fields of a `salesPublic` row. F is in both tables and must still be listed once.
  const unseen = { gym_id: 'g1', branch_id: 'b1', status: 'PENDING', payment_status: 'pending' };
  await screen.replica.sync({
    sales: [
      sale('G', 'u1', 60, { ...owed, session_id: 'closed', created_at: '2025-12-30T16:00:00.000Z' }),
      sale('H', 'u1', 60, { ...owed, session_id: null, created_at: '2025-12-29T16:00:00.000Z' }),
      sale('I', 'u1', 60, { ...owed, branch_id: 'b2' }),
    ],
    salesPublic: [
      // The first is here with its amounts too.
      { ...unseen, id: 'F' },
      { ...unseen, id: 'J', folio: 'J', created_at: '2025-12-28T16:00:00.000Z' },
    ],
  });
  await screen.getByRole('tab', { name: 'Pendientes' }).click();
  await expect.poll(folios).toBe('#F #G #H #J');
  await expect.element(screen.getByRole('row', { name: '#G 30 dic 2025' })).toBeVisible();
  await expect.element(screen.getByRole('row', { name: '#J' })).toHaveTextContent('*****');

  await screen.getByText('#H').click();
  await screen.getByRole('button', { name: 'Registrar abono' }).click();
  // Enter alone is enough, since the amount already stands at the 60 that is owed.
  await userEvent.keyboard('{Enter}');
  await expect.poll(folios).toBe('#F #G #J');
  // The sale had no session, but its payment belongs to 's', the drawer that is open when the
  // money comes in.
  expect(await screen.replica.rows('salePayments')).toMatchObject([{ sale_id: 'H', amount: 60, session_id: 's' }]);

  await screen.getByText('#J').click();
  await expect.element(screen.getByText('no tienes permiso para ver qué se vendió')).toBeVisible();
});

// Handing 's' to u2 leaves u1 without a drawer, so the page shows Laura's and offers to open one.
// The new drawer has no sales, and with it the button goes away. Laura's sales are then reached
// through the selector.
test("beside a colleague's drawer one's own can be opened, and from there the colleague's sales are cancelled", async () => {
  const { screen, folios } = await showSales('all');
  const open = { branch_id: 'b1', register_id: 'MAIN-REGISTER', status: 'OPEN' } as const;
  await screen.replica.sync({
    users: [{ id: 'u2', name: 'Laura' }],
    cashRegisterSessions: [{ id: 's', user_id: 'u2' }],
  });
  await screen.getByRole('button', { name: 'Abrir Corte de Caja' }).click();
  await screen.getByLabelText('Balance Inicial').fill('300');
  await userEvent.keyboard('{Enter}');
  await expect.poll(folios).toMatch(/^Sin resultados/);
  expect(await screen.replica.rows('cashRegisterSessions')).toMatchObject([{ id: 's' }, { ...open, user_id: 'u1' }]);
  await expect.element(screen.getByRole('button', { name: 'Abrir Corte de Caja' })).not.toBeInTheDocument();

  await screen.getByRole('combobox', { name: 'Corte', exact: true }).click();
  await screen.getByRole('option', { name: 'Corte de Laura' }).click();
  await expect.poll(folios).toBe('#A #B #C #D');
  await screen.getByRole('button', { name: 'Acciones de la venta B' }).click();
  await screen.getByRole('menuitem', { name: 'Anular Venta' }).click();
  await expect.element(screen.getByText('sale de tu corte y no del corte de Laura')).toBeVisible();

  // One more than the 300 that the new drawer was opened with, so the cash for giving B back isn't
  // there. The payment itself sits in Laura's 's' and adds nothing to it.
  const paid = { sale_id: 'B', session_id: 's', payment_method: 'CASH' } as const;
  await screen.replica.sync({ salePayments: [{ ...paid, amount: 301 }] });
  await expect.element(screen.getByText('Tu corte no tiene $301.00 en efectivo.')).toBeVisible();
});

// Checks both directions, cash going out as an expense and money coming in as a payment, since
// either one ends up in Laura's session.
test("whoever moves money in a colleague's drawer reads whose it is", async () => {
  const { screen } = await showSales('all');
  await screen.replica.sync({
    users: [{ id: 'u2', name: 'Laura' }],
    cashRegisterSessions: [{ id: 's', user_id: 'u2' }],
  });
  await screen.getByRole('button', { name: 'Egreso' }).click();
  await expect.element(screen.getByText('El turno abierto es de Laura: el dinero sale de su cajón')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await screen.getByRole('tab', { name: 'Pendientes' }).click();
  await screen.getByText('#F').click();
  await screen.getByRole('button', { name: 'Registrar abono' }).click();
  await expect
    .element(screen.getByText('El turno abierto es de Laura: lo que cobres aparece en su corte'))
    .toBeVisible();
});

// The sales belong to Laura's 's', but their cash was paid into Rosa's 'older'. The warning has to
// follow the payment and name Rosa.
test('whoever cancels a sale reads whose drawer gives its cash back, also where it was sold into another', async () => {
  const { screen } = await showSales('all');
  const open = { branch_id: 'b1', register_id: 'MAIN-REGISTER', status: 'OPEN' } as const;
  await screen.replica.sync({
    users: [
      { id: 'u2', name: 'Laura' },
      { id: 'u3', name: 'Rosa' },
    ],
    cashRegisterSessions: [
      { id: 's', user_id: 'u2', opened_at: '2026-03-10T15:00:00.000Z' },
      { ...open, id: 'older', user_id: 'u3', opened_at: '2026-03-10T14:00:00.000Z' },
    ],
    salePayments: ['A', 'F'].map((sale_id) => ({
      sale_id,
      session_id: 'older',
      payment_method: 'CASH' as const,
      amount: 20,
    })),
  });
  // Runs through a completed and a pending sale, because both can hold cash to give back. Escape
  // at the end of each round closes the dialog so that the next tab can be clicked.
  for (const [tab, folio] of [
    ['Completadas', 'A'],
    ['Pendientes', 'F'],
  ] as const) {
    await screen.getByRole('tab', { name: tab }).click();
    await screen.getByRole('button', { name: `Acciones de la venta ${folio}` }).click();
    await screen.getByRole('menuitem', { name: 'Anular Venta' }).click();
    await expect.element(screen.getByText('si devuelves efectivo, sale del corte de Rosa')).toBeVisible();
    await userEvent.keyboard('{Escape}');
  }
});
