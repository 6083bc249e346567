/** The sums of one cash session: what was paid by each method, what moved in the drawer, and how its sales stand. */
import { fromCents, type Pesos, sumMoney } from '@/common/money/cents';
import { sumsByMethod } from '@/common/money/payment-methods';
import { readRows } from '@/common/replica/read-rows';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { isOneOf } from '@/common/text/codes';
import { quotedCodes } from '@/common/text/sql-lists';
import { CASH_TRANSACTION_TYPES, PAYMENT_METHODS } from '@main/powersync/tables/enums';
import { centsSumSql, COUNTED_PAYMENT_CLAUSE, LIVE_SALE_OR_NONE_CLAUSE, saleCostSql } from './cash-clauses';
import { currentStatusOf } from './sale-state';

export interface SalesCount {
  count: number;
  total: Pesos;
}

export interface SalesStats {
  completed: SalesCount;
  pending: SalesCount;
  partial: SalesCount & { paidAmount: Pesos };
}

/** Some other kind of cash that a newer server knows: its movement in the drawer counts it as cash already. */
const IS_UNNAMED_CASH = `(+sp.payment_method NOT IN (${quotedCodes([...PAYMENT_METHODS, 'MIXED'])})
  AND EXISTS (SELECT 1 FROM cash_register_transactions t WHERE t.session_id = sp.session_id
    AND +t.transaction_type = 'SALE_PAYMENT' AND +t.related_sale_id = sp.sale_id AND +t.deleted_at IS NULL
    AND ABS(+t.amount) = +sp.amount))`;

/**
 * One statement, and so one moment: a sale that is written meanwhile counts whole or not at all. A plus sign keeps SQLite
 * from the index of all the cash payments that the gym ever took.
 */
const MONEY_SQL = `
  SELECT 'payment' AS part, sp.payment_method AS name, NULL AS state, COUNT(*) AS count,
    ${centsSumSql('sp.amount')} AS total, 0 AS paid
  FROM sale_payments sp LEFT JOIN sales sa ON sa.id = sp.sale_id
  WHERE sp.session_id = ? AND ${COUNTED_PAYMENT_CLAUSE} AND ${LIVE_SALE_OR_NONE_CLAUSE} AND NOT ${IS_UNNAMED_CASH}
  GROUP BY sp.payment_method
  UNION ALL
  SELECT 'uploadedCash', NULL, NULL, COUNT(*), ${centsSumSql('amount')}, 0
  FROM sale_payments WHERE session_id = ? AND +payment_method = 'CASH' AND is_synced IS NOT 0
  UNION ALL
  SELECT 'movement', transaction_type, NULL, COUNT(*), ${centsSumSql('ABS(amount)')}, 0
  FROM cash_register_transactions WHERE session_id = ? AND deleted_at IS NULL GROUP BY transaction_type
  UNION ALL
  SELECT 'sale', status, payment_status, COUNT(*), ${centsSumSql('total')}, ${centsSumSql('paid_amount')}
  FROM sales WHERE session_id = ? AND deleted_at IS NULL GROUP BY status, payment_status
  UNION ALL
  SELECT 'topupCost', NULL, NULL, 0, cost, 0 FROM (${saleCostSql('sa.session_id = ?')})`;

interface MoneyRow {
  part: 'payment' | 'uploadedCash' | 'movement' | 'sale' | 'topupCost';
  name: string | null;
  state: string | null;
  count: number;
  /** Cents, as `paid`. */
  total: number;
  paid: number;
}

/** Sales with the same state. */
export interface SalesGroup {
  status: string | null;
  paymentStatus: string | null;
  count: number;
  /** Cents, as `paid`. */
  total: number;
  paid: number;
}

const sumOf = (groups: readonly SalesGroup[], field: 'count' | 'total' | 'paid') =>
  groups.reduce((sum, group) => sum + group[field], 0);

const countOf = (groups: readonly SalesGroup[]): SalesCount => ({
  count: sumOf(groups, 'count'),
  total: fromCents(sumOf(groups, 'total')),
});

/** Cancelled sales count nowhere. */
export function salesStatsOf(groups: readonly SalesGroup[]): SalesStats {
  const partial = groups.filter(({ paymentStatus }) => paymentStatus === 'partial');
  return {
    completed: countOf(groups.filter((one) => one.paymentStatus === 'paid' && currentStatusOf(one) === 'COMPLETED')),
    pending: countOf(groups.filter((one) => one.paymentStatus !== 'partial' && currentStatusOf(one) === 'PENDING')),
    partial: { ...countOf(partial), paidAmount: fromCents(sumOf(partial, 'paid')) },
  };
}

export async function readSessionMoney(sessionId: string) {
  const rows = (await readRows(MONEY_SQL, Array(5).fill(sessionId))) as unknown as MoneyRow[];
  const sumsOf = (part: MoneyRow['part'], name: string | null): SalesCount => {
    const row = rows.find((one) => one.part === part && one.name === name);
    return { count: row?.count ?? 0, total: fromCents(row?.total ?? 0) };
  };
  const cash = sumsOf('payment', 'CASH');
  // A colleague's payments may be kept from this computer. The drawer's owner still has their movements in it, and must
  // not sign for a surplus that is none.
  const unseen = subtractMoney(sumsOf('movement', 'SALE_PAYMENT').total, sumsOf('uploadedCash', null).total);
  const paidBy = rows.flatMap(({ part, name }) => (part === 'payment' && name ? name : []));
  const paymentsByMethod = {
    ...sumsByMethod(paidBy, (method) => sumsOf('payment', method)),
    CASH: { ...cash, total: sumMoney([cash.total, Math.max(0, unseen)]) },
  };
  const sales = rows.filter(({ part }) => part === 'sale');
  return {
    paymentsByMethod,
    totalCashIn: sumsOf('movement', 'CASH_IN').total,
    totalCashOut: sumsOf('movement', 'CASH_OUT').total,
    totalReturns: sumsOf('movement', 'RETURN').total,
    otherMovements: rows.flatMap(({ part, name, total }) =>
      part === 'movement' && name && !isOneOf(CASH_TRANSACTION_TYPES, name)
        ? { type: name, total: fromCents(total) }
        : [],
    ),
    topupCost: sumsOf('topupCost', null).total,
    salesStats: salesStatsOf(
      sales.map(({ name, state, ...sums }) => ({ ...sums, status: name, paymentStatus: state })),
    ),
  };
}
