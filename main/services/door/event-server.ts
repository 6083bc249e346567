/** The HTTP listener to which the terminals post their events. When it loses its port it comes back by itself. */
import { createServer, type Server } from 'node:http';
import type { EventServerStatus } from '@main/bridge/types/door.types';
import type { BackgroundService } from '@main/shell/background-services';
import type { AccessContext } from '../access/access-context';
import { createEventRequests, type EventConsumer } from './event-requests';
import { EVENT_SERVER_PORT } from './terminal-event';

/**
 * `relistenAttempt` is the index here: the first three retries wait 5, 10 and 30 seconds. From the
 * fourth on the index is past the end, and `RELISTEN_LONGEST_MS` takes over.
 */
const RELISTEN_BACKOFF_MS = [5000, 10_000, 30_000];
const RELISTEN_LONGEST_MS = 60_000;
const REQUEST_LIMITS = { requestTimeout: 15_000, headersTimeout: 10_000, connectionsCheckingInterval: 5000 };
const IDLE_SOCKET_MS = 30_000;

export interface EventServer {
  /** Rejects when the port can't be bound; it then keeps trying by itself until `stop`. */
  start(port?: number): Promise<void>;
  stop(): Promise<void>;
  getStatus(): EventServerStatus;
}

/**
 * Resolves also for a server that never got to listen: Node then hands the callback an error,
 * which is dropped here. The error handler relies on that after a failed bind.
 */
function close(server: Server): Promise<void> {
  const closed = new Promise<void>((resolve) => server.close(() => resolve()));
  // Terminals keep their connections open, which would hold up the shutdown.
  server.closeAllConnections();
  return closed;
}

export function createEventServer(context: AccessContext, consume: EventConsumer): EventServer {
  const { host, clock, auditLog } = context;
  const { handleRequest, counters } = createEventRequests(context, consume);
  let port = EVENT_SERVER_PORT;
  /** Set only while a socket is bound. */
  let bound: Server | null = null;
  // The bind in flight, shared by `start` and the retry timer so that two sockets never compete
  // for the port. `stop` waits for it.
  let binding: Promise<void> | null = null;
  let startedAt: string | undefined;
  let lastError: string | undefined;
  let stopped = true;
  let relistenAttempt = 0;
  let cancelRelisten: (() => void) | null = null;

  function scheduleRelisten(): void {
    // One timer at a time, and none after `stop`, so a bind that fails while `stop` waits for it
    // is not retried.
    if (stopped || cancelRelisten) return;
    cancelRelisten = clock.after(RELISTEN_BACKOFF_MS[relistenAttempt++] ?? RELISTEN_LONGEST_MS, () => {
      // Cleared before listening again. Otherwise a new failure would find a timer apparently
      // pending, schedule nothing, and the retries would end.
      cancelRelisten = null;
      // The error handler has already noted the failure and set the next timer; the catch only
      // keeps the rejection from going unhandled.
      if (!bound) listen().catch(() => {});
    });
  }

  function forgetRelisten(): void {
    cancelRelisten?.();
    cancelRelisten = null;
  }

  const bind = () =>
    new Promise<void>((resolve, reject) => {
      const server = createServer({ ...REQUEST_LIMITS, keepAliveTimeout: IDLE_SOCKET_MS }, handleRequest);
      server.timeout = IDLE_SOCKET_MS;
      // Serves a failed bind as well as an error of a bound server. In the second case the promise
      // is long settled, so `reject` does nothing and the timer alone brings the listener back.
      server.on('error', ({ code, message }: NodeJS.ErrnoException) => {
        lastError = code === 'EADDRINUSE' ? `Port ${port} is already in use` : message;
        // Must come before `bound` is cleared, or a running server's failure would be recorded as
        // one during startup.
        auditLog('HIKVISION_EVENT_SERVER_ERROR', { error: lastError, code, duringStartup: bound !== server });
        if (bound === server) bound = null;
        void close(server);
        scheduleRelisten();
        reject(new Error(lastError));
      });
      server.once('listening', () => {
        bound = server;
        lastError = undefined;
        relistenAttempt = 0;
        startedAt = new Date(clock.now()).toISOString();
        console.log(`[HikvisionEventServer] Server listening on port ${port}`);
        auditLog('HIKVISION_EVENT_SERVER_STARTED', { port, host: '0.0.0.0' });
        resolve();
      });
      host.listen(server, port);
    });

  // `finally` runs its callback only after the assignment, so even a quick failure leaves
  // `binding` null and the next call binds anew.
  const listen = () => (binding ??= bind().finally(() => (binding = null)));

  return {
    async start(wantedPort) {
      if (bound) return console.log('[HikvisionEventServer] Server already running');
      if (wantedPort != null && !(Number.isInteger(wantedPort) && wantedPort >= 1 && wantedPort <= 65_535))
        throw new Error('Port must be between 1 and 65535');
      // A bind in flight keeps its port and the wanted one is ignored, so status and messages name
      // the port really asked for. Otherwise the new port also holds for later retries and for a
      // `start` without one.
      if (!binding) port = wantedPort ?? port;
      stopped = false;
      relistenAttempt = 0;
      forgetRelisten();
      await listen();
    },
    async stop() {
      stopped = true;
      forgetRelisten();
      // Until the bind settles it isn't known whether there is a socket to close; returning
      // earlier could leave a server listening after the stop.
      if (binding) await binding.catch(() => {});
      // A `start` that came meanwhile is the later word.
      if (!stopped) return;
      const server = bound;
      // Cleared before the wait, so the status says not running while the connections are still
      // closing.
      bound = null;
      startedAt = undefined;
      if (!server) return console.log('[HikvisionEventServer] Server not running');
      await close(server);
      console.log('[HikvisionEventServer] Server stopped');
      auditLog('HIKVISION_EVENT_SERVER_STOPPED', {});
    },
    getStatus: () => ({ isRunning: bound !== null, port, startedAt, lastError, ...counters }),
  };
}

/** The listener as the program starts and stops it. It runs also without a replica, for the set-up wizard. */
export function eventServerService({ replica }: AccessContext, server: EventServer): BackgroundService {
  return {
    name: 'Hikvision event server',
    async start() {
      if (!replica.isInitialized())
        console.warn(
          '[Main] Hikvision event server starting in DEGRADED mode (PowerSync no inicializado) — los eventos del terminal se reciben pero los check-ins no se validan.',
          'Revisa VITE_POWERSYNC_URL / VITE_API_URL en el archivo de entorno: junto al proyecto en desarrollo, en la carpeta de recursos si está instalado.',
        );
      // A failed bind rejects here and skips the message below, while the server goes on retrying
      // by itself.
      await server.start();
      console.log('[Main] Hikvision event server started');
    },
    async stop() {
      await server.stop();
      console.log('[Main] Hikvision event server stopped');
    },
  };
}
