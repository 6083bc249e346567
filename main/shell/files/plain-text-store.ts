/** A text whose loss is harmless, because it is fetched again: no flush to the disk and no backup. */
import fs from 'node:fs/promises';
import path from 'node:path';
import { oneAtATime } from '@/common/async/one-at-a-time';

export interface PlainTextStore {
  /** Null when the file can't be read, for any reason. */
  leer(): Promise<string | null>;
  /** Never fails; a text that could not be saved is logged. */
  escribir(text: string): Promise<void>;
}

export function plainTextStore(file: string): PlainTextStore {
  const enqueue = oneAtATime();
  const next = `${file}.tmp`;
  return {
    leer: () => fs.readFile(file, 'utf8').catch(() => null),
    escribir: (text) =>
      enqueue(async () => {
        try {
          await fs.mkdir(path.dirname(file), { recursive: true });
          await fs.writeFile(next, text, 'utf8');
          await fs.rename(next, file);
        } catch (error) {
          await fs.rm(next, { force: true }).catch(() => undefined);
          console.warn('[PowerSync] no se pudo guardar la política de versión:', error);
        }
      }),
  };
}
