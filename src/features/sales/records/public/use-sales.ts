import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type DayString, dayBoundsInZone } from '@/common/days/calendar-days';
import { instanteEnRango } from '@/common/days/instant-clauses';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
/** Sales for screens, live from the replica: one whole, or the list of a day or of a cash session. */
import { okResult } from '@main/bridge/envelope';
import { oneSaleQuery, saleListEntryOf, saleListQuery, saleWithDetailsOf } from '../sale-reads';
import { SALES_QUERY_KEYS } from './sales-queries';

export type { PaymentHistoryEntry, SaleListEntry, SaleWithDetails } from '../sale-reads';

/** Null when this computer doesn't have the sale. */
export function useSaleDetail(id: string | null | undefined, { enabled = true } = {}) {
  const { sql, params } = oneSaleQuery(id ?? '');
  const { data, isFetching, refetch } = useReplicaQuery(SALES_QUERY_KEYS.DETAIL(id ?? ''), sql, params, {
    transform: saleWithDetailsOf,
    enabled: enabled && Boolean(id),
  });
  return { data: data?.success ? okResult(data.data[0] ?? null) : data, isFetching, refetch };
}

/** The day as the gym counts it. */
export function useDailySales(day: DayString, { enabled = true } = {}) {
  const { startOfDay, endOfDay } = dayBoundsInZone(day, useGymTimeZone());
  const { sql, params } = saleListQuery(instanteEnRango('s.created_at', startOfDay, endOfDay));
  return useReplicaQuery([...SALES_QUERY_KEYS.DAILY(day), startOfDay], sql, params, {
    transform: saleListEntryOf,
    enabled,
  });
}

export function useSessionSales(sessionId: string | null | undefined, { enabled = true } = {}) {
  const { sql, params } = saleListQuery({ clause: 's.session_id = ?', params: [sessionId ?? ''] });
  return useReplicaQuery(SALES_QUERY_KEYS.BY_SESSION(sessionId ?? ''), sql, params, {
    transform: saleListEntryOf,
    enabled: enabled && Boolean(sessionId),
  });
}
