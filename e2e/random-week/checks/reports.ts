/** Each report against plain sums over the backend's books and over what really happened. */
import { expect } from 'vitest';
import { addDaysToDay, dayStringInZone, todayInZone } from '@/common/days/calendar-days';
import { type Cents, sumCents, toCents } from '@/common/money/cents';
import { loadFinancialTrend } from '@/features/finance/cash-register/public/financial-trend';
import { loadExpensesRangeSummary } from '@/features/finance/expenses/public/expense-statistics';
import { EMPLOYEE_PAYMENT_STATS_SQL, mapPaymentStatsRow } from '@/features/staff/payroll/records/payment-reads';
import { users } from '@main/powersync/tables/users.tables';
import { loadInventorySummary } from '../../../src/features/inventory/projections/public/use-inventory-summary';
import { type Gym, ZONE } from '../gym';

/**
 * From 60 days ago to tomorrow: on 30 June that is 1 May to 1 July. It is worked out anew at each
 * call, because the test moves the clock. The sums it is held against have no date filter, so all
 * that was booked must lie within it.
 */
const spanOfWeek = () => {
  const today = todayInZone(ZONE);
  return { dateFrom: addDaysToDay(today, -60), dateTo: addDaysToDay(today, 1) };
};

interface BookedExpense {
  amount: number;
  status: string;
  date: string;
  expense_type: string;
  due_date: string | null;
}

async function expectExpenses({ store }: Gym): Promise<void> {
  const all = store.all<BookedExpense>('SELECT * FROM "EXPENSES" WHERE deleted_at IS NULL');
  // Amounts become cents before they are added, so that fractions of a peso can't drift apart from
  // the report's sum.
  const sumOf = (chosen: (expense: BookedExpense) => boolean) =>
    sumCents(all.filter(chosen).map(({ amount }) => toCents(amount)));
  const isSpent = ({ status }: BookedExpense) => status === 'APPROVED' || status === 'PAID';
  const { totalExpense, pettyCashTotal, generalTotal, pendingTotal } = await loadExpensesRangeSummary(spanOfWeek());
  // The order here must be that of the four report values above. An approved petty cash expense
  // counts twice, in the total and under its type. A pending one with a due date counts in none of
  // the four.
  expect([totalExpense, pettyCashTotal, generalTotal, pendingTotal].map(toCents)).toEqual([
    sumOf(isSpent),
    sumOf((expense) => isSpent(expense) && expense.expense_type === 'PETTY_CASH'),
    sumOf((expense) => isSpent(expense) && expense.expense_type === 'GENERAL'),
    sumOf(({ status, due_date }) => status === 'PENDING' && due_date === null),
  ]);
}

/** Income and expenses by the gym's day. */
async function expectTrend({ store, branchId }: Gym): Promise<void> {
  const days = new Map<string, { income: Cents; expense: Cents }>();
  // Hands out the entry that is in the map, so adding to its fields changes the day's sums. A day
  // gets an entry on first use, and days on which nothing happened stay out.
  const at = (day: string) => days.get(day) ?? days.set(day, { income: 0, expense: 0 }).get(day)!;
  // A cancelled sale gives back the first of its cash payments. The others stay with the gym.
  const payments = store.all<{ amount: number; paidAt: string }>(
    `SELECT amount, payment_date_time AS paidAt FROM sale_payments p
     WHERE amount > 0 AND (deleted_at IS NULL OR (payment_method = 'CASH' AND id <> (
       SELECT id FROM sale_payments WHERE sale_id = p.sale_id AND payment_method = 'CASH' AND is_reversal = 1
         AND amount > 0 ORDER BY created_at, payment_date_time LIMIT 1)))`,
  );
  // An instant falls on the gym's day, not on the UTC day: 03:00 UTC on 2 May is still the evening
  // of 1 May there.
  for (const { amount, paidAt } of payments) at(dayStringInZone(Date.parse(paidAt), ZONE)).income += toCents(amount);
  const topups = store.all<{ cost: number; soldAt: string }>(
    `SELECT d.cost_amount AS cost, s.created_at AS soldAt FROM sale_details d JOIN sales s ON s.id = d.sale_id
     WHERE d.item_type = 'TOPUP' AND s.status <> 'CANCELLED'`,
  );
  // Of a top-up the gym keeps what is left after its cost. Sold for 100 with a cost of 95, it adds
  // 5. The cost goes to the day of the sale, even if the payment came on another.
  for (const { cost, soldAt } of topups) at(dayStringInZone(Date.parse(soldAt), ZONE)).income -= toCents(cost);
  const spent = store.all<BookedExpense>(
    `SELECT * FROM "EXPENSES" WHERE status IN ('APPROVED', 'PAID') AND deleted_at IS NULL`,
  );
  // An expense carries a calendar day already, which serves as the key without any conversion.
  for (const { amount, date } of spent) at(date).expense += toCents(amount);

  const trend = await loadFinancialTrend({ ...spanOfWeek(), branchId, timeZone: ZONE, granularity: 'daily' });
  const shown = trend.data.map(({ period, grossIncome, expense }) => [
    period,
    { income: toCents(grossIncome), expense: toCents(expense) },
  ]);
  // Day strings sort by date, and map keys are unique, so no tie can occur. The report must list
  // the same days in this order, with no empty ones between.
  expect(shown).toEqual([...days].toSorted(([a], [b]) => (a < b ? -1 : 1)));
}

/**
 * The statement runs on the replica of the back desk, and its first row is held against the wages
 * that the test itself wrote down in cents.
 */
async function expectPayroll({ back, wages }: Gym): Promise<void> {
  const [row] = await back.rows(EMPLOYEE_PAYMENT_STATS_SQL);
  const { totalPaid, totalAmount } = mapPaymentStatsRow(row!);
  const paid = [...wages.values()];
  expect([totalPaid, totalAmount].map(toCents)).toEqual([
    sumCents(paid.map(({ paidCents }) => paidCents)),
    sumCents(paid.map(({ totalCents }) => totalCents)),
  ]);
}

async function expectInventoryValue({ store, shelf, back }: Gym): Promise<void> {
  const { gym_id } = store.find(users, back.person.userId)!;
  const costs = new Map(store.all('SELECT id, cost FROM product_costs').map(({ id, cost }) => [id, Number(cost)]));
  // Rounded for each product, then added up: 990 pieces at 12.34 make 1,221,660 cents. A product
  // whose cost is null or not recorded counts as zero.
  const value = sumCents(shelf.map(({ id, left }) => Math.round(toCents(costs.get(id) ?? 0) * left)));
  const { inventoryValue } = await loadInventorySummary(gym_id!, todayInZone(ZONE), ZONE);
  expect(toCents(Number(inventoryValue))).toBe(value);
}

/**
 * The loaders of the reports are given no desk and work for whoever sat down last, so the back
 * desk has to sit down before them.
 */
export async function expectReports(gym: Gym): Promise<void> {
  await gym.back.sitDown();
  await expectExpenses(gym);
  await expectTrend(gym);
  await expectPayroll(gym);
  await expectInventoryValue(gym);
}
