import { readFileSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { BrowserShellApp } from './shell-app';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

test.skipIf(process.platform === 'win32')(
  'an installed program is started again by its starter, without the settings of this run',
  async () => {
    const appRoot = temporaryFolder();
    const started = path.join(appRoot, 'started');
    const starter = `#!/bin/sh\necho "$GYM $VITE_API_URL" > '${started}.tmp' && mv '${started}.tmp' '${started}'\n`;
    writeFileSync(path.join(appRoot, 'Nubo Desk.exe'), starter, { mode: 0o755 });
    vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval'] });
    vi.spyOn(process, 'on').mockReturnThis();
    const exit = vi.spyOn(process, 'exit').mockReturnValue(undefined as never);

    vi.stubEnv('GYM', 'north');
    const app = new BrowserShellApp({ name: 'Nubo Desk', version: '1.0.0', appRoot }, async () => {});
    vi.stubEnv('VITE_API_URL', 'https://former.example');
    app.relaunch();
    app.exit(0);
    await Promise.resolve();
    vi.useRealTimers();
    await vi.waitFor(() => expect(readFileSync(started, 'utf8')).toBe('north \n'));
    expect(exit).toHaveBeenCalledWith(0);
  },
);
