/** Physical counts of the stock as screens read them, live from the replica. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { DAY_MS } from '@/common/days/time-zones';
import { useRecord, useRows } from '@/common/replica/use-rows';
import {
  type CountLineWithCosts,
  leerConteoConCostos,
  leerFaltanteSinExplicar,
  leerRenglonConCostos,
} from './count-costs';
import { COUNT_QUERY_KEYS } from './count-queries';
import {
  CORRECTED_SINCE_SQL,
  COUNT_LINES_SQL,
  type CountListFilters,
  countListQuery,
  type LineOrder,
  ONE_COUNT_SQL,
  PENDING_LINES_SQL,
  sortCountLines,
  unexplainedShortagesQuery,
} from './count-reads';

export type { CountLineWithCosts } from './count-costs';
export type { CountListFilters } from './count-reads';

/** Newest first, 200 unless the filters say otherwise. */
export function useInventoryCounts(filters?: CountListFilters) {
  const { sql, params } = countListQuery(filters);
  // The filters that shape the statement are also in its key, so that lists with different filters
  // don't share an entry.
  return useRows(COUNT_QUERY_KEYS.LIST(filters), sql, params, { transform: leerConteoConCostos });
}

/** Null when this computer doesn't have the count. */
export const useInventoryCount = (countId: string | null | undefined) =>
  useRecord(COUNT_QUERY_KEYS.DETAIL(countId ?? ''), ONE_COUNT_SQL, [countId ?? ''], {
    transform: leerConteoConCostos,
    enabled: Boolean(countId),
  });

/**
 * Depends on `byValue` and not on the options object, so that a caller who writes the object
 * inline doesn't sort again on each render. Left undefined, it falls back to sorting by value in
 * `sortCountLines`.
 */
function useSortedLines(lines: Read<CountLineWithCosts[]>, { byValue }: LineOrder = {}) {
  return useMemo(() => mapRead(lines, (rows) => sortCountLines(rows, { byValue })), [lines, byValue]);
}

/**
 * Without an id the key and the parameter fall back to an empty string, and the read stays
 * disabled.
 */
export const useCountLines = (countId: string | null | undefined, order?: LineOrder) =>
  useSortedLines(
    useRows(COUNT_QUERY_KEYS.LINES(countId ?? ''), COUNT_LINES_SQL, [countId ?? ''], {
      transform: leerRenglonConCostos,
      enabled: Boolean(countId),
    }),
    order,
  );

/** Of every count. */
export const usePendingCountLines = (order?: LineOrder) =>
  useSortedLines(useRows(COUNT_QUERY_KEYS.PENDING, PENDING_LINES_SQL, [], { transform: leerRenglonConCostos }), order);

/** By line, the pieces corrected by hand since it was counted. */
export function useCorrectedSince(lineIds: readonly string[]): Read<ReadonlyMap<string, number>> {
  // All ids travel as one JSON text, which `json_each` unpacks, so the statement has a single
  // parameter however many lines there are. A line without corrections gives no row and is absent
  // from the map: callers must take that as 0.
  const read = useRows(COUNT_QUERY_KEYS.CORRECTED_SINCE(lineIds), CORRECTED_SINCE_SQL, [JSON.stringify(lineIds)], {
    transform: ({ id, units }) => [String(id), Number(units)] as const,
    enabled: lineIds.length > 0,
  });
  return useMemo(() => mapRead(read, (entries) => new Map(entries)), [read]);
}

export function useUnexplainedShortages(days = 90) {
  const now = useClockTick();
  // Cut to the UTC day, so that the statement's parameter stays the same while the clock ticks
  // within a day. With 90 days, any moment of 2026-03-31 UTC gives 2025-12-31.
  const firstDay = new Date(now - days * DAY_MS).toISOString().slice(0, 10);
  const { sql, params } = unexplainedShortagesQuery(`${firstDay}T00:00:00.000Z`);
  // The first day joins the key because the window moves at UTC midnight while `days` stays the
  // same.
  return useRows([...COUNT_QUERY_KEYS.UNEXPLAINED(days), firstDay], sql, params, {
    transform: leerFaltanteSinExplicar,
  });
}
