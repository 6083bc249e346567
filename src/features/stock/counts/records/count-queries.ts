/** The query keys of inventory counts. */
import type { QueryKey } from '@/common/query-keys';

const COUNTS = 'inventory-counts';

/** All begin with `ALL`. */
export const COUNT_QUERY_KEYS = {
  ALL: [COUNTS] as QueryKey,
  // Without filters the key ends in null, so that calling it with nothing and with null reach the
  // same entry.
  LIST: (filters?: unknown): QueryKey => [COUNTS, 'list', filters ?? null],
  DETAIL: (countId: string): QueryKey => [COUNTS, 'detail', countId],
  LINES: (countId: string): QueryKey => [COUNTS, 'lines', countId],
  PENDING: [COUNTS, 'pending'] as QueryKey,
  // The ids count in the order given: the same lines in another order make another key.
  CORRECTED_SINCE: (lineIds: readonly string[]): QueryKey => [COUNTS, 'corrected-since', lineIds],
  UNEXPLAINED: (days: number): QueryKey => [COUNTS, 'unexplained', days],
  CANDIDATES: (filters: unknown): QueryKey => [COUNTS, 'candidates', filters],
  // Shares the 'candidates' prefix, so whatever matches that prefix covers these too. The sheet's
  // length is part of the key, so that adding or removing a line asks again.
  ADDABLE: (countId: string, search: string, sheetLength: number): QueryKey => [
    COUNTS,
    'candidates',
    'addable',
    countId,
    search,
    sheetLength,
  ],
  BRANCH_COUNT: [COUNTS, 'branch-count'] as QueryKey,
  POLICY: [COUNTS, 'policy'] as QueryKey,
  CYCLE_PLAN: [COUNTS, 'cycle-plan'] as QueryKey,
};
