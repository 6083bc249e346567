/** The keys under which the window keeps what it read of cash sessions and their figures, and their renewal. */
import type { Query, QueryClient } from '@tanstack/react-query';
import type { QueryKey } from '@/common/query-keys';

const ROOT = 'cashRegisterSessions';

/** A key matches all that begin with it. */
export const cashRegisterQueryKeys = {
  CASH_REGISTER_SESSIONS: {
    ALL: [ROOT] as QueryKey,
    LIST: (filters?: unknown): QueryKey => [ROOT, 'list', filters ?? null],
    CURRENT: (filters: unknown, userId?: string | null): QueryKey => [ROOT, 'current', filters, userId ?? null],
    DAY_SUMMARY: (id: string): QueryKey => [ROOT, 'daySummary', id],
    RANGE_SUMMARY: (params: unknown): QueryKey => [ROOT, 'rangeSummary', params],
    FINANCIAL_TREND: (params: unknown): QueryKey => [ROOT, 'financialTrend', params],
  },
};

const isPeriodReport = ({ queryKey }: Query) => queryKey[1] === 'rangeSummary' || queryKey[1] === 'financialTrend';

/**
 * For steps that the next screen depends on: done once everything is read, also what no screen shows now. Other writes
 * need no renewal, as these reads are live. Not the reports of a period: a year takes long to compute, and they renew
 * themselves while they are on screen and when they return.
 */
export const renewCashSessions = (cache: QueryClient): Promise<void> =>
  cache.refetchQueries({
    queryKey: cashRegisterQueryKeys.CASH_REGISTER_SESSIONS.ALL,
    predicate: (query) => !isPeriodReport(query),
  });
