import { expect, onTestFinished, test, vi } from 'vitest';
import type { SqlRow, WatchResult } from '@main/bridge/types/db.types';
import type { AppWindow, AppWindowEvents } from '../../platform/port';
import { openTestDesk, signInAs, signInElsewhere, soon, startTestService } from '../../service/testing/test-desk';
import { createWindowRequests } from '../shell/testing/window-requests';
import { LiveReads } from './live-reads';
import { replicaGetAll } from './local-replica';
import { registerReplicaHandlers } from './register-replica-handlers';

/** A fake window that records the events sent to it. */
function openWindow() {
  const sent: [channel: string, payload: WatchResult & { message?: string }][] = [];
  const listeners = new Map<string, () => void>();
  const sender = {
    isDestroyed: false,
    send: (channel: string, payload: WatchResult) => void sent.push([channel, payload]),
    on: (event: string, listener: () => void) => listeners.set(event, listener),
  } as unknown as AppWindow;
  const { requests, ask } = createWindowRequests(sender);
  registerReplicaHandlers(requests);
  const watch = async (sql: string) => {
    const answer = await ask('db:powersync:watch', sql);
    const before = sent.length;
    if (!answer.success) throw new Error(answer.error.message);
    const { watchId } = answer.data;
    const results = () => sent.filter(([, payload]) => payload.watchId === watchId).map(([, { rows }]) => rows);
    return { watchId, before, results };
  };
  return { ask, watch, sent, emit: (event: keyof AppWindowEvents) => listeners.get(event)!() };
}

const insert = (id: string) => ({ sql: `INSERT INTO suppliers (id, name) VALUES ('${id}', '${id}')` });
const count = (n: number): SqlRow[] => [{ n }];
const COUNT = 'SELECT count(*) AS n FROM suppliers';

test('a live read gives its result at once and after each change, to its window alone, until it is ended', async () => {
  const desk = openTestDesk(await startTestService());
  const [one, other] = [openWindow(), openWindow()];
  const suppliers = await one.watch(COUNT);
  const products = await other.watch('SELECT count(*) AS n FROM products');
  // The answer with the id comes before the first result.
  expect(suppliers.before).toBe(0);
  await soon(() => expect([suppliers.results(), products.results()]).toEqual([[count(0)], [count(0)]]));

  await desk.write(insert('a'));
  await soon(() => expect(suppliers.results()).toEqual([count(0), count(1)]));
  await one.ask('db:powersync:unwatch', suppliers.watchId);
  await one.ask('db:powersync:unwatch', suppliers.watchId);
  const last = await other.watch(COUNT);
  await desk.write(insert('b'));
  await soon(() => expect(last.results().at(-1)).toEqual(count(2)));
  expect(suppliers.results()).toHaveLength(2);
  expect(products.results()).toHaveLength(1);
  expect(one.sent.every(([channel]) => channel === 'db:powersync:watch-result')).toBe(true);
});

test('a live read that is refused or fails reports it once', async () => {
  openTestDesk(await startTestService());
  const window = openWindow();
  await expect(window.watch('DELETE FROM suppliers')).rejects.toThrow('sólo se lee');
  const { watchId } = await window.watch('SELECT nope FROM suppliers');
  const failure = ['db:powersync:watch-error', { watchId, message: 'no such column: nope' }];
  await soon(() => expect(window.sent).toEqual([failure]));
});

test.each(['closed', 'page-started'] as const)('live reads end with their page: %s', async (event) => {
  const desk = openTestDesk(await startTestService());
  const window = openWindow();
  await window.watch(COUNT);
  await soon(() => expect(window.sent).toHaveLength(1));
  window.emit(event);
  const { results } = await openWindow().watch(COUNT);
  await desk.write(insert('a'));
  await soon(() => expect(results().at(-1)).toEqual(count(1)));
  expect(window.sent).toHaveLength(1);
});

/** Keeps a reader busy for some tenths of a second. */
const REPORT =
  'WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 1000000) SELECT count(*) FROM n';

test('neither the door’s reads nor a write wait for what the window reads, live or not, or for a scan', async () => {
  const desk = openTestDesk(await startTestService());
  await desk.write(insert('a'));
  const { ask, watch, sent } = openWindow();
  let answered = 0;
  for (let i = 0; i < 3; i++) await watch(REPORT);
  const reports = Array.from({ length: 5 }, () => ask('db:powersync:query', REPORT).then(() => answered++));
  const endedReports = () => sent.length + answered;
  let isScanned = false;
  const scan = replicaGetAll(REPORT, [], { isLong: true }).then(() => (isScanned = true));
  const [beforeRead, beforeWrite] = await Promise.all([
    replicaGetAll(COUNT).then(() => {
      expect(isScanned).toBe(false);
      return endedReports();
    }),
    desk.write(insert('b')).then(endedReports),
  ]);
  expect(beforeRead).toBeLessThan(5);
  expect(beforeWrite).toBeLessThan(8);
  await Promise.all([...reports, scan]);
});

test('a page that is reloaded leaves no waiting read behind', async () => {
  openTestDesk(await startTestService());
  const { ask, emit } = openWindow();
  const answers = Array.from({ length: 5 }, () => ask('db:powersync:query', REPORT));
  emit('page-started');
  const next = await ask('db:powersync:query', COUNT);
  expect(next).toEqual({ success: true, data: count(0) });
  expect((await Promise.all(answers)).filter(({ success }) => success).length).toBeLessThanOrEqual(2);
});

test('fast commits reach a live read as few results, the last of them complete', async () => {
  const desk = openTestDesk(await startTestService());
  const { watch } = openWindow();
  const { results } = await watch(COUNT);
  await soon(() => expect(results()).toHaveLength(1));
  for (let i = 0; i < 100; i++) await desk.write(insert(`s${i}`));
  await soon(() => expect(results().at(-1)).toEqual(count(100)));
  expect(results().length).toBeLessThan(50);
});

test('a fast query is not delayed by a slow one that was watched first', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const arrived: string[] = [];
  const reads = new LiveReads({
    inTurn: (read) => read(),
    getAll: async (sql) => {
      if (sql === 'list') await new Promise((resolve) => setTimeout(resolve, 20));
      return [];
    },
    tablesOf: async () => ['sales'],
    isPassing: () => false,
  });
  for (const sql of ['list', 'figure'])
    reads.start(sql, [], { onResult: () => void arrived.push(sql), onError: expect.unreachable });
  // The first change measures how long each query takes.
  for (const results of [2, 4]) {
    await vi.advanceTimersByTimeAsync(100);
    expect(arrived).toHaveLength(results);
    reads.changed(['sales']);
  }
  await vi.advanceTimersByTimeAsync(100);
  expect(arrived.slice(4)).toEqual(['figure', 'list']);
});

test('a live read that waits for its turn reads once for all changes until then, and not at all once it is ended', async () => {
  const turns: (() => void)[] = [];
  const started: string[] = [];
  const reads = new LiveReads({
    inTurn: async (read) => {
      await new Promise<void>((resolve) => turns.push(resolve));
      return read();
    },
    getAll: async (sql) => {
      started.push(sql);
      return [];
    },
    tablesOf: async () => ['sales'],
    isPassing: () => false,
  });
  const onResult = vi.fn();
  reads.start('list', [], { onResult, onError: expect.unreachable });
  const stop = reads.start('closed', [], { onResult, onError: expect.unreachable });
  reads.changed(['sales']);
  stop();
  for (const startTurn of turns) startTurn();
  await vi.waitFor(() => expect(onResult).toHaveBeenCalled());
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(started).toEqual(['list']);
  expect(onResult).toHaveBeenCalledTimes(1);
});

test('a live read switches to the next gym’s data', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  await desk.connect((await signInAs(service, 'cashier')).token);
  const { watch, sent } = openWindow();
  const { results } = await watch('SELECT name FROM GYMS');
  await soon(() => expect(results().at(-1)).toEqual([{ name: 'Gimnasio Ánimo' }]));
  await desk.connect(signInElsewhere(service).token);
  await soon(() => expect(results().at(-1)).toEqual([{ name: 'Otro gimnasio' }]));
  expect(sent.filter(([channel]) => channel === 'db:powersync:watch-error')).toEqual([]);
});
