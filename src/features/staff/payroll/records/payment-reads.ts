/** Reads of payroll payments: which match, one page of them with where their money came from, and their sums. */
import type { TableSorting } from '@/common/data-table/table-query';
import { dayBoundsInZone, type DayString, esDiaValido } from '@/common/days/calendar-days';
import { agregarClausula, type ClauseWithParams } from '@/common/days/day-clauses';
import { expresionDeInstante, instanteDesde, instanteEnRango, instanteHasta } from '@/common/days/instant-clauses';
import { groupBy } from '@/common/group-by';
import { type Pesos, roundMoney } from '@/common/money/cents';
import { numberOrZero, numberOrNull, textOrNull } from '@/common/powersync/row-values';
import { readRows } from '@/common/replica/read-rows';
import { PAID_AMOUNT_SQL } from '@/common/rules/payroll/payment-texts';
import { sqlSpanishOrder } from '@/common/text/collation';
import { sqlContainsWords } from '@/common/text/search';
import { placeholders } from '@/common/text/sql-lists';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import type { EmployeePayment } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { employeePayments } from '@main/powersync/tables/staff.tables';

type OneOrMore<T> = T | readonly T[];

/**
 * Each field is optional and one left out sets no limit. Those given are joined with AND, so a
 * payment has to meet them all.
 */
export interface EmployeePaymentFilters {
  employeeId?: OneOrMore<string>;
  status?: OneOrMore<string>;
  paymentMethod?: OneOrMore<string>;
  /** With `periodTo`: payments whose period touches these days. */
  periodFrom?: DayString;
  periodTo?: DayString;
  /** Paid on that day. */
  paidAt?: OneOrMore<DayString>;
  /**
   * An instant as text, unlike `paidAt`, which is a day: it goes into the clause as given, without
   * being converted from the gym's zone.
   */
  paidAtFrom?: string;
  paidAtTo?: string;
  /** Lowest and highest; either may be blank. */
  netAmount?: readonly (string | number | null)[];
}

/**
 * Brings one value, several or none to a list of trimmed texts. Blank entries are dropped, so
 * `['', ' PAID ']` becomes `['PAID']`, and a cleared filter gives an empty list, which sets no
 * limit.
 */
const listOf = (value: OneOrMore<string> | undefined): string[] =>
  [value ?? []].flat().flatMap((one) => (typeof one === 'string' && one.trim()) || []);

/**
 * One placeholder for each value, in the same order. Call it only with a list that has values: an
 * empty one would match no payment, whereas an empty filter has to match them all.
 */
const isAnyOf = (column: string, values: readonly string[]): ClauseWithParams => ({
  clause: `${column} IN (${placeholders(values)})`,
  params: [...values],
});

/** `p` is the payment. */
export function buildEmployeePaymentsWhere(
  filters: EmployeePaymentFilters,
  gymId: string | null,
  timeZone: string,
): ClauseWithParams {
  // Clauses and params grow together, and the order has to agree, because each `?` takes the next
  // value. The unary plus keeps SQLite from using an index on that column. Deleted payments are
  // left out whatever the filters say.
  const [clauses, params]: [string[], SqlValue[]] = [['+p.deleted_at IS NULL'], []];
  const add = (clause: string, ...values: SqlValue[]) => agregarClausula(clauses, params, { clause, params: values });
  const [employeeId] = listOf(filters.employeeId);
  // With one employee, the index on employees is the better one.
  if (gymId) add(employeeId ? '+p.gym_id = ?' : 'p.gym_id = ?', gymId);
  if (employeeId) add('p.employee_id = ?', employeeId);
  // Both columns accept several values. The column names are fixed here and only the values come
  // from the filters, as params.
  for (const [column, values] of [
    ['+p.status', listOf(filters.status)],
    ['+p.payment_method', listOf(filters.paymentMethod)],
  ] as const)
    if (values.length > 0) agregarClausula(clauses, params, isAnyOf(column, values));
  // Two periods touch when each begins no later than the other ends. For a filter of 1 to 15
  // March, a payment for 10 to 20 March matches: it ends on or after the 1st and starts on or
  // before the 15th. Either bound also works alone.
  const [from, to] = [listOf(filters.periodFrom)[0], listOf(filters.periodTo)[0]];
  if (from) add('p.period_end >= ?', from);
  if (to) add('p.period_start <= ?', to);
  const [paidOn] = listOf(filters.paidAt);
  // The day is turned into its first and last instant in the gym's zone, because `paid_at` holds
  // an instant and the same one can fall on different days in different zones. A text that is no
  // valid day adds no clause.
  if (esDiaValido(paidOn)) {
    const { startOfDay, endOfDay } = dayBoundsInZone(paidOn, timeZone);
    agregarClausula(clauses, params, instanteEnRango('p.paid_at', startOfDay, endOfDay));
  }
  if (filters.paidAtFrom) agregarClausula(clauses, params, instanteDesde('p.paid_at', filters.paidAtFrom));
  if (filters.paidAtTo) agregarClausula(clauses, params, instanteHasta('p.paid_at', filters.paidAtTo));
  // The loose comparison with null also covers an entry missing from the list. Zero is a real
  // bound: `[0, null]` asks for a net of at least 0 and sets no upper limit.
  const [lowest, highest] = (filters.netAmount ?? []).map(numberOrNull);
  if (lowest != null) add('p.net_amount >= ?', lowest);
  if (highest != null) add('p.net_amount <= ?', highest);
  // Never empty, thanks to the clause on deleted payments, so it can follow WHERE directly.
  return { clause: clauses.join(' AND '), params };
}

/** A user's full name; null when blank. */
export const personFullNameSql = (alias: string): string =>
  `NULLIF(TRIM(COALESCE(${alias}.name, '') || ' ' || COALESCE(${alias}.last_name, '')), '')`;

/**
 * Refers to `p.employee_id` of the query around it, so it only works where the payments table has
 * the alias `p`. Showing, sorting and searching use this same expression and therefore agree on
 * the name. It gives NULL when no employee or user is found.
 */
const EMPLOYEE_NAME_SQL = `(SELECT ${personFullNameSql('u')} FROM "EMPLOYEES" e JOIN "USERS" u ON u.id = e.user_id
  WHERE e.id = p.employee_id)`;

/** What each column sorts by. */
const SORTED_BY: Record<string, string> = {
  employee: sqlSpanishOrder(EMPLOYEE_NAME_SQL),
  period: 'p.period_end',
  baseAmount: 'p.base_amount',
  hourlyRate: 'p.hourly_rate',
  bonuses: 'p.bonuses',
  deductions: 'p.deductions',
  netAmount: 'p.net_amount',
  paidAt: expresionDeInstante('p.paid_at'),
  paymentMethod: 'p.payment_method',
  status: 'p.status',
};

/** The columns that show money: whoever may not see it neither sorts nor filters by it. */
export const AMOUNT_COLUMNS = new Set(['baseAmount', 'hourlyRate', 'bonuses', 'deductions', 'netAmount']);

/** The wage from a drawer behind a payment. */
export interface PaymentPayout {
  id: string;
  /** What was agreed, corrections of days already paid included. */
  totalAmount: Pesos;
  /** What left the drawer. */
  cashAmount: Pesos;
  /** What the attendance gave, without corrections. */
  suggestedAmount: Pesos | null;
  differenceReason: string | null;
  paidAt: string | null;
  voidedAt: string | null;
  cashierName: string | null;
}

/** One of the parts in which a payment was paid. */
export interface PaymentTramo {
  id: string;
  method: string;
  amount: Pesos;
  origin: string;
  createdAt: string | null;
  /**
   * Null when the part has no drawer session, as its cashier is found only through one. A payout,
   * in contrast, falls back on the user who uploaded it.
   */
  cashierName: string | null;
}

/**
 * The stored payment plus what is looked up around it. A null payout or an empty list of parts
 * doesn't prove that there are none: it is also what remains when their read failed.
 */
export interface PayrollPaymentRow extends EmployeePayment {
  employeeName: string | null;
  paidByName: string | null;
  payout: PaymentPayout | null;
  tramos: readonly PaymentTramo[];
}

/**
 * The suggestion keeps null apart from zero, because null means that there is nothing to compare
 * the wage with, while zero would make the whole wage a difference. The other two amounts fall
 * back to zero.
 */
const mapPaymentPayoutRow = (row: SqlRow): PaymentPayout => ({
  id: String(row.id),
  totalAmount: numberOrZero(row.total_amount),
  cashAmount: numberOrZero(row.cash_amount),
  suggestedAmount: numberOrNull(row.suggested_amount),
  differenceReason: textOrNull(row.difference_reason),
  paidAt: textOrNull(row.paid_at),
  voidedAt: textOrNull(row.voided_at),
  cashierName: textOrNull(row.cashier_name),
});

const mapPaymentTramoRow = (row: SqlRow): PaymentTramo => ({
  id: String(row.id),
  method: String(row.method),
  amount: numberOrZero(row.amount),
  origin: String(row.origin),
  createdAt: textOrNull(row.created_at),
  cashierName: textOrNull(row.cashier_name),
});

/** The cashier of the drawer, or else who uploaded the wage. A live payout comes before a voided one. */
const payoutsSql = (ids: readonly string[]) => `
  SELECT p.id, p.employee_payment_id, p.total_amount, p.cash_amount, p.suggested_amount, p.difference_reason, p.paid_at,
    p.voided_at, COALESCE(${personFullNameSql('su')}, ${personFullNameSql('pu')}) AS cashier_name
  FROM cash_payroll_payouts p
  LEFT JOIN cash_register_sessions s ON s.id = p.session_id
  LEFT JOIN "USERS" su ON su.id = s.user_id
  LEFT JOIN "USERS" pu ON pu.id = p.user_id
  WHERE p.employee_payment_id IN (${placeholders(ids)}) AND +p.deleted_at IS NULL
  ORDER BY (p.voided_at IS NULL) DESC, ${expresionDeInstante('p.paid_at', 'DESC')}`;

/**
 * Oldest part first, with the id to settle equal instants. The left joins keep parts that have no
 * session or whose user isn't found.
 */
const tramosSql = (ids: readonly string[]) => `
  SELECT d.id, d.employee_payment_id, d.method, d.amount, d.origin, d.created_at,
    ${personFullNameSql('su')} AS cashier_name
  FROM employee_payment_disbursements d
  LEFT JOIN cash_register_sessions s ON s.id = d.session_id
  LEFT JOIN "USERS" su ON su.id = s.user_id
  WHERE d.employee_payment_id IN (${placeholders(ids)}) AND +d.deleted_at IS NULL
  ORDER BY ${expresionDeInstante('d.created_at')}, d.id`;

/** The origin of a payment is an extra: without it the row still shows. */
async function readByPayment(sqlOf: (ids: readonly string[]) => string, ids: readonly string[]) {
  // No ids, no query. The empty map answers each lookup with undefined, which the caller turns
  // into a null payout or an empty list.
  if (ids.length === 0) return new Map<string, SqlRow[]>();
  // The failure is caught here, before the caller's Promise.all sees it. Otherwise one unreadable
  // origin would reject the whole page.
  const rows = await readRows(sqlOf(ids), ids).catch((error: unknown) => {
    console.warn('[Payroll] The origin of payments could not be read:', error);
    return [] as SqlRow[];
  });
  // Keys are made text, as are the ids they are looked up by. Rows keep their order within a
  // group, which the choice of the first payout relies on.
  return groupBy(rows, ({ employee_payment_id }) => String(employee_payment_id));
}

/**
 * The `where` has to name the payments table as `p`, as buildEmployeePaymentsWhere does.
 */
export interface PaymentsPageQuery {
  where: ClauseWithParams;
  search: string;
  /** The notes of a payment may spell out its amounts. */
  searchesNotes: boolean;
  sorting: TableSorting;
  limit: number;
  offset: number;
}

/** One page and its origins take two steps of reads, however many rows show. */
export async function readPaymentsPage({ where, search, searchesNotes, sorting, limit, offset }: PaymentsPageQuery) {
  // Copies, because the search adds to both, and the caller's clause must stay as it was for the
  // next read.
  const [clauses, params] = [[where.clause], [...where.params]];
  const searched = searchesNotes ? [EMPLOYEE_NAME_SQL, 'p.notes'] : [EMPLOYEE_NAME_SQL];
  if (search.trim()) agregarClausula(clauses, params, sqlContainsWords(search, searched));
  const [sorted] = sorting;
  // Only expressions listed in SORTED_BY enter the SQL, never the id itself. An id that isn't
  // listed leaves the default order.
  const order = sorted && SORTED_BY[sorted.id];
  // Shared by the page and the count, so that both see the same payments. Its params come first,
  // and the page only adds its limit and offset behind them.
  const from = `FROM employee_payments p WHERE ${clauses.join(' AND ')}`;
  // The inner query orders and cuts the ids, and `place` carries that order through the join,
  // which by itself guarantees none. The payment id comes last in the order so that ties fall the
  // same way each time: otherwise a payment could show on two pages or on none. A failure in
  // either of these reads does reject the page.
  const [page, [count]] = await Promise.all([
    readRows(
      // Only the rows of the page are read whole.
      `SELECT p.*, ${EMPLOYEE_NAME_SQL} AS employee_name,
         (SELECT ${personFullNameSql('u')} FROM "USERS" u WHERE u.id = p.paid_by_user_id) AS paid_by_name
       FROM (SELECT id, row_number() OVER () AS place FROM (
         SELECT p.id ${from} ORDER BY ${order ? `${order} ${sorted.desc ? 'DESC' : 'ASC'} NULLS LAST, ` : ''}
           p.period_end DESC, ${expresionDeInstante('p.created_at', 'DESC')}, p.id LIMIT ? OFFSET ?)) found
       JOIN employee_payments p ON p.id = found.id ORDER BY found.place`,
      [...params, limit, offset],
    ),
    readRows<{ total: number }>(`SELECT COUNT(*) AS total ${from}`, params),
  ]);
  const idsWhere = (matches: (row: SqlRow) => boolean) => page.filter(matches).map(({ id }) => String(id));
  // Has to wait for the page, whose ids it needs. Payouts are asked only for payments from the
  // drawer, and parts only where something is paid: a null amount becomes 0 and is skipped.
  const [payouts, tramos] = await Promise.all([
    readByPayment(
      payoutsSql,
      idsWhere(({ source }) => source === 'CASH_REGISTER'),
    ),
    readByPayment(
      tramosSql,
      idsWhere(({ paid_amount }) => Number(paid_amount) > 0),
    ),
  ]);
  const rows = page.map((row): PayrollPaymentRow => {
    // The first is the one to show: a live payout before a voided one, and the latest among
    // equals.
    const [payout] = payouts.get(String(row.id)) ?? [];
    return {
      ...recordOf(employeePayments, row),
      employeeName: textOrNull(row.employee_name),
      paidByName: textOrNull(row.paid_by_name),
      payout: payout ? mapPaymentPayoutRow(payout) : null,
      tramos: (tramos.get(String(row.id)) ?? []).map(mapPaymentTramoRow),
    };
  });
  // The total counts all matches of the filters and the search, not just the rows of this page.
  return { rows, total: Number(count?.total ?? 0) };
}

/**
 * A wage of 800 with 300 paid adds 300 to the paid sum, 500 to the pending sum and 800 to the
 * total, and counts as one pending payment. Cancelled wages have a sum of their own and stay out
 * of `totalAmount`.
 */
export interface EmployeePaymentStats {
  totalPaid: Pesos;
  totalPending: Pesos;
  totalCancelled: Pesos;
  totalAmount: Pesos;
  countPaid: number;
  countPending: number;
}

/**
 * Rows that fail the condition give NULL, which SUM skips. With no matching row SUM itself is
 * NULL, and COALESCE makes it 0. An amount of '1' turns the sum into a count.
 */
const sumWhere = (amount: string, condition: string) => `COALESCE(SUM(CASE WHEN ${condition} THEN ${amount} END), 0)`;
/**
 * Used by both the pending sum and the pending count, so that a wage paid in part enters both.
 */
const IS_PENDING = "p.status IN ('PENDING', 'PARTIALLY_PAID')";

/** A wage that was paid in part counts as paid for that part, and as pending for the rest. */
export const EMPLOYEE_PAYMENT_STATS_SQL = `
  SELECT COALESCE(SUM(${PAID_AMOUNT_SQL}), 0) AS total_paid,
    ${sumWhere(`p.net_amount - ${PAID_AMOUNT_SQL}`, IS_PENDING)} AS total_pending,
    ${sumWhere('p.net_amount', "p.status = 'CANCELLED'")} AS total_cancelled,
    ${sumWhere('p.net_amount', "p.status <> 'CANCELLED'")} AS total_amount,
    ${sumWhere('1', "p.status = 'PAID'")} AS count_paid,
    ${sumWhere('1', IS_PENDING)} AS count_pending
  FROM employee_payments p`;

/**
 * Sums of decimal amounts in SQLite can carry tiny fractions, so the money is rounded once here,
 * after adding. The counts are whole already.
 */
export const mapPaymentStatsRow = (row: SqlRow): EmployeePaymentStats => ({
  totalPaid: roundMoney(Number(row.total_paid)),
  totalPending: roundMoney(Number(row.total_pending)),
  totalCancelled: roundMoney(Number(row.total_cancelled)),
  totalAmount: roundMoney(Number(row.total_amount)),
  countPaid: Number(row.count_paid),
  countPending: Number(row.count_pending),
});
