/** Seals texts with what the operating system keeps for this user: Windows' data protection, or the keyring. */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { SecureStorage } from '../port';
import { powerShell, runCommand, type CommandLine } from './run-command';

/** The keyring may ask the user to unlock it. */
const LIMIT_MS = 60_000;
const KEY_NAME = ['application', 'nubo-desk', 'purpose', 'secure-storage'];
const NO_SECRETS = 'The operating system keeps no secrets for this program';
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

async function ask(command: CommandLine, input = ''): Promise<string> {
  const { code, output } = await runCommand(command, LIMIT_MS, input);
  if (code !== 0) throw new Error(NO_SECRETS);
  return output.trim();
}

const dataProtection = (operation: 'Protect' | 'Unprotect') =>
  powerShell(
    `Add-Type -AssemblyName System.Security; $bytes = [Convert]::FromBase64String([Console]::In.ReadToEnd()); [Convert]::ToBase64String([Security.Cryptography.ProtectedData]::${operation}($bytes, $null, 'CurrentUser'))`,
  );

const windowsStorage: SecureStorage = {
  isAvailable: async () => true,
  encrypt: (plain) => ask(dataProtection('Protect'), Buffer.from(plain).toString('base64')),
  decrypt: async (sealed) => Buffer.from(await ask(dataProtection('Unprotect'), sealed), 'base64').toString('utf8'),
};

function seal(plain: string, key: Buffer): string {
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv('aes-256-gcm', key, nonce);
  const text = Buffer.concat([cipher.update(plain, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), text]).toString('base64');
}

function unseal(sealed: string, key: Buffer): string {
  const bytes = Buffer.from(sealed, 'base64');
  const decipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, NONCE_BYTES), { authTagLength: TAG_BYTES });
  decipher.setAuthTag(bytes.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES));
  return Buffer.concat([decipher.update(bytes.subarray(NONCE_BYTES + TAG_BYTES)), decipher.final()]).toString('utf8');
}

async function readOrCreateKey(): Promise<Buffer> {
  const look = () => runCommand({ file: 'secret-tool', args: ['lookup', ...KEY_NAME] }, LIMIT_MS);
  const found = await look();
  if (found.code === 0 && found.output.trim() !== '') return Buffer.from(found.output.trim(), 'base64');
  // A missing key is a silent failure. After any other the key may exist, and storing would replace it.
  if (found.code === null || found.complained) throw new Error(NO_SECRETS);
  const label = '--label=Nubo Desk';
  await ask({ file: 'secret-tool', args: ['store', label, ...KEY_NAME] }, randomBytes(32).toString('base64'));
  // Read back: a key that the keyring doesn't return would make everything sealed with it unreadable.
  return Buffer.from((await look()).output.trim(), 'base64');
}

function keyringStorage(): SecureStorage {
  let key: Promise<Buffer> | null = null;
  const keyOnce = () => {
    key ??= readOrCreateKey().catch((error: unknown) => {
      // The user may unlock the keyring later.
      key = null;
      throw error;
    });
    return key;
  };
  return {
    isAvailable: () =>
      keyOnce().then(
        (found) => found.length === 32,
        () => false,
      ),
    encrypt: async (plain) => seal(plain, await keyOnce()),
    decrypt: async (sealed) => unseal(sealed, await keyOnce()),
  };
}

export const createSecureStorage = (platform: NodeJS.Platform): SecureStorage =>
  platform === 'win32' ? windowsStorage : keyringStorage();
