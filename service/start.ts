/** Starts the local backend: REST API, sync service, object storage and signing page on one port. */
import { mkdirSync } from 'node:fs';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { MINUTE_MS } from '@/common/days/time-zones';
import { createDeliveriesTable } from './books/announcements';
import { createAppLinksTable } from './books/app-links';
import { closeForgottenShifts } from './books/attendance';
import { continueClasses } from './books/class-sessions';
import { classifyProducts } from './books/count-classes';
import { createDeskTimesTable } from './books/desk-times';
import { openMemberYear } from './books/folios';
import { endFreezes } from './books/freezes';
import { createMemberImportsTable } from './books/known-members';
import { createLateSessionsTable } from './books/late-sessions';
import { endLapsedHolds } from './books/lockers';
import { expireMemberships } from './books/memberships';
import { createPartnerCredentialsTable } from './books/partner-credentials';
import { createProductImportsTable } from './books/product-imports';
import { createSignInsTable } from './books/sign-ins';
import { createSigningRequestsTable } from './books/signatures';
import { Api, API_PATH } from './core/api';
import { Clock } from './core/clock';
import { createDropsTable } from './core/drops';
import { createEmailsTable } from './core/emails';
import { allowOtherOrigins, parseObject, pathOf, readBytes, sendJson } from './core/http';
import { Identity } from './core/identity';
import { ObjectStorage, STORAGE_PATH } from './core/object-storage';
import type { ServiceParts } from './core/routes';
import type { Row } from './core/rows';
import { Store } from './core/store';
import { defaultSwitches, PlannedFaults, type NextCalls, type Switches } from './core/switches';
import { fillDemo } from './demo/fill-demo';
import { SIGNING_PATH, signingPage } from './pages/signing-page';
import { routes } from './routes/all-routes';
import { SyncService } from './sync/stream';

export interface ServiceOptions {
  /** The database's folder; without one the database is in memory. */
  folder?: string;
  /** How many members the demo gym has when the database is new; with none it has no records of its own. */
  members?: number;
  /** 0 takes any free port. */
  port?: number;
  /** The origin of stored files' URLs; by default the backend's own address. */
  storageOrigin?: string;
  /** Also listens for https, on a second port, with this certificate. */
  certificate?: { key: string; cert: string };
  /** Answers POST /control, by which a test in another process sets the switches and reads the database. */
  forTests?: boolean;
}

export interface RunningService {
  /** "http://127.0.0.1:4600": what VITE_POWERSYNC_URL names. */
  address: string;
  /** What VITE_API_URL names. */
  apiAddress: string;
  /** The https address, if a certificate was given. */
  secureAddress: string | null;
  store: Store;
  identity: Identity;
  set(switches: Partial<Switches>): void;
  /** Plans a fault for the next calls of a route. */
  next(calls: NextCalls): void;
  /** Notices what has ended meanwhile, as a running backend does every ten minutes. For tests that move the clock on. */
  followCalendar(): void;
  close(): Promise<void>;
}

export const DATABASE_FILE = 'gym.db';

/** How soon after midnight a running backend notices a new year, what has ended, and what sells otherwise than before. */
const CALENDAR_CHECK_MS = 10 * MINUTE_MS;

const listen = (server: Server, port: number) =>
  new Promise<number>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => resolve((server.address() as AddressInfo).port));
  });

function endServer(server: Server): Promise<unknown> {
  const closed = new Promise((resolve) => server.close(resolve));
  server.closeAllConnections();
  return closed;
}

export async function startService(options: ServiceOptions = {}): Promise<RunningService> {
  if (options.folder) mkdirSync(options.folder, { recursive: true });
  const clock = new Clock();
  const store = new Store(options.folder ? path.join(options.folder, DATABASE_FILE) : ':memory:', () => clock.iso());
  createDropsTable(store);
  createDeskTimesTable(store);
  createEmailsTable(store);
  createLateSessionsTable(store);
  createAppLinksTable(store);
  createSignInsTable(store);
  createProductImportsTable(store);
  createMemberImportsTable(store);
  createDeliveriesTable(store);
  createSigningRequestsTable(store);
  createPartnerCredentialsTable(store);
  if (!store.get('SELECT id FROM "GYMS"')) fillDemo(store, clock.now(), options.members ?? 0);
  const followCalendar = () =>
    store.transaction(() => {
      for (const { id } of store.all<{ id: string }>('SELECT id FROM "GYMS"')) {
        const keeper = { store, clock, session: { gymId: id, userId: '' } };
        endFreezes(keeper);
        expireMemberships(keeper);
        openMemberYear(keeper);
        classifyProducts(keeper);
        closeForgottenShifts(keeper);
        endLapsedHolds(keeper);
        continueClasses(keeper);
      }
    });
  followCalendar();
  const calendarCheck = setInterval(followCalendar, CALENDAR_CHECK_MS).unref();
  const identity = new Identity(store, clock);
  const parts: ServiceParts = {
    store,
    clock,
    identity,
    objects: new ObjectStorage(store, clock),
    switches: structuredClone(defaultSwitches),
    ownAddress: '',
    storageAddress: '',
  };
  const faults = new PlannedFaults();
  const api = new Api(parts, faults, routes);
  const sync = new SyncService(store, identity, clock, parts.switches);
  const streams = new Set<ServerResponse>();

  const set = (changes: Partial<Switches>) => {
    Object.assign(parts.switches, changes);
    clock.offsetMs = parts.switches.clockOffsetMs;
    if (!parts.switches.syncUp) for (const stream of streams) stream.destroy();
  };

  /** For tests in another process: { set, next } set the switches, { query, params } reads rows. */
  const control = async (request: IncomingMessage, response: ServerResponse) => {
    const order = parseObject((await readBytes(request)).toString()) as {
      set?: Partial<Switches>;
      next?: NextCalls;
      query?: string;
      params?: (string | number | null)[];
    };
    if (order.set) set(order.set);
    if (order.next) faults.plan(order.next);
    const rows: Row[] = order.query ? store.all(order.query, ...(order.params ?? [])) : [];
    sendJson(response, 200, JSON.stringify({ rows }));
  };

  const handle = async (request: IncomingMessage, response: ServerResponse): Promise<void> => {
    const { pathname } = pathOf(request);
    if (options.forTests && pathname === '/control') return control(request, response);
    allowOtherOrigins(response);
    if (request.method === 'OPTIONS') return void response.writeHead(204).end();
    const isSync = pathname.startsWith('/sync/') || pathname === '/write-checkpoint2.json';
    if (!(isSync ? parts.switches.syncUp : parts.switches.restUp)) return void request.socket.destroy();
    if (isSync) {
      streams.add(response);
      response.on('close', () => streams.delete(response));
      return sync.handle(request, response);
    }
    if (pathname.startsWith(`${API_PATH}/`)) return api.handle(request, response);
    if (pathname.startsWith(`${STORAGE_PATH}/`)) return parts.objects.handle(request, response);
    if (pathname === SIGNING_PATH) return signingPage(response);
    sendJson(response, 404, '{"message":"Not found"}');
  };

  const answer = (request: IncomingMessage, response: ServerResponse) => {
    handle(request, response).catch((error: unknown) => {
      console.error('[Service]', error);
      response.destroy();
    });
  };
  // After a long synchronous job, an overdue idle timer would reset a connection on which a request is already waiting.
  const server = createServer({ keepAliveTimeout: 0 }, answer);
  const secureServer = options.certificate ? createSecureServer(options.certificate, answer) : null;
  const address = `http://127.0.0.1:${await listen(server, options.port ?? 0)}`;
  const secureAddress = secureServer && `https://127.0.0.1:${await listen(secureServer, 0)}`;
  parts.ownAddress = address;
  parts.storageAddress = options.storageOrigin ?? address;

  return {
    address,
    apiAddress: address + API_PATH,
    secureAddress,
    store,
    identity,
    set,
    next: (calls) => faults.plan(calls),
    followCalendar,
    close: async () => {
      clearInterval(calendarCheck);
      await Promise.all([endServer(server), ...(secureServer ? [endServer(secureServer)] : [])]);
      store.close();
    },
  };
}
