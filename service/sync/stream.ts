/**
 * The sync service: sends each desk the operations of its buckets, first what it lacks, then every change as it
 * happens. A line is a JSON object; the answer stays open until the token ends.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as pause } from 'node:timers/promises';
import type { Clock } from '../core/clock';
import { Refusal } from '../core/errors';
import { parseObject, pathOf, readBytes, sendJson, textOrNull } from '../core/http';
import type { Identity, Session } from '../core/identity';
import type { Store } from '../core/store';
import type { Switches } from '../core/switches';
import { bucketsOf } from './buckets';
import type { BucketTotals } from './op-log';
import { rowInForm } from './value-forms';

/** Long lines and large writes: with tiny ones a first sync takes twenty times as long. */
const OPERATIONS_PER_LINE = 300;
/**
 * Compared with the length of the text, so it counts UTF-16 units. It is a threshold, not a limit:
 * the line that crosses it still goes along.
 */
const WRITE_BYTES = 64 * 1024;
/**
 * The longest a quiet stream waits before it sends the token's remaining time.
 */
const KEEP_ALIVE_MS = 20_000;
/** Ends the stream, so that the desk comes back with a new token. */
const EXPIRED = 0;

/**
 * What one round announces. The last one sent is kept, to find out what differs in the next.
 */
interface Checkpoint {
  lastOperation: number;
  buckets: BucketTotals[];
  writeCheckpoint: string | undefined;
}

const tokenOf = (request: IncomingMessage) => /^Token (.+)$/.exec(request.headers.authorization ?? '')?.[1];

export class SyncService {
  readonly #store: Store;
  readonly #identity: Identity;
  readonly #clock: Clock;
  readonly #switches: Switches;
  /** Names this log: after the database is made anew, no desk takes its old operations for the new ones. */
  readonly #logId: string;

  constructor(store: Store, identity: Identity, clock: Clock, switches: Switches) {
    this.#store = store;
    this.#identity = identity;
    this.#clock = clock;
    this.#switches = switches;
    this.#logId = store.setting('log-id', () => randomUUID().slice(0, 8));
    // One counter per user and client. In a table WITHOUT ROWID the key columns refuse null, hence
    // the fallback for a missing client_id.
    store.sql.exec(`CREATE TABLE IF NOT EXISTS _write_checkpoints (
      user_id TEXT, client_id TEXT, value INTEGER NOT NULL, PRIMARY KEY (user_id, client_id)
    ) WITHOUT ROWID`);
  }

  async handle(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = pathOf(request);
    try {
      const session = this.#identity.readTokenAlone(tokenOf(request));
      // Awaited here so that a Refusal from reading the request still lands in the catch below.
      if (request.method === 'POST' && url.pathname === '/sync/stream')
        return await this.#stream(request, response, session);
      if (request.method === 'GET' && url.pathname === '/write-checkpoint2.json') {
        const checkpoint = this.#raiseWriteCheckpoint(session, url.searchParams.get('client_id') ?? '');
        return sendJson(response, 200, JSON.stringify({ data: { write_checkpoint: checkpoint } }));
      }
      throw new Refusal(404, `Cannot ${request.method} ${url.pathname}`);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      sendJson(response, error.status, JSON.stringify(error.body));
    }
  }

  /** Asked after an upload: the desk keeps showing its own version of the rows until the number comes by stream. */
  #raiseWriteCheckpoint({ userId }: Session, clientId: string): string {
    // The first call gives 1, the next 2: inserting and raising are one statement, which returns a
    // row either way.
    const { value } = this.#store.get<{ value: number }>(
      `INSERT INTO _write_checkpoints VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET value = value + 1 RETURNING value`,
      userId,
      clientId,
    )!;
    // The counter is no row of the log, so waiting streams are told here. Otherwise they would
    // find the new number only after their wait, up to 20 seconds later.
    this.#store.log.announce();
    return String(value);
  }

  /**
   * Undefined until the client first asked for a number; JSON then leaves the field out.
   */
  #writeCheckpoint({ userId }: Session, clientId: string): string | undefined {
    return this.#store
      .get<{ value: number }>(
        'SELECT value FROM _write_checkpoints WHERE user_id = ? AND client_id = ?',
        userId,
        clientId,
      )
      ?.value.toString();
  }

  async #stream(request: IncomingMessage, response: ServerResponse, session: Session): Promise<void> {
    const { buckets, client_id } = parseObject((await readBytes(request)).toString());
    const known = new Map<string, number>();
    // These names carry the log id. Those from another log match no bucket here, which is then
    // sent from the start.
    for (const { name, after } of (buckets ?? []) as { name: string; after: string }[]) known.set(name, Number(after));
    response.writeHead(200, { 'Content-Type': 'application/x-ndjson', 'Cache-Control': 'no-store' });
    response.flushHeaders();
    const lines = this.#lines(session, textOrNull(client_id) ?? '', known);
    // The desk goes away whenever it likes.
    await pipeline(Readable.from(inLargeWrites(lines)), response).catch(() => undefined);
  }

  /**
   * Read without an await in between, so no other request of this process can write between the
   * three.
   */
  #checkpoint(session: Session, clientId: string): Checkpoint {
    return {
      lastOperation: this.#store.log.lastOperation(),
      buckets: this.#store.log.totals(bucketsOf(session)),
      writeCheckpoint: this.#writeCheckpoint(session, clientId),
    };
  }

  /** Yields lines, and null where what was yielded has to leave at once. */
  async *#lines(session: Session, clientId: string, known: Map<string, number>): AsyncGenerator<object | null> {
    // Listens before the first checkpoint is read, so a change during sending is not missed.
    const waiter = new ChangeWaiter(this.#store);
    let sent: Checkpoint | undefined;
    try {
      while (true) {
        const checkpoint = this.#checkpoint(session, clientId);
        const changed = sent ? changedBuckets(sent.buckets, checkpoint.buckets) : checkpoint.buckets;
        // A wake-up may concern only buckets this session doesn't have; then nothing is announced.
        if (!sent || changed.length > 0 || checkpoint.writeCheckpoint !== sent.writeCheckpoint) {
          yield this.#announcement(checkpoint, sent && changed);
          // Stops at the announced operation. Whatever is written during sending waits for the
          // next round, which the waiter remembers.
          for (const { bucket } of changed) yield* this.#operations(bucket, known, checkpoint.lastOperation);
          yield { checkpoint_complete: { last_op_id: String(checkpoint.lastOperation) } };
          sent = checkpoint;
        }
        // Without this, lines short of a large write would lie in the buffer throughout the wait.
        yield null;
        const hasChanged = await waiter.changeWithin(KEEP_ALIVE_MS);
        const remaining = Math.max(EXPIRED, session.expiresAt - this.#clock.seconds());
        // A change goes straight to the next round only while the token lasts. Otherwise a busy
        // gym would keep an expired stream open.
        if (hasChanged && remaining > EXPIRED) continue;
        yield { token_expires_in: remaining };
        if (remaining === EXPIRED) return;
      }
    } finally {
      // Also reached when the pipeline gives up the generator, so that a departed desk leaves no
      // listener on the log.
      waiter.stop();
    }
  }

  /**
   * Log id "3f2a91c0" and bucket "x" give "3f2a91c0:x". The desk sees only this name, while the
   * log is asked by the bare one.
   */
  #named = (bucket: string) => `${this.#logId}:${bucket}`;

  /**
   * Undefined means the first round and gives a full checkpoint. An empty list still gives a diff,
   * as when only the write checkpoint rose.
   */
  #announcement({ lastOperation, buckets, writeCheckpoint }: Checkpoint, changed: BucketTotals[] | undefined): object {
    const last_op_id = String(lastOperation);
    const described = (changed ?? buckets).map((totals) => ({
      ...totals,
      bucket: this.#named(totals.bucket),
      priority: 3,
    }));
    return changed
      ? {
          checkpoint_diff: {
            last_op_id,
            write_checkpoint: writeCheckpoint,
            updated_buckets: described,
            removed_buckets: [],
          },
        }
      : { checkpoint: { last_op_id, write_checkpoint: writeCheckpoint, buckets: described } };
  }

  /**
   * Reads page by page until nothing is left: 650 operations make lines of 300, 300 and 50, and a
   * fourth read ends the loop.
   */
  *#operations(bucket: string, known: Map<string, number>, upTo: number): Generator<object> {
    const name = this.#named(bucket);
    while (true) {
      const after = known.get(name) ?? 0;
      const operations = this.#store.log.operations(bucket, after, upTo, OPERATIONS_PER_LINE);
      const last = operations.at(-1);
      if (!last) return;
      const data = operations.map(({ data, ...operation }) => ({
        ...operation,
        op_id: String(operation.op_id),
        subkey: '',
        ...(data === null
          ? { op: 'REMOVE' }
          : { op: 'PUT', data: rowInForm(this.#switches.instantForm, operation.object_type, data) }),
      }));
      // Moves the start of the next page. The map outlives the round, so a later one sends only
      // what is new.
      known.set(name, last.op_id);
      yield { data: { bucket: name, after: String(after), next_after: String(last.op_id), has_more: false, data } };
    }
  }
}

/**
 * Compares counts alone, so an operation shows only if it alters its bucket's count. A bucket that
 * is new since `before` counts as changed.
 */
function changedBuckets(before: readonly BucketTotals[], now: readonly BucketTotals[]): BucketTotals[] {
  const counts = new Map(before.map(({ bucket, count }) => [bucket, count]));
  return now.filter(({ bucket, count }) => counts.get(bucket) !== count);
}

/** Remembers a change that happens while the caller is busy. */
class ChangeWaiter {
  #changed = false;
  #wake = () => {};
  readonly stop: () => void;

  constructor({ log }: Store) {
    // The flag is set before waking, since the woken caller reads it.
    this.stop = log.onChange(() => {
      this.#changed = true;
      this.#wake();
    });
  }

  /** Whether something changed since the last call, or does so in time. */
  async changeWithin(ms: number): Promise<boolean> {
    if (!this.#changed) {
      const timer = new AbortController();
      // The executor runs at once, so no change can slip in between the check above and the new
      // `#wake`.
      const woken = new Promise<void>((resolve) => (this.#wake = resolve));
      await Promise.race([woken, pause(ms, undefined, { ref: false, signal: timer.signal }).catch(() => undefined)]);
      // Clears the timer after an early wake-up; otherwise each change could leave one running for
      // the rest of its 20 seconds.
      timer.abort();
    }
    // Read and cleared without an await in between: a change that comes later counts for the next
    // call.
    const changed = this.#changed;
    this.#changed = false;
    return changed;
  }
}

/**
 * Joins lines into texts of at least WRITE_BYTES, or shorter ones where a null asks for it. A null
 * with nothing gathered writes nothing.
 */
async function* inLargeWrites(lines: AsyncIterable<object | null>): AsyncGenerator<string> {
  let text = '';
  for await (const line of lines) {
    if (line) text += `${JSON.stringify(line)}\n`;
    if (text.length >= WRITE_BYTES || (line === null && text !== '')) {
      yield text;
      text = '';
    }
  }
  // The last line, with the expired token, is followed by no null and leaves here.
  if (text !== '') yield text;
}
