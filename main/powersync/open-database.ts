/** Opens a replica file with the sync client, which runs the database in threads of its own. */
import { existsSync } from 'node:fs';
import path from 'node:path';
import { Worker } from 'node:worker_threads';
import {
  column,
  type LockContext,
  LogLevels,
  PowerSyncDatabase,
  type PowerSyncLogger,
  Schema,
  Table,
} from '@powersync/node';
import { EnvHttpProxyAgent } from 'undici';
import { replicaSchema, type StorageClass } from './tables/replica-schema';

const columnTypes: Record<StorageClass, (typeof column)[keyof typeof column]> = {
  TEXT: column.text,
  INTEGER: column.integer,
  REAL: column.real,
};

/** The declared tables, in the sync client's schema format. */
export const clientSchema = new Schema(
  Object.fromEntries(
    replicaSchema.map(({ name, columns, indexes, localOnly }) => [
      name,
      new Table(Object.fromEntries(Object.entries(columns).map(([name, type]) => [name, columnTypes[type]])), {
        localOnly,
        indexes: Object.fromEntries(Object.entries(indexes).map(([name, on]) => [name, [...on]])),
      }),
    ]),
  ),
);

/** Without internet the client repeats the same lines every five seconds. */
let lastLine = '';

const logger: PowerSyncLogger = {
  log({ level, message, error }) {
    // The uploader logs its own reason when a change stays queued.
    if (level < LogLevels.warn || message.startsWith('Potentially previously uploaded')) return;
    const line = `[PowerSync] ${message}${error instanceof Error ? `: ${error.message}` : ''}`;
    if (line === lastLine) return;
    lastLine = line;
    if (level >= LogLevels.error) console.error(line);
    else console.warn(line);
  },
};

/** Commits pass through the writer once: a larger cache makes no sync faster. The readers keep SQLite's own 16 MB. */
const WRITER_CACHE_KB = 4000;
/** The main process reads few rows at a time. */
const OWN_READER_CACHE_KB = 2000;
/** A first sync grows the write-ahead log to hundreds of megabytes; the limit frees that space afterwards. */
const LOG_SIZE_LIMIT = 16 * 1024 * 1024;

/** As fast as the client's default five, and 70 MB smaller. */
export const WINDOW_READERS = 2;

/** The service writes something at least every 20 seconds: a stream that stays silent for longer is dead. */
const STREAM_SILENCE_LIMIT_MS = 60_000;

export interface OpenedDatabase {
  db: PowerSyncDatabase;
  /** Resolves once the file is open, with the reader that belongs to the main process. */
  ready: Promise<LockContext>;
  close(): Promise<void>;
  /** Ends its threads, also those of a database that failed to open: they keep the file locked. */
  endThreads(): Promise<void>;
}

/**
 * Takes a reader out of the pool until the database closes. The pool would give every reader a share of the window's
 * long reads, and each would then keep their memory.
 */
const takeReader = (db: PowerSyncDatabase, closing: AbortSignal) =>
  new Promise<LockContext>((resolve, reject) => {
    db.readLock(async (reader) => {
      await reader.execute(`PRAGMA cache_size = -${OWN_READER_CACHE_KB}`);
      resolve(reader);
      await new Promise((release) => closing.addEventListener('abort', release));
    }).catch(reject);
  });

/** Only the built program has it; the client's own does the same. */
const THREAD = path.join(import.meta.dirname, 'replica-thread.js');

/** Returns at once. */
export function openDatabase(file: string): OpenedDatabase {
  const threads = new Set<Worker>();
  let threadFailed = (_error: Error) => {};
  // The client would wait for ever for a thread that fails or ends before the file is open.
  const threadFailure = new Promise<never>((_resolve, reject) => (threadFailed = reject));
  const db = new PowerSyncDatabase({
    schema: clientSchema,
    logger,
    database: {
      dbFilename: file,
      readWorkerCount: WINDOW_READERS + 1,
      openWorker(script, options) {
        const thread = new Worker(existsSync(THREAD) ? THREAD : script, {
          ...options,
          // They copy rows and forget them at once: a small young-generation heap is enough, and keeps memory low.
          resourceLimits: { maxYoungGenerationSizeMb: 4 },
          // Without the main process's Node flags: each thread would load its own copy of the source maps.
          execArgv: [],
        });
        threads.add(thread);
        thread.on('error', (error) => {
          console.error('[PowerSync Worker] error:', error);
          threadFailed(error);
        });
        thread.on('exit', (code) => threadFailed(new Error(`A thread of the replica ended with code ${code}`)));
        return thread;
      },
      async initializeConnection(connection, isWriter) {
        if (!isWriter) return;
        await connection.execute(`PRAGMA cache_size = -${WRITER_CACHE_KB}`);
        await connection.execute(`PRAGMA journal_size_limit = ${LOG_SIZE_LIMIT}`);
      },
    },
    remoteOptions: { dispatcher: new EnvHttpProxyAgent({ bodyTimeout: STREAM_SILENCE_LIMIT_MS }) },
  });
  const closing = new AbortController();
  return {
    db,
    ready: Promise.race([takeReader(db, closing.signal), threadFailure]),
    async close() {
      closing.abort();
      await db.close();
    },
    async endThreads() {
      await Promise.all([...threads].map((thread) => thread.terminate()));
    },
  };
}
