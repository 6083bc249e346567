/** Sorting, the state filter and paging for lists that are read whole. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { compareSpanish } from '@/common/text/collation';
import { matchesSearch } from '@/common/text/search';
import { okListResult } from '@main/bridge/envelope';
import type { TableFilters, TableQuery, TableSorting } from './table-query';

const fieldOf = (row: object, id: string) => (row as Record<string, unknown>)[id];

/** By the first column; missing values come last in both directions. Stored instants sort by time, in any form. */
export function sortRows<Row extends object>(
  rows: readonly Row[],
  [first]: TableSorting = [],
  valueOf: (row: Row, id: string) => unknown = fieldOf,
): Row[] {
  if (!first) return [...rows];
  const direction = first.desc ? -1 : 1;
  return rows
    .map((row) => {
      const value = valueOf(row, first.id) ?? null;
      return { row, value, instant: typeof value === 'string' ? leerMarcaDeTiempo(value) : null };
    })
    .sort(({ value: a, instant: instantA }, { value: b, instant: instantB }) => {
      if (a === null || b === null) return Number(a === null) - Number(b === null);
      if (instantA !== null && instantB !== null) return direction * (instantA - instantB);
      if (typeof a === 'string' && typeof b === 'string') return direction * compareSpanish(a, b);
      return typeof a === typeof b ? direction * (Number(a) - Number(b)) || 0 : 0;
    })
    .map(({ row }) => row);
}

/** What an "Activo / Inactivo" filter wants; undefined when it leaves both. */
export function wantedState(filters: TableFilters | undefined): boolean | undefined {
  const [state, ...others] = [filters?.isActive ?? []].flat();
  return !state || others.length > 0 ? undefined : state === 'true';
}

export const pageOf = <Row>(rows: readonly Row[], { page, pageSize }: Partial<TableQuery>) => {
  const size = pageSize || 10;
  const start = ((page || 1) - 1) * size;
  return okListResult(rows.slice(start, start + size), rows.length);
};

const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean' ? String(value) : '';
const textIn = (row: object, column: string) => textOf(fieldOf(row, column));

/** Each column's value must be one of those chosen for it. */
const matchesFilters = (row: object, filters: TableFilters | undefined): boolean =>
  Object.entries(filters ?? {}).every(([column, wanted]) => {
    const values = [wanted ?? []].flat().filter((value) => value !== '');
    return values.length === 0 || values.some((value) => textOf(value) === textIn(row, column));
  });

/** The page that the query asks for, when filters and columns have the same names. `searched` are the columns to search. */
export function selectPage<Row extends object>(
  rows: readonly Row[],
  query: Partial<TableQuery>,
  searched: readonly (keyof Row & string)[],
) {
  const found = rows.filter(
    (row) =>
      matchesSearch(
        searched.map((column) => textIn(row, column)),
        query.globalFilter ?? '',
      ) && matchesFilters(row, query.filters),
  );
  return pageOf(sortRows(found, query.sorting), query);
}
