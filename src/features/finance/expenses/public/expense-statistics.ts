/** What was spent in a range of days or in each month of a year, over every branch that the replica holds. */
import type { DayString } from '@/common/days/calendar-days';
import { diaEntre } from '@/common/days/day-clauses';
import { groupBy } from '@/common/group-by';
import { type Cents, fromCents, type Pesos, sumCents, sumMoney } from '@/common/money/cents';
import { readRows } from '@/common/replica/read-rows';
import { EXPENSE_PENDING_CLAUSE, SCHEDULED_DUE_BETWEEN_CLAUSE } from '@/common/rules/expenses/expense-clauses';
import { compareSpanish } from '@/common/text/collation';
import { centsSumSql, EXPENSE_COUNTED_CLAUSE } from '@/features/sales/drawer/public/cash-clauses';
import { EXPENSE_PAYMENT_METHODS, type ExpensePaymentMethod, type ExpenseType } from '@main/powersync/tables/enums';
import { expenseCategoryLabel } from './expense-labels';

/** Both days included. */
export interface ExpenseRange {
  /**
   * Days as YYYY-MM-DD text, whose alphabetical order is that of the calendar.
   */
  dateFrom: DayString;
  dateTo: DayString;
}

export interface ExpenseTally {
  total: Pesos;
  count: number;
}

export interface LabelledTotal {
  label: string;
  total: Pesos;
}

export interface ExpenseBreakdownEntry extends LabelledTotal, ExpenseTally {
  expenseType: ExpenseType;
  /** Of `totalExpense`, from 0 to 100, not rounded. */
  percentage: number;
}

/**
 * `UNSPECIFIED` takes the expenses without a known payment method, so that the buckets add up to
 * all that was spent.
 */
export type ExpensesByMethod = Record<ExpensePaymentMethod | 'UNSPECIFIED', ExpenseTally>;

/** Only approved and paid expenses count, except in the pending and scheduled figures. */
export interface ExpensesRangeSummary extends ExpenseRange {
  totalExpense: Pesos;
  pettyCashTotal: Pesos;
  pettyCashCount: number;
  generalTotal: Pesos;
  generalCount: number;
  /** Waiting for approval, without a due date. */
  pendingTotal: Pesos;
  pendingCount: number;
  /** Not paid, and due in the range. */
  scheduledTotal: Pesos;
  scheduledCount: number;
  /** The largest first. */
  categoryBreakdown: ExpenseBreakdownEntry[];
  byPaymentMethod: ExpensesByMethod;
}

export interface ExpenseMonthTotal extends ExpenseTally {
  /** 1 to 12. */
  month: number;
}

/**
 * A row as the SQL gives it, in cents; `tallyOf` turns it into pesos.
 */
interface Sum {
  cents: Cents;
  count: number;
}

/**
 * One combination of type, categories and payment method. From these groups come the totals, the
 * breakdown and the payment methods, so a single read feeds them all and they agree.
 */
interface SpentGroup extends Sum {
  expenseType: ExpenseType;
  category: string | null;
  pettyCashCategory: string | null;
  paymentMethod: ExpensePaymentMethod | null;
}

/**
 * Shared by the reads below, whose rows therefore all fit `Sum`.
 */
const SUMS = `${centsSumSql('amount')} AS cents, COUNT(*) AS count`;
/**
 * Ends in a condition, so further ones are added with AND.
 */
const FROM_LIVE_ROWS = 'FROM "EXPENSES" WHERE deleted_at IS NULL';

/**
 * Adds in cents and converts once at the end, so 0.1 and 0.2 make exactly 0.3. An empty list gives
 * zero for both.
 */
const tallyOf = (sums: readonly Sum[]): ExpenseTally => ({
  total: fromCents(sumCents(sums.map(({ cents }) => cents))),
  count: sums.reduce((all, { count }) => all + count, 0),
});

/**
 * Equal totals fall back to the label, which keeps the order stable between reads.
 */
const largestFirst = (a: LabelledTotal, b: LabelledTotal) => b.total - a.total || compareSpanish(a.label, b.label);

function byMethodOf(spent: readonly SpentGroup[]): ExpensesByMethod {
  // Null and codes outside the enum both end in `UNSPECIFIED`, so no money drops out.
  const bucketOf = ({ paymentMethod }: SpentGroup) =>
    paymentMethod && EXPENSE_PAYMENT_METHODS.includes(paymentMethod) ? paymentMethod : 'UNSPECIFIED';
  // Filters all groups again for each bucket, so a method without expenses still gets a tally of
  // zero.
  const of = (bucket: keyof ExpensesByMethod) => tallyOf(spent.filter((group) => bucketOf(group) === bucket));
  return {
    CASH: of('CASH'),
    CARD: of('CARD'),
    TRANSFER: of('TRANSFER'),
    CHECK: of('CHECK'),
    UNSPECIFIED: of('UNSPECIFIED'),
  };
}

/**
 * Every bucket at zero, for use before there is data.
 */
export const EMPTY_EXPENSES_BY_METHOD = byMethodOf([]);

/**
 * Petty cash and general expenses stay apart here even under one label; `groupBreakdownByLabel` is
 * what joins them.
 */
function breakdownOf(spent: readonly SpentGroup[], totalExpense: Pesos): ExpenseBreakdownEntry[] {
  const labelOf = (group: SpentGroup) => expenseCategoryLabel(group) || 'Sin categoría';
  // Keyed by type and label instead of category codes, so groups that differ just in payment
  // method, or in codes that read the same, become one entry.
  return [...groupBy(spent, (group) => `${group.expenseType} ${labelOf(group)}`).values()]
    .map((groups) => {
      const { total, count } = tallyOf(groups);
      // Without the test, a total of 0 would give NaN. 100 of 300 gives 33.33…, left unrounded.
      const percentage = totalExpense > 0 ? (total / totalExpense) * 100 : 0;
      return { label: labelOf(groups[0]), expenseType: groups[0].expenseType, total, count, percentage };
    })
    .sort((a, b) => largestFirst(a, b) || a.expenseType.localeCompare(b.expenseType));
}

/** Fails when any of its reads does. */
export async function loadExpensesRangeSummary({ dateFrom, dateTo }: ExpenseRange): Promise<ExpensesRangeSummary> {
  // The clause and its parameters belong together. They filter on the expense's date, while the
  // scheduled read uses its due date with the same two days.
  const { clause: inRange, params } = diaEntre('date', dateFrom, dateTo);
  // The reads run together, and one failure rejects them all, so a zero in the summary is never a
  // failed read. Pending asks for no due date and scheduled for one in the range, so no expense is
  // in both.
  const [spent, pendingSums, scheduledSums] = await Promise.all([
    readRows<SpentGroup>(
      `SELECT expense_type AS expenseType, category, petty_cash_category AS pettyCashCategory,
         payment_method AS paymentMethod, ${SUMS}
       ${FROM_LIVE_ROWS} AND ${EXPENSE_COUNTED_CLAUSE} AND ${inRange} GROUP BY 1, 2, 3, 4`,
      params,
    ),
    readRows<Sum>(
      `SELECT ${SUMS} ${FROM_LIVE_ROWS} AND ${EXPENSE_PENDING_CLAUSE} AND due_date IS NULL AND ${inRange}`,
      params,
    ),
    readRows<Sum>(`SELECT ${SUMS} ${FROM_LIVE_ROWS} AND ${SCHEDULED_DUE_BETWEEN_CLAUSE}`, [dateFrom, dateTo]),
  ]);
  // Money spent on a type that is unknown here counts as general.
  const tallyWhere = (isPettyCash: boolean) =>
    tallyOf(spent.filter(({ expenseType }) => (expenseType === 'PETTY_CASH') === isPettyCash));
  // The two filters are opposites, so each group falls in exactly one and the total below misses
  // none.
  const [pettyCash, general] = [tallyWhere(true), tallyWhere(false)];
  const [pending, scheduled] = [tallyOf(pendingSums), tallyOf(scheduledSums)];
  // The sum of the two parts shown, so they always add up to it: 100.3 and 199.7 make 300.
  const totalExpense = sumMoney([pettyCash.total, general.total]);
  return {
    dateFrom,
    dateTo,
    totalExpense,
    pettyCashTotal: pettyCash.total,
    pettyCashCount: pettyCash.count,
    generalTotal: general.total,
    generalCount: general.count,
    pendingTotal: pending.total,
    pendingCount: pending.count,
    scheduledTotal: scheduled.total,
    scheduledCount: scheduled.count,
    categoryBreakdown: breakdownOf(spent, totalExpense),
    byPaymentMethod: byMethodOf(spent),
  };
}

/** In month order; a month without approved or paid expenses is absent. */
export async function loadExpensesByMonth(year: number): Promise<ExpenseMonthTotal[]> {
  // Cuts the month and year out of the date's text: "2026-03-01" gives "03", cast to 3, and
  // "2026". The year is passed as text because SQLite wouldn't find the cut text equal to a
  // number.
  const months = await readRows<Sum & { month: number }>(
    `SELECT CAST(substr(date, 6, 2) AS INTEGER) AS month, ${SUMS}
     ${FROM_LIVE_ROWS} AND ${EXPENSE_COUNTED_CLAUSE} AND substr(date, 1, 4) = ? GROUP BY 1 ORDER BY 1`,
    [String(year)],
  );
  // Each row is already a month's sum; `tallyOf` just converts its cents to pesos.
  return months.map((sum) => ({ month: sum.month, ...tallyOf([sum]) }));
}

const totalOf = (entries: readonly LabelledTotal[]) => sumMoney(entries.map(({ total }) => total));

/** Petty cash and general expenses of the same label as one entry; the largest first. */
export const groupBreakdownByLabel = (entries: readonly LabelledTotal[]): LabelledTotal[] =>
  [...groupBy(entries, ({ label }) => label)]
    .map(([label, group]) => ({ label, total: totalOf(group) }))
    .sort(largestFirst);

/**
 * Groups first, because a label split over petty cash and general may lead only once joined. Null
 * for an empty list.
 */
export const topBreakdownLabel = (entries: readonly LabelledTotal[]): string | null =>
  groupBreakdownByLabel(entries)[0]?.label ?? null;

/** At most `limit` entries: the last one adds up all that don't fit. */
export function topWithRest(entries: readonly LabelledTotal[], limit: number): LabelledTotal[] {
  // A copy, so changing the result's order leaves the caller's list alone.
  if (entries.length <= limit) return [...entries];
  // Keeps one place for the rest, so `limit` must be at least 1. The entries are cut in the order
  // given and have to come sorted: 299.4, 0.3 and 0.3 with a limit of 2 become 299.4 and a rest of
  // 0.6.
  return [...entries.slice(0, limit - 1), { label: 'Resto', total: totalOf(entries.slice(limit - 1)) }];
}
