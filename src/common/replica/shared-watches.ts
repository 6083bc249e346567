/** Identical live reads share one watch in the main process, however many components ask for them. */
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import type { PowerSyncAdapter, WatchCallbacks } from './adapter';

/** What made a watch fail may pass: a full disk, a replica that is being replaced. */
const RESTART_MS = 5000;
/** While the replica is being replaced a watch brings nothing, and a read of its own says so. */
const FIRST_ROWS_LIMIT_MS = 1000;

class SharedWatch {
  readonly listeners = new Set<WatchCallbacks>();
  readonly #open: (callbacks: WatchCallbacks) => () => void;
  #close: (() => void) | null = null;
  #restart: ReturnType<typeof setTimeout> | undefined;
  #rows: SqlRow[] | null = null;
  #settleFirst = () => {};
  /** Settles with the first rows, or when there won't be any soon. */
  first: Promise<void> = Promise.resolve();

  constructor(open: (callbacks: WatchCallbacks) => () => void) {
    this.#open = open;
  }

  add(listener: WatchCallbacks): void {
    this.listeners.add(listener);
    if (!this.#close) this.#start();
    else if (this.#rows) listener.onResult(this.#rows);
  }

  #start(): void {
    clearTimeout(this.#restart);
    this.first = new Promise((resolve) => {
      const limit = setTimeout(resolve, FIRST_ROWS_LIMIT_MS);
      this.#settleFirst = () => {
        clearTimeout(limit);
        resolve();
      };
    });
    this.#close = this.#open({
      onResult: (rows) => {
        this.#rows = rows;
        // A copy, as a listener that is added meanwhile has got these rows already.
        for (const listener of Array.from(this.listeners)) listener.onResult(rows);
        this.#settleFirst();
      },
      onError: (message) => {
        // The main process ends a watch with its first error.
        this.stop();
        this.#restart = setTimeout(() => this.#start(), RESTART_MS);
        for (const listener of Array.from(this.listeners)) listener.onError(message);
      },
    });
  }

  stop(): void {
    clearTimeout(this.#restart);
    this.#close?.();
    this.#close = null;
    this.#rows = null;
    this.#settleFirst();
  }
}

const watchesByAdapter = new WeakMap<PowerSyncAdapter, Map<string, SharedWatch>>();
const watchKey = (sql: string, params: readonly SqlValue[]) => JSON.stringify([sql, params]);

/**
 * Like the adapter's `watch`, but a listener that joins a running watch gets its latest rows at once, and a failed
 * watch starts again. Listeners share the rows and must not change them.
 */
export function watchShared(
  adapter: PowerSyncAdapter,
  sql: string,
  params: readonly SqlValue[],
  listener: WatchCallbacks,
): () => void {
  const watches = watchesByAdapter.get(adapter) ?? new Map<string, SharedWatch>();
  watchesByAdapter.set(adapter, watches);
  const key = watchKey(sql, params);
  const watch = watches.get(key) ?? new SharedWatch((callbacks) => adapter.watch(sql, params, callbacks));
  watches.set(key, watch);
  watch.add(listener);
  return () => {
    if (!watch.listeners.delete(listener) || watch.listeners.size > 0) return;
    watch.stop();
    watches.delete(key);
  };
}

/** Waits while a watch that has just started brings the same rows, so that nobody reads them twice. */
export const firstRowsOfWatch = async (adapter: PowerSyncAdapter, sql: string, params: readonly SqlValue[]) =>
  watchesByAdapter.get(adapter)?.get(watchKey(sql, params))?.first;
