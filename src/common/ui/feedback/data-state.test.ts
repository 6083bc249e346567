/*
 * Feeds `dataStateOf` one read per row and compares the state it picks. The rows pin the order of
 * its checks: data that is not empty wins over an error, and an error wins over an empty list.
 */
import { expect, test } from 'vitest';
import type { Read } from '../../async/read';
import { dataStateOf } from './data-state';

/**
 * The spaces show that the message is trimmed on its way into the state.
 */
const gone = { message: ' gone ' };

test.each<[string, Partial<Read<string[] | null>>, object]>([
  ['no answer yet', {}, { kind: 'loading' }],
  ['rows', { data: ['a'], isFetching: true }, { kind: 'data', data: ['a'] }],
  ['no rows', { data: [] }, { kind: 'empty' }],
  ['no record', { data: null }, { kind: 'empty' }],
  ['an error', { error: gone }, { kind: 'failed', message: 'gone' }],
  ['no rows from before a failure', { data: [], error: gone }, { kind: 'failed', message: 'gone' }],
  ['rows from before a failure', { data: ['a'], error: gone }, { kind: 'data', data: ['a'] }],
])('a read with %s', (_, read, state) => {
  // A read at rest, over which each row lays its own fields; with none laid over it, undefined
  // data and no error count as loading.
  const idle = { data: undefined, error: null, isLoading: false, isFetching: false, refetch() {} };
  // Matches in part, so `retry` and `retrying` of a failed state go unchecked.
  expect(dataStateOf({ ...idle, ...read })).toMatchObject(state);
});
