/**
 * Live reads: a query runs at once, and again after each commit that changes a table it reads. However many there are
 * and however fast commits follow each other, single reads hardly wait and nobody gets more results than can be shown.
 */
import { errorMessageOr } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';

export interface LiveReadCallbacks {
  /** The whole result. */
  onResult(rows: SqlRow[]): void;
  /** The read is over. */
  onError(message: string): void;
}

export interface LiveReadSource {
  /** Runs a read when its turn among all reads of the window has come. */
  inTurn<T>(read: () => Promise<T>): Promise<T>;
  getAll(sql: string, params: readonly SqlValue[]): Promise<SqlRow[]>;
  tablesOf(sql: string, params: readonly SqlValue[]): Promise<string[]>;
  /** A failure that passes by itself, after which every table counts as changed. */
  isPassing(error: unknown): boolean;
}

interface LiveRead extends LiveReadCallbacks {
  sql: string;
  params: readonly SqlValue[];
  /** Null while it isn't known what the query reads: any change may concern it. */
  tables: ReadonlySet<string> | null;
  /** A change came that no result shows yet. */
  isStale: boolean;
  isRunning: boolean;
  /** The last time; a first result among many others says nothing about the query. */
  tookMs: number;
  /** Until then it isn't run again. */
  restsUntil: number;
  /** Among those that are due, the lowest goes first. */
  turn: number;
  isStopped: boolean;
}

/** 20 results a second look immediate; a query that takes long gets three times its duration to rest. */
const SHORTEST_REST_MS = 50;
const WEIGHT = 3;
const KNOWN_QUERIES_MAX = 500;

export class LiveReads {
  readonly #source: LiveReadSource;
  readonly #reads = new Set<LiveRead>();
  readonly #due: LiveRead[] = [];
  readonly #tablesBySql = new Map<string, ReadonlySet<string>>();
  #isWorking = false;

  constructor(source: LiveReadSource) {
    this.#source = source;
  }

  /** Returns what ends the read; no callback runs after that. */
  start(sql: string, params: readonly SqlValue[], callbacks: LiveReadCallbacks): () => void {
    const read: LiveRead = {
      ...callbacks,
      sql,
      params,
      tables: this.#tablesBySql.get(sql) ?? null,
      isStale: false,
      isRunning: false,
      tookMs: 0,
      restsUntil: 0,
      turn: 0,
      isStopped: false,
    };
    this.#reads.add(read);
    // The first result waits neither for those that are due nor for the names of the tables.
    void this.#run(read);
    if (!read.tables) void this.#findTables(read);
    return () => this.#stop(read);
  }

  /** Tells which tables a commit changed. */
  changed(tables: readonly string[] | 'all'): void {
    for (const read of this.#reads) {
      if (read.isStale || (tables !== 'all' && read.tables && !tables.some((table) => read.tables!.has(table))))
        continue;
      read.isStale = true;
      if (!read.isRunning) this.#schedule(read);
    }
  }

  #stop(read: LiveRead): void {
    read.isStopped = true;
    this.#reads.delete(read);
  }

  async #findTables(read: LiveRead): Promise<void> {
    try {
      read.tables = new Set(await this.#source.inTurn(() => this.#source.tablesOf(read.sql, read.params)));
    } catch {
      // The read itself fails too and says why.
      return;
    }
    if (this.#tablesBySql.size >= KNOWN_QUERIES_MAX) this.#tablesBySql.clear();
    this.#tablesBySql.set(read.sql, read.tables);
  }

  #schedule(read: LiveRead): void {
    const wait = read.restsUntil - performance.now();
    if (wait > 0) setTimeout(() => this.#enqueue(read), wait).unref();
    else this.#enqueue(read);
  }

  #enqueue(read: LiveRead): void {
    // Quick ones pass slow ones, but not for ever: a heavy list must not hold up every small figure.
    read.turn = performance.now() + WEIGHT * read.tookMs;
    this.#due.push(read);
    if (!this.#isWorking) void this.#work();
  }

  /** One after the other, so that a reader stays free for single reads and first results. */
  async #work(): Promise<void> {
    this.#isWorking = true;
    // All that one commit concerns is due together: the first that was registered may be the slowest.
    await Promise.resolve();
    while (this.#due.length > 0) {
      const next = this.#due.reduce((first, read) => (read.turn < first.turn ? read : first));
      this.#due.splice(this.#due.indexOf(next), 1);
      if (next.isStopped) continue;
      next.tookMs = await this.#run(next);
    }
    this.#isWorking = false;
  }

  /** Returns how long the query took, without its wait for a reader: a report beside it says nothing about it. */
  async #run(read: LiveRead): Promise<number> {
    let tookMs = 0;
    read.isRunning = true;
    try {
      const rows = await this.#source.inTurn(async () => {
        if (read.isStopped) return [];
        read.isStale = false;
        const started = performance.now();
        const result = await this.#source.getAll(read.sql, read.params);
        tookMs = performance.now() - started;
        return result;
      });
      if (!read.isStopped) read.onResult(rows);
    } catch (error) {
      if (!this.#source.isPassing(error) && !read.isStopped) {
        this.#stop(read);
        read.onError(errorMessageOr(error, 'PowerSync watch failed'));
      }
    }
    read.isRunning = false;
    read.restsUntil = performance.now() + Math.max(SHORTEST_REST_MS, WEIGHT * read.tookMs);
    if (read.isStale && !read.isStopped) this.#schedule(read);
    return tookMs;
  }
}
