/*
 * Checks that stored terminal passwords still open after restarts, damaged files and failures of
 * the secure storage. Each start() stands for a new run on the same folder with no secrets in
 * memory, so what it can open depends on secrets.json, its twin, the storage and the environment.
 * One rule runs through the file tests: secrets that can't be reached for now are left as they
 * were, while a file that can't be understood is set aside and replaced.
 */
import { createCipheriv, createDecipheriv, scryptSync } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SecureStorage } from '../../../platform/port';
import { createTestContext } from '../access/testing/test-context';
import { createAppSecrets } from './app-secrets';
import { createPasswordCipher } from './password-cipher';

beforeEach(() => {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
});
afterEach(() => vi.restoreAllMocks());

function setUp() {
  const { context } = createTestContext();
  const folder = context.app.userDataPath;
  const file = path.join(folder, 'secrets.json');
  /** The cipher of a new run of the program. */
  const start = (env: NodeJS.ProcessEnv = {}, storage: Partial<SecureStorage> = {}) =>
    createPasswordCipher(
      { env },
      createAppSecrets({ ...context, secureStorage: { ...context.secureStorage, ...storage } }),
    );
  const files = () =>
    Object.fromEntries(fs.readdirSync(folder).map((name) => [name, fs.readFileSync(path.join(folder, name), 'utf8')]));
  return { start, file, twin: `${file}.bak`, files };
}

const fail = () => Promise.reject(new Error('PowerShell did not answer'));

test('two first uses at once make one set of secrets, sealed and with a twin', async () => {
  const { start, files } = setUp();
  const cipher = start();
  // Both calls share one attempt. Two sets of secrets would leave one of the passwords unreadable,
  // since the file keeps only the last set written.
  const stored = await Promise.all(['contraseña', ''].map((password) => cipher.encryptTerminalPassword(password)));
  // Padding turns even an empty password into one block of 16 bytes: 32 hex digits after the 32 of
  // the IV.
  expect(stored[1]).toMatch(/^[\da-f]{32}:[\da-f]{32}$/);
  expect(JSON.parse(files()['secrets.json']!)).toMatchObject({ version: 1, encrypted: true });
  expect(files()['secrets.json.bak']).toBe(files()['secrets.json']);
  expect(await Promise.all(stored.map((text) => start().decryptTerminalPassword(text)))).toEqual(['contraseña', '']);
});

/**
 * Well formed and unsealed, but its payload has no encryptionKey.
 */
const withoutKeys = JSON.stringify({ version: 1, encrypted: false, payload: btoa('{"accessControlSecret":"x"}') });

// The number counts the copies set aside. A deleted file leaves nothing to keep, and a truncated
// twin is simply written again from the main file.
test.each<[string, (file: string, twin: string) => void, number]>([
  ['a deleted file', (file) => fs.rmSync(file), 0],
  ['a truncated file', (file) => fs.truncateSync(file, 20), 1],
  ['a file that lacks a key', (file) => fs.writeFileSync(file, withoutKeys), 1],
  ['a truncated twin', (_file, twin) => fs.truncateSync(twin, 20), 0],
])('recovers from %s', async (_name, damage, setAside) => {
  const { start, file, twin, files } = setUp();
  const stored = await start().encryptTerminalPassword('secreta');
  const before = files();
  damage(file, twin);
  expect(await start().decryptTerminalPassword(stored)).toBe('secreta');
  // Main file and twin both have their old text again; toMatchObject allows for the extra copy.
  expect(files()).toMatchObject(before);
  expect(Object.keys(files()).filter((name) => name.includes('.corrupto-'))).toHaveLength(setAside);
});

test.each<[string, Partial<SecureStorage>]>([
  ['is unavailable', { isAvailable: async () => false, decrypt: fail }],
  ['claims to be available and fails', { encrypt: fail, decrypt: fail }],
])('a sealed file stays untouched while the secure storage %s', async (_name, storage) => {
  const { start, files } = setUp();
  await start().encryptTerminalPassword('secreta');
  const before = files();
  // If this passed for a damaged file, new secrets would take the place of some that may well open
  // later.
  await expect(start({}, storage).encryptTerminalPassword('otra')).rejects.toThrow('almacenamiento seguro');
  expect(files()).toEqual(before);
});

test.each(['secrets.json', 'secrets.json.bak'])('a locked %s leads to no new keys, and is read again', async (name) => {
  const { start, file } = setUp();
  const stored = await start().encryptTerminalPassword('secreta');
  // Secrets are taken from the twin only when the main file gives none, so the main file has to go
  // first.
  if (name.endsWith('.bak')) fs.rmSync(file);
  // Taken before the spy is set, which would otherwise call itself for the other files.
  const { readFile } = fs.promises;
  const lock = vi
    .spyOn(fs.promises, 'readFile')
    .mockImplementation((target, options) =>
      path.basename(target as string) === name ? Promise.reject(new Error('locked')) : readFile(target, options),
    );
  const cipher = start();
  await expect(cipher.decryptTerminalPassword(stored)).rejects.toThrow('locked');
  lock.mockRestore();
  // The same cipher as before, not a new run: a failed attempt must not be remembered.
  expect(await cipher.decryptTerminalPassword(stored)).toBe('secreta');
});

test('a file sealed for another user is kept aside, and its passwords must be entered again', async () => {
  const { start, files } = setUp();
  const stored = await start().encryptTerminalPassword('secreta');
  const sealedForOther = files()['secrets.json'];
  // This storage opens what it sealed itself, so the fault lies with the old file and not with the
  // storage, unlike in the test of the failing storage.
  const cipher = start(
    {},
    {
      encrypt: async (plain) => `mine:${plain}`,
      decrypt: async (sealed) => (sealed.startsWith('mine:') ? sealed.slice(5) : fail()),
    },
  );
  await expect(cipher.decryptTerminalPassword(stored)).rejects.toThrow('Vuelve a escribirla');
  // Just the copy holds the old text, as new secrets have replaced both the main file and the
  // twin.
  expect(Object.entries(files()).filter(([, text]) => text === sealedForOther)).toEqual([
    [expect.stringContaining('.corrupto-'), sealedForOther],
  ]);
});

test('tries the legacy key when the current one gives valid padding around garbage', async () => {
  const [legacyKey, currentKey] = ['old', 'new'].map((passphrase) => scryptSync(passphrase, 'qzvx', 32));
  function storedThatPassesPadding(): string {
    // A wrong key leaves valid padding about once in 256 times, so IVs are counted up until that
    // happens. Keys and IVs are fixed, so each run stops at the same one.
    for (let count = 0; ; count++) {
      const iv = Buffer.from(count.toString(16).padStart(32, '0'), 'hex');
      const cipher = createCipheriv('aes-256-cbc', legacyKey!, iv);
      const bytes = Buffer.concat([cipher.update('secreta'), cipher.final()]);
      const wronglyOpened = createDecipheriv('aes-256-cbc', currentKey!, iv).setAutoPadding(false).update(bytes);
      // The password fills a single block. With automatic padding off its last byte stays visible,
      // and a 1 there is a complete padding by itself.
      if (wronglyOpened.at(-1) === 1) return `${iv.toString('hex')}:${bytes.toString('hex')}`;
    }
  }
  const stored = storedThatPassesPadding();
  const { start, files } = setUp();
  const env = { ENCRYPTION_SECRET: 'new', KORVANE_LEGACY_TERMINAL_PASSPHRASE: 'old' };
  expect(await start(env).decryptTerminalPassword(stored)).toBe('secreta');
  await expect(start({ ENCRYPTION_SECRET: 'new' }).decryptTerminalPassword(stored)).rejects.toThrow('descifrar');
  await expect(start(env).decryptTerminalPassword('a:b:c')).rejects.toThrow('Invalid encrypted text format');
  // With the key taken from the environment, no secrets file is made.
  expect(files()).toEqual({});
});
