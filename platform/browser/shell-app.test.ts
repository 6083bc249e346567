/*
 * Follows a relaunch through exit() to the process it starts, with a file in a temporary folder as
 * the installation's starter and process.exit replaced by a spy.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { BrowserShellApp } from './shell-app';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

/** An installed program; it only notes with which code it would end. */
function installedProgram(starter: string, mode: number) {
  const appRoot = temporaryFolder();
  writeFileSync(path.join(appRoot, 'Nubo Desk.exe'), starter, { mode });
  // Holds the interval of the constructor's wake watch; the other timers stay real.
  vi.useFakeTimers({ toFake: ['setInterval'] });
  // Keeps the constructor's signal listeners off the test runner's own process.
  vi.spyOn(process, 'on').mockReturnThis();
  const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never);
  return { app: new BrowserShellApp({ name: 'Nubo Desk', version: '1.0.0', appRoot }, async () => {}), exit };
}

test.skipIf(process.platform === 'win32')(
  'an installed program is started again by its starter, without the settings of this run',
  async () => {
    const started = path.join(temporaryFolder(), 'started');
    vi.stubEnv('GYM', 'north');
    // The constructor copies the environment: GYM is set by now, VITE_API_URL comes too late. The
    // starter renames its finished file into place, so the test never reads half of it.
    const { app, exit } = installedProgram(
      `#!/bin/sh\necho "$GYM $VITE_API_URL" > '${started}.tmp' && mv '${started}.tmp' '${started}'\n`,
      0o755,
    );
    vi.stubEnv('VITE_API_URL', 'https://former.example');
    app.relaunch();
    app.exit(0);
    await vi.waitFor(() => expect(readFileSync(started, 'utf8')).toBe('north \n'));
    expect(exit).toHaveBeenCalledWith(0);
  },
);

test('an installed program whose starter can’t be opened says so, and ends with an error', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The file exists, so it becomes the start command, but it is empty and has no execute
  // permission: the failed spawn turns the requested 0 into 1.
  const { app, exit } = installedProgram('', 0o644);
  app.relaunch();
  app.exit(0);
  await vi.waitFor(() => expect(exit.mock.calls).toEqual([[1]]));
  expect(log.mock.calls.join()).toMatch(/no pudo abrirse de nuevo.*spawn/);
});
