/** The query that a table passes to the screen's data hook, and the result that the hook returns. */
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { Read } from '../async/read';

/** By column or criterion: one value, or the list of those chosen. */
export type TableFilters = Readonly<Record<string, unknown>>;

/** The most important column first. */
export type TableSorting = readonly { id: string; desc: boolean }[];

export interface TableQuery {
  /** From 1 on. */
  page: number;
  pageSize: number;
  sorting: TableSorting;
  /** What was typed into the search box. */
  globalFilter: string;
  filters: TableFilters;
}

/** One page of rows with the number of all that match as `totalRecords`; `okListResult` and `pageOf` build it. */
export type PageRead<Row> = Read<ResultEnvelope<Row[]>>;

/** Searches, filters, sorts and pages. `query` stays the same object while nothing in it changes. */
export type TableQueryHook<Row> = (query: TableQuery, options: { retry: 0 }) => PageRead<Row>;

export interface ExternalFilters {
  filters?: TableFilters;
  globalFilter?: string;
  /** The page always has them, as a period: without rows in it the list counts as empty, not as filtered. */
  areGiven?: boolean;
}

/** The criteria that are in force, wherever they were set. */
export type EffectiveQuery = Pick<TableQuery, 'filters' | 'globalFilter'>;

/** What the screen decides outside the table wins over the table's own filter of the same name. */
export function effectiveQueryOf(
  columnFilters: readonly { id: string; value: unknown }[],
  search: string,
  external: ExternalFilters = {},
): EffectiveQuery {
  return {
    filters: { ...Object.fromEntries(columnFilters.map(({ id, value }) => [id, value])), ...external.filters },
    globalFilter: external.globalFilter || search,
  };
}
