/** The text of "secrets.json": the installation's secrets, sealed by the operating system where it can. */
import type { SecureStorage } from '../../../platform/port';

export interface InstallationSecrets {
  encryptionKey: string;
  /** The passphrase of the key that encrypts the terminals' passwords. */
  accessControlSecret: string;
}

interface SecretsFile {
  version: 1;
  encrypted: boolean;
  payload: string;
}

function parseJson<T>(text: string): Partial<T> | undefined {
  try {
    return (JSON.parse(text) as Partial<T> | null) ?? {};
  } catch {
    return undefined;
  }
}

function unreadable(reason: string, ...cause: unknown[]): null {
  console.warn(`[AppSecrets] secrets.json ilegible: ${reason}`, ...cause);
  return null;
}

/** Windows reports its storage as available even while it fails, so only sealing and opening a text tells. */
async function isWorking(storage: SecureStorage): Promise<boolean> {
  try {
    return (await storage.isAvailable()) && (await storage.decrypt(await storage.encrypt('test'))) === 'test';
  } catch {
    return false;
  }
}

/** Null when the storage works and still can't open it, as with a file sealed for another user. */
async function unseal(payload: string, storage: SecureStorage): Promise<string | null> {
  const opened = (await storage.isAvailable()) ? await storage.decrypt(payload).catch(() => null) : null;
  if (opened !== null) return opened;
  if (!(await isWorking(storage)))
    throw new Error('El almacenamiento seguro del sistema no está disponible: no se pudo abrir secrets.json.');
  return storage.decrypt(payload).catch((error: unknown) => unreadable('no se pudo descifrar:', error));
}

/** Null for a damaged file. Rejects for a sealed one while the secure storage doesn't work: that one may be good. */
export async function parseSecretsFile(text: string, storage: SecureStorage): Promise<InstallationSecrets | null> {
  const file = parseJson<SecretsFile>(text);
  if (!file) return unreadable('no es JSON');
  if (file.version !== 1 || typeof file.payload !== 'string') return unreadable('forma inválida');
  const plain = file.encrypted ? await unseal(file.payload, storage) : Buffer.from(file.payload, 'base64').toString();
  if (plain === null) return null;
  const secrets = parseJson<InstallationSecrets>(plain);
  if (!secrets) return unreadable('el contenido descifrado no es JSON');
  const { encryptionKey, accessControlSecret } = secrets;
  return encryptionKey && accessControlSecret ? { encryptionKey, accessControlSecret } : unreadable('faltan claves');
}

export async function secretsFileText(secrets: InstallationSecrets, storage: SecureStorage): Promise<string> {
  const plain = JSON.stringify(secrets);
  const encrypted = await storage.isAvailable();
  if (!encrypted) console.warn('[AppSecrets] sin almacenamiento seguro del sistema: secrets.json se guarda sin sellar');
  const payload = encrypted ? await storage.encrypt(plain) : Buffer.from(plain).toString('base64');
  return JSON.stringify({ version: 1, encrypted, payload } satisfies SecretsFile, null, 2);
}
