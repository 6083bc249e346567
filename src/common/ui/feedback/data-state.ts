/** What a read of the gym's records has come to, in the four states that every screen shows. */
import type { ResultEnvelope } from '@main/bridge/envelope';

export type DataState<T> =
  | { kind: 'loading' }
  | { kind: 'failed'; message: string; retry?: (() => void) | undefined; retrying: boolean }
  | { kind: 'empty' }
  | { kind: 'data'; data: T };

/** The form of every cached read: an envelope that may itself tell of a failure. */
export interface CachedRead<T> {
  data?: ResultEnvelope<T> | undefined;
  isError?: boolean;
  error?: { message?: string } | null;
  isFetching?: boolean;
  refetch?: () => unknown;
}

const isEmpty = (data: unknown) => data == null || (Array.isArray(data) && data.length === 0);

/**
 * A failed read is a failure, never an empty list. Data that an earlier read brought stay in sight while the next one
 * runs.
 */
export function dataStateOf<T>(read: CachedRead<T>, empty: (data: T) => boolean = isEmpty): DataState<T> {
  const { data: envelope, isError = false, error, isFetching = false, refetch } = read;
  if (envelope?.success && !empty(envelope.data)) return { kind: 'data', data: envelope.data };
  if (!isError && envelope?.success !== false) return { kind: envelope ? 'empty' : 'loading' };
  const message = ((envelope?.success === false && envelope.error.message) || error?.message || '').trim();
  return { kind: 'failed', message, retry: refetch && (() => void refetch()), retrying: isFetching };
}
