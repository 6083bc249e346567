/** A computer of the gym: its real replica and uploads, and the window's services, which work for whoever sits there. */
import { setTimeout as pause } from 'node:timers/promises';
import { PowerSyncDatabase } from '@powersync/node';
import { onTestFinished, vi } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { createUploadPass } from '@/common/powersync/connector';
import { type PowerSyncAdapter, registerReplicaAdapter } from '@/common/replica/adapter';
import { API_CLIENT_DEFAULTS, authTokenService, tokenRefreshService, useAuthStore } from '@/common/session/session';
import type { WindowApi } from '@main/bridge/contract';
import { errorMessageOr, errorResult, okResult } from '@main/bridge/envelope';
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import { Replica } from '@main/powersync/replica';
import { users } from '@main/powersync/tables/users.tables';
import type { ReplicaAccess } from '@main/services/access/access-context';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import type { RunningService } from '../../service/start';
import { bucketsOf } from '../../service/sync/buckets';
import { soon } from '../../service/testing/test-desk';

export interface Person {
  userId: string;
  role: 'owner' | 'manager' | 'cashier';
  /** Of the cash session that isn't closed yet. */
  session: string | null;
}

const uploadPass = createUploadPass({ newUserPasswordPrefix: 'x' });

/** The sync client pauses for five seconds after a failure: a week of them would take as long. */
export function retryAtOnce(): void {
  const { connect } = PowerSyncDatabase.prototype;
  vi.spyOn(PowerSyncDatabase.prototype, 'connect').mockImplementation(function (this: PowerSyncDatabase, ...given) {
    return connect.call(this, given[0], { ...(given[1] as object), retryDelayMs: 50 });
  });
}

/** The window's REST client speaks to this backend, and gets a new token whenever the backend refuses one. */
export function connectWindowTo(service: RunningService): void {
  const { baseUrl } = API_CLIENT_DEFAULTS;
  const send = globalThis.fetch;
  vi.stubGlobal('fetch', (address: string, request?: RequestInit) => {
    const headers = new Headers(request?.headers);
    // All clocks are one here. Hours that the test lets pass while an upload is on its way would look like a wrong clock.
    headers.delete('X-Client-Time');
    return send(String(address).replace(baseUrl, service.apiAddress), { ...request, headers });
  });
  vi.spyOn(tokenRefreshService, 'refreshNow').mockImplementation(async () => {
    authTokenService.setToken(service.identity.open(useAuthStore.getState().user!.id).accessToken);
    return true;
  });
}

export class Desk {
  readonly #folder = temporaryFolder();
  readonly #service: RunningService;
  readonly #people: Person[];
  #replica!: Replica;
  #token = { text: '', issued: 0 };
  #isDying = false;

  constructor(service: RunningService, people: readonly Person[]) {
    this.#service = service;
    this.#people = [...people];
    this.#open();
    onTestFinished(() => this.#replica.close());
  }

  get person(): Person {
    return this.#people[0]!;
  }

  get #accessToken(): string {
    if (Date.now() - this.#token.issued > 8 * HOUR_MS)
      this.#token = { text: this.#service.identity.open(this.person.userId).accessToken, issued: Date.now() };
    return this.#token.text;
  }

  #open(): void {
    this.#replica = new Replica({
      powerSyncUrl: this.#service.address,
      apiUrl: this.#service.apiAddress,
      folder: this.#folder,
      version: '1.0.0-rc.20',
      upload: (session) =>
        uploadPass({
          ...session,
          nextTransaction: async () => {
            const next = await session.nextTransaction();
            return next && { ...next, complete: () => (this.#isDying ? Promise.reject(new Error()) : next.complete()) };
          },
        }),
      requestToken: () => void this.#replica.updateToken(this.#accessToken),
    });
    this.#replica.connect(this.#accessToken).catch(() => {});
  }

  async restart(): Promise<void> {
    await this.#replica.close();
    this.#open();
    this.onStart();
  }

  /** The backend may have got an upload of which this computer no longer knows that it was sent. */
  async kill(): Promise<void> {
    this.#isDying = true;
    await pause(50);
    await this.restart();
    this.#isDying = false;
  }

  async changePerson(): Promise<void> {
    await this.#replica.disconnect();
    this.#people.push(this.#people.shift()!);
    this.#token.issued = 0;
    this.#replica.connect(this.#accessToken).catch(() => {});
  }

  /** For the services of the turnstile, until this computer is started again. */
  get replica(): ReplicaAccess {
    const replica = this.#replica;
    return {
      isInitialized: () => true,
      isCurrent: () => replica.isCurrent,
      getAll: (sql, params) => replica.getAll(sql, params),
      getOptional: async <Row>(sql: string, params?: readonly SqlValue[]) =>
        (await replica.getAll<Row>(sql, params))[0] ?? null,
      execute: (sql, params) => replica.write([{ sql, params }]),
    };
  }

  /** What its window may ask about the turnstile; set once the turnstile is there. */
  accessControl: Partial<WindowApi['accessControl']> = {};

  /** Starts the other services with the computer. */
  onStart = () => {};

  rows = <Row = SqlRow>(sql: string, ...params: SqlValue[]): Promise<Row[]> => this.#replica.getAll<Row>(sql, params);

  /** What the window does from now on happens here. */
  async sitDown(): Promise<void> {
    await this.#replica.updateToken(this.#accessToken);
    vi.stubGlobal('window', { api: { accessControl: this.accessControl } });
    vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} });
    const replica = this.#replica;
    const answer = <T>(work: Promise<T>) =>
      work.then(okResult, (error: unknown) => errorResult('DB_ERROR', errorMessageOr(error, '')));
    const adapter: PowerSyncAdapter = {
      query: (sql, params) => answer(replica.getAll(sql, params)),
      execute: (sql, params) => answer(replica.write([{ sql, params }])),
      executeBatch: (statements) => answer(replica.write(statements)),
      // No screen is open that a change could reach.
      watch: () => () => {},
      getStatus: async () => okResult(replica.status),
    };
    registerReplicaAdapter(adapter);
    const { id, email, name, last_name, gym_id, branch_id } = this.#service.store.find(users, this.person.userId)!;
    // The user first: a token of somebody else would end the session.
    useAuthStore.setState({
      user: { id, email, name: name!, lastName: last_name },
      isAuthenticated: true,
      isLoading: false,
      currentGymContext: { gymId: gym_id!, branchId: branch_id, role: null },
    });
    authTokenService.setToken(this.#accessToken);
  }

  /** Everything is uploaded, and what the backend has for this person is here. */
  async settled(): Promise<void> {
    await soon(async () => {
      const lag = await this.#lag();
      if (lag) throw new Error(`${this.person.role}: ${lag}`);
    }, 15_000);
  }

  async #lag(): Promise<string | null> {
    const waiting = await this.rows('SELECT data FROM ps_crud LIMIT 1');
    if (waiting[0]) return `not uploaded: ${String(waiting[0].data)}`;
    const { store, identity } = this.#service;
    const { id: userId, gym_id, branch_id: branchId } = store.find(users, this.person.userId)!;
    const buckets = bucketsOf({ userId, gymId: gym_id!, branchId, rights: identity.rightsOf(userId).rights });
    const latest = store.all<{ bucket: string; last: number }>(
      `SELECT bucket, MAX(op_id) AS last FROM _operations WHERE bucket IN (SELECT value FROM json_each(?)) GROUP BY bucket`,
      JSON.stringify(buckets),
    );
    // The stream puts the log's name before the bucket's.
    const applied = await this.rows<{ bucket: string; last: number }>(
      `SELECT substr(name, instr(name, ':') + 1) AS bucket, CAST(last_applied_op AS INTEGER) AS last FROM ps_buckets`,
    );
    const lastHere = new Map(applied.map(({ bucket, last }) => [bucket, last]));
    const behind = latest.find(({ bucket, last }) => (lastHere.get(bucket) ?? 0) < last);
    return behind ? `not downloaded: ${behind.bucket}` : null;
  }
}
