import { expect, test } from 'vitest';
import { errorResult, okResult } from '@main/bridge/envelope';
import { dataStateOf, type CachedRead } from './data-state';

test.each<[string, CachedRead<string[]>, object]>([
  ['not answered yet', {}, { kind: 'loading' }],
  ['rows', { data: okResult(['a']), isFetching: true }, { kind: 'data', data: ['a'] }],
  ['no rows', { data: okResult([]) }, { kind: 'empty' }],
  ['a refusal in the envelope', { data: errorResult('DB_ERROR', ' disk ') }, { kind: 'failed', message: 'disk' }],
  ['a thrown error', { isError: true, error: { message: 'gone' } }, { kind: 'failed', message: 'gone' }],
  [
    'nothing of before a failure',
    { data: okResult([]), isError: true, error: { message: 'gone' } },
    { kind: 'failed', message: 'gone' },
  ],
  ['rows of before a failure', { data: okResult(['a']), isError: true }, { kind: 'data', data: ['a'] }],
])('a read with %s', (_, read, state) => {
  expect(dataStateOf(read)).toMatchObject(state);
});
