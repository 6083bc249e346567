/*
 * Drives the fingerprint service against a simulated reader, a clock moved by hand and a host that
 * records child processes instead of starting them. `setUp` builds one computer per test; its fake
 * `launch` and `taskkill` switch the simulated daemon on and off, so the service sees the effects
 * of its own commands. The first two groups use a daemon that answers before the service starts,
 * the last one a daemon the service has to launch, lose and restart. Results are read from the
 * status, the audit entries, the toasts and the requests that reached the reader.
 */
import { mkdirSync, rmdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import type { Host, ProgramListeners } from '../../../platform/host/host';
import { templateOf } from '../../../service/devices/simulated-reader';
import { createNetworkContext } from '../../../service/testing/network-context';
import { createFingerprintService } from './fingerprint-service';

// Silences the console; the spies are taken off again after each test, along with those the tests
// put on `daemon` and `clock`.
beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

interface Computer {
  os?: NodeJS.Platform;
  /** The daemon answers before the desk starts. */
  running?: boolean;
  /**
   * The one command that answers a version question. Left out, no Python is found.
   */
  python?: string;
  isInstalled?: boolean;
}

/**
 * By default the daemon is already running and nothing is installed, so a test of a launched
 * daemon has to pass `running: false`.
 */
async function setUp({ os, running = true, python, isInstalled = false }: Computer = {}) {
  const desk = await createNetworkContext({ os });
  const { context, clock, network } = desk;
  const { reader } = network;
  reader.set({ running });
  const resourcesPath = temporaryFolder();
  const folder = path.join(resourcesPath, 'hikvision-fingerprint');
  // The folder exists even without the executable, because the launcher takes a missing folder as
  // not installed and gives up before it looks for Python.
  mkdirSync(folder);
  // An empty file will do: the launcher only asks whether it exists, and the launch is simulated.
  if (isInstalled) writeFileSync(path.join(folder, 'fingerprint-service.exe'), '');

  const children: (ProgramListeners & { command: string[] })[] = [];
  const killed: string[] = [];
  // An object rather than a plain function, so that a test can spy on `onLaunch` and decide what a
  // launched child does. By default it makes the daemon answer.
  const daemon = { onLaunch: (_child: ProgramListeners) => reader.set({ running: true }) };
  const host: Host = {
    ...context.host,
    launch(file, args, listeners) {
      // Put off until `launch` has returned, so the service holds its child before that child can
      // answer or exit.
      setImmediate(() => daemon.onLaunch(listeners));
      // `push` returns the new length, which serves as the process id: the first child is 1, the
      // second 2.
      return { pid: children.push({ ...listeners, command: [file, ...args] }), terminate() {} };
    },
    // Stands in for `taskkill` and for the version question of the Python search.
    async run(file, args) {
      if (file === 'taskkill') {
        killed.push(args.join(' '));
        reader.set({ running: false });
        // Reports the exit of the latest child as a real kill would, so the service has to tell an
        // end it caused from a crash.
        children.at(-1)!.onExit(1);
      }
      // With `python: 'python'` the earlier try of 'py' gets null and is passed over. With
      // `python` left out no file name equals undefined, so each try fails.
      return { code: file === python ? 0 : null, stdout: '', stderr: '', timedOut: false };
    },
  };
  // `isPackaged` is true, so the executable is used where it exists and the script otherwise.
  const service = createFingerprintService({
    ...context,
    host,
    app: { ...context.app, resourcesPath, isPackaged: true },
  });
  const count = (action: string) => desk.audit.filter((entry) => entry.action === action).length;

  /** Lets the next health check run to its end. */
  async function healthCheck() {
    // A check shows its end in one of two ways, by a new `lastHealthCheck` or by another failure
    // entry, so both are compared.
    const outcome = () => [service.getStatus().lastHealthCheck, count('FINGERPRINT_HEALTH_CHECK_FAILED')];
    const before = outcome();
    await clock.advance(30_000);
    // Moving the clock only sets the check off. Its requests finish later, which is why the
    // outcome is polled.
    await expect.poll(outcome, { interval: 5 }).not.toEqual(before);
  }
  const toasts = () => desk.pushed('notifications:show-toast').map(({ message }) => message);
  return { ...desk, service, reader, folder, daemon, children, killed, count, healthCheck, toasts };
}

describe('a daemon that already answers', () => {
  test('is used on any system and never killed', async () => {
    const { service, reader, children, killed } = await setUp({ os: 'linux' });
    // Before `start` nobody has asked the daemon yet, so on Linux the capture is refused by
    // platform. Once the daemon has answered, `unsupportedPlatform` is false.
    expect(await service.capture()).toMatchObject({ errorCode: 'PLATFORM_UNSUPPORTED' });
    await service.start();
    expect(service.getStatus()).toMatchObject({ isRunning: true, deviceConnected: true, unsupportedPlatform: false });
    await service.stop();
    expect(await service.getEnrollmentStatus()).toMatchObject({ state: 'ERROR', error: 'SERVICE_NOT_RUNNING' });
    expect([children, killed]).toEqual([[], []]);

    reader.set({ running: false });
    // `restartService` reports failure in its result, whereas `start` rejects.
    expect(await service.restartService()).toEqual({ success: false, error: 'El servicio de huellas no responde.' });
  });

  test('announces an unplugged reader once, after two misses, and every return', async () => {
    const { service, reader, healthCheck, toasts } = await setUp();
    await service.start();
    // The first miss alone is silent, the return is announced, the next two misses together give
    // the one message about the unplugged reader, and the third adds nothing.
    for (const connected of [false, true, false, false, false]) {
      reader.set({ connected });
      await healthCheck();
    }
    expect(toasts()).toEqual(['Lector de huellas detectado', 'Lector de huellas desconectado']);
    reader.set({ connected: true });
    // Asks the reader at once, without waiting for the next check.
    expect(await service.refreshStatus()).toMatchObject({ deviceConnected: true, error: null });
  });

  test('is marked down after two silent checks, and stays down until a restart', async () => {
    const { service, reader, healthCheck } = await setUp();
    await service.start();
    reader.set({ running: false });
    await healthCheck();
    expect(service.getStatus().isRunning).toBe(true);
    await healthCheck();
    expect(service.getStatus()).toMatchObject({ isRunning: false, deviceConnected: null });
    reader.set({ running: true });
    // The daemon answers again by now, yet the check doesn't bring the service back; only the
    // restart below does.
    await healthCheck();
    expect(service.getStatus().isRunning).toBe(false);
    expect(await service.restartService()).toEqual({ success: true });
  });
});

describe('an enrolment', () => {
  test('keeps everything else away from the reader until it ends, and logs no template', async () => {
    const { service, reader, healthCheck, audit } = await setUp();
    await service.start();
    await service.startEnrollment();
    // Empties the shared list in place, so that the next comparison sees only what was sent during
    // the enrolment.
    reader.requests.length = 0;
    await healthCheck();
    expect(await service.refreshStatus()).toMatchObject({ deviceBusy: true });
    expect(await service.capture()).toMatchObject({ success: false });
    // The check used `/health`, which leaves the reader alone, while the refresh and the capture
    // were answered without any request.
    expect(reader.requests).toEqual(['GET /health']);
    expect(await service.startEnrollment()).toEqual({
      success: false,
      errorCode: 'ENROLLMENT_IN_PROGRESS',
      error: 'Ya hay una captura en curso',
    });

    // The simulated enrolment needs three touches of the same finger to complete.
    for (let touches = 0; touches < 3; touches++) reader.touch('ana');
    // Reading the final state is what releases the reader; the refresh that follows may ask
    // `/status` again.
    expect(await service.getEnrollmentStatus()).toMatchObject({ state: 'COMPLETE', template: templateOf('ana') });
    await service.refreshStatus();
    expect(reader.requests.at(-1)).toBe('GET /status');
    // Looks for the first 12 characters only, so a shortened template in an audit entry would be
    // found as well.
    expect(JSON.stringify(audit)).not.toContain(templateOf('ana').slice(0, 12));
  });

  test('whose daemon dies fails in words for the user', async () => {
    const { service, reader } = await setUp();
    await service.start();
    await service.startEnrollment();
    reader.set({ running: false });
    const error = 'El servicio de huellas no responde.';
    // The same words stand in `message` and `error`, so no raw connection error reaches the user.
    expect(await service.getEnrollmentStatus()).toMatchObject({ state: 'ERROR', message: error, error });
    expect(await service.startEnrollment()).toEqual({ success: false, errorCode: 'ENROLLMENT_START_ERROR', error });
  });

  test('whose end is never read holds off the checks of the reader for two minutes', async () => {
    const { service, reader, healthCheck } = await setUp();
    await service.start();
    await service.startEnrollment();
    // Five checks of 30 seconds make 150, which passes the limit of 120. The last two requests
    // show the change from `/health` back to `/status`.
    for (let checks = 0; checks < 5; checks++) await healthCheck();
    expect(reader.requests.slice(-2)).toEqual(['GET /health', 'GET /status']);
  });
});

describe('a daemon of our own', () => {
  test('runs from the installed executable, and is not restarted after a stop', async () => {
    const { service, folder, children, killed, clock, count } = await setUp({ running: false, isInstalled: true });
    // Two starts at once must share one launch; the single child below proves it.
    await Promise.all([service.start(), service.start()]);
    expect(service.getStatus()).toMatchObject({ isRunning: true, pythonProcessId: 1, deviceConnected: true });
    expect(children).toMatchObject([{ command: [path.join(folder, 'fingerprint-service.exe')], cwd: folder }]);
    await service.stop();
    await clock.advance(60_000);
    expect(killed).toEqual(['/pid 1 /f /t']);
    // The one start is the whole sum, so a minute after the stop there has been neither a new
    // start nor a failed check.
    expect(count('FINGERPRINT_SERVICE_STARTING') + count('FINGERPRINT_HEALTH_CHECK_FAILED')).toBe(1);
  });

  test('runs from its script, and stays up without a reader', async () => {
    const { service, reader, folder, children, count } = await setUp({ running: false, python: 'python' });
    reader.set({ connected: false });
    await service.start();
    expect(children).toMatchObject([{ command: ['python', path.join(folder, 'app.py')] }]);
    expect(service.getStatus()).toMatchObject({ isRunning: true, error: expect.stringContaining('Conéctalo por USB') });
    // The reader is looked for three times after the launch. Its absence is then shown as an
    // error, but doesn't stop the daemon.
    expect(count('FINGERPRINT_DEVICE_CHECK_ATTEMPT')).toBe(3);
  });

  test('asks for Python when there is nothing to run it with', async () => {
    const { service, toasts } = await setUp({ running: false });
    await expect(service.start()).rejects.toThrow('Python no está disponible');
    // The toast and the status carry the same message, and it is shown once.
    expect(toasts()).toEqual([service.getStatus().error]);
  });

  test('that was never installed is not announced', async () => {
    const { service, folder, toasts } = await setUp({ running: false });
    // `rmdirSync` removes only an empty folder, which this one is because `isInstalled` is false.
    rmdirSync(folder);
    await expect(service.start()).rejects.toThrow('no está instalado');
    expect(toasts()).toEqual([]);
  });

  test('that never gets ready stays ours until a restart kills it', async () => {
    const { service, daemon, children, killed } = await setUp({ running: false, isInstalled: true });
    // The child starts but never makes the daemon answer, so the start runs into its time limit.
    const launch = vi.spyOn(daemon, 'onLaunch').mockReturnValue();
    await expect(service.start()).rejects.toThrow('Timeout esperando');
    // Resolves without a second launch, because the first child is still alive and still belongs
    // to the service.
    await service.start();
    expect(children).toHaveLength(1);
    // Has to come before the restart; otherwise the new child would stay silent too.
    launch.mockRestore();
    expect(await service.restartService()).toEqual({ success: true });
    expect(killed).toEqual(['/pid 1 /f /t']);
  });

  test('that got ready while the computer slept is found', async () => {
    const { service, daemon, reader, clock } = await setUp({ running: false, isInstalled: true });
    vi.spyOn(daemon, 'onLaunch').mockReturnValue();
    // Only the first wait is replaced. While it lasts the daemon comes up and an hour goes by, so
    // the time limit is over at the next look. The start must ask once more before it gives up.
    vi.spyOn(clock, 'sleep').mockImplementationOnce(async () => {
      reader.set({ running: true });
      await clock.advance(HOUR_MS);
    });
    await service.start();
    expect(service.getStatus()).toMatchObject({ isRunning: true, deviceConnected: true });
  });

  test('is restarted three times when it keeps crashing, and then only on request', async () => {
    const { service, daemon, children, clock, count, toasts } = await setUp({ running: false, isInstalled: true });
    // The child exits as soon as it is launched, so each start fails.
    const launch = vi.spyOn(daemon, 'onLaunch').mockImplementation((child) => child.onExit(1));
    await expect(service.start()).rejects.toThrow('No se pudo iniciar');
    // The start above was the first failure, and each step of five seconds sets off one of the
    // three automatic restarts. The failure is polled for because it arrives after the clock has
    // moved.
    for (const failedStarts of [2, 3, 4]) {
      await clock.advance(5000);
      await expect.poll(() => count('FINGERPRINT_SERVICE_START_ERROR')).toBe(failedStarts);
    }
    await expect(service.start()).rejects.toThrow('Máximo de reintentos');
    // One start and three restarts. The refused start in between launched nothing.
    expect(children).toHaveLength(4);
    expect(toasts()).toEqual([service.getStatus().error]);
    launch.mockRestore();
    // A restart on request is allowed after the limit was reached, and works now that the child
    // behaves again.
    expect(await service.restartService()).toEqual({ success: true });
  });

  test('does not come back after a stop that overtook its start or its restart', async () => {
    const { service, reader, children, clock, context } = await setUp({ running: false, isInstalled: true });
    // The stop comes while the start is still under way, which must then not launch a child.
    await Promise.all([service.start(), service.stop()]);
    expect(children).toEqual([]);

    await service.start();
    // A crash schedules a restart; the stop right after it has to cancel that one, which the
    // minute on the clock would otherwise set off.
    children[0]!.onExit(1);
    await service.stop();
    reader.requests.length = 0;
    await clock.advance(60_000);
    // Whatever the timers had sent would have arrived before this answer.
    await createFingerprintService(context).start();
    // Both requests come from the second service's own start. A check or restart left over from
    // the stopped service would have added more.
    expect(reader.requests).toEqual(['GET /status', 'GET /status']);
    expect(service.getStatus().isRunning).toBe(false);
  });
});
