/** Opens a replica file with the sync client, which runs the database in threads of its own. */
import { Worker } from 'node:worker_threads';
import { column, LogLevels, PowerSyncDatabase, Schema, Table, type PowerSyncLogger } from '@powersync/node';
import { EnvHttpProxyAgent } from 'undici';
import { replicaSchema, type StorageClass } from './tables/replica-schema';

const columnTypes: Record<StorageClass, (typeof column)[keyof typeof column]> = {
  TEXT: column.text,
  INTEGER: column.integer,
  REAL: column.real,
};

/** The declared tables, as the sync client wants them. */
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
    // The uploader says itself why something stays queued.
    if (level < LogLevels.warn || message.startsWith('Potentially previously uploaded')) return;
    const line = `[PowerSync] ${message}${error instanceof Error ? `: ${error.message}` : ''}`;
    if (line === lastLine) return;
    lastLine = line;
    if (level >= LogLevels.error) console.error(line);
    else console.warn(line);
  },
};

/** The service writes something at least every 20 seconds: a stream that stays silent for longer is dead. */
const STREAM_SILENCE_LIMIT_MS = 60_000;

export interface OpenedDatabase {
  db: PowerSyncDatabase;
  /** Resolves once the file is open. */
  ready: Promise<void>;
  /** Ends its threads, also those of a database that failed to open: they keep the file locked. */
  endThreads(): Promise<void>;
}

/** Returns at once. */
export function openDatabase(file: string): OpenedDatabase {
  const threads = new Set<Worker>();
  let threadFailed = (_error: Error) => {};
  // The client would wait for ever for a thread that couldn't start.
  const threadFailure = new Promise<never>((_resolve, reject) => (threadFailed = reject));
  const db = new PowerSyncDatabase({
    schema: clientSchema,
    logger,
    database: {
      dbFilename: file,
      // Two answer as fast as the usual five and save 70 MB.
      readWorkerCount: 2,
      openWorker(script, options) {
        // They copy rows and forget them at once: a small nursery is enough, and keeps memory low.
        const thread = new Worker(script, { ...options, resourceLimits: { maxYoungGenerationSizeMb: 4 } });
        threads.add(thread);
        thread.on('error', (error) => {
          console.error('[PowerSync Worker] error:', error);
          threadFailed(error);
        });
        return thread;
      },
    },
    remoteOptions: { dispatcher: new EnvHttpProxyAgent({ bodyTimeout: STREAM_SILENCE_LIMIT_MS }) },
  });
  return {
    db,
    ready: Promise.race([db.waitForReady(), threadFailure]),
    async endThreads() {
      await Promise.all([...threads].map((thread) => thread.terminate()));
    },
  };
}
