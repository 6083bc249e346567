/** The local replica of the gym's data: opened and repaired, connected for the signed-in person, read, written and closed. */
import { existsSync } from 'node:fs';
import path from 'node:path';
import type { LockContext, PowerSyncDatabase } from '@powersync/node';
import { decodeJwtPayload, identityOfToken, textClaim } from '@/common/access/jwt-payload';
import { syncClaimsKey } from '@/common/access/sync-claims';
import { atMostAtOnce } from '@/common/async/at-most-at-once';
import { oneAtATime } from '@/common/async/one-at-a-time';
import { reportarFalloDeReplica } from '@/common/error-reporting/error-reporting';
import type { UploadPass } from '@/common/powersync/upload-contract';
import type { SqlRow, SqlStatement, SqlValue, SyncStatus, WriteResult } from '@main/bridge/types/db.types';
import { plainTextStore } from '../shell/files/plain-text-store';
import { isNativeExtensionLoadFailure } from '../shell/network/native-extension-failure';
import { createConnector } from './connector';
import { forgetReplacedPasswords, prepareKeptCredentials } from './kept-credentials';
import { prepareKeptDrawers } from './kept-drawers';
import { LiveReads, type LiveReadCallbacks } from './live-reads';
import { bound, writeDurably } from './local-writes';
import { openDatabase, type OpenedDatabase, WINDOW_READERS } from './open-database';
import {
  handOverReplica,
  handOverToColleague,
  ownerOfToken,
  readReplicaOwner,
  type RecordedOwner,
  type ReplicaOwner,
} from './ownership';
import { finishSettingAside, isBeyondUse, removeReplica, setAside, takeOverRemains } from './recovery';
import { openSessionNote } from './session-note';
import { users } from './tables/users.tables';
import { iniciarPoliticaDeVersion, type VersionPolicy } from './version-policy';

/** The window's sign-out waits for a pending connect; after this time the client retries in the background. */
const CONNECT_ANSWER_MS = 10_000;
const CLOSE_LIMIT_MS = 3_000;
/** No rows come while an upload is stuck, and the desk must be of use to the next person all the same. */
const OWN_ROWS_MS = 60_000;

export interface ReplicaOptions {
  /** Address of the sync service. */
  powerSyncUrl: string;
  /** Base address of the REST API. */
  apiUrl: string;
  /** The per-user data folder. */
  folder: string;
  /** Of the running program. */
  version: string;
  upload: UploadPass;
  /** Asks every window for a new token. */
  requestToken: () => void;
  /** Called when the server stops taking changes from this version. */
  onUploadsPaused?: () => void;
}

export interface ReadOptions {
  /** Of very many rows: it takes its turn among the window's reads, so that the door doesn't wait for it. */
  isLong?: boolean;
}

/** A running connection: the sync client keeps retrying it while the service can't be reached. */
interface Link {
  identity: string | null;
  ended: AbortController;
}

class ReplicaChangesGym extends Error {
  constructor() {
    super('Se están preparando los datos de tu gimnasio en esta computadora. Espera un momento y vuelve a intentar.');
  }
}

const declaredName = (table: string) => table.replace(/^ps_data(?:_local)?__/, '');

const limited = (work: Promise<unknown>, ms: number) =>
  Promise.race([work, new Promise((resolve) => setTimeout(resolve, ms).unref())]);

/** Two tokens of one person with the same text are sent the same rows. */
function rowsKey(token: string | null): string {
  const claims = decodeJwtPayload(token);
  return `${textClaim(claims?.branch_id)} ${syncClaimsKey(claims)}`;
}

const isRefusedToken = (error: unknown) => (error as { status?: unknown } | undefined)?.status === 401;

export class Replica {
  readonly #file: string;
  readonly #policy: VersionPolicy;
  readonly #sessionNote: ReturnType<typeof openSessionNote>;
  readonly #connector: ReturnType<typeof createConnector>;
  /** Of everything that the window reads, live reads too, and of the main process's long reads. */
  readonly #windowTurn = atMostAtOnce(WINDOW_READERS);
  readonly #liveReads = new LiveReads({
    inTurn: this.#windowTurn,
    getAll: (sql, params) => this.#read((db) => db.getAll(sql, bound(params))),
    tablesOf: (sql, params) => this.#use((db) => db.resolveTables(sql, bound(params))),
    isPassing: (error) => this.#isClosed || error instanceof ReplicaChangesGym,
  });
  /** Serialises connects, sign-outs and token updates. */
  readonly #inTurn = oneAtATime();
  #opened: OpenedDatabase | null = null;
  /** Not the window's: nobody may wait at the turnstile for a report. */
  #ownReader: LockContext | null = null;
  #ready: Promise<PowerSyncDatabase>;
  #hasFailed = false;
  #openFailure: SyncStatus['openFailure'] = null;
  #damage: unknown = null;
  /** At most once per run: if the disk corrupts the second file too, a third won't help. */
  #hasReplaced = false;
  #token: string | null = null;
  #link: Link | null = null;
  /** Whose data the file holds, and who is signed in. While their gyms differ, nobody reads or writes here. */
  #owner: RecordedOwner | null = null;
  #session: ReplicaOwner | null = null;
  /** Until when the person signed in waits for their rows, in epoch milliseconds. */
  #ownRowsDue = 0;
  /** The time of the last sync before the present connection, in epoch milliseconds. */
  #syncedBefore: number | undefined;
  #isClosed = false;

  constructor({ folder, ...options }: ReplicaOptions) {
    this.#file = path.join(folder, 'korvane.powersync.db');
    this.#sessionNote = openSessionNote(folder);
    this.#policy = iniciarPoliticaDeVersion({
      ...options,
      almacen: plainTextStore(path.join(folder, 'korvane.version-policy.json')),
    });
    this.#connector = createConnector({
      ...options,
      policy: this.#policy,
      getToken: () => this.#token,
      signal: () => this.#link?.ended.signal ?? AbortSignal.abort(),
    });
    this.#ready = this.#start();
  }

  #start(): Promise<PowerSyncDatabase> {
    this.#hasFailed = false;
    this.#openFailure = null;
    const ready = this.#open();
    ready.catch((error: unknown) => {
      if (this.#isClosed) return;
      this.#hasFailed = true;
      if (isNativeExtensionLoadFailure(error)) {
        this.#openFailure = 'componente-nativo';
        console.error(
          '[PowerSync] La réplica no abre: no cargó la extensión nativa (powersync_x64.dll). Suele faltar el runtime de Visual C++ (vcruntime140.dll junto a NuboDesk.exe, E3-12) o la instalación está dañada. Remedio: reinstalar Nubo Desk.',
          error,
        );
      } else console.error('[PowerSync] La réplica no abrió:', error);
    });
    return ready;
  }

  get status(): SyncStatus {
    const now = this.#opened?.db.currentStatus;
    const rowsOf = this.#rowsOf();
    const isOwn = rowsOf === this.#session?.userId;
    return {
      initialized: true,
      connected: now?.connected ?? false,
      lastSyncedAt: now?.lastSyncedAt?.toISOString() ?? null,
      hasSynced: rowsOf !== null && isOwn,
      rowsOf,
      awaitsOwnRows: rowsOf !== null && !isOwn && Date.now() < this.#ownRowsDue,
      sessionOf: this.#sessionNote.userId,
      stuckUpload: this.#connector.stuckUpload,
      versionGate: this.#policy.veredictoActual(),
      openFailure: this.#openFailure,
    };
  }

  /**
   * Whether changes made at other desks are here. Not while nobody is signed in or there is no internet, and not before
   * the first complete sync after that. Behind an upload that is stuck or held back no rows come either.
   */
  get isCurrent(): boolean {
    const now = this.#opened?.db.currentStatus;
    return (
      now !== undefined &&
      now.connected &&
      now.lastSyncedAt?.getTime() !== this.#syncedBefore &&
      !this.#connector.stuckUpload &&
      !this.#connector.isHeldBack
    );
  }

  /** After the computer slept: its connection may be dead without showing it yet. */
  expectNewSync(): void {
    this.#syncedBefore = this.#opened?.db.currentStatus.lastSyncedAt?.getTime();
  }

  #rowsOf(): string | null {
    const now = this.#opened?.db.currentStatus;
    if (!this.#owner || !now?.hasSynced) return null;
    const { userId, found } = this.#owner;
    return found && found.syncedAt === now.lastSyncedAt?.toISOString() ? found.userId : userId;
  }

  // Opening

  async #open(): Promise<PowerSyncDatabase> {
    await finishSettingAside(this.#file);
    const isNew = !existsSync(this.#file);
    let db: PowerSyncDatabase;
    try {
      db = await this.#openFile();
    } catch (error) {
      if (!isBeyondUse(error)) throw error;
      if (!isNew) {
        await setAside(this.#file, error);
        return this.#open();
      }
      await removeReplica(this.#file);
      reportarFalloDeReplica({ codigo: 'replace_schema.persiste_tras_heal' });
      throw error;
    }
    await prepareKeptCredentials(db);
    await prepareKeptDrawers(db);
    await takeOverRemains(db, this.#file).catch((error: unknown) => {
      // They stay in the file that was set aside, until the next start.
      console.error('[PowerSync] no se recuperó lo que guardaba la réplica anterior:', error);
      reportarFalloDeReplica({ codigo: 'replace_schema.heal_fallo' });
    });
    this.#owner = await readReplicaOwner(db);
    db.database.registerListener({
      tablesUpdated: ({ tables }) => {
        const changed = tables.map(declaredName);
        this.#liveReads.changed(changed);
        if (changed.includes(users.name))
          forgetReplacedPasswords(db).catch((error: unknown) =>
            console.error('[PowerSync] no se revisaron las credenciales guardadas:', error),
          );
      },
    });
    this.expectNewSync();
    db.registerListener({
      statusChanged: ({ connected, downloadError, uploadError }) => {
        if (!connected) this.expectNewSync();
        const damage = this.#damage ?? [downloadError, uploadError].find(isBeyondUse);
        if (damage) this.#noteDamage(damage);
      },
    });
    console.log('[PowerSync] database initialized at', this.#file);
    return db;
  }

  async #openFile(): Promise<PowerSyncDatabase> {
    const opened = openDatabase(this.#file);
    this.#opened = opened;
    try {
      this.#ownReader = await opened.ready;
      return opened.db;
    } catch (error) {
      await opened.endThreads();
      throw error;
    }
  }

  /**
   * A file that turns out to be damaged while in use is replaced as soon as the service can send its rows again and
   * nothing more of its queue can be sent. Until then the desk works with what is readable.
   */
  #noteDamage(damage: unknown): void {
    this.#damage ??= damage;
    void this.#inTurn(() => this.#replaceDamaged()).catch((error: unknown) => {
      console.error('[PowerSync] no se pudo rehacer la réplica dañada:', error);
      reportarFalloDeReplica({ codigo: 'replace_schema.heal_fallo' });
    });
  }

  async #replaceDamaged(): Promise<void> {
    const opened = this.#opened!;
    const { connected, downloadError, uploadError } = opened.db.currentStatus;
    const canSyncAgain = this.#token !== null && (connected || isBeyondUse(downloadError));
    if (this.#isClosed || this.#hasReplaced || !canSyncAgain) return;
    // A queue that can't be read to its end never empties.
    const isStuck = isBeyondUse(uploadError);
    if (!isStuck && (await opened.db.getOptional('SELECT 1 FROM ps_crud LIMIT 1').catch(() => null))) return;
    this.#hasReplaced = true;
    console.error('[PowerSync] la réplica está dañada; se rehace:', this.#damage);
    const token = this.#token!;
    this.#ready = (async () => {
      await this.#disconnect(opened.db);
      // A write made meanwhile is in the upload queue, which is copied to the new replica.
      await opened.endThreads();
      await setAside(this.#file, this.#damage);
      this.#damage = null;
      return this.#open();
    })();
    await this.#connectFor(token);
    this.#liveReads.changed('all');
  }

  // Connecting

  /** Resolves when the stream is open, and after ten seconds in any case; fails when the first attempt did. */
  async connect(token: string): Promise<void> {
    this.#noteSession(token);
    await this.#inTurn(() => this.#connectFor(token));
    await this.#firstAnswer();
  }

  /** Takes effect immediately, even if earlier operations are still queued. */
  #noteSession(token: string): void {
    this.#session = ownerOfToken(token) ?? this.#session;
    this.#sessionNote.write(identityOfToken(token));
  }

  async #connectFor(token: string): Promise<void> {
    // A full disk or a locked file may be over by now.
    if (this.#hasFailed) this.#ready = this.#start();
    const db = await this.#ready;
    if (this.#isClosed) return;
    const identity = identityOfToken(token);
    if (this.#link?.identity && identity && this.#link.identity !== identity) {
      console.log('[PowerSync] otra persona en esta caja: se reabre el stream con sus buckets');
      await this.#disconnect(db);
    }
    await this.#takeOwnership(db, ownerOfToken(token));
    if (this.#link) return this.#replaceToken(db, token);
    this.#ownRowsDue = Date.now() + OWN_ROWS_MS;
    this.#token = token;
    this.#link = { identity, ended: new AbortController() };
    this.#startStream(db);
  }

  #startStream(db: PowerSyncDatabase): void {
    // Never rejects and may never resolve: the outcome is read from the status.
    void db.connect(this.#connector, { crudUploadThrottleMs: 50 });
  }

  async #takeOwnership(db: PowerSyncDatabase, owner: ReplicaOwner | null): Promise<void> {
    if (!owner) return;
    const before = this.#owner;
    if (before && before.gymId !== owner.gymId) {
      await this.#disconnect(db);
      await handOverReplica(db, before, owner);
      this.#owner = { ...owner, found: null };
    } else if (before?.userId !== owner.userId) {
      const userId = this.#rowsOf();
      const syncedAt = db.currentStatus.lastSyncedAt?.toISOString();
      const next = { ...owner, found: userId && syncedAt ? { userId, syncedAt } : null };
      await handOverToColleague(db, next);
      this.#owner = next;
    }
    if (before?.gymId !== owner.gymId) this.#liveReads.changed('all');
  }

  async #firstAnswer(): Promise<void> {
    const link = this.#link;
    const db = this.#opened?.db;
    if (!link || !db || db.currentStatus.connected) return;
    const { downloadError: earlier } = db.currentStatus;
    await new Promise<void>((resolve, reject) => {
      const settle = (error?: Error) => {
        clearTimeout(timer);
        stopListening();
        if (error) reject(error);
        else resolve();
      };
      const timer = setTimeout(settle, CONNECT_ANSWER_MS).unref();
      const stopListening = db.registerListener({
        statusChanged: ({ connected, downloadError }) => {
          if (connected) settle();
          else if (downloadError && downloadError !== earlier) settle(downloadError);
        },
      });
      link.ended.signal.addEventListener('abort', () => settle(), { once: true });
    });
  }

  /** The replica and its queue stay on disk. */
  disconnect(): Promise<void> {
    // Also when no connection came about: the next person may be one of the gym whose data is here.
    this.#session = null;
    this.#sessionNote.write(null);
    return this.#inTurn(async () => {
      if (!this.#link) return;
      await this.#disconnect(await this.#ready);
      console.log('[PowerSync] disconnected');
    });
  }

  async #disconnect(db: PowerSyncDatabase): Promise<void> {
    this.#link?.ended.abort();
    await db.disconnect();
    this.#link = null;
    this.#token = null;
  }

  /** A renewed token of the same person keeps the stream open, unless it gives other rights or another branch. */
  updateToken(token: string): Promise<void> {
    this.#noteSession(token);
    return this.#inTurn(async () => {
      if (!this.#link) return;
      if (this.#link.identity !== identityOfToken(token)) return this.#connectFor(token);
      this.#replaceToken(await this.#ready, token);
    });
  }

  #replaceToken(db: PowerSyncDatabase, token: string): void {
    const before = this.#token;
    if (token === before) return;
    this.#token = token;
    // An open stream keeps the buckets of the token that opened it.
    const getsOtherRows = rowsKey(token) !== rowsKey(before);
    // After a refusal the client would wait out its retry delay before it tried the new token.
    if (getsOtherRows || isRefusedToken(db.currentStatus.downloadError)) this.#startStream(db);
  }

  async close(): Promise<void> {
    this.#isClosed = true;
    this.#policy.stop();
    this.#link?.ended.abort();
    const opened = this.#opened;
    const closing = this.#ready.then(
      () => this.#opened!.close(),
      () => {},
    );
    await limited(Promise.all([closing, this.#sessionNote.close()]), CLOSE_LIMIT_MS).finally(() =>
      opened?.endThreads(),
    );
  }

  // Reading and writing

  #refuseOtherGym(): void {
    if (this.#owner && this.#session && this.#owner.gymId !== this.#session.gymId) throw new ReplicaChangesGym();
  }

  async #use<T>(work: (db: PowerSyncDatabase) => Promise<T>): Promise<T> {
    const db = await this.#ready;
    this.#refuseOtherGym();
    try {
      return await work(db);
    } catch (error) {
      if (isBeyondUse(error)) this.#noteDamage(error);
      throw error;
    }
  }

  async #read<Row>(read: (db: PowerSyncDatabase) => Promise<Row[]>): Promise<Row[]> {
    const used = this.#ready;
    try {
      const rows = await this.#use(read);
      this.#refuseOtherGym();
      return rows;
    } catch (error) {
      // The file was replaced under the read.
      if (used !== this.#ready) return this.#read(read);
      throw error;
    }
  }

  /** For the main process. It waits for no read of the window, only for short ones of the main process. */
  getAll<Row = SqlRow>(sql: string, params?: readonly SqlValue[], { isLong }: ReadOptions = {}): Promise<Row[]> {
    if (isLong) return this.#windowTurn(() => this.#read((db) => db.getAll<Row>(sql, bound(params))));
    return this.#read(() => this.#ownReader!.getAll<Row>(sql, bound(params)));
  }

  /** Fails without reading when `page`, which asked for it, is gone before its turn comes. */
  getAllForWindow(sql: string, params: readonly SqlValue[] | undefined, page: AbortSignal): Promise<SqlRow[]> {
    return this.#windowTurn(async () => {
      page.throwIfAborted();
      return this.#read((db) => db.getAll<SqlRow>(sql, bound(params)));
    });
  }

  /** One transaction, uploaded as one; a statement that fails undoes them all. */
  write(statements: readonly SqlStatement[]): Promise<WriteResult> {
    return this.#use((db) =>
      writeDurably(db, statements, () => {
        // The gym may have changed while this write waited for its turn.
        this.#refuseOtherGym();
      }),
    );
  }

  /** Returns the function that stops the watch. */
  watch(sql: string, params: readonly SqlValue[], callbacks: LiveReadCallbacks): () => void {
    this.#refuseOtherGym();
    return this.#liveReads.start(sql, params, callbacks);
  }
}
