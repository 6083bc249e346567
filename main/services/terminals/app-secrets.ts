/**
 * The secrets made once for this installation. Losing them makes every stored terminal password unreadable, so the file
 * has a twin, and new secrets are made only when both were read and neither can be understood.
 */
import { randomBytes } from 'node:crypto';
import fs from 'node:fs';
import path from 'node:path';
import { errorCode, readJsonWithBackup, writeFileAtomic } from '@main/shell/files/durable-file';
import type { AccessContext } from '../access/access-context';
import { parseSecretsFile, secretsFileText, type InstallationSecrets } from './secrets-file';

export interface AppSecrets {
  /** Rejects while the file can't be read or the secure storage can't open it; the next call tries again. */
  getSecrets(): Promise<InstallationSecrets>;
}

const LABEL = '[AppSecrets]';

const write = (file: string, text: string) => writeFileAtomic(file, text, { backup: false, label: LABEL });

const readIfPresent = (file: string): Promise<string | null> =>
  fs.promises.readFile(file, 'utf8').catch((error: unknown) => {
    if (errorCode(error) === 'ENOENT') return null;
    throw error;
  });

/** Keeps a result for good, and forgets a failure. Callers that arrive meanwhile share the one attempt. */
export function onceItSucceeds<T>(attempt: () => Promise<T>): () => Promise<T> {
  let result: Promise<T> | null = null;
  return () =>
    (result ??= attempt().catch((error: unknown) => {
      result = null;
      throw error;
    }));
}

export function createAppSecrets({ app, secureStorage }: Pick<AccessContext, 'app' | 'secureStorage'>): AppSecrets {
  const filePath = () => path.join(app.userDataPath, 'secrets.json');
  const twinPath = () => `${filePath()}.bak`;
  const parse = async (text: string | null) => (text === null ? null : parseSecretsFile(text, secureStorage));

  async function ensureBackup(text: string): Promise<void> {
    if ((await readIfPresent(twinPath()).catch(() => null)) === text) return;
    await write(twinPath(), text).catch((error: unknown) =>
      console.warn(`${LABEL} no se pudo escribir ${twinPath()}:`, error),
    );
  }

  /** Sets a damaged main file aside, and puts a good twin in its place. */
  async function recoverFromTwin(): Promise<InstallationSecrets | null> {
    const twinText = await readIfPresent(twinPath());
    const secrets = await parse(twinText);
    await readJsonWithBackup(filePath(), (text) => (text === twinText ? secrets : null), {
      label: LABEL,
      sensitive: true,
    });
    return secrets;
  }

  async function generate(): Promise<InstallationSecrets> {
    const secrets = {
      encryptionKey: randomBytes(32).toString('hex'),
      accessControlSecret: randomBytes(32).toString('hex'),
    };
    const text = await secretsFileText(secrets, secureStorage);
    await write(filePath(), text);
    await ensureBackup(text);
    console.log('🔐 App secrets generated for this installation');
    return secrets;
  }

  return {
    getSecrets: onceItSucceeds(async () => {
      const text = await readIfPresent(filePath());
      const secrets = await parse(text);
      if (text === null || !secrets) return (await recoverFromTwin()) ?? generate();
      await ensureBackup(text);
      return secrets;
    }),
  };
}
