/**
 * What the reports of a period read. Three clocks run in them: a session belongs to the day it was opened on, a payment
 * to the day it was paid on, a sale to the day it was made on. Sums are cents.
 *
 * The replica keeps each row as JSON, and parsing a year of rows takes seconds. So the reads of sales, lines, payments
 * and movements use only columns of the reports' indexes (sales.tables.ts, cash.tables.ts), and a plus sign keeps SQLite
 * away from any other index.
 */
import {
  addDaysToDay,
  type DayString,
  dayBoundsInZone,
  daysBetween,
  dayStringInZone,
} from '@/common/days/calendar-days';
import type { ClauseWithParams } from '@/common/days/day-clauses';
import { dayInZoneSql, expresionDeInstante, instanteDesde, instanteEnRango } from '@/common/days/instant-clauses';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { groupBy } from '@/common/group-by';
import type { Pesos } from '@/common/money/cents';
import { type ReadRows, readRows as readAtOnce } from '@/common/replica/read-rows';
import { cashGivenBack } from '@/common/rules/sales/sale-payments';
import {
  centsSumSql,
  COUNTED_PAYMENT_CLAUSE,
  LIVE_PAYMENT_CLAUSE,
  saleCostSql,
} from '@/features/sales/drawer/public/cash-clauses';
import type { SalesGroup } from '@/features/sales/drawer/public/session-money';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { CashRegisterSession } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { allOf } from './all-of';

export interface ReportSpan {
  dateFrom: DayString;
  dateTo: DayString;
  branchId?: string | null;
  /** The gym's. */
  timeZone: string;
}

/**
 * A subquery to group over. Without its LIMIT, SQLite merges it into the outer query, and then sorts each row's whole
 * JSON instead of the few values that the index holds.
 */
const rowsOf = (select: string) => `(${select} LIMIT -1)`;

/** The payment's sale isn't deleted; it may also not be on this computer. */
// oxlint-disable-next-line nubo/stored-instants -- it means IS NOT NULL, in a form that the index serves
const SALE_NOT_DELETED = `COALESCE(sp.sale_id, '') NOT IN (SELECT id FROM sales WHERE deleted_at >= '')`;

/** Only top-ups have a cost, and there are far fewer of them than sales. */
const TOPUP_LINE = "sd.item_type = 'TOPUP'";

/** Sold lines of the same item whose sales were paid in the same way. */
export interface LineGroup {
  type: string | null;
  itemId: string | null;
  description: string | null;
  /** A payment method, MIXED or UNPAID. */
  method: string;
  count: number;
  quantity: number;
  total: number;
  cost: number;
}

export interface PaymentGroup {
  method: string;
  /** Null unless they were asked for by day. */
  day: DayString | null;
  count: number;
  income: number;
  commission: number;
  net: number;
  /** Paid in a session that wasn't opened in the span, or in none. */
  outside: number;
}

export interface ReversedCash {
  day: DayString;
  amount: Pesos;
  /** A sale that is cancelled gives back only the first of its cash payments. */
  isGivenBack: boolean;
}

const withBranch = (clause: string, { branchId }: ReportSpan): ClauseWithParams | false =>
  Boolean(branchId) && { clause, params: [branchId!] };

function duringSpan(column: string, { dateFrom, dateTo, timeZone }: ReportSpan): ClauseWithParams {
  const { startOfDay } = dayBoundsInZone(dateFrom, timeZone);
  const { endOfDay } = dayBoundsInZone(dateTo, timeZone);
  return instanteEnRango(column, startOfDay, endOfDay);
}

/** The sales made in the span. */
const soldIn = (span: ReportSpan) =>
  allOf(duringSpan('sa.created_at', span), '+sa.deleted_at IS NULL', withBranch('+sa.branch_id = ?', span));

function halvesOf(span: ReportSpan): ReportSpan[] {
  const days = daysBetween(span.dateFrom, span.dateTo);
  if (days < 1) return [span];
  const middle = addDaysToDay(span.dateFrom, Math.floor(days / 2));
  return [
    { ...span, dateTo: middle },
    { ...span, dateFrom: addDaysToDay(middle, 1) },
  ];
}

function readLineGroups(span: ReportSpan, readRows: ReadRows) {
  const sold = soldIn(span);
  const lines = rowsOf(`
    SELECT sd.item_type, sd.item_reference_id, sd.description, sd.quantity, sd.total, sd.cost_amount, (
      SELECT CASE WHEN COUNT(*) = 0 THEN 'UNPAID'
        WHEN MIN(sp.payment_method) = MAX(sp.payment_method) THEN MIN(sp.payment_method) ELSE 'MIXED' END
      FROM sale_payments sp WHERE sp.sale_id = sd.sale_id AND +${LIVE_PAYMENT_CLAUSE}) AS method
    FROM sale_details sd
    WHERE sd.sale_id IN (SELECT sa.id FROM sales sa WHERE ${sold.clause} AND sa.status <> 'CANCELLED')
      AND +sd.deleted_at IS NULL`);
  return readRows<LineGroup>(
    `SELECT item_reference_id AS itemId, item_type AS type, description, method, COUNT(*) AS count,
       TOTAL(quantity) AS quantity, ${centsSumSql('total')} AS total, ${centsSumSql('cost_amount')} AS cost
     FROM ${lines} GROUP BY 1, 2, 3, 4`,
    sold.params,
  );
}

export type SpanReads = ReturnType<typeof readsOfSpan>;

export function readsOfSpan(span: ReportSpan, readRows: ReadRows = readAtOnce) {
  const dayOf = (moment: string) => dayInZoneSql(moment, span.dateFrom, span.dateTo, span.timeZone);
  const during = (column: string) => duringSpan(column, span);

  const opened = allOf('+s.deleted_at IS NULL', during('s.opened_at'), withBranch('s.branch_id = ?', span));
  const sold = soldIn(span);
  const inItsSessions = `session_id IN (SELECT s.id FROM cash_register_sessions s WHERE ${opened.clause})`;

  /** The span's payments, with their `moment`. Two ranges, because no index serves a COALESCE of the two columns. */
  function paid(counted: string): ClauseWithParams {
    const others = allOf(
      `+(${counted})`,
      SALE_NOT_DELETED,
      withBranch('+sp.sale_id IN (SELECT id FROM sales WHERE branch_id = ?)', span),
    );
    const dated = allOf(during('sp.payment_date_time'), others);
    const undated = allOf('sp.payment_date_time IS NULL', during('sp.created_at'), others);
    const select = (moment: string, { clause }: ClauseWithParams) =>
      `SELECT ${moment} AS moment, sp.payment_method, sp.amount, sp.commission_amount, sp.net_amount, sp.session_id
       FROM sale_payments sp WHERE ${clause}`;
    return {
      clause: rowsOf(`${select('sp.payment_date_time', dated)} UNION ALL ${select('sp.created_at', undated)}`),
      params: [...dated.params, ...undated.params],
    };
  }

  return {
    sessions: async (): Promise<(CashRegisterSession & { userName: string })[]> => {
      const rows = await readRows(
        `SELECT s.*, u.name AS user_name FROM cash_register_sessions s LEFT JOIN "USERS" u ON u.id = s.user_id
         WHERE ${opened.clause} ORDER BY ${expresionDeInstante('s.opened_at', 'DESC')}`,
        opened.params,
      );
      return rows.map((row) => ({
        ...recordOf(cashRegisterSessions, row),
        userName: (row.user_name as string | null) ?? 'Unknown User',
      }));
    },

    payments: (byDay: boolean) => {
      const { clause, params } = paid(COUNTED_PAYMENT_CLAUSE);
      return readRows<PaymentGroup>(
        `SELECT payment_method AS method, ${byDay ? dayOf('moment') : 'NULL'} AS day, COUNT(*) AS count,
           ${centsSumSql('amount')} AS income, ${centsSumSql('commission_amount')} AS commission,
           ${centsSumSql('COALESCE(net_amount, amount)')} AS net,
           ${centsSumSql(`CASE WHEN ${inItsSessions} THEN NULL ELSE amount END`)} AS outside
         FROM ${clause} GROUP BY 2, 1 ORDER BY 2, 1`,
        [...opened.params, ...params],
      );
    },

    /** Cash that entered a drawer in the span, and whose payment was reversed since. Few payments are. */
    reversedCash: async (): Promise<ReversedCash[]> => {
      const since = instanteDesde('sp.deleted_at', dayBoundsInZone(span.dateFrom, span.timeZone).startOfDay);
      const { clause, params } = allOf(
        since,
        "+sp.payment_method = 'CASH' AND +sp.is_reversal = 1",
        SALE_NOT_DELETED,
        // Looked up for each of these few payments, where a list of the branch's sales takes longer to make.
        withBranch('(SELECT branch_id FROM sales WHERE id = sp.sale_id) = ?', span),
      );
      const rows = await readRows<{
        saleId: string;
        paymentMethod: string;
        amount: Pesos;
        sessionId: string | null;
        paidAt: string;
        deletedAt: string;
      }>(
        `SELECT sp.sale_id AS saleId, sp.payment_method AS paymentMethod, sp.amount, sp.session_id AS sessionId,
           COALESCE(sp.payment_date_time, sp.created_at) AS paidAt, sp.deleted_at AS deletedAt
         FROM sale_payments sp WHERE ${clause}
         ORDER BY ${expresionDeInstante('sp.created_at')}, ${expresionDeInstante('sp.payment_date_time')}, sp.id`,
        params,
      );
      const givenBack = new Set([...groupBy(rows, ({ saleId }) => saleId).values()].flatMap(cashGivenBack));
      return rows.flatMap((row) => {
        const day = dayStringInZone(leerMarcaDeTiempo(row.paidAt) ?? 0, span.timeZone);
        const isCounted = row.sessionId !== null && day >= span.dateFrom && day <= span.dateTo;
        return isCounted ? { day, amount: row.amount, isGivenBack: givenBack.has(row) } : [];
      });
    },

    /** Without reversed payments. */
    livePaymentsByDay: () => {
      const { clause, params } = paid(LIVE_PAYMENT_CLAUSE);
      return readRows<{ day: DayString; income: number; commission: number }>(
        `SELECT ${dayOf('moment')} AS day, ${centsSumSql('amount')} AS income,
           ${centsSumSql('commission_amount')} AS commission
         FROM ${clause} GROUP BY 1`,
        params,
      );
    },

    topupCostByDay: () =>
      readRows<{ day: DayString; cost: number }>(
        `SELECT grupo AS day, cost FROM (${saleCostSql(`${TOPUP_LINE} AND ${sold.clause}`, dayOf('sa.created_at'))})
         WHERE cost <> 0`,
        sold.params,
      ),

    salesGroups: () =>
      readRows<SalesGroup>(
        `SELECT status, payment_status AS paymentStatus, COUNT(*) AS count, ${centsSumSql('total')} AS total,
           ${centsSumSql('paid_amount')} AS paid
         FROM ${rowsOf(`SELECT status, payment_status, total, paid_amount FROM sales sa WHERE ${sold.clause}`)}
         GROUP BY 1, 2`,
        sold.params,
      ),

    /**
     * The longest read of all, so it is made in two halves at once, as many as the replica answers for the window. An
     * item sold in both halves has a group in each.
     */
    lineGroups: async () => (await Promise.all(halvesOf(span).map((half) => readLineGroups(half, readRows)))).flat(),

    /** All that was paid in the sessions of the span, whenever it was paid. */
    sessionPayments: () => {
      const payments = rowsOf(`SELECT sp.session_id, sp.payment_method, sp.amount FROM sale_payments sp
        WHERE sp.${inItsSessions} AND +${COUNTED_PAYMENT_CLAUSE} AND ${SALE_NOT_DELETED}`);
      return readRows<{ sessionId: string; method: string; total: number }>(
        `SELECT session_id AS sessionId, payment_method AS method, ${centsSumSql('amount')} AS total
         FROM ${payments} GROUP BY 1, 2`,
        opened.params,
      );
    },

    sessionSales: () => {
      const sales = rowsOf(
        `SELECT session_id, status, payment_status FROM sales WHERE ${inItsSessions} AND +deleted_at IS NULL`,
      );
      return readRows<Omit<SalesGroup, 'total' | 'paid'> & { sessionId: string }>(
        `SELECT session_id AS sessionId, status, payment_status AS paymentStatus, COUNT(*) AS count
         FROM ${sales} GROUP BY 1, 2, 3`,
        opened.params,
      );
    },

    sessionTopupCost: () =>
      readRows<{ grupo: string; cost: number }>(
        saleCostSql(`${TOPUP_LINE} AND +sa.${inItsSessions}`, 'sa.session_id'),
        opened.params,
      ),

    /** Movements that came after their cut was signed, and those that still wait for their upload. */
    otherMovements: () => {
      const movements = rowsOf(`
        SELECT session_id, transaction_type, amount, is_post_close_adjustment = 1 AS isLate
        FROM cash_register_transactions
        WHERE ${inItsSessions} AND +deleted_at IS NULL AND (is_post_close_adjustment = 1 OR is_synced = 0)`);
      return readRows<{ sessionId: string; type: string; isLate: number; total: number }>(
        `SELECT session_id AS sessionId, transaction_type AS type, isLate, ${centsSumSql('ABS(amount)')} AS total
         FROM ${movements} GROUP BY 1, 2, 3`,
        opened.params,
      );
    },
  };
}
