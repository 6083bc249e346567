/** The four states in which a screen shows a read. */
import type { Read } from '../../async/read';

export type DataState<T> =
  | { kind: 'loading' }
  | { kind: 'failed'; message: string; retry: () => void; retrying: boolean }
  | { kind: 'empty' }
  | { kind: 'data'; data: NonNullable<T> };

const isEmptyList = (data: unknown) => Array.isArray(data) && data.length === 0;

/** Null is always empty. A failed read is a failure, never an empty list. */
export function dataStateOf<T>(
  { data, error, isFetching, refetch }: Read<T>,
  isEmpty: (data: NonNullable<T>) => boolean = isEmptyList,
): DataState<T> {
  if (data != null && !isEmpty(data)) return { kind: 'data', data };
  if (!error) return { kind: data === undefined ? 'loading' : 'empty' };
  return { kind: 'failed', message: error.message.trim(), retry: () => void refetch(), retrying: isFetching };
}
