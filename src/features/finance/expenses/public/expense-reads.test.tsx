/*
 * Runs the expense reads and hooks against a test replica holding one shared set of rows. The rows
 * are chosen so that each rule has one that passes and one that just misses: by status, deletion,
 * branch, due date or the edge of the range. The statistics span the branches, while the scheduled
 * reads stay within one.
 */
import { expect, test, vi } from 'vitest';
import { renderScreenHook } from '@/common/testing/render-screen';
import { openTestReplica } from '@/common/testing/test-replica';
import { expenseRow } from '../testing/expense-fixtures';
import {
  groupBreakdownByLabel,
  loadExpensesByMonth,
  loadExpensesRangeSummary,
  topWithRest,
} from './expense-statistics';
import {
  useMyExpensesSince,
  useOverdueExpensesCount,
  useScheduledExpensesDueBy,
  useScheduledExpensesWindow,
  useUpcomingExpensesCount,
} from './use-expenses';

const MARCH = { dateFrom: '2026-03-01', dateTo: '2026-03-31' };
const PETTY = { expense_type: 'PETTY_CASH', status: 'APPROVED', payment_method: 'CASH' } as const;

/**
 * Apart from May, the ids are either letters, for the rows that March counts as spent, or words
 * that say why a row is left out of that sum.
 */
const expenses = [
  expenseRow('a', { ...PETTY, amount: 0.1, petty_cash_category: 'OTHER_PETTY', date: '2026-03-01' }),
  expenseRow('b', { ...PETTY, amount: 0.2, petty_cash_category: 'OTHER_PETTY', date: '2026-03-31', created_by: 'u1' }),
  expenseRow('c', { ...PETTY, amount: 100, petty_cash_category: 'PAYROLL' }),
  expenseRow('d', { status: 'APPROVED', amount: 199.4, category: 'PAYROLL' }),
  expenseRow('e', {
    status: 'PAID',
    amount: 0.3,
    payment_method: 'CHECK',
    due_date: '2026-03-02',
    paid_at: '2026-03-02T18:00:00Z',
  }),
  expenseRow('May', { status: 'PAID', date: '2026-05-01' }),
  expenseRow('deleted', { status: 'PAID', deleted_at: '2026-03-10T00:00:00Z' }),
  expenseRow('rejected', { status: 'REJECTED', due_date: '2026-03-10' }),
  expenseRow('draft', { amount: 7 }),
  expenseRow('due', { amount: 11, due_date: '2026-03-10' }),
  expenseRow('overdue', { amount: 13, due_date: '2026-03-09', date: '2026-02-01' }),
  expenseRow('upcoming', { due_date: '2026-04-01' }),
  expenseRow('elsewhere', { amount: 17, due_date: '2026-03-09', branch_id: 'b2' }),
];

test('the summary counts what is approved or paid, to the cent, and keeps pending and scheduled apart', async () => {
  await openTestReplica({ expenses });
  const summary = await loadExpensesRangeSummary(MARCH);
  // Petty cash is 0.1 + 0.2 + 100, general is 199.4 + 0.3, and together they make 300, which holds
  // exactly because cents are added. Scheduled is 11 + 13 + 17: it goes by due date, so the
  // overdue row dated in February belongs to it, as does the other branch's.
  expect(summary).toMatchObject({
    totalExpense: 300,
    pettyCashTotal: 100.3,
    generalCount: 2,
    pendingTotal: 7,
    scheduledTotal: 41,
    scheduledCount: 3,
    byPaymentMethod: { CASH: { total: 100.3, count: 3 }, CARD: { total: 0 }, UNSPECIFIED: { total: 199.4 } },
    categoryBreakdown: [
      { label: 'Nómina', expenseType: 'GENERAL' },
      { label: 'Nómina', expenseType: 'PETTY_CASH', percentage: expect.closeTo(33.333333, 5) },
      { label: 'Otro', total: 0.3, count: 2 },
      { label: 'Otros', total: 0.3 },
    ],
  });
  // Joins both "Nómina" entries, 199.4 and 100, which leaves three labels.
  const byLabel = groupBreakdownByLabel(summary.categoryBreakdown);
  expect(topWithRest(byLabel, 3)).toEqual(byLabel);
  // With room for two, the second place adds up "Otro" and "Otros", 0.3 each.
  expect(topWithRest(byLabel, 2)).toEqual([
    { label: 'Nómina', total: 299.4 },
    { label: 'Resto', total: 0.6 },
  ]);
  expect(await loadExpensesByMonth(2026)).toEqual([
    { month: 3, total: 300, count: 5 },
    { month: 5, total: 100, count: 1 },
  ]);
});

// The text picks out one of the summary's reads by its SQL.
test.each(['due_date IS NULL', 'due_date BETWEEN'])('the summary fails when only its read of %s does', async (part) => {
  const { adapter } = await openTestReplica({ expenses });
  // Taken before the spy replaces it, so that the mock reaches the real query and not itself.
  const { query } = adapter;
  vi.spyOn(adapter, 'query').mockImplementation((sql, params) =>
    query(sql.includes(part) ? 'SELECT no_column' : sql, params),
  );
  await expect(loadExpensesRangeSummary(MARCH)).rejects.toThrow('no_column');
});

// The rejected row is due on the same day and the other branch's the day before, yet neither may
// show up.
test("what is due today is neither overdue nor upcoming, and only the branch's unpaid expenses are scheduled", async () => {
  const day = '2026-03-10';
  const idsOf = ({ data }: { data?: { id: string }[] }) => data?.map(({ id }) => id);
  // All the hooks run in one render, so the lists and the counts are read from the same rows.
  const { result } = await renderScreenHook(
    () => ({
      dueBy: idsOf(useScheduledExpensesDueBy('b1', day)),
      window: idsOf(useScheduledExpensesWindow('b1', day, '2026-04-01')),
      counts: [useOverdueExpensesCount('b1', day).data, useUpcomingExpensesCount('b1', day).data],
      mine: idsOf(useMyExpensesSince('u1', day)),
    }),
    { rows: { expenses } },
  );
  // Polls because the hooks' data arrives later. The window includes both its first and last day,
  // while the two counts leave out the day itself.
  await expect
    .poll(() => result.current)
    .toEqual({ dueBy: ['overdue', 'due'], window: ['due', 'upcoming'], counts: [1, 1], mine: ['b'] });
});
