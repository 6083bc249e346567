/** How a screen reads one statement: live, so that it shows every change, local or synced, without being told. */
import { keepPreviousData } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { mapRead, type Read, unwrapRead } from '../async/read';
import type { QueryKey } from '../query-keys';
import { useReplicaQuery } from './use-replica-query';

export interface ReadOptions {
  /** False: nothing is read or watched. */
  enabled?: boolean;
  /** While a new key is read, the data of the last one stays, as a paged list needs. */
  keepPrevious?: boolean;
}

export interface RowsOptions<Row> extends ReadOptions {
  /** From a row as stored to what the screen uses; by default the row with camelCase keys. */
  transform?: (row: SqlRow) => Row;
}

/** `queryKey` names everything that the statement, its parameters and `transform` depend on. */
export function useRows<Row = Record<string, unknown>>(
  queryKey: QueryKey,
  sql: string,
  params: readonly SqlValue[] = [],
  { keepPrevious = false, ...options }: RowsOptions<Row> = {},
): Read<Row[]> {
  const { data, error, isLoading, isFetching, refetch } = useReplicaQuery(queryKey, sql, params, {
    ...options,
    placeholderData: keepPrevious ? keepPreviousData : undefined,
  });
  return useMemo(
    () => unwrapRead({ data, error, isLoading, isFetching, refetch }),
    [data, error, isLoading, isFetching, refetch],
  );
}

/** The statement's first row; `data` is null when there is none. */
export function useRecord<Row = Record<string, unknown>>(
  queryKey: QueryKey,
  sql: string,
  params: readonly SqlValue[] = [],
  options: RowsOptions<Row> = {},
): Read<Row | null> {
  const rows = useRows(queryKey, sql, params, options);
  return useMemo(() => mapRead(rows, ([first]) => first ?? null), [rows]);
}
