/** The query keys of inventory counts, and what a signed or resolved count refreshes. */
import type { QueryClient } from '@tanstack/react-query';
import { type QueryKey, refreshQueries } from '@/common/query-keys';
import { invalidarExistencias } from '@/features/inventory/records/public/products-queries';

const COUNTS = 'inventory-counts';

/** All begin with `ALL`. */
export const COUNT_QUERY_KEYS = {
  ALL: [COUNTS] as QueryKey,
  LIST: (filters?: unknown): QueryKey => [COUNTS, 'list', filters ?? null],
  DETAIL: (countId: string): QueryKey => [COUNTS, 'detail', countId],
  LINES: (countId: string): QueryKey => [COUNTS, 'lines', countId],
  PENDING: [COUNTS, 'pending'] as QueryKey,
  CORRECTED_SINCE: (lineIds: readonly string[]): QueryKey => [COUNTS, 'corrected-since', lineIds],
  UNEXPLAINED: (days: number): QueryKey => [COUNTS, 'unexplained', days],
  CANDIDATES: (filters: unknown): QueryKey => [COUNTS, 'candidates', filters],
  BRANCH_COUNT: [COUNTS, 'branch-count'] as QueryKey,
  POLICY: [COUNTS, 'policy'] as QueryKey,
};

export function invalidateCounts(cache: QueryClient): void {
  void refreshQueries(cache, COUNT_QUERY_KEYS.ALL);
  invalidarExistencias(cache);
}
