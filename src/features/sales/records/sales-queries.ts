/** The keys under which the window keeps what it read of sales. */
import type { QueryKey } from '@/common/query-keys';

export const SALES_QUERY_KEYS = {
  DETAIL: (id: string): QueryKey => ['sales', 'detail', id],
  DAILY: (day: string): QueryKey => ['sales', 'daily', day],
  UNPAID: (branchId: string): QueryKey => ['sales', 'unpaid', branchId],
  BY_SESSION: (id: string): QueryKey => ['sales', 'by-session', id],
  OF_ROWS: (rowIds: readonly string[]): QueryKey => ['sales', 'of-rows', ...rowIds],
};
