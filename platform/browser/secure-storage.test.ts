/*
 * Runs the storage against a `secret-tool` made of a shell script, found through PATH, that keeps
 * its secret in a temporary folder. Storages created one after another share only that file, so a
 * second one stands for a later run of the program.
 */
import { chmodSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { createSecureStorage } from './secure-storage';

afterEach(() => vi.unstubAllEnvs());

/** A keyring that keeps one secret in a file. */
function installKeyring(): string {
  const folder = temporaryFolder();
  const tool = path.join(folder, 'secret-tool');
  // With a `failure` file, a lookup prints its text to the error output and exits with 1;
  // otherwise it prints the secret, if there is one. Storing saves the standard input.
  writeFileSync(
    tool,
    `#!/bin/sh\ncase "$1" in lookup) cat ${folder}/failure >&2 2>/dev/null && exit 1; cat ${folder}/secret 2>/dev/null;; store) cat > ${folder}/secret;; esac\n`,
  );
  chmodSync(tool, 0o755);
  return folder;
}

test.skipIf(process.platform === 'win32')('seals with a key that the keyring keeps', async () => {
  // The rest of PATH stays, because the script itself needs `cat`.
  vi.stubEnv('PATH', `${installKeyring()}${path.delimiter}${process.env.PATH}`);
  const storage = createSecureStorage('linux');
  expect(await storage.isAvailable()).toBe(true);
  const sealed = await storage.encrypt('contraseña');
  expect(sealed).not.toContain(Buffer.from('contraseña').toString('base64'));
  expect(await storage.encrypt('contraseña')).not.toBe(sealed);

  // The next run of the program reads what this one sealed, and notices when someone changed it.
  expect(await createSecureStorage('linux').decrypt(sealed)).toBe('contraseña');
  const bytes = Buffer.from(sealed, 'base64');
  // Flipping a single bit is enough for decryption to refuse the text.
  bytes[bytes.length - 1]! ^= 1;
  await expect(storage.decrypt(bytes.toString('base64'))).rejects.toThrow('unable to authenticate');
});

test.skipIf(process.platform === 'win32')('a lookup that fails once replaces no key', async () => {
  const keyring = installKeyring();
  vi.stubEnv('PATH', `${keyring}${path.delimiter}${process.env.PATH}`);
  const sealed = await createSecureStorage('linux').encrypt('contraseña');
  const storage = createSecureStorage('linux');
  writeFileSync(path.join(keyring, 'failure'), 'Timeout was reached');
  expect(await storage.isAvailable()).toBe(false);
  rmSync(path.join(keyring, 'failure'));
  // The same storage recovers once the lookup works: the failure wasn't remembered, and the stored
  // key is still the one that sealed the text.
  expect(await storage.decrypt(sealed)).toBe('contraseña');
});

test('says so where there is no keyring', async () => {
  vi.stubEnv('PATH', temporaryFolder());
  const storage = createSecureStorage('linux');
  expect(await storage.isAvailable()).toBe(false);
  await expect(storage.encrypt('x')).rejects.toThrow('keeps no secrets');
});
