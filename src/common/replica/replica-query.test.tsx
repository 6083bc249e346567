/*
 * Renders the hooks over a fake replica: a function answers its reads, and the tests move its live
 * reads by hand through `push`, `onResult` and `onError`. Most cases are about order, that is,
 * which rows a screen shows when a first read, live results, failures and a change of member cross
 * each other. The last two check the upload count and the adapter registration without a database.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { errorResult } from '@main/bridge/envelope';
import { createFakeReplica, rowsOf } from '../testing/fake-replica';
import { clearReplicaAdapter, getPowerSyncAdapter, registerReplicaAdapter } from './adapter';
import { usePendingUploadCount } from './use-pending-upload-count';
import { useReplicaQuery } from './use-replica-query';

const SQL = 'SELECT first_name FROM members WHERE id = ?';

/**
 * The id is in the key as well as in the parameters, so each member has a cache entry of its own.
 * Columns come as `first_name` and are handed on as `firstName`.
 */
const useMember = (id: string) => useReplicaQuery<{ firstName: string }>(['member', id], SQL, [id]);

test('a screen sees the first read, then what the live read brings; equal rows redraw nothing', async () => {
  const replica = createFakeReplica(() => rowsOf({ first_name: 'Ana' }));
  const { result, act } = await renderHook(() => useMember('a'), { wrapper: replica.wrapper });
  await vi.waitFor(() => expect(result.current.data).toEqual({ success: true, data: [{ firstName: 'Ana' }] }));

  const shown = result.current.data;
  await act(() => replica.push([{ first_name: 'Ana' }]));
  // Compares identity: the pushed rows are equal but new objects, and the result shown before must
  // be kept.
  expect(result.current.data).toBe(shown);

  await act(() => replica.push([{ first_name: 'Eva' }]));
  expect(result.current.data?.data).toEqual([{ firstName: 'Eva' }]);

  // A failed live read takes the rows off the screen: the result becomes a failure with an empty
  // list and the reason.
  await act(() => replica.liveReads.forEach((live) => live.onError('malformed JSON')));
  expect(result.current.data).toEqual({
    success: false,
    data: [],
    error: { code: 'DB_ERROR', message: 'malformed JSON' },
  });
});

test('a list whose live read failed is live again after a while', async () => {
  const replica = createFakeReplica(() => rowsOf({ first_name: 'Ana' }));
  const { result, act } = await renderHook(() => useMember('a'), { wrapper: replica.wrapper });
  await vi.waitFor(() => expect(result.current.data?.success).toBe(true));
  // The clock is faked only after the first read has come, and before `onError`, so that the timer
  // for the new start is a fake one which the 5000 ms can set off.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const [dead] = replica.liveReads;
  await act(() => {
    dead!.onError('disk I/O error');
    vi.advanceTimersByTime(5000);
    vi.useRealTimers();
  });
  expect(replica.liveReads).not.toContain(dead);
  await act(() => replica.push([{ first_name: 'Eva' }]));
  expect(result.current.data?.data).toEqual([{ firstName: 'Eva' }]);
});

test('a read that fails twice is never shown as failed; one that fails three times says why', async () => {
  let attempts = 0;
  // Calls 1 and 2 fail and call 3 answers, which is as far as one read and READ_RETRIES = 2
  // repeats go.
  const flaky = createFakeReplica(() => (++attempts < 3 ? errorResult('X', 'busy') : rowsOf({ first_name: 'Ana' })));
  const seen: unknown[] = [];
  // Keeps the state of every render, so a failure shown for a single one would be found.
  await renderHook(() => seen.push(useMember('a').data?.success), { wrapper: flaky.wrapper });
  await vi.waitFor(() => expect(seen.at(-1)).toBe(true));
  expect(seen).not.toContain(false);

  const broken = createFakeReplica(() => errorResult('X', 'no such table'));
  const { result } = await renderHook(() => useMember('a'), { wrapper: broken.wrapper });
  await vi.waitFor(() =>
    expect(result.current.data).toMatchObject({ success: false, data: [], error: { message: 'no such table' } }),
  );
});

test('a slow first read never takes back what the live read brought meanwhile', async () => {
  let answerRead = () => {};
  const replica = createFakeReplica(() => rowsOf());
  // The read stays open until `answerRead` is called, which lets the live row 'new' come before
  // the read's 'old'.
  replica.adapter.query = () => new Promise((resolve) => (answerRead = () => resolve(rowsOf({ first_name: 'old' }))));
  const { result, act } = await renderHook(() => useMember('a'), { wrapper: replica.wrapper });
  await act(() => replica.push([{ first_name: 'new' }]));
  await act(() => answerRead());
  // Without this wait the check could pass before the late answer was handled.
  await vi.waitFor(() => expect(result.current.isFetching).toBe(false));
  expect(result.current.data?.data).toEqual([{ firstName: 'new' }]);
});

test("late rows of one member are never shown as another's", async () => {
  const replica = createFakeReplica((_sql, [id]) => rowsOf({ first_name: `name of ${id}` }));
  const { result, act, rerender } = await renderHook((id) => useMember(id ?? 'a'), {
    wrapper: replica.wrapper,
    initialProps: 'a',
  });
  // Held from before the switch, to deliver rows of 'a' when the screen already shows 'b'.
  const [ofA] = replica.liveReads;
  await rerender('b');
  await act(() => ofA!.onResult([{ first_name: 'name of a' }]));
  await vi.waitFor(() => expect(result.current.data?.data).toEqual([{ firstName: 'name of b' }]));
  // The switch must also end the live read of 'a', not just ignore it.
  expect([...replica.liveReads].map((live) => live.params)).toEqual([['b']]);
});

test('the count of waiting writes stays when a later count fails', async () => {
  let answer = rowsOf({ c: 3 }) as ReturnType<typeof rowsOf> | ReturnType<typeof errorResult>;
  const replica = createFakeReplica(() => answer);
  const { result, act } = await renderHook(() => usePendingUploadCount(), { wrapper: replica.wrapper });
  await vi.waitFor(() => expect(result.current).toBe(3));
  answer = errorResult('X', 'closed');
  // Settles without throwing even when the read fails, so the count is checked after the failure.
  await act(() => replica.cache.refetchQueries());
  expect(result.current).toBe(3);
});

test('code outside components waits for the adapter, but not for ever', async () => {
  const { adapter } = createFakeReplica(() => rowsOf());
  // Needs an empty registration: one left by another test would be returned at once, and
  // `toBe(adapter)` would fail.
  const waiting = getPowerSyncAdapter();
  registerReplicaAdapter(adapter);
  expect(await waiting).toBe(adapter);
  expect(await getPowerSyncAdapter()).toBe(adapter);
  clearReplicaAdapter();
  // Waits 5 ms in place of the default 10 seconds.
  await expect(getPowerSyncAdapter(5)).rejects.toThrow('PowerSyncAdapter');
});
