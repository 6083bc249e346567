/*
 * Renders the table over fixed rows and compares what it lists for several ranges, order included.
 * A row is read back as the text of its first and sixth cells, joined by a space. Dates in 2020
 * and 2090 keep their bills overdue or yet to come whatever the day of the run; only «Hielo»
 * belongs to today.
 */
import { expect, test } from 'vitest';
import { todayInZone } from '@/common/days/calendar-days';
import { renderScreen } from '@/common/testing/render-screen';
import { expenseRow } from '../testing/expense-fixtures';
import { ExpensesTable } from './expenses-table';

const today = todayInZone('America/Mexico_City');
const now = new Date().toISOString();

/**
 * «De otra sucursal» has the dates of «Renta» but another branch, so no expected list holds it.
 * `created_at` repeats `date` to settle the order of bills that are placed on the same day.
 */
const expenses = [
  expenseRow('Agua', { date: '2020-03-05T00:00:00.000Z', status: 'PAID', paid_at: '2020-03-05T18:00:00Z' }),
  expenseRow('Renta', { date: '2020-02-20', due_date: '2020-03-05' }),
  expenseRow('Seguro', { date: '2020-02-19', due_date: '2090-05-31', status: 'APPROVED' }),
  expenseRow('Gas', { date: '2020-02-18', due_date: '2020-03-06', status: 'PAID', paid_at: '2020-03-06T18:00:00Z' }),
  expenseRow('Cable', { date: '2020-02-17', due_date: '2020-03-06', status: 'CANCELLED' }),
  expenseRow('De otra sucursal', { date: '2020-02-20', due_date: '2020-03-05', branch_id: 'b2' }),
  expenseRow('Luz', { date: '2020-01-10', due_date: '2020-02-01' }),
  expenseRow('Hielo', { date: today, status: 'PAID', paid_at: now }),
].map((row) => ({ ...row, created_at: row.date }));

const RENT = 'Renta 20 feb 2020 vence 5 mar';
const LIGHT = 'Luz 10 ene 2020 vence 1 feb';
const NEW = expect.stringMatching(/^Hielo/);
const INSURANCE = 'Seguro 19 feb 2020 vence 31 may';

// In March, «Renta» counts by its due date and is placed on the range's last day, the 31st, hence
// before «Agua» of the 5th. «Gas» and «Cable» were due on the 6th but are paid and cancelled, so
// they stay out.
test.each([
  ['a past month', '2020-03-01', '2020-03-31', [RENT, 'Agua 5 mar 2020']],
  [
    'the month in which they were recorded',
    '2020-02-01',
    '2020-02-29',
    [LIGHT, RENT, INSURANCE, 'Gas 18 feb 2020', 'Cable 17 feb 2020'],
  ],
  ['today and later, with every unpaid one', today, '2090-01-01', [NEW, RENT, INSURANCE, LIGHT]],
  ['a month to come', '2090-05-01', '2090-05-31', [INSURANCE]],
])('bills to pay stand once in the range in which they are due: %s', async (_, dateFrom, dateTo, expected) => {
  await renderScreen(<ExpensesTable dateFrom={dateFrom} dateTo={dateTo} />, { rows: { expenses } });
  const shown = () =>
    [...document.querySelectorAll('tbody tr')].map((row) =>
      [1, 6].map((column) => row.querySelector(`td:nth-child(${column})`)?.textContent.trim()).join(' '),
    );
  await expect.poll(shown).toEqual(expected);
});
