/** What the cash sessions of some days did, what money came in, and what sold. */
import type { DayString } from '@/common/days/calendar-days';
import { fromCents, type Pesos, roundMoney, sumMoney } from '@/common/money/cents';
import { PAYMENT_METHODS, type PaymentMethod } from '@main/powersync/tables/enums';
import { instantOfQuarter, type LinesByTypeAndMethod, readsOfSpan, type ReportSpan } from '../summaries/range-reads';
import { isClosedStatus } from '../summaries/session-figures';
import { type SalesStats, salesStatsOf } from '../summaries/session-money';
import { type CashSessionRangeRow, centsOf, readSessionRows } from '../summaries/session-rows';
import { subtractMoney } from './drawer-cash';

export interface CashSessionRangeParams extends ReportSpan {
  /** Also the payments and top-up costs of every quarter of an hour. */
  porCuarto?: boolean;
}

export interface MethodMoney {
  income: Pesos;
  commission: Pesos;
  netIncome: Pesos;
  expense: Pesos;
  count: number;
}

export interface IncomeSummary {
  totalIncome: Pesos;
  totalCardCommission: Pesos;
  totalNetIncome: Pesos;
  totalExpense: Pesos;
  balance: Pesos;
}

export interface IncomeOfType {
  type: string;
  /** Without what it cost. */
  total: Pesos;
  count: number;
  /** These two only where the type has a cost. */
  collected?: Pesos;
  cost?: Pesos;
}

type MethodKey = PaymentMethod | 'MIXED' | 'UNPAID';
type MethodTotals = Record<MethodKey, { count: number; total: Pesos; cost?: Pesos }>;

export interface CashSessionsRangeSummary {
  dateFrom: DayString;
  dateTo: DayString;
  sessions: { total: number; open: number; closed: number; reconciled: number };
  financials: IncomeSummary & {
    topupCost: Pesos;
    byPaymentMethod: Record<PaymentMethod, MethodMoney>;
    cobros?: (Pick<MethodMoney, 'income' | 'commission' | 'netIncome'> & { instante: string; metodo: PaymentMethod })[];
    topupCostByQuarter?: { instante: string; cost: Pesos }[];
  };
  cashDrawer: {
    totalInitialAmount: Pesos;
    totalExpectedCash: Pesos;
    totalActualCash: Pesos;
    totalDiscrepancy: Pesos;
    /** Of the sessions, whenever it was paid. */
    cashIncome: Pesos;
    /** Paid in these days in no session of these days. */
    cashIncomeOutsideSessions: Pesos;
    totalCashIn: Pesos;
    totalCashOut: Pesos;
    totalReturns: Pesos;
  };
  salesStats: SalesStats & { totalSalesCount: number; totalSalesAmount: Pesos; avgTicket: Pesos };
  topProducts: { productId: string; productName: string; quantity: number; total: Pesos }[];
  incomeByType: IncomeOfType[];
  paymentMethodsByConcept: Record<string, MethodTotals>;
  revenueByItem: { itemId: string; itemName: string; type: string; quantity: number; total: Pesos }[];
  /** The latest opened first. */
  sessionsList: CashSessionRangeRow[];
}

const byMethod = <T>(valueOf: (method: PaymentMethod) => T) =>
  ({ CASH: valueOf('CASH'), CARD: valueOf('CARD'), TRANSFER: valueOf('TRANSFER') }) as Record<PaymentMethod, T>;
const isMethod = (name: string): name is PaymentMethod => (PAYMENT_METHODS as readonly string[]).includes(name);

const isoOfQuarter = (quarter: number | null) =>
  quarter === null ? '' : new Date(instantOfQuarter(quarter)).toISOString();

export const emptyPaymentMethodTotals = (): MethodTotals => ({
  CASH: { count: 0, total: 0 },
  CARD: { count: 0, total: 0 },
  TRANSFER: { count: 0, total: 0 },
  MIXED: { count: 0, total: 0 },
  UNPAID: { count: 0, total: 0 },
});

export function buildIncomeSummary(
  money: Record<PaymentMethod, MethodMoney>,
  { totalReturns, totalCashOut }: { totalReturns: Pesos; totalCashOut: Pesos },
  topupCost: Pesos,
): IncomeSummary {
  const all = PAYMENT_METHODS.map((method) => money[method]);
  const totalNetIncome = subtractMoney(sumMoney(all.map(({ netIncome }) => netIncome)), topupCost);
  const totalExpense = sumMoney([totalReturns, totalCashOut]);
  return {
    totalIncome: subtractMoney(sumMoney(all.map(({ income }) => income)), topupCost),
    totalCardCommission: money.CARD.commission,
    totalNetIncome,
    totalExpense,
    balance: subtractMoney(totalNetIncome, totalExpense),
  };
}

function groupSalesByItemType(rows: readonly LinesByTypeAndMethod[]): IncomeOfType[] {
  const types = [...new Set(rows.map(({ type }) => type ?? ''))].toSorted();
  return types.map((type) => {
    const lines = rows.filter((row) => (row.type ?? '') === type);
    const [collected, cost] = [centsOf(lines, ({ total }) => total), centsOf(lines, (line) => line.cost)];
    const count = lines.reduce((sum, line) => sum + line.count, 0);
    return { type, total: subtractMoney(collected, cost), count, ...(cost > 0 && { collected, cost }) };
  });
}

function buildPaymentMethodsByConcept(rows: readonly LinesByTypeAndMethod[]): Record<string, MethodTotals> {
  const concepts: Record<string, MethodTotals> = {};
  for (const { type, method, count, total, cost } of rows) {
    const methods = (concepts[type ?? ''] ??= emptyPaymentMethodTotals());
    if (method in methods)
      methods[method as MethodKey] = { count, total: fromCents(total), ...(cost > 0 && { cost: fromCents(cost) }) };
  }
  return concepts;
}

/** Fails when any part of it can't be read. */
export async function loadCashSessionsRangeSummary(params: CashSessionRangeParams): Promise<CashSessionsRangeSummary> {
  const { dateFrom, dateTo, porCuarto = false } = params;
  const read = readsOfSpan(params, porCuarto);
  const [sessionsList, payments, salesGroups, topProducts, lines, items, topupCosts] = await Promise.all([
    readSessionRows(read),
    read.payments(),
    read.salesGroups(),
    read.topProducts(),
    read.linesByTypeAndMethod(),
    read.revenueByItem(),
    read.topupCost(),
  ]);
  const closed = sessionsList.filter(({ status }) => isClosedStatus(status));
  const totalOf = (amountOf: (row: CashSessionRangeRow) => Pesos | null, rows = sessionsList) =>
    sumMoney(rows.map((row) => amountOf(row) ?? 0));
  const withStatus = (status: string) => sessionsList.filter((session) => session.status === status).length;

  const cobros = payments.flatMap(({ method, quarter, income, commission, net }) =>
    isMethod(method)
      ? {
          instante: isoOfQuarter(quarter),
          metodo: method,
          income: fromCents(income),
          commission: fromCents(commission),
          netIncome: fromCents(net),
        }
      : [],
  );
  const byPaymentMethod = byMethod((method): MethodMoney => {
    const rows = payments.filter((row) => row.method === method);
    return {
      income: centsOf(rows, ({ income }) => income),
      commission: centsOf(rows, ({ commission }) => commission),
      netIncome: centsOf(rows, ({ net }) => net),
      expense: 0,
      count: rows.reduce((sum, { count }) => sum + count, 0),
    };
  });
  const topupCostByQuarter = topupCosts
    .filter(({ cost }) => cost !== 0)
    .map(({ grupo, cost }) => ({ instante: isoOfQuarter(grupo), cost: fromCents(cost) }));
  const topupCost = sumMoney(topupCostByQuarter.map(({ cost }) => cost));
  const totalCashOut = totalOf(({ cashDrawer }) => cashDrawer.cashOut);
  const totalReturns = totalOf(({ cashDrawer }) => cashDrawer.returns);
  const totalSalesCount = salesGroups.reduce((sum, { count }) => sum + count, 0);
  const totalSalesAmount = centsOf(salesGroups, ({ total }) => total);

  return {
    dateFrom,
    dateTo,
    sessions: {
      total: sessionsList.length,
      open: withStatus('OPEN'),
      closed: withStatus('CLOSED'),
      reconciled: withStatus('RECONCILED'),
    },
    financials: {
      ...buildIncomeSummary(byPaymentMethod, { totalReturns, totalCashOut }, topupCost),
      topupCost,
      byPaymentMethod,
      ...(porCuarto && { cobros, topupCostByQuarter }),
    },
    cashDrawer: {
      totalInitialAmount: totalOf(({ cashDrawer }) => cashDrawer.openingBalance),
      totalExpectedCash: totalOf((row) => row.cashDrawer.expectedCash),
      totalActualCash: totalOf((row) => row.cashDrawer.actualCash, closed),
      totalDiscrepancy: totalOf((row) => row.cashDrawer.discrepancy, closed),
      cashIncome: totalOf((row) => row.byPaymentMethod.CASH),
      cashIncomeOutsideSessions: centsOf(
        payments.filter(({ method }) => method === 'CASH'),
        ({ outside }) => outside,
      ),
      totalCashIn: totalOf((row) => row.cashDrawer.cashIn),
      totalCashOut,
      totalReturns,
    },
    salesStats: {
      ...salesStatsOf(salesGroups),
      totalSalesCount,
      totalSalesAmount,
      avgTicket: totalSalesCount === 0 ? 0 : roundMoney(totalSalesAmount / totalSalesCount),
    },
    topProducts: topProducts.map(({ productName, total, ...product }) => ({
      ...product,
      productName: productName ?? 'Unknown Product',
      total: fromCents(total),
    })),
    incomeByType: groupSalesByItemType(lines),
    paymentMethodsByConcept: buildPaymentMethodsByConcept(lines),
    revenueByItem: items.map(({ itemName, total, ...item }) => ({
      ...item,
      itemName: itemName || 'Desconocido',
      total: fromCents(total),
    })),
    sessionsList,
  };
}
