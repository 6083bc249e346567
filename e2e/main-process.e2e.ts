/** The built main process as the operating system sees it: its output, its data folder and its ports. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { hasDisplay, startVirtualDisplay } from '../scripts/display.mjs';
import { interfacePage, joinWindow } from '../scripts/open-desk.mjs';

const root = path.resolve(import.meta.dirname, '..');

/** Resolves once the window is open: the warning about the missing backend is logged right after that. */
async function startProgram(appRoot: string) {
  const userData = path.join(temporaryFolder(), 'data');
  const display = hasDisplay() ? null : await startVirtualDisplay();
  const child = spawn(process.execPath, [path.join(appRoot, 'dist-main/main.js')], {
    cwd: temporaryFolder(),
    env: {
      ...process.env,
      ...(display && { DISPLAY: display.name }),
      KORVANE_E2E: '1',
      KORVANE_USERDATA_DIR: userData,
    },
  });
  const exited = once(child, 'exit');
  onTestFinished(async () => {
    child.kill();
    // A frozen process handles no signal.
    const timer = setTimeout(() => child.kill('SIGKILL'), 10_000);
    await exited;
    clearTimeout(timer);
    display?.stop();
  });
  let log = '';
  child.stderr.on('data', (chunk) => (log += chunk));
  await expect.poll(() => log, { timeout: 30_000 }).toContain('PowerSync init deferred');
  return { child, userData };
}

test('keeps answering after its output is closed', async () => {
  const { child, userData } = await startProgram(root);
  const page = interfacePage(await joinWindow(userData));
  child.stdout.destroy();
  child.stderr.destroy();
  // Each failed request is logged.
  for (let request = 0; request < 5; request++)
    await expect(page.evaluate("rawChannelBridge.invoke('unknown')")).rejects.toThrow("'unknown'");
  expect(await page.evaluate('api.system.nombreDelEquipo()')).toMatchObject({ success: true });
});

test('an installed build keeps its data folder private and opens no debugging port, even in test mode', async () => {
  const installation = temporaryFolder();
  for (const name of ['dist', 'dist-main', 'package.json'])
    cpSync(path.join(root, name), path.join(installation, name), { recursive: true });
  symlinkSync(path.join(root, 'node_modules'), path.join(installation, 'node_modules'), 'junction');
  const { userData } = await startProgram(installation);
  expect(statSync(userData).mode & 0o777).toBe(0o700);
  expect(existsSync(path.join(userData, 'window', 'Default'))).toBe(true);
  expect(existsSync(path.join(userData, 'window', 'DevToolsActivePort'))).toBe(false);
});

test('without a usable data folder it ends with one sentence that names it', async () => {
  const folder = path.join(temporaryFolder(), 'data');
  writeFileSync(folder, '');
  const child = spawn(process.execPath, [path.join(root, 'dist-main/main.js')], {
    cwd: temporaryFolder(),
    env: { ...process.env, KORVANE_E2E: '1', KORVANE_USERDATA_DIR: folder },
  });
  onTestFinished(() => void child.kill());
  const exited = once(child, 'exit');
  expect(await text(child.stderr)).toMatch(
    /^\[Main\] FALLO EN EL ARRANQUE .*no puede escribir en la carpeta .*data \(EEXIST\)\.\n$/,
  );
  expect(await exited).toEqual([1, null]);
});
