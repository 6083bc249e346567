/**
 * What money came in during some days, what sold, and what their cash sessions did. The loaders differ in how much they
 * read, so a screen takes the smallest that has its figures. All fail when any part can't be read.
 */
import type { DayString } from '@/common/days/calendar-days';
import { type Pesos, sumMoney } from '@/common/money/cents';
import type { ReadRows } from '@/common/replica/read-rows';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { type RangeIncome, readRangeIncome, readRangeMoney } from '../summaries/range-income';
import { readsOfSpan, type ReportSpan } from '../summaries/range-reads';
import { isClosedStatus } from '../summaries/session-figures';
import { type CashSessionRangeRow, readSessionExpense, readSessionRows } from '../summaries/session-rows';
import { readSoldItems, type SoldItems } from '../summaries/sold-items';

export type { RangeIncome } from '../summaries/range-income';
export type { CashSessionRangeRow } from '../summaries/session-rows';
export { emptyPaymentMethodTotals, type IncomeOfType } from '../summaries/sold-items';

export interface CashSessionRangeParams extends ReportSpan {
  /** Also the payments and top-up costs of every day. */
  porDia?: boolean;
}

export interface RangeSales extends RangeIncome, SoldItems {
  dateFrom: DayString;
  dateTo: DayString;
}

export interface CashSessionsRangeSummary extends Omit<RangeSales, 'cashIncomeOutsideSessions'> {
  sessions: { total: number; open: number; closed: number; reconciled: number };
  /** `totalExpense`: the returns and cash outs of the sessions. */
  financials: RangeIncome['financials'] & { totalExpense: Pesos; balance: Pesos };
  cashDrawer: Pick<RangeIncome, 'cashIncomeOutsideSessions'> & {
    totalInitialAmount: Pesos;
    totalExpectedCash: Pesos;
    totalActualCash: Pesos;
    totalDiscrepancy: Pesos;
    /** Of the sessions, whenever it was paid. */
    cashIncome: Pesos;
    totalCashIn: Pesos;
    totalCashOut: Pesos;
    totalReturns: Pesos;
  };
  /** The latest opened first. */
  sessionsList: CashSessionRangeRow[];
}

export const loadRangeIncome = async (span: ReportSpan, readRows?: ReadRows): Promise<RangeIncome> =>
  readRangeIncome(readsOfSpan(span, readRows));

export async function loadRangeSales(params: CashSessionRangeParams, readRows?: ReadRows): Promise<RangeSales> {
  const read = readsOfSpan(params, readRows);
  // The longest read first: its halves take both readers, and the others follow on whichever is free.
  const [items, income] = await Promise.all([readSoldItems(read), readRangeIncome(read, params.porDia)]);
  return { dateFrom: params.dateFrom, dateTo: params.dateTo, ...income, ...items };
}

const withBalance = (financials: RangeIncome['financials'], totalExpense: Pesos) => ({
  ...financials,
  totalExpense,
  balance: subtractMoney(financials.totalNetIncome, totalExpense),
});

/** The summary's totals alone, which take a fraction of its time to read. */
export async function loadRangeBalance(
  span: ReportSpan,
  readRows?: ReadRows,
): Promise<CashSessionsRangeSummary['financials']> {
  const read = readsOfSpan(span, readRows);
  const [{ financials }, totalExpense] = await Promise.all([readRangeMoney(read), readSessionExpense(read)]);
  return withBalance(financials, totalExpense);
}

export async function loadCashSessionsRangeSummary(
  params: CashSessionRangeParams,
  readRows?: ReadRows,
): Promise<CashSessionsRangeSummary> {
  const [{ financials, cashIncomeOutsideSessions, ...sales }, sessionsList] = await Promise.all([
    loadRangeSales(params, readRows),
    readSessionRows(readsOfSpan(params, readRows)),
  ]);
  const closed = sessionsList.filter(({ status }) => isClosedStatus(status));
  const totalOf = (amountOf: (row: CashSessionRangeRow) => Pesos | null, rows = sessionsList) =>
    sumMoney(rows.map((row) => amountOf(row) ?? 0));
  const withStatus = (status: string) => sessionsList.filter((session) => session.status === status).length;

  return {
    ...sales,
    sessions: {
      total: sessionsList.length,
      open: withStatus('OPEN'),
      closed: withStatus('CLOSED'),
      reconciled: withStatus('RECONCILED'),
    },
    financials: withBalance(financials, sumMoney(sessionsList.map(({ totalExpense }) => totalExpense))),
    cashDrawer: {
      totalInitialAmount: totalOf(({ cashDrawer }) => cashDrawer.openingBalance),
      totalExpectedCash: totalOf(({ cashDrawer }) => cashDrawer.expectedCash),
      totalActualCash: totalOf(({ cashDrawer }) => cashDrawer.actualCash, closed),
      totalDiscrepancy: totalOf(({ cashDrawer }) => cashDrawer.discrepancy, closed),
      cashIncome: totalOf(({ byPaymentMethod }) => byPaymentMethod.CASH),
      cashIncomeOutsideSessions,
      totalCashIn: totalOf(({ cashDrawer }) => cashDrawer.cashIn),
      totalCashOut: totalOf(({ cashDrawer }) => cashDrawer.cashOut),
      totalReturns: totalOf(({ cashDrawer }) => cashDrawer.returns),
    },
    sessionsList,
  };
}
