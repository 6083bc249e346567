/** The figures of the cash register for screens: read again whenever something that they are made of changes. */
import { cashRegisterQueryKeys } from '@/common/cash-session-queries';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { longReads, type ReadRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { cashRegisterSessions, cashRegisterTransactions, expenses } from '@main/powersync/tables/cash.tables';
import { saleDetails, salePayments, sales } from '@main/powersync/tables/sales.tables';
import {
  type CashSessionRangeParams,
  loadCashSessionsRangeSummary,
  loadRangeBalance,
  loadRangeIncome,
  loadRangeSales,
} from './cash-range-summary';
import { loadFinancialTrend, type TrendGranularity } from './financial-trend';

const { RANGE_SUMMARY, FINANCIAL_TREND } = cashRegisterQueryKeys.CASH_REGISTER_SESSIONS;

const OF_SALES = [cashRegisterSessions, salePayments, sales, saleDetails] as const;

/**
 * No sale of today changes a past period, but a late upload, a cancellation or a correction may. Only its rows tell, and
 * looking through them takes nearly as long as adding them up.
 */
const PAST_PERIOD_REST_MS = 60_000;

const rangeReportHook = <Report>(
  name: string,
  load: (params: CashSessionRangeParams, readRows: ReadRows) => Promise<Report>,
  restMs?: number,
) =>
  function useRangeReport(span: Omit<CashSessionRangeParams, 'timeZone'>, { enabled = true } = {}) {
    const params = { ...span, timeZone: useGymTimeZone() };
    return useReport([...RANGE_SUMMARY(params), name], (signal) => load(params, longReads(signal)), {
      tables: [...OF_SALES, cashRegisterTransactions],
      restMs,
      enabled: enabled && Boolean(span.dateFrom && span.dateTo),
    });
  };

export const useRangeIncome = rangeReportHook('income', loadRangeIncome);

/** Of a past period, for comparison. */
export const usePastBalance = rangeReportHook('balance', loadRangeBalance, PAST_PERIOD_REST_MS);

export const useRangeSales = rangeReportHook('sales', loadRangeSales);

export const useCashSessionsRangeSummary = rangeReportHook('sessions', loadCashSessionsRangeSummary);

export function useFinancialTrend(
  span: Omit<CashSessionRangeParams, 'timeZone' | 'porDia'> & { granularity: TrendGranularity },
  { enabled = true } = {},
) {
  const params = { ...span, timeZone: useGymTimeZone() };
  return useReport(FINANCIAL_TREND(params), (signal) => loadFinancialTrend(params, longReads(signal)), {
    tables: [...OF_SALES, expenses],
    enabled: enabled && Boolean(span.dateFrom && span.dateTo),
  });
}
