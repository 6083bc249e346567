/*
 * Checks the panel of due expenses against a test replica whose rows, reads and grants each test
 * controls. The tests follow one expense through listing, a failed read and its repair, a role
 * that may not see the figure, and a payment that arrives while the dialog is open. Assertions
 * wait for the screen, because synced rows reach it asynchronously.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { retryRead } from '@/common/testing/screen-actions';
import { DaySalesScheduledExpenses } from './day-sales-scheduled-expenses';

/**
 * The expense due in 2999 has to stay out, which is why the heading counts (1).
 */
const rows = {
  expenses: [
    { id: 'rent', concept: 'Renta', branch_id: 'b1', amount: 900, due_date: '2026-03-01' },
    { concept: 'Futuro', branch_id: 'b1', due_date: '2999-01-01' },
  ],
};
const panel = page.getByRole('region', { name: 'Gastos programados por pagar' });

test('it lists what is due, and says so when it cannot read it', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { replica } = await renderScreen(<DaySalesScheduledExpenses branchId="b1" />, { rows });
  await expect.element(panel).toHaveTextContent('(1)RentaPrevisto para 1 mar 2026$900.00Registrar salida');
  await replica.failReads('expenses');
  await expect.element(panel).toHaveTextContent('No se pudo leer lo programado');
  await expect.element(panel).not.toHaveTextContent('Renta');
  replica.repair();
  retryRead();
  await expect.element(panel).toHaveTextContent('Renta');
});

// Hiding the panel isn't enough: with no grants, no query on the expenses may even be registered.
test('a role without the figure reads nothing', async () => {
  const { replica } = await renderScreen(<DaySalesScheduledExpenses branchId="b1" />, { rows, grants: {} });
  expect(replica.watches().filter(({ sql }) => sql.includes('EXPENSES'))).toEqual([]);
});

test('the dialog shows a corrected amount, and stays when its expense leaves the list', async () => {
  const { replica } = await renderScreen(<DaySalesScheduledExpenses branchId="b1" />, { rows });
  await page.getByRole('button', { name: 'Registrar salida' }).click();
  // Setting `paid_at` takes the rent off the list and the card with it. The component still holds
  // the row that was clicked, with 900, so $950.00 proves that the dialog reads the current one.
  await replica.sync({ expenses: [{ id: 'rent', amount: 950, paid_at: '2026-03-09T18:00:00Z' }] });
  await expect.element(page.getByText('Gastos programados por pagar')).not.toBeInTheDocument();
  await expect.element(page.getByRole('dialog', { name: 'Registrar la salida' })).toHaveTextContent('$950.00');
});
