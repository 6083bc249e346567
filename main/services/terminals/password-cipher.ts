/** Encrypts the terminals' passwords for the registry: "<iv hex>:<AES-256-CBC ciphertext hex>". */
import { createCipheriv, createDecipheriv, randomBytes, scrypt } from 'node:crypto';
import type { AccessContext } from '../access/access-context';
import { onceItSucceeds, type AppSecrets } from './app-secrets';

export interface PasswordCipher {
  encryptTerminalPassword(password: string): Promise<string>;
  /** Rejects when no key opens it. */
  decryptTerminalPassword(stored: string): Promise<string>;
}

const ALGORITHM = 'aes-256-cbc';
/** Stored passwords depend on it, and on the default cost of scrypt. */
const SALT = 'qzvx';

const deriveKey = (passphrase: string) =>
  new Promise<Buffer>((resolve, reject) =>
    scrypt(passphrase, SALT, 32, (error, key) => (error ? reject(error) : resolve(key))),
  );

/** One wrong key in 256 gives valid padding, but next to none gives valid UTF-8 as well. */
function decrypt(iv: string, ciphertext: string, key: Buffer): string {
  const decipher = createDecipheriv(ALGORITHM, key, Buffer.from(iv, 'hex'));
  const bytes = Buffer.concat([decipher.update(ciphertext, 'hex'), decipher.final()]);
  return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
}

export function createPasswordCipher({ env }: Pick<AccessContext, 'env'>, secrets: AppSecrets): PasswordCipher {
  const currentPasswordKey = onceItSucceeds(async () =>
    deriveKey(env.ENCRYPTION_SECRET || (await secrets.getSecrets()).accessControlSecret),
  );
  const legacyPassphrase = env.KORVANE_LEGACY_TERMINAL_PASSPHRASE;
  const legacyPasswordKey = legacyPassphrase ? onceItSucceeds(() => deriveKey(legacyPassphrase)) : null;

  async function decryptWithEitherKey(iv: string, ciphertext: string, currentKey: Buffer): Promise<string> {
    try {
      return decrypt(iv, ciphertext, currentKey);
    } catch (error) {
      if (!legacyPasswordKey) throw error;
      return decrypt(iv, ciphertext, await legacyPasswordKey());
    }
  }

  return {
    async encryptTerminalPassword(password) {
      const iv = randomBytes(16);
      const cipher = createCipheriv(ALGORITHM, await currentPasswordKey(), iv);
      return `${iv.toString('hex')}:${cipher.update(password, 'utf8', 'hex')}${cipher.final('hex')}`;
    },
    async decryptTerminalPassword(stored) {
      const parts = stored.split(':');
      if (parts.length !== 2) throw new Error('Invalid encrypted text format. Expected format: iv:encryptedData');
      // The operator reads this in the connection test, where the cipher's own "bad decrypt" wouldn't help.
      return decryptWithEitherKey(parts[0]!, parts[1]!, await currentPasswordKey()).catch((cause: unknown) => {
        throw new Error('No se pudo descifrar la contraseña guardada del terminal. Vuelve a escribirla.', { cause });
      });
    },
  };
}
