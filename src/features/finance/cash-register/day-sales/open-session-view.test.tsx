import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import { DaySalesPage } from './day-sales-page';

const sale = (folio: string, cashier: string, total: number, changes: TestRow<'sales'> = {}): TestRow<'sales'> => ({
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

async function showSales() {
  const screen = await renderScreen(<DaySalesPage />, {
    grants: {
      sales: 'on',
      'sales.day_sales': 'on',
      'sales.day_sales.cut_figures': 'on',
      'sales.day_sales.sale_amounts': 'mask',
    },
    rows: {
      cashRegisterSessions: [{ id: 's', user_id: 'u1', branch_id: 'b1', register_id: 'MAIN-REGISTER', status: 'OPEN' }],
      sales: [
        sale('A', 'u1', 100),
        sale('B', 'u2', 900),
        sale('C', 'u1', 25),
        sale('D', 'u2', 5),
        sale('E', 'u1', 40, { status: 'CANCELLED' }),
      ],
    },
  });
  const folios = () =>
    [...screen.container.querySelectorAll('tbody td:first-child')].map((cell) => cell.textContent).join(' ');
  await expect.poll(folios).toBe('#A #B #C #D');
  return { screen, folios };
}

test("the headers sort, and a colleague's masked amounts keep their order in both directions", async () => {
  const { screen, folios } = await showSales();
  for (const [header, order] of [
    ['Total', '#B #D #C #A'],
    ['Total', '#A #C #B #D'],
    ['Pagado', '#B #D #C #A'],
    ['Hora', '#D #C #B #A'],
  ] as const) {
    await screen.getByRole('button', { name: header }).click();
    await expect.poll(folios).toBe(order);
  }
});

test('the keyboard goes from the search to a sale, opens it and comes back', async () => {
  const { screen } = await showSales();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}{Enter}');
  await expect.element(screen.getByRole('dialog', { name: 'Venta C' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('row', { name: '#C' })).toHaveFocus();
});

test('the tabs and the figures toggle keep the focus when they are used', async () => {
  const { screen, folios } = await showSales();
  await screen.getByRole('tab', { name: 'Canceladas' }).click();
  await expect.poll(folios).toBe('#E');
  await expect.element(screen.getByRole('tab', { name: 'Canceladas' })).toHaveFocus();

  await screen.getByRole('button', { name: 'Mostrar' }).hover();
  await expect.element(screen.getByText('Mostrar indicadores')).toBeVisible();
  await screen.getByRole('button', { name: 'Mostrar' }).click();
  await expect.element(screen.getByRole('button', { name: 'Ocultar' })).toHaveFocus();
});
