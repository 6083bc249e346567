/** The figures of the cash register for screens: read again whenever something that they are made of changes. */
import { useQuery } from '@tanstack/react-query';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { useRefreshOnChange } from '@/common/replica/use-refresh-on-change';
import { loadCashSessionDaySummary } from './cash-day-summary';
import { type CashSessionRangeParams, loadCashSessionsRangeSummary } from './cash-range-summary';
import { cashRegisterQueryKeys } from './cash-session-queries';
import { loadFinancialTrend, type TrendGranularity } from './financial-trend';

const { DAY_SUMMARY, RANGE_SUMMARY, FINANCIAL_TREND } = cashRegisterQueryKeys.CASH_REGISTER_SESSIONS;

/** A read of this computer's own data either works at once or not at all. */
const LOCAL_READ = { networkMode: 'always', retry: 2, retryDelay: 150 } as const;

const OF_SALES = ['cash_register_sessions', 'sale_payments', 'sales', 'sale_details'];

/** `error` also while figures of an earlier read are still there: nobody signs for those. */
export function useCashSessionDaySummary(sessionId: string | null | undefined, { enabled = true } = {}) {
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  const key = DAY_SUMMARY(sessionId ?? '');
  useRefreshOnChange(
    [...OF_SALES, 'cash_register_transactions', 'EXPENSES', 'cash_payroll_payouts', 'cash_payable_employees'],
    key,
  );
  return useQuery({
    queryKey: [...key, zone, today],
    queryFn: () => loadCashSessionDaySummary(sessionId!, zone),
    enabled: enabled && Boolean(sessionId),
    staleTime: 30_000,
    ...LOCAL_READ,
  });
}

export function useCashSessionsRangeSummary(span: Omit<CashSessionRangeParams, 'timeZone'>, { enabled = true } = {}) {
  const params = { ...span, timeZone: useGymTimeZone() };
  useRefreshOnChange([...OF_SALES, 'cash_register_transactions'], RANGE_SUMMARY(params));
  return useQuery({
    queryKey: RANGE_SUMMARY(params),
    queryFn: () => loadCashSessionsRangeSummary(params),
    enabled: enabled && Boolean(span.dateFrom && span.dateTo),
    staleTime: 120_000,
    ...LOCAL_READ,
  });
}

export function useFinancialTrend(
  span: Omit<CashSessionRangeParams, 'timeZone' | 'porCuarto'> & { granularity: TrendGranularity },
  { enabled = true } = {},
) {
  const params = { ...span, timeZone: useGymTimeZone() };
  useRefreshOnChange([...OF_SALES, 'EXPENSES'], FINANCIAL_TREND(params));
  return useQuery({
    queryKey: FINANCIAL_TREND(params),
    queryFn: () => loadFinancialTrend(params),
    enabled: enabled && Boolean(span.dateFrom && span.dateTo),
    staleTime: 120_000,
    ...LOCAL_READ,
  });
}
