/** Identical live reads share one watch in the main process, however many components ask for them. */
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import type { PowerSyncAdapter, WatchCallbacks } from './adapter';

/** What made a watch fail may pass: a full disk, a replica that is being replaced. */
const RESTART_MS = 5000;

class SharedWatch {
  readonly listeners = new Set<WatchCallbacks>();
  readonly #open: (callbacks: WatchCallbacks) => () => void;
  #close: (() => void) | null = null;
  #restart: ReturnType<typeof setTimeout> | undefined;
  #rows: SqlRow[] | null = null;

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
    this.#close = this.#open({
      onResult: (rows) => {
        this.#rows = rows;
        // A copy, as a listener that is added meanwhile has got these rows already.
        for (const listener of Array.from(this.listeners)) listener.onResult(rows);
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
  }
}

const watchesByAdapter = new WeakMap<PowerSyncAdapter, Map<string, SharedWatch>>();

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
  const key = JSON.stringify([sql, params]);
  const watch = watches.get(key) ?? new SharedWatch((callbacks) => adapter.watch(sql, params, callbacks));
  watches.set(key, watch);
  watch.add(listener);
  return () => {
    if (!watch.listeners.delete(listener) || watch.listeners.size > 0) return;
    watch.stop();
    watches.delete(key);
  };
}
