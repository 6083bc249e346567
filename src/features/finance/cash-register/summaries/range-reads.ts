/**
 * What the reports of a period read. Three clocks run in them: a session belongs to the day it was opened on, a payment
 * to the day it was paid on, a sale to the day it was made on. Sums are cents.
 */
import { type DayString, dayBoundsInZone } from '@/common/days/calendar-days';
import type { ClauseWithParams } from '@/common/days/day-clauses';
import { expresionDeInstante, instanteEnRango } from '@/common/days/instant-clauses';
import { readRows } from '@/common/replica/read-rows';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import type { CashRegisterSession } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import {
  centsSumSql,
  COUNTED_PAYMENT_CLAUSE,
  LIVE_PAYMENT_CLAUSE,
  LIVE_SALE_DETAIL_CLAUSE,
  LIVE_SALE_OR_NONE_CLAUSE,
  saleCostSql,
} from '../public/cash-clauses';
import { allOf } from './all-of';
import type { SalesGroup } from './session-money';

export interface ReportSpan {
  dateFrom: DayString;
  dateTo: DayString;
  branchId?: string | null;
  /** The gym's. */
  timeZone: string;
}

export const PAYMENT_MOMENT_SQL = 'COALESCE(sp.payment_date_time, sp.created_at)';

/** Every zone is whole quarters of an hour from UTC, so that a quarter lies in one day wherever the gym is. */
const quarterSql = (moment: string): string => `CAST(strftime('%s', ${moment}) AS INTEGER) / 900`;
export const instantOfQuarter = (quarter: number): number => quarter * 900_000;

const SALE_JOIN = 'LEFT JOIN sales sa ON sa.id = sp.sale_id';

export type SpanReads = ReturnType<typeof readsOfSpan>;

export interface LinesByTypeAndMethod {
  type: string | null;
  method: string;
  count: number;
  total: number;
  cost: number;
}

/** `byQuarter`: payments and top-up costs also by the quarter of an hour. */
export function readsOfSpan({ dateFrom, dateTo, branchId, timeZone }: ReportSpan, byQuarter: boolean) {
  const { startOfDay } = dayBoundsInZone(dateFrom, timeZone);
  const { endOfDay } = dayBoundsInZone(dateTo, timeZone);
  const quarterOf = (moment: string) => (byQuarter ? quarterSql(moment) : 'NULL');
  const during = (column: string) => instanteEnRango(column, startOfDay, endOfDay);
  const ofBranch = (alias: string): ClauseWithParams | false =>
    Boolean(branchId) && { clause: `${alias}.branch_id = ?`, params: [branchId!] };

  const opened = allOf('s.deleted_at IS NULL', during('s.opened_at'), ofBranch('s'));
  const sold = allOf(during('sa.created_at'), ofBranch('sa'));
  const inItsSessions = {
    clause: `session_id IN (SELECT s.id FROM cash_register_sessions s WHERE ${opened.clause})`,
    params: opened.params,
  };
  const paid = (counted: string) =>
    allOf(during(PAYMENT_MOMENT_SQL), counted, LIVE_SALE_OR_NONE_CLAUSE, ofBranch('sa'));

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

    /** `outside`: paid in a session that wasn't opened in the span, or in none. */
    payments: () => {
      const { clause, params } = paid(COUNTED_PAYMENT_CLAUSE);
      return readRows<{
        method: string;
        quarter: number | null;
        count: number;
        income: number;
        commission: number;
        net: number;
        outside: number;
      }>(
        `SELECT sp.payment_method AS method, ${quarterOf(PAYMENT_MOMENT_SQL)} AS quarter, COUNT(*) AS count,
           ${centsSumSql('sp.amount')} AS income, ${centsSumSql('sp.commission_amount')} AS commission,
           ${centsSumSql('COALESCE(sp.net_amount, sp.amount)')} AS net,
           ${centsSumSql('CASE WHEN s.id IS NULL THEN sp.amount END')} AS outside
         FROM sale_payments sp ${SALE_JOIN}
         LEFT JOIN cash_register_sessions s ON s.id = sp.session_id AND ${opened.clause}
         WHERE ${clause} GROUP BY 1, 2 ORDER BY 2`,
        [...opened.params, ...params],
      );
    },

    /** Without reversed payments: what the gym kept. */
    keptPayments: () => {
      const { clause, params } = paid(LIVE_PAYMENT_CLAUSE);
      return readRows<{ quarter: number | null; income: number; commission: number }>(
        `SELECT ${quarterOf(PAYMENT_MOMENT_SQL)} AS quarter, ${centsSumSql('sp.amount')} AS income,
           ${centsSumSql('sp.commission_amount')} AS commission
         FROM sale_payments sp ${SALE_JOIN} WHERE ${clause} GROUP BY 1`,
        params,
      );
    },

    topupCost: () =>
      readRows<{ grupo: number | null; cost: number }>(
        saleCostSql(sold.clause, quarterOf('sa.created_at')),
        sold.params,
      ),

    salesGroups: () =>
      readRows<SalesGroup>(
        `SELECT sa.status, sa.payment_status AS paymentStatus, COUNT(*) AS count, ${centsSumSql('sa.total')} AS total,
           ${centsSumSql('sa.paid_amount')} AS paid
         FROM sales sa WHERE ${sold.clause} AND sa.deleted_at IS NULL GROUP BY 1, 2`,
        sold.params,
      ),

    topProducts: () =>
      readRows<{ productId: string; productName: string | null; quantity: number; total: number }>(
        `SELECT sd.item_reference_id AS productId, p.name AS productName, SUM(sd.quantity) AS quantity,
           ${centsSumSql('sd.total')} AS total
         FROM sale_details sd JOIN sales sa ON sa.id = sd.sale_id
         LEFT JOIN products p ON p.id = sd.item_reference_id AND p.deleted_at IS NULL
         WHERE ${sold.clause} AND ${LIVE_SALE_DETAIL_CLAUSE} AND +sd.item_type = 'PRODUCT'
           AND sd.item_reference_id IS NOT NULL
         GROUP BY 1, 2 ORDER BY quantity DESC LIMIT 10`,
        sold.params,
      ),

    linesByTypeAndMethod: () =>
      readRows<LinesByTypeAndMethod>(
        `SELECT sd.item_type AS type, (
           SELECT CASE COUNT(DISTINCT sp.payment_method) WHEN 0 THEN 'UNPAID' WHEN 1 THEN MIN(sp.payment_method)
             ELSE 'MIXED' END
           FROM sale_payments sp WHERE sp.sale_id = sa.id AND ${LIVE_PAYMENT_CLAUSE}) AS method,
           COUNT(*) AS count, ${centsSumSql('sd.total')} AS total,
           ${centsSumSql('COALESCE(sd.cost_amount, 0)')} AS cost
         FROM sale_details sd JOIN sales sa ON sa.id = sd.sale_id
         WHERE ${sold.clause} AND ${LIVE_SALE_DETAIL_CLAUSE} GROUP BY 1, 2`,
        sold.params,
      ),

    revenueByItem: () =>
      readRows<{ itemId: string; itemName: string | null; type: string; quantity: number; total: number }>(
        `SELECT sd.item_reference_id AS itemId, sd.description AS itemName, sd.item_type AS type,
           SUM(sd.quantity) AS quantity, ${centsSumSql('sd.total')} AS total
         FROM sale_details sd JOIN sales sa ON sa.id = sd.sale_id
         WHERE ${sold.clause} AND ${LIVE_SALE_DETAIL_CLAUSE} AND sd.item_reference_id IS NOT NULL
         GROUP BY 1, 2, 3 ORDER BY total DESC`,
        sold.params,
      ),

    /** All that was paid in the sessions of the span, whenever it was paid. */
    sessionPayments: () =>
      readRows<{ sessionId: string; method: string; total: number }>(
        `SELECT sp.session_id AS sessionId, sp.payment_method AS method, ${centsSumSql('sp.amount')} AS total
         FROM sale_payments sp ${SALE_JOIN}
         WHERE sp.${inItsSessions.clause} AND ${COUNTED_PAYMENT_CLAUSE} AND ${LIVE_SALE_OR_NONE_CLAUSE} GROUP BY 1, 2`,
        inItsSessions.params,
      ),

    sessionSales: () =>
      readRows<SalesGroup & { sessionId: string }>(
        `SELECT sa.session_id AS sessionId, sa.status, sa.payment_status AS paymentStatus, COUNT(*) AS count,
           0 AS total, 0 AS paid
         FROM sales sa WHERE sa.${inItsSessions.clause} AND sa.deleted_at IS NULL GROUP BY 1, 2, 3`,
        inItsSessions.params,
      ),

    sessionTopupCost: () =>
      readRows<{ grupo: string; cost: number }>(
        saleCostSql(`sa.${inItsSessions.clause}`, 'sa.session_id'),
        inItsSessions.params,
      ),

    /** Movements that the totals of their sessions don't hold: late ones, and those that still wait for their upload. */
    otherMovements: () =>
      readRows<{ sessionId: string; type: string; isLate: number; total: number }>(
        `SELECT t.session_id AS sessionId, t.transaction_type AS type, t.is_post_close_adjustment = 1 AS isLate,
           ${centsSumSql('ABS(t.amount)')} AS total
         FROM cash_register_transactions t
         WHERE t.${inItsSessions.clause} AND t.deleted_at IS NULL
           AND (t.is_post_close_adjustment = 1 OR t.is_synced = 0)
         GROUP BY 1, 2, 3`,
        inItsSessions.params,
      ),
  };
}
