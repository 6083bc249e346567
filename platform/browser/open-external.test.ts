/*
 * Checks how an address becomes a command line and what the opening promise does with the opener's
 * exit. The first test only builds commands; the second points PATH at a temporary folder, where
 * shell scripts later stand in for the system's opener.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { openCommand, openExternal } from './open-external';

test('no address becomes an option or a command of its own', () => {
  const address = 'https://example.org/a b?x="&calc.exe&"';
  expect(openCommand(address, 'win32')).toEqual({
    file: 'rundll32.exe',
    args: ['url.dll,FileProtocolHandler', 'https://example.org/a%20b?x=%22&calc.exe&%22'],
  });
  expect(openCommand('mailto:caja@example.org', 'linux')).toEqual({
    file: 'xdg-open',
    args: ['mailto:caja@example.org'],
  });
  // `--help` doesn't parse as an absolute address, so it throws before any command is built.
  expect(() => openCommand('--help', 'linux')).toThrow('Invalid URL');
});

test.skipIf(process.platform === 'win32')('tells when nothing here opens the address', async () => {
  const folder = temporaryFolder();
  vi.stubEnv('PATH', folder);
  await expect(openExternal('https://example.org')).rejects.toThrow('ENOENT');
  for (const name of ['xdg-open', 'open'])
    writeFileSync(path.join(folder, name), '#!/bin/sh\n[ "$1" = https://example.org/ ] || exit 4\n', { mode: 0o755 });
  // Parsing adds the final slash that the scripts compare with, so this one exits with 0.
  await openExternal('https://example.org');
  await expect(openExternal('https://example.org/missing')).rejects.toThrow('4');
  vi.unstubAllEnvs();
});
