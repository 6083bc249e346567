/*
 * Checks how settings get from an ".env" file into the program, and which server addresses are
 * accepted. The encoding cases write one text as different bytes and read it through Vite's
 * resolved configuration and through `loadEnvironmentFile`. Both can touch `process.env`, so the
 * variables are deleted after each test.
 */
import { writeFileSync } from 'node:fs';
import path from 'node:path';
import { resolveConfig } from 'vite';
import { afterEach, expect, test } from 'vitest';
import { loadEnvironmentFile, prepareServerAddresses } from './environment';
import { temporaryFolder } from './files/testing/temporary-folder';

const TEXT = 'VITE_WINDOW_SENTRY_DSN=https://first.example\r\nLOGO_HOST_SUFFIXES=.ñandú.example\r\n';
/**
 * `swap16` swaps the bytes in place, so the big-endian row works on a copy of this buffer.
 */
const utf16 = Buffer.from(`\uFEFF${TEXT}`, 'utf16le');

afterEach(() => {
  delete process.env.VITE_WINDOW_SENTRY_DSN;
  delete process.env.LOGO_HOST_SUFFIXES;
});

test.each([
  ['plain UTF-8', Buffer.from(TEXT)],
  ['UTF-8 with a mark', Buffer.from(`\uFEFF${TEXT}`)],
  ['UTF-16', utf16],
  ['big-endian UTF-16', Buffer.from(utf16).swap16()],
])('both halves of the program get the settings of a file in %s', async (_, bytes) => {
  const folder = temporaryFolder();
  writeFileSync(path.join(folder, '.env'), bytes);

  const { env } = await resolveConfig({ root: folder, configFile: path.resolve('vite.config.ts') }, 'build');
  expect(env.VITE_WINDOW_SENTRY_DSN).toBe('https://first.example');
  // A value already set would win over the file's, and the second half would then prove nothing.
  delete process.env.VITE_WINDOW_SENTRY_DSN;

  loadEnvironmentFile(true, folder);
  expect(process.env).toMatchObject({
    VITE_WINDOW_SENTRY_DSN: 'https://first.example',
    LOGO_HOST_SUFFIXES: '.ñandú.example',
  });
});

test('an environment variable counts more than the file, even an empty one', () => {
  const folder = temporaryFolder();
  writeFileSync(path.join(folder, '.env'), TEXT);
  process.env.LOGO_HOST_SUFFIXES = '';
  loadEnvironmentFile(false, '', folder);
  expect(process.env.LOGO_HOST_SUFFIXES).toBe('');
  expect(process.env.VITE_WINDOW_SENTRY_DSN).toBe('https://first.example');
});

// The first and last don't parse as URLs; the second parses, but with "localhost:" as its
// protocol.
test.each(['api.example.com/api/v1', 'localhost:4600/api/v1', 'https:/'])(
  'the address "%s" is refused by name',
  (address) => {
    expect(() => prepareServerAddresses({ VITE_API_URL: address }, 'C:\\.env')).toThrow(
      /^VITE_API_URL debe empezar con https:.* C:\\\.env\.$/,
    );
  },
);

test.each([
  ['', ''],
  ['http://127.0.0.1:4600/api/v1', 'http://127.0.0.1:4600/api/v1'],
  ['https://sync.example.com//', 'https://sync.example.com'],
])('the address "%s" is taken, without a slash at its end', (address, taken) => {
  // An empty address counts as not set and is skipped, not refused.
  const env = { VITE_POWERSYNC_URL: address, VITE_API_URL: address };
  prepareServerAddresses(env, '.env');
  expect(env).toEqual({ VITE_POWERSYNC_URL: taken, VITE_API_URL: taken });
});
