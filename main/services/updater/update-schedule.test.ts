/*
 * Drives the real schedule and the real DeskUpdater on fake time, with a downloader that only
 * notes the minute of each check and answers as the test says. scheduledDesk wires them together
 * and hands back those minutes, the log and the callbacks by which a downloader reports. The tests
 * move the clock with pass() and compare the minutes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import type { AppUpdater, AppUpdaterEvents, LiveDownload } from './app-updater';
import { DeskUpdater } from './desk-updater';
import { createUpdateLog } from './update-log';
import { programarComprobaciones } from './update-schedule';

// Date is faked along with the timers, so minute() below moves only when a test passes time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** An installed desk on its schedule: first check after 1 minute, then every 6 hours. The test answers the checks. */
async function scheduledDesk(check: AppUpdater['check']) {
  const checks: number[] = [];
  const log: string[] = [];
  const startedAt = Date.now();
  const minute = () => (Date.now() - startedAt) / MINUTE_MS;
  let events!: AppUpdaterEvents;
  let wake = () => {};
  const registro = createUpdateLog((_action, details) => log.push((details as { mensaje: string }).mensaje));
  const updater = new DeskUpdater({
    async crearActualizador(options) {
      events = options.events;
      return {
        check: () => {
          checks.push(minute());
          return check();
        },
        quitAndInstall: async () => {},
      };
    },
    versionActual: '1.0.0',
    canal: 'stable',
    feedBase: 'https://updates.example',
    empaquetada: true,
    prepararCierre: () => {},
    detenerHuellas: () => {},
    matarArbolDeHuellas: () => {},
    cerrarServicios: () => {},
    salir: () => {},
    reiniciar: () => {},
    // The paths used here name no real files, so the desk is told that they exist.
    existe: () => true,
    rutaDelElevador: 'elevate.exe',
    registro,
  });
  const stop = programarComprobaciones(updater, {
    primeraEnMs: MINUTE_MS,
    cadaMs: 360 * MINUTE_MS,
    alDespertar: (listener) => {
      wake = listener;
      return () => (wake = () => {});
    },
    registro,
  });
  // Lets the promises behind iniciar() run, so that crearActualizador has set events before the
  // return reads it. wake is wrapped instead, because unsubscribing replaces it later.
  await vi.advanceTimersByTimeAsync(0);
  return { updater, checks, log, events, stop, wake: () => wake(), pass: vi.advanceTimersByTimeAsync };
}

const withoutNetwork = () => Promise.reject(new Error('net::ERR_INTERNET_DISCONNECTED'));

test('without a network it asks again after 2, 5, 15 and 30 minutes, then with the regular checks', async () => {
  const desk = await scheduledDesk(withoutNetwork);
  await desk.pass(400 * MINUTE_MS);
  // Each delay counts from the failure before: 1 + 2 = 3, then 8, 23 and 53. The cycle counts from
  // the start, hence 360 and not 361, and begins the delays anew; the retry after 382 would fall
  // at 412.
  expect(desk.checks).toEqual([1, 3, 8, 23, 53, 360, 362, 367, 382]);
  expect(desk.log).toContain('Se reintenta en 15 min (reintento 3 de 4)');
  expect(desk.log).toContain('Sin red tras 4 reintentos: se vuelve a preguntar con el ciclo');
});

test('any other failure waits for the next regular check', async () => {
  // This name starts with net:: too, so the prefix alone must not lead to a retry.
  const desk = await scheduledDesk(() => Promise.reject(new Error('net::ERR_CERT_DATE_INVALID')));
  await desk.pass(400 * MINUTE_MS);
  expect(desk.checks).toEqual([1, 360]);
});

test('a computer that wakes asks a minute later, in place of the retry that was waiting', async () => {
  const desk = await scheduledDesk(withoutNetwork);
  await desk.pass(2 * MINUTE_MS);
  desk.wake();
  await desk.pass(0.5 * MINUTE_MS);
  desk.wake();
  await desk.pass(3 * MINUTE_MS);
  // The wake at 2 drops the retry due at 3, and the one at 2.5 restarts the minute, hence 3.5.
  // That check fails too, with the delays starting over, hence 5.5.
  expect(desk.checks).toEqual([1, 3.5, 5.5]);
  desk.stop();
  desk.wake();
  await desk.pass(400 * MINUTE_MS);
  expect(desk.checks).toHaveLength(3);
});

test('a check that is never answered is given up after two minutes, and its late download still counts', async () => {
  let answer = (_download: LiveDownload | null) => {};
  const desk = await scheduledDesk(() => new Promise((resolve) => (answer = resolve)));
  await desk.pass(MINUTE_MS);
  const joined = desk.updater.comprobar();
  await desk.pass(2 * MINUTE_MS);
  await joined;
  expect(desk.checks).toEqual([1]);
  expect(desk.log).toContain('La comprobación no respondió en 2 min: se suelta y se vuelve a preguntar');

  desk.events.available('1.1.0');
  answer({ cancel: () => {}, settled: new Promise(() => {}) });
  // Reaches minute 5, where a first retry counted from the giving up at minute 3 would fall.
  await desk.pass(2 * MINUTE_MS);
  // With a download under way nobody asks.
  expect(desk.checks).toEqual([1]);
  desk.events.notAvailable();
  expect(desk.updater.estado()).toMatchObject({ fase: 'descargando', version: '1.1.0' });
});

test('nothing that arrives late leads out of an installation', async () => {
  const { updater, events } = await scheduledDesk(async () => null);
  events.downloaded('1.1.0', 'installer');
  await updater.instalar({ ventaEnCurso: false });
  const before = updater.estado();
  expect(before).toMatchObject({ fase: 'instalando', version: '1.1.0' });
  events.notAvailable();
  events.available('1.2.0');
  events.progress(3);
  events.downloaded('1.2.0', 'other');
  events.failed(new Error('net::ERR_CONNECTION_RESET'));
  events.cancelled();
  expect(updater.estado()).toEqual(before);
});
