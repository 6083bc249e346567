/*
 * Asks for the health snapshot through the same window request that the application registers, and
 * compares the levels and Spanish texts of its rows. `snapshotOf` builds a station where nothing
 * is set up, and a test replaces only the dependencies it is about. The server cases talk to a
 * real HTTP server on the local machine, while cases about time fake only the timers or the date.
 * The clock rows expect the process itself to run in the America/Tijuana zone, which no test here
 * sets.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { registerHealthHandlers } from '@main/api/health/register-health-handlers';
import type { SyncStatus } from '@main/bridge/types/db.types';
import type { HealthSnapshot } from '@main/bridge/types/health.types';
import { createGymClock } from '@main/shell/gym-clock';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import { NO_TERMINALS, type FingerprintFacts, type TerminalFacts } from './device-checks';
import { BACKEND_CHECK_TIMEOUT_MS, createHealthService, type HealthServiceDeps } from './health-service';

/**
 * A replica in perfect order. The replica cases lay a single deviation or two over it, so the
 * expected row follows from those fields.
 */
const SYNCED: SyncStatus = {
  initialized: true,
  connected: true,
  hasSynced: true,
  lastSyncedAt: '2026-01-15T10:00:00.000Z',
  versionGate: null,
  openFailure: null,
};

/** A station where everything is off, but for what the test says. */
async function snapshotOf(deps: Partial<HealthServiceDeps> = {}): Promise<HealthSnapshot> {
  // The failures provoked here would otherwise fill the test output.
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const { requests, ask } = createWindowRequests();
  registerHealthHandlers(
    requests,
    createHealthService({
      version: '1.2.3',
      apiUrl: undefined,
      downloadPage: 'https://desk.example/descargar',
      // `hasSynced` is left undefined on purpose: the first test expects the row to show a plain
      // false for it.
      getReplicaStatus: () => ({ ...SYNCED, initialized: false, connected: false, hasSynced: undefined }),
      // Rejects instead of giving an empty configuration, so the default station also covers a
      // configuration that can't be read. The printer row must still appear.
      getWorkstationConfig: () => Promise.reject(new Error('unreadable')),
      gymClock: gymIn(null),
      terminalFacts: () => NO_TERMINALS,
      fingerprintFacts: () => ({ isRunning: false, deviceConnected: null, unsupportedPlatform: false }),
      ...deps,
    }),
  );
  const answer = await ask('health:get-snapshot');
  // Turns a refused request into a failed test with its message, and lets TypeScript know that
  // `data` exists below.
  if (!answer.success) throw new Error(answer.error.message);
  return answer.data;
}

/**
 * Null stands for a replica that has no row for the gym yet, which differs from a row with a zone.
 */
const gymIn = (timezone: string | null) =>
  createGymClock({ replicaGetOptional: async () => (timezone === null ? null : { timezone }) });

/**
 * With a null status the server accepts the request and never answers. Any path other than
 * /v1/health gets a 404, so an 'ok' also proves that the right address was asked.
 */
async function serverThatAnswers(status: number | null, body = '{}'): Promise<string> {
  const server = createServer((request, response) => {
    if (status !== null) response.writeHead(request.url === '/v1/health' ? status : 404).end(body);
  });
  // Port 0 lets the system choose a free one, so that test files running in parallel don't
  // collide.
  await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    // The request that is never answered holds its connection open, and `close` alone would wait
    // for it.
    server.closeAllConnections();
    server.close();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`;
}

test('a station without anything still gets every row', async () => {
  // toMatchObject compares only the fields named here, so a row may carry more of them.
  expect(await snapshotOf()).toMatchObject({
    app: { level: 'ok', version: '1.2.3', detail: 'Versión 1.2.3' },
    backend: { level: 'unknown', detail: 'URL del backend no configurada' },
    replica: { level: 'error', detail: 'No inicializada', connected: false, hasSynced: false },
    terminal: { level: 'unknown', detail: 'Sin terminal configurado', devices: 0, clockDriftSeconds: null },
    fingerprint: { level: 'warn', detail: 'Servicio detenido', deviceConnected: false },
    printer: { level: 'warn', detail: 'Sin impresora configurada', printerName: null },
    clock: { level: 'unknown', gymTimeZone: 'America/Mexico_City', systemTimeZone: 'America/Tijuana' },
  });
});

test('the server’s answer is told from no answer', async () => {
  const backend = async (apiUrl: string) => (await snapshotOf({ apiUrl })).backend;
  expect(await backend(await serverThatAnswers(200))).toEqual({ level: 'ok', detail: 'Conectado' });
  expect(await backend(await serverThatAnswers(503))).toEqual({ level: 'error', detail: 'Respondió 503' });
  const none = { level: 'error', detail: 'Sin conexión con el servidor' };
  // A 200 with a web page instead of JSON, as a network's login page would send, must count as no
  // connection.
  expect(await backend(await serverThatAnswers(200, '<html>Acceso a la red</html>'))).toEqual(none);
  // Nothing is expected to listen on port 1, so the connection is refused at once.
  expect(await backend('http://127.0.0.1:1')).toEqual(none);
});

test('checks that never end and checks that fail keep no other from answering', async () => {
  const never = () => new Promise<never>(() => {});
  const apiUrl = await serverThatAnswers(null);
  // Only these two are faked, since the request to the local server still needs the real event
  // loop. The server is started before this line.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Not awaited yet: the snapshot can't finish until the fake time moves, so waiting here would
  // hang the test.
  const asked = snapshotOf({
    apiUrl,
    gymClock: createGymClock({ replicaGetOptional: never }),
    getWorkstationConfig: never,
    // Throws at once instead of rejecting, so the service also has to catch errors from
    // dependencies that aren't asynchronous.
    getReplicaStatus: () => {
      throw new Error('broken');
    },
    terminalFacts: () => {
      throw new Error('broken');
    },
    fingerprintFacts: () => ({ isRunning: true, deviceConnected: true, unsupportedPlatform: false }),
  });
  // One backend timeout has to be enough for the checks that hang, so they must run side by side
  // and not one after the other.
  await vi.advanceTimersByTimeAsync(BACKEND_CHECK_TIMEOUT_MS);
  expect(await asked).toMatchObject({
    backend: { detail: 'Sin conexión con el servidor' },
    replica: { level: 'error', detail: 'Error consultando la réplica', lastSyncedAt: null },
    terminal: { detail: 'Sin terminal configurado' },
    fingerprint: { level: 'ok', detail: 'Lector conectado', deviceConnected: true },
    printer: { detail: 'Sin impresora configurada' },
    clock: { level: 'unknown', detail: 'Aún sin la zona del gimnasio (esperando la primera sincronización)' },
  });
});

test.each<[Partial<SyncStatus>, string, string]>([
  [{}, 'ok', 'Sincronizada'],
  [{ connected: false }, 'warn', 'Datos locales disponibles (sin conexión)'],
  [{ hasSynced: false }, 'warn', 'Inicializada, esperando primera sincronización'],
  [
    { openFailure: 'componente-nativo', hasSynced: false },
    'error',
    'No abre: no cargó un componente (falta Visual C++ o la instalación está dañada). Reinstala Nubo Desk desde https://desk.example/descargar.',
  ],
])('a replica with %o reads %s', async (status, level, detail) => {
  // In the last case `initialized` and `connected` remain true, so the failure to open has to win
  // over them. Its text ends with the `downloadPage` given in `snapshotOf`.
  const { replica } = await snapshotOf({ getReplicaStatus: () => ({ ...SYNCED, ...status }) });
  expect(replica).toMatchObject({ level, detail });
});

// The computer stands in Tijuana, in winter two hours behind Mexico City.
test.each([
  ['America/Los_Angeles', 'ok', 0, 'America/Los_Angeles — coincide con esta máquina'],
  ['America/Mexico_City', 'warn', -120, '(2 h atrasada)'],
  ['Pacific/Honolulu', 'warn', 120, '(2 h adelantada)'],
  ['America/St_Johns', 'warn', -270, '(270 min atrasada)'],
])('a gym in %s: %s', async (zone, level, offsetDeltaMinutes, text) => {
  // The fixed day lies in January, so the winter offsets apply. At 12:00 UTC it is 04:00 in
  // Tijuana, 06:00 in Mexico City (-120), 02:00 in Honolulu (120) and 08:30 in St. John's (-270).
  // The last isn't a whole number of hours, so its text is in minutes.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-15T12:00:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  const { clock } = await snapshotOf({ gymClock: gymIn(zone) });
  // Los Angeles differs from Tijuana in name but not in time, and is expected to be 'ok': the
  // offset decides, not the name.
  expect(clock).toMatchObject({ level, offsetDeltaMinutes, gymTimeZone: zone, systemTimeZone: 'America/Tijuana' });
  expect(clock.detail).toContain(text);
});

const online = { isOnline: true, label: 'En línea', remedy: '', flapping: null };
const offline = { ...online, isOnline: false, label: 'Sin cable', remedy: 'Revisa el cable.' };
/** Ten hours ago, when the gym closed. */
const quiet = {
  isRunning: true,
  lastEventAt: '2026-01-15T04:00:05Z',
  lastEventDeviceTime: '2026-01-14T22:00:00-06:00',
};

// In `quiet` the terminal's 22:00:00-06:00 is 04:00:00 UTC and the event arrived at 04:00:05, a
// drift of 5 seconds and within the 60 allowed. With 21:58:05-06:00 the difference is 120 seconds,
// hence the warning.
test.each<[string, Partial<TerminalFacts>, string, string]>([
  ['no event service', { eventServer: { isRunning: false } }, 'error', 'Servidor de eventos detenido'],
  ['one of two unplugged', { supervised: [online, offline] }, 'error', 'Sin cable: Revisa el cable.'],
  [
    'a flapping link',
    { supervised: [{ ...online, flapping: { remedy: '' } }] },
    'warn',
    'El enlace del terminal es intermitente.',
  ],
  ['a right clock after a quiet night', { eventServer: quiet, supervised: [online] }, 'ok', 'Terminal en línea'],
  [
    'a clock two minutes off',
    { eventServer: { ...quiet, lastEventDeviceTime: '2026-01-14T21:58:05-06:00' }, supervised: [online] },
    'warn',
    'Reloj desfasado 120s',
  ],
  ['events, but no supervision yet', { eventServer: quiet }, 'ok', 'Recibiendo eventos'],
  ['nothing heard yet', {}, 'warn', 'Configurado, verificando terminal…'],
])('a terminal with %s', async (_case, facts, level, detail) => {
  // `facts` comes last and replaces whole fields, so a case with its own `eventServer` has to
  // state `isRunning` too. The two active terminals keep the cases clear of 'Sin terminal
  // configurado'.
  const terminalFacts = () => ({ activeTerminals: 2, eventServer: { isRunning: true }, supervised: [], ...facts });
  expect((await snapshotOf({ terminalFacts })).terminal).toMatchObject({ level, detail, devices: 2 });
});

test.each<[Partial<FingerprintFacts>, string]>([
  [{ unsupportedPlatform: true }, 'No disponible en este sistema operativo'],
  [{ isRunning: true }, 'Servicio activo, lector no detectado'],
])('a fingerprint reader with %o reads %s', async (facts, detail) => {
  // The first case leaves `isRunning` false, which shows that the platform is judged before the
  // service. In the second, `deviceConnected` is still null and must read as a plain false in the
  // row.
  const fingerprintFacts = () => ({ isRunning: false, deviceConnected: null, unsupportedPlatform: false, ...facts });
  expect((await snapshotOf({ fingerprintFacts })).fingerprint).toMatchObject({ detail, deviceConnected: false });
});
