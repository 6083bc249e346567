/*
 * Takes the updater through whole runs: an HTTP server on this computer offers a manifest and an
 * installer, the real downloader stores the installer on disk, and a shell script run as the
 * elevator copies it to where a test can read it. installedDesk builds all this, with a clock that
 * the tests move by hand, and collects the closing steps in events and the messages in log. A test
 * bends the feed, the files or a dependency, and then looks at the phase, the requests the server
 * saw and the files that are left.
 */
import { createHash } from 'node:crypto';
import { chmodSync, existsSync, promises, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import { syncBuiltinESMExports } from 'node:module';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createWindowRequests } from '@main/shell/testing/window-requests';
import { createAppUpdater } from './app-updater';
import { DeskUpdater, type DeskUpdaterDeps } from './desk-updater';
import { registerUpdaterHandlers } from './register-updater-handlers';
import { createUpdateLog } from './update-log';

/**
 * The text is repeated until it fills 300,000 bytes. The sizes and percentages in the tests are
 * measured against this length.
 */
const INSTALLER = Buffer.alloc(300_000, 'an installer of the next version ');

interface Manifest {
  version?: string;
  sha512?: string;
  size?: number;
}

/**
 * The blockmap comes first and carries a wrong checksum and size, so a search that took the first
 * entry, or any name containing ".exe", would fail. Without arguments the manifest describes
 * INSTALLER truthfully; a test overrides just the field it wants wrong.
 */
const manifestOf = ({ version = '1.1.0', sha512, size = INSTALLER.length }: Manifest = {}) => `version: ${version}
files:
  - url: Nubo Desk ${version}.exe.blockmap
    sha512: other
    size: 10
  - url: Nubo Desk ${version}.exe
    sha512: ${sha512 ?? createHash('sha512').update(INSTALLER).digest('base64')}
    size: ${size}
releaseDate: '2026-01-15T12:00:00.000Z'
`;

const sendInstaller = (response: ServerResponse) => void response.end(INSTALLER);

/** An installed desk 1.0.0 beside an update feed on this computer; its "elevator" copies the installer it is given. */
async function installedDesk(deps: Partial<DeskUpdaterDeps> = {}) {
  const folder = temporaryFolder();
  const feed = {
    manifest: manifestOf(),
    installer: sendInstaller as (response: ServerResponse) => void,
    asked: [] as string[],
    /** What has moved to another address, and its host there. */
    moved: null as { file: string; host: string } | null,
  };
  const server = createServer((request, response) => {
    // The spaces in the installer's name arrive as %20; decoded, the paths can be compared with
    // the plain name.
    feed.asked.push(decodeURI(request.url!));
    const { moved } = feed;
    // The new address ends in "?", so the second request no longer ends with the file's name and
    // is served instead of being sent on for ever: "/desk/stable/latest.yml" leads to
    // "/new/desk/stable/latest.yml?".
    if (moved && request.url!.endsWith(moved.file))
      response
        .writeHead(302, { location: `http://${moved.host}:${request.socket.localPort}/new${request.url}?` })
        .end();
    else if (/latest\.yml\??$/.test(request.url!)) response.end(feed.manifest);
    else feed.installer(response);
  });
  // Port 0 lets the system choose a free one, which can be read only once the server listens.
  await new Promise<void>((resolve) => void server.listen(0, '127.0.0.1', resolve));
  // Some tests leave a response unfinished, and close() by itself would wait for that connection
  // to end.
  onTestFinished(() => {
    server.closeAllConnections();
    server.close();
  });

  const elevator = path.join(folder, 'elevate.exe');
  const installed = path.join(folder, 'installed');
  // The copy gets its final name only when it is complete, so a file found under that name is
  // never half written.
  writeFileSync(elevator, `#!/bin/sh\ncp "$1" "${installed}.tmp" && mv "${installed}.tmp" "${installed}"\n`, {
    mode: 0o755,
  });

  const events: string[] = [];
  const log: string[] = [];
  const clock = { now: Date.parse('2026-01-15T12:00:00Z') };
  const step = (name: string) => () => void events.push(name);
  // Each call makes a new updater over the same folder, feed, clock and lists, which is how a test
  // plays the next run of the program.
  const start = () =>
    new DeskUpdater({
      crearActualizador: async (options) =>
        createAppUpdater({
          ...options,
          version: '1.0.0',
          folder: path.join(folder, 'updates'),
          elevator,
          environment: {},
        }),
      versionActual: '1.0.0',
      canal: undefined,
      feedBase: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
      empaquetada: true,
      prepararCierre: step('no more quitting'),
      detenerHuellas: step('reader stopped'),
      matarArbolDeHuellas: step('reader killed'),
      cerrarServicios: step('services stopped'),
      salir: (code) => void events.push(`exit ${code}`),
      reiniciar: step('restart'),
      existe: existsSync,
      rutaDelElevador: elevator,
      registro: createUpdateLog((_action, details) => log.push((details as { mensaje: string }).mensaje)),
      ahora: () => clock.now,
      topeMs: 200,
      ...deps,
    });
  const updater = start();
  // Network failures go into the same list as the closing steps, so a test that expects an empty
  // list rules out both.
  updater.alFallarLaRed(() => events.push('network failed'));
  return {
    folder,
    feed,
    elevator,
    installed,
    events,
    log,
    clock,
    updater,
    startAgain: start,
    installerFile: path.join(folder, 'updates', 'Instalador de Nubo Desk.exe'),
    install: () => updater.instalar({ ventaEnCurso: false }),
    // comprobar() can resolve while the download is still running, so the phase has to be waited
    // for.
    phase: async (fase: string) => vi.waitFor(() => expect(updater.estado().fase).toBe(fase)),
  };
}

test('downloads a newer version and installs it on request, never during a sale', async () => {
  const desk = await installedDesk({ canal: ' Staging ' });
  const { requests, ask } = createWindowRequests();
  registerUpdaterHandlers(requests, desk.updater);
  // The cast lets the test send missing or incomplete parameters, which the types would forbid.
  const install = async (...args: unknown[]) => ask('system:update:install', ...(args as [{ ventaEnCurso: boolean }]));
  const refused = (motivo: string) => ({ success: true, data: { ok: false, motivo } });

  expect(await install({ ventaEnCurso: false })).toEqual(refused('sin-descarga'));
  await desk.updater.comprobar();
  await desk.phase('lista');
  expect(await ask('system:update:get-status')).toEqual({
    success: true,
    data: { fase: 'lista', actual: '1.0.0', version: '1.1.0', porcentaje: 100, revisadoEn: '2026-01-15T12:00:00.000Z' },
  });
  // The channel was given as " Staging ": blanks and capitals must not reach the path.
  expect(desk.feed.asked).toEqual(['/desk/staging/latest.yml', '/desk/staging/Nubo Desk 1.1.0.exe']);

  // The handler takes anything but an explicit false for a sale, so missing parameters and an
  // empty object are refused just like true.
  for (const args of [[], [{}], [{ ventaEnCurso: true }]]) {
    expect(await install(...args)).toEqual(refused('venta-en-curso'));
  }
  expect(desk.events).toEqual([]);

  // Two requests at once both succeed but share one installation: the steps below appear a single
  // time.
  expect(await Promise.all([install({ ventaEnCurso: false }), install({ ventaEnCurso: false })])).toEqual([
    { success: true, data: { ok: true } },
    { success: true, data: { ok: true } },
  ]);
  expect(desk.events).toEqual(['no more quitting', 'reader stopped', 'reader killed', 'services stopped', 'exit 0']);
  // The script runs as a process of its own and may still be copying when the exit is recorded.
  await vi.waitFor(() => expect(readFileSync(desk.installed).equals(INSTALLER)).toBe(true));
});

// Each row gives a manifest, as raw text or as changed fields, an installer response if not the
// usual one, and the expected events. The release candidate 1.0.0-rc.9 ranks below 1.0.0. The
// overlong manifest is valid YAML padded with a comment beyond 64 KiB, so its length alone is at
// fault. The two wrong sizes come with the right checksum.
test.each<[string, Manifest | string, ((response: ServerResponse) => void) | undefined, string[]]>([
  ['the same version', { version: '1.0.0' }, undefined, []],
  ['an older version', { version: '1.0.0-rc.9' }, undefined, []],
  ['a damaged manifest', 'version: 1.1.0\nfiles: [', undefined, []],
  ['a manifest of any length', `${manifestOf()}#${' '.repeat(64 * 1024)}`, undefined, []],
  ['a manifest without an installer', 'version: 1.1.0\nfiles: []', undefined, []],
  ['another checksum', { sha512: 'AAAA' }, undefined, []],
  ['a larger installer than announced', { size: 1000 }, undefined, []],
  ['a smaller installer than announced', { size: 400_000 }, undefined, []],
  ['no installer behind the address', {}, (response) => void response.writeHead(404).end(), []],
  [
    'a connection that breaks halfway',
    {},
    (response) => {
      // Promises 300,000 bytes and hangs up once 1,000 are written. Of these rows it is the one
      // that counts as a network failure; a 404 does not.
      response.writeHead(200, { 'content-length': INSTALLER.length });
      response.write(INSTALLER.subarray(0, 1000), () => response.destroy());
    },
    ['network failed'],
  ],
])('never offers to install %s', async (_case, manifest, installer, events) => {
  const desk = await installedDesk();
  desk.feed.manifest = typeof manifest === 'string' ? manifest : manifestOf(manifest);
  desk.feed.installer = installer ?? sendInstaller;
  await desk.updater.comprobar();
  await desk.phase('sin-novedad');
  expect(desk.updater.estado()).toMatchObject({ version: null, porcentaje: null });
  expect(desk.events).toEqual(events);
  expect(existsSync(desk.installerFile)).toBe(false);
  expect(await desk.install()).toEqual({ ok: false, motivo: 'sin-descarga' });

  // The next check starts anew.
  Object.assign(desk.feed, { manifest: manifestOf(), installer: sendInstaller });
  await desk.updater.comprobar();
  await desk.phase('lista');
});

// "localhost" stands for any address without https; only this computer's own is accepted so, for these tests.
test.each([
  ['latest.yml', '127.0.0.1', 'lista', 3],
  ['latest.yml', 'localhost', 'sin-novedad', 1],
  ['.exe', '127.0.0.1', 'lista', 3],
  ['.exe', 'localhost', 'sin-novedad', 2],
])('%s that has moved to %s ends in "%s"', async (file, host, fase, requests) => {
  const desk = await installedDesk();
  desk.feed.moved = { file, host };
  await desk.updater.comprobar();
  await desk.phase(fase);
  // Without a refusal there are three requests: manifest, installer and the one repeated at the
  // new address. A refused manifest ends after one, a refused installer after two, so the address
  // that is not https is never asked.
  expect(desk.feed.asked).toHaveLength(requests);
  const refusal = expect.stringMatching(/lleva a una dirección que no es https: http:\/\/localhost/);
  // Beyond the first line, success logs nothing and a refusal logs exactly one message.
  expect(desk.log.slice(1)).toEqual(fase === 'lista' ? [] : [refusal]);
});

test('a download that stands still is left alone for half an hour, then fetched again', async () => {
  const desk = await installedDesk();
  // Sends half of the installer and never ends the response, so the progress stays at 150,000 of
  // 300,000 bytes, or 50 percent.
  desk.feed.installer = (response) => void response.write(INSTALLER.subarray(0, 150_000));
  await desk.updater.comprobar();
  await vi.waitFor(() => expect(desk.updater.estado()).toMatchObject({ fase: 'descargando', porcentaje: 50 }));
  desk.feed.installer = sendInstaller;

  desk.clock.now += 29 * MINUTE_MS;
  await desk.updater.comprobar();
  // Still the manifest and the installer of the first check: after 29 minutes not even the
  // manifest is asked for again.
  expect(desk.feed.asked).toHaveLength(2);

  // Completes the 30 minutes. The clock stood still during the download, so they count from its
  // last progress.
  desk.clock.now += MINUTE_MS;
  await desk.updater.comprobar();
  await desk.phase('lista');
  // The cancelled download must leave no partial file beside the finished one.
  expect(readdirSync(path.join(desk.folder, 'updates'))).toEqual(['Instalador de Nubo Desk.exe']);
  expect(desk.log).toContain('La descarga de 1.1.0 no avanza: se cancela y se vuelve a pedir');
});

test('a virus scanner that holds the finished download costs nobody the update', async () => {
  const desk = await installedDesk();
  // As Windows answers for a file that another program reads.
  const held = vi.spyOn(promises, 'rename').mockRejectedValue(new Error('EBUSY: resource busy or locked, rename'));
  // Carries the replaced function over to modules that import rename by name; without it they
  // would keep calling the real one. The same is needed again after restoring.
  syncBuiltinESMExports();
  onTestFinished(() => {
    held.mockRestore();
    syncBuiltinESMExports();
  });
  await desk.updater.comprobar();
  await desk.phase('lista');
  // Every promises.rename fails here, and yet the whole installer has to be found under its final
  // name.
  expect(readFileSync(desk.installerFile).equals(INSTALLER)).toBe(true);
});

test('an installer that an earlier run fetched is not fetched again, and deleted once it is of no use', async () => {
  const desk = await installedDesk();
  await desk.updater.comprobar();
  await desk.phase('lista');
  desk.feed.asked = [];
  const nextRun = desk.startAgain();
  await nextRun.comprobar();
  await vi.waitFor(() => expect(nextRun.estado().fase).toBe('lista'));
  // Only the manifest is asked for: the file on disk is taken over. With no channel given the path
  // says "stable".
  expect(desk.feed.asked).toEqual(['/desk/stable/latest.yml']);

  // Installed meanwhile.
  desk.feed.manifest = manifestOf({ version: '1.0.0' });
  // The feed now offers the version that is running, so the stored installer serves nobody and its
  // whole folder goes.
  await desk.startAgain().comprobar();
  expect(existsSync(path.dirname(desk.installerFile))).toBe(false);
});

test('an installer that has gone is fetched again', async () => {
  const desk = await installedDesk();
  await desk.updater.comprobar();
  await desk.phase('lista');
  rmSync(desk.installerFile);
  expect(await desk.install()).toEqual({ ok: false, motivo: 'sin-descarga' });
  // No comprobar() is called here: the refused installation itself sets off the new download.
  await desk.phase('lista');
  expect(desk.events).toEqual([]);
});

test('without the program that asks for administrator rights there are no more updates in this run', async () => {
  const desk = await installedDesk();
  await desk.updater.comprobar();
  await desk.phase('lista');
  rmSync(desk.elevator);
  expect(await desk.install()).toEqual({ ok: false, motivo: 'sin-elevador' });
  // A later check must not lead out of this phase, although the feed still offers 1.1.0.
  await desk.updater.comprobar();
  expect(desk.updater.estado()).toMatchObject({ fase: 'no-disponible', version: null });
  expect(desk.events).toEqual([]);
});

// Zeros of the same length leave the size right, so only the contents can give the exchange away.
// Mode 0o600 takes away the right to execute the script.
test.each<[string, (desk: Awaited<ReturnType<typeof installedDesk>>) => void, string]>([
  ['was exchanged', (desk) => writeFileSync(desk.installerFile, Buffer.alloc(INSTALLER.length)), 'cambió'],
  ['can’t be started', (desk) => chmodSync(desk.elevator, 0o600), 'EACCES'],
  ['vanishes meanwhile', (desk) => rmSync(desk.installerFile), 'desapareció durante el cierre'],
])('an installer that %s brings the program back', async (_case, spoil, reason) => {
  // The type is written out because desk is used inside its own initializer. That is sound, since
  // cerrarServicios runs only during install(), long after the assignment.
  const desk: Awaited<ReturnType<typeof installedDesk>> = await installedDesk({
    // A reader that never stops is given up after the 200 ms of topeMs, and the throwing kill
    // below is logged and passed over too.
    detenerHuellas: () => new Promise(() => {}),
    matarArbolDeHuellas: () => {
      throw new Error('taskkill');
    },
    // Spoils the files in the middle of the closing, after instalar() has already accepted the
    // request.
    cerrarServicios: () => spoil(desk),
  });
  await desk.updater.comprobar();
  await desk.phase('lista');
  await desk.install();
  // The replaced steps record nothing, so what remains is the restart, which has to be requested
  // before the exit.
  expect(desk.events).toEqual(['no more quitting', 'restart', 'exit 0']);
  expect(desk.log.slice(-3)).toEqual([
    'No se pudo detener el lector de huellas (se sigue): superó el tope de 200 ms',
    'No se pudo matar el árbol de fingerprint-service.exe (se sigue): taskkill',
    expect.stringMatching(`No se pudo lanzar el instalador; la app se reinicia: .*${reason}`),
  ]);
  expect(existsSync(desk.installed)).toBe(false);
});

// The last column is the whole log: a development run stays silent, while a wrong setting leaves
// one line that names it. The http address is refused because its host is not 127.0.0.1.
test.each<[string, Partial<DeskUpdaterDeps>, string, string | undefined]>([
  ['a development run', { empaquetada: false }, 'inactivo', undefined],
  [
    'an unknown channel',
    { canal: 'beta' },
    'no-disponible',
    'KORVANE_UPDATE_CHANNEL desconocido ("beta"): sin actualizaciones automáticas',
  ],
  [
    'a feed that anyone on the way could change',
    { feedBase: 'http://updates.example' },
    'no-disponible',
    'No se pudo iniciar el actualizador: KORVANE_UPDATE_FEED_BASE tiene que ser una dirección https',
  ],
])('%s has no updates', async (_case, deps, fase, line) => {
  const desk = await installedDesk(deps);
  await desk.updater.comprobar();
  expect(desk.updater.estado().fase).toBe(fase);
  expect(desk.log).toEqual(line ? [line] : []);
  expect(desk.feed.asked).toEqual([]);
  expect(await desk.install()).toEqual({ ok: false, motivo: 'sin-descarga' });
});
