/*
 * Exercises the path from a change in the test replica through the shared watch and the query
 * cache to what a screen shows, over one table of two users. The tests steer that path by failing
 * or holding reads, or by replacing the adapter's `query` or `watch`, and so tell rows that a
 * watch brought from rows that a read brought. Some gather everything that was rendered, as a
 * wrong state that shows only briefly would escape a check of the end.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { errorResult } from '@main/bridge/envelope';
import type { SqlRow } from '@main/bridge/types/db.types';
import { READ_FAILED_TEXT } from '../async/read';
import { renderScreen, renderScreenHook } from '../testing/render-screen';
import { openTestReplica } from '../testing/test-replica';
import { DataView } from '../ui/feedback/data-view';
import { useReplicaQuery } from './use-replica-query';
import { useRecord, useRows } from './use-rows';
import { writeLocally } from './write-locally';

const rows = {
  users: [
    { id: 'a', name: 'Ana', last_name: 'Ruiz' },
    { id: 'b', name: 'Beto', last_name: 'Paz' },
  ],
};
const ALL = 'SELECT name FROM "USERS" WHERE deleted_at IS NULL ORDER BY name';
const ONE = 'SELECT last_name FROM "USERS" WHERE id = ?';

const useUser = (id: string) => useRecord<{ lastName: string }>(['user', id], ONE, [id]);
const nameOf = (row: SqlRow) => String(row.name);

function Names({ queryKey = 'names', transform = nameOf }) {
  return (
    <DataView read={useRows([queryKey], ALL, [], { transform })} what="los nombres" empty={{ title: 'Nadie' }}>
      {(names) => <p>{names.join(', ')}</p>}
    </DataView>
  );
}

beforeEach(() => void vi.spyOn(console, 'warn').mockReturnValue());

test('a list follows local writes and the sync, down to its empty state', async () => {
  const screen = await renderScreen(<Names />, { rows });
  await expect.element(screen.getByText('Ana, Beto')).toBeVisible();
  await writeLocally([{ sql: `UPDATE "USERS" SET name = 'Eva' WHERE id = 'a'` }], null, '');
  await expect.element(screen.getByText('Beto, Eva')).toBeVisible();
  await screen.replica.remove('users', 'a', 'b');
  await expect.element(screen.getByText('Nadie')).toBeVisible();
});

test('a failure replaces the rows with a Spanish text and a retry, never with the empty state', async () => {
  const screen = await renderScreen(<Names />, { rows });
  await expect.element(screen.getByText('Ana, Beto')).toBeVisible();
  await screen.replica.failReads('users');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(`No se pudieron leer los nombres${READ_FAILED_TEXT}`);
  screen.replica.repair();
  await screen.getByRole('button', { name: 'Reintentar' }).click();
  await expect.element(screen.getByText('Ana, Beto')).toBeVisible();
});

test('a read that succeeds at its second attempt never shows a failure', async () => {
  const replica = await openTestReplica(rows);
  await replica.failReads('users');
  const screen = await renderScreen(<Names />, { replica });
  const seen: string[] = [];
  const observer = new MutationObserver(() => seen.push(document.body.innerText));
  observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  onTestFinished(() => observer.disconnect());
  // A shared watch is closed at its first error, so an empty list shows that the failure has come
  // through before the replica is repaired.
  await expect.poll(() => replica.watches()).toEqual([]);
  replica.repair();
  await expect.element(screen.getByText('Ana, Beto')).toBeVisible();
  expect(seen.join()).not.toContain(READ_FAILED_TEXT);
});

test('a row that cannot be converted is a failed read', async () => {
  // `JSON.parse` throws on a bare `Ana`; the hook turns this into a failed result instead of
  // letting it break the render.
  const screen = await renderScreen(<Names transform={({ name }) => JSON.parse(String(name))} />, { rows });
  await expect.element(screen.getByText(READ_FAILED_TEXT)).toBeVisible();
});

test('a failed watch starts again by itself', async () => {
  const { result, replica } = await renderScreenHook(() => useUser('a'), { rows });
  await expect.poll(() => result.current.data).toEqual({ lastName: 'Ruiz' });
  // Set before the failure, so that the restart is scheduled on the fake clock and the test need
  // not wait five seconds for it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await replica.failReads();
  replica.repair();
  // No watch is open at this point, so the change goes unreported until the restarted watch
  // delivers its first rows.
  await replica.sync({ users: [{ id: 'a', last_name: 'Gil' }] });
  expect(replica.watches()).toEqual([]);
  vi.advanceTimersByTime(5000);
  vi.useRealTimers();
  await expect.poll(() => result.current.data).toEqual({ lastName: 'Gil' });
});

test('identical reads share one watch and one conversion, until the last of them ends', async () => {
  const transform = vi.fn(nameOf);
  // Keyed by position, so a rerender with other names changes the query key of a mounted component
  // instead of mounting a new one.
  const lists = (...keys: string[]) => keys.map((key, at) => <Names key={at} queryKey={key} transform={transform} />);
  const screen = await renderScreen(lists('names', 'names', 'names'), { rows });
  const { replica } = screen;
  await expect.poll(() => screen.getByText('Ana, Beto').elements()).toHaveLength(3);
  // A read still under way could convert rows after `mockClear` and spoil the count of one.
  await expect.poll(() => screen.cache.isFetching()).toBe(0);
  transform.mockClear();
  await replica.remove('users', 'b');
  expect(transform).toHaveBeenCalledOnce();

  // One that joins later has its rows from the running watch, without waiting for a read.
  const resumeReads = replica.holdReads();
  // The first list keeps the watch alive while the second leaves it and joins again under `other`.
  await screen.rerender(lists('names', 'other'));
  await expect.poll(() => screen.getByText('Ana', { exact: true }).elements()).toHaveLength(2);
  resumeReads();
  expect(replica.watches()).toHaveLength(1);
  await screen.rerender(lists());
  expect(replica.watches()).toEqual([]);
});

// A successful result under `first` does not go stale by age, so no read would replace it when the
// key returns. It is the changed `restartKey` that has the current rows delivered and stored under
// that key.
test('a key that is used again shows the current rows, also when its statement never changed', async () => {
  const screen = await renderScreen(<Names queryKey="first" />, { rows });
  await expect.element(screen.getByText('Ana, Beto')).toBeVisible();
  await screen.rerender(<Names queryKey="second" />);
  await screen.replica.remove('users', 'a');
  await screen.rerender(<Names queryKey="first" />);
  await expect.element(screen.getByText('Beto', { exact: true })).toBeVisible();
});

test('a record is null when there is none, and a change elsewhere in its table renders nothing', async () => {
  const { result, replica, act, rerender } = await renderScreenHook(useUser, { rows, initialProps: 'a' });
  await expect.poll(() => result.current).toMatchObject({ data: { lastName: 'Ruiz' }, isFetching: false });
  const shown = result.current;
  // The other user's change touches the watched table, but equal rows leave the cached object in
  // place, and `toBe` below checks for that very object.
  await act(() => replica.sync({ users: [{ id: 'b', last_name: 'Gil' }] }));
  await rerender('a');
  expect(result.current).toBe(shown);
  await rerender('nobody');
  await expect.poll(() => result.current).toMatchObject({ data: null, error: null });
});

test("late rows of one record are never shown as another's", async () => {
  const replica = await openTestReplica(rows);
  const resumeReads = replica.holdReads();
  // Pairs of requested id and shown name, in order of first appearance; `b Ruiz` would be the row
  // of `a` under the id of `b`.
  const seen = new Set<string>();
  const { rerender } = await renderScreenHook((id: string) => seen.add(`${id} ${useUser(id).data?.lastName}`), {
    replica,
    initialProps: 'a',
  });
  await rerender('b');
  resumeReads();
  await expect.poll(() => [...seen]).toEqual(['a undefined', 'b undefined', 'b Paz']);
  expect(replica.watches().map(({ params }) => params)).toEqual([['b']]);
});

test('a slow read never takes back what the watch brought meanwhile', async () => {
  const replica = await openTestReplica(rows);
  // Taken before the change, this is what a slow read would answer: still Ruiz.
  const old = await replica.adapter.query(ONE, ['a']);
  let answer = () => {};
  // A read stays open until `answer` is called. The first rows come from the watch, so the screen
  // loads without it.
  replica.adapter.query = () => new Promise((resolve) => (answer = () => resolve(old)));
  const { result } = await renderScreenHook(() => useUser('a'), { replica });
  await expect.poll(() => result.current).toMatchObject({ data: { lastName: 'Ruiz' }, isFetching: false });
  void result.current.refetch();
  await expect.poll(() => result.current.isFetching).toBe(true);
  await replica.sync({ users: [{ id: 'a', last_name: 'Gil' }] });
  // The old answer arrives last, yet `queryFn` sees that the entry was updated since it began, and
  // returns the stored Gil.
  answer();
  await expect.poll(() => result.current).toMatchObject({ data: { lastName: 'Gil' }, isFetching: false });
});

test('the first rows are read once, and by a read of their own when the watch brings none', async () => {
  const replica = await openTestReplica(rows);
  const query = vi.spyOn(replica.adapter, 'query');
  const first = await renderScreenHook(() => useUser('a'), { replica });
  await expect.poll(() => first.result.current).toMatchObject({ data: { lastName: 'Ruiz' }, isFetching: false });
  expect(query).not.toHaveBeenCalled();
  // Opens but never reports. The next hook asks for `b`, as `a` would join the watch that already
  // runs; it waits out `FIRST_ROWS_LIMIT_MS` and then reads by itself.
  replica.adapter.watch = () => () => {};
  const second = await renderScreenHook(() => useUser('b'), { replica });
  await expect.poll(() => second.result.current.data).toEqual({ lastName: 'Paz' });
});

// The mocked failures are used up one per attempt, then the real query answers. With two, the
// third attempt succeeds; with three, no attempt is left and the failure is given.
test.each([
  [2, { success: true, data: [{ lastName: 'Ruiz' }] }],
  [3, { success: false, data: [], error: { code: 'DB_ERROR', message: 'busy' } }],
])('after a first read that fails %i times, useReplicaQuery gives only %j', async (failures, envelope) => {
  const replica = await openTestReplica(rows);
  replica.adapter.watch = () => () => {};
  const query = vi.spyOn(replica.adapter, 'query');
  for (let n = 0; n < failures; n++) query.mockResolvedValueOnce(errorResult('X', 'busy'));
  const seen = new Set<unknown>();
  // The set compares by identity, so a failure stored between two attempts would add a third
  // entry.
  await renderScreenHook(() => seen.add(useReplicaQuery(['user'], ONE, ['a']).data), { replica });
  await expect.poll(() => [...seen]).toEqual([undefined, envelope]);
});
