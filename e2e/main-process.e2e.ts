/** The built main process as the operating system sees it: its output, its data folder and its ports. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { hasDisplay, startVirtualDisplay } from '../scripts/display.mjs';
import { interfacePage, joinWindow } from '../scripts/open-desk.mjs';
import { openGym } from './gym';
import { sellForCash } from './sell-and-close';

const root = path.resolve(import.meta.dirname, '..');

/** The program without what only its development needs. */
function install(): string {
  const installation = temporaryFolder();
  // Copies, so that a test may add or delete files in the installation and leave the build itself
  // as it was. The last test removes dist/index.html from such a copy.
  for (const name of ['dist', 'dist-main', 'package.json'])
    cpSync(path.join(root, name), path.join(installation, name), { recursive: true });
  // The link type matters only on Windows, where a junction needs no special rights but does need
  // an absolute target; root is one.
  symlinkSync(path.join(root, 'node_modules'), path.join(installation, 'node_modules'), 'junction');
  return installation;
}

/**
 * Each start gets a fresh data folder, and a virtual display only where the machine has none. The
 * returned userData is that fresh path even when env names another folder, so a caller that passes
 * KORVANE_USERDATA_DIR has to keep its own path.
 */
async function startProgram(appRoot: string, env: NodeJS.ProcessEnv = {}) {
  const userData = path.join(temporaryFolder(), 'data');
  const display = hasDisplay() ? null : await startVirtualDisplay();
  // Runs under the same Node as the tests, from an unrelated working folder, so nothing is found
  // by a path relative to the repository. The caller's env is spread last and therefore wins over
  // the defaults.
  const child = spawn(process.execPath, [path.join(appRoot, 'dist-main/main.js')], {
    cwd: temporaryFolder(),
    env: {
      ...process.env,
      ...(display && { DISPLAY: display.name }),
      KORVANE_E2E: '1',
      KORVANE_USERDATA_DIR: userData,
      ...env,
    },
  });
  // Waited for from the start: once() sees only later events, so if the program had already died,
  // the cleanup below would wait forever.
  const exited = once(child, 'exit');
  onTestFinished(async () => {
    child.kill();
    // A frozen process handles no signal.
    const timer = setTimeout(() => child.kill('SIGKILL'), 10_000);
    await exited;
    clearTimeout(timer);
    // Last, because the program needs its display until it has exited.
    display?.stop();
  });
  return { child, userData };
}

/** Resolves once the window is open: the warning about the missing backend is logged right after that. */
async function startWithoutGym(appRoot: string) {
  const started = await startProgram(appRoot);
  let log = '';
  // The chunks are joined because the awaited message may be split between two of them.
  started.child.stderr.on('data', (chunk) => (log += chunk));
  await expect.poll(() => log, { timeout: 30_000 }).toContain('PowerSync init deferred');
  return started;
}

test('keeps answering after its output is closed', async () => {
  const { child, userData } = await startWithoutGym(root);
  const page = interfacePage(await joinWindow(userData));
  // This closes the reading ends of both pipes, so the program's next write to either one fails.
  child.stdout.destroy();
  child.stderr.destroy();
  // Each failed request is logged.
  for (let request = 0; request < 5; request++)
    await expect(page.evaluate("rawChannelBridge.invoke('unknown')")).rejects.toThrow("'unknown'");
  // An ordinary call still has to succeed: a write error that nobody handled would have ended the
  // process by now.
  expect(await page.evaluate('api.system.nombreDelEquipo()')).toMatchObject({ success: true });
});

test('an installed build keeps its data folder private and opens no debugging port, even in test mode', async () => {
  const { userData } = await startWithoutGym(install());
  // The mask drops the file type bits: a folder's 0o40700 becomes 0o700, which is full access for
  // the owner and none for others.
  expect(statSync(userData).mode & 0o777).toBe(0o700);
  // The profile has to exist, or the absence of the port file below would prove nothing. Chromium
  // writes DevToolsActivePort there when it listens for a debugger.
  expect(existsSync(path.join(userData, 'window', 'Default'))).toBe(true);
  expect(existsSync(path.join(userData, 'window', 'DevToolsActivePort'))).toBe(false);
});

test('what a former version sold without internet goes up from the installed program, without a new sign-in', async () => {
  // Both programs of this test use this folder, one after the other; it carries the sale and the
  // session across.
  const userData = path.join(temporaryFolder(), 'data');
  const gym = await openGym({ as: 'caja', members: 10, userData });
  const sales = () => gym.store.get<{ count: number }>('SELECT COUNT(*) AS count FROM sales')!.count;
  await gym.goTo('#/day-sales');
  await gym.pressButton('Abrir Corte de Caja');
  await gym.see('Balance Inicial');
  await gym.type('500');
  await gym.press('Enter');
  await gym.page.waitForURL(/#\/sales$/);
  // Everything so far has to be sent before the connection goes, so that the sale is what remains
  // waiting.
  await expect.poll(gym.unsent).toEqual({ waiting: 0, refused: 0 });
  gym.goOffline();
  const before = sales();
  await sellForCash(gym);
  await gym.desk.close();
  // The backend hasn't seen the sale, so it can now come only from the data folder.
  expect(sales()).toBe(before);

  const installation = install();
  const resources = path.join(installation, 'resources');
  mkdirSync(resources);
  const { apiAddress, address } = gym.service;
  // The installation learns the addresses of this test's backend from this file, so it must be
  // written before the start.
  writeFileSync(path.join(resources, '.env'), `VITE_API_URL=${apiAddress}\nVITE_POWERSYNC_URL=${address}\n`);
  gym.goOnline();
  // A setting of development runs means nothing there.
  await startProgram(installation, { KORVANE_USERDATA_DIR: userData, VITE_DEV_SERVER_URL: 'http://127.0.0.1:9' });
  await expect.poll(sales).toBe(before + 1);
});

/** What the program says when its start fails. */
async function failedStart(appRoot: string, userData: string): Promise<string> {
  // Unlike startProgram, this sets up no display and waits for the program to end by itself.
  const child = spawn(process.execPath, [path.join(appRoot, 'dist-main/main.js')], {
    cwd: temporaryFolder(),
    env: { ...process.env, KORVANE_E2E: '1', KORVANE_USERDATA_DIR: userData },
  });
  onTestFinished(() => void child.kill());
  // Registered before stderr is read to its end, since the exit may come first and would then be
  // missed.
  const exited = once(child, 'exit');
  const said = await text(child.stderr);
  // The pair is exit code and signal: [1, null] means that the program ended itself with code 1
  // and wasn't killed.
  expect(await exited).toEqual([1, null]);
  return said;
}

test('without a usable data folder it ends with one sentence that names it', async () => {
  const folder = path.join(temporaryFolder(), 'data');
  // A file stands where the folder should be, so creating the folder fails with EEXIST.
  writeFileSync(folder, '');
  // The dot matches no line break and both ends are anchored, so a second line, such as a stack
  // trace, would fail the test.
  expect(await failedStart(root, folder)).toMatch(
    /^\[Main\] FALLO EN EL ARRANQUE .*no puede escribir en la carpeta .*data \(EEXIST\)\.\n$/,
  );
});

test('an installation that lacks its interface opens no empty window', async () => {
  const installation = install();
  rmSync(path.join(installation, 'dist/index.html'));
  // The end is left open here: only the first line is checked, and more may follow.
  expect(await failedStart(installation, path.join(temporaryFolder(), 'data'))).toMatch(
    /^\[Main\] FALLO EN EL ARRANQUE .*ENOENT.*index\.html/,
  );
});
