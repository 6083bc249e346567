/** Sales for screens, live from the replica: one whole, or the list of a day or of a cash session. */
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { type DayString, dayBoundsInZone } from '@/common/days/calendar-days';
import { instanteEnRango } from '@/common/days/instant-clauses';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import {
  oneSaleQuery,
  saleListEntryOf,
  saleListQuery,
  saleOfRowOf,
  salesOfRowsQuery,
  saleWithDetailsOf,
  unpaidSalesQuery,
} from '../sale-reads';
import { SALES_QUERY_KEYS } from '../sales-queries';

export type { PaymentHistoryEntry, SaleListEntry, SaleOfRow, SaleWithDetails } from '../sale-reads';

/** Null when this computer doesn't have the sale. */
export function useSaleDetail(id: string | null | undefined, { enabled = true } = {}) {
  const { sql, params } = oneSaleQuery(id ?? '');
  return useRecord(SALES_QUERY_KEYS.DETAIL(id ?? ''), sql, params, {
    transform: saleWithDetailsOf,
    enabled: enabled && Boolean(id),
  });
}

/** The day as the gym counts it. */
export function useDailySales(day: DayString, { enabled = true } = {}) {
  const { startOfDay, endOfDay } = dayBoundsInZone(day, useGymTimeZone());
  const { sql, params } = saleListQuery(instanteEnRango('s.created_at', startOfDay, endOfDay));
  return useRows([...SALES_QUERY_KEYS.DAILY(day), startOfDay], sql, params, {
    transform: saleListEntryOf,
    enabled,
  });
}

/** What customers owe the branch, from any drawer or none. */
export function useUnpaidSales(branchId: string | undefined) {
  const { gymId } = useGymContext();
  const { sql, params } = unpaidSalesQuery(gymId ?? '', branchId ?? '');
  return useRows(SALES_QUERY_KEYS.UNPAID(branchId ?? ''), sql, params, {
    transform: saleListEntryOf,
    enabled: Boolean(branchId),
  });
}

export function useSessionSales(sessionId: string | null | undefined, { enabled = true } = {}) {
  const { sql, params } = saleListQuery({ clause: 's.session_id = ?', params: [sessionId ?? ''] });
  return useRows(SALES_QUERY_KEYS.BY_SESSION(sessionId ?? ''), sql, params, {
    transform: saleListEntryOf,
    enabled: enabled && Boolean(sessionId),
  });
}

/** The sales of which only the id of a line, a payment or the sale itself is known. */
export function useSalesOfRows(rowIds: readonly string[]) {
  const ids = [...new Set(rowIds)].sort();
  const { sql, params } = salesOfRowsQuery(ids);
  return useRows(SALES_QUERY_KEYS.OF_ROWS(ids), sql, params, { transform: saleOfRowOf, enabled: ids.length > 0 });
}
