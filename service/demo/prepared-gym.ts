/**
 * Filling a large demo gym takes some seconds, copying it none: the first start of a day leaves a finished database
 * behind, and every further fresh gym is a copy of it.
 */
import { createHash } from 'node:crypto';
import { constants, copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { Store } from '../core/store';
import { fillDemo } from './fill-demo';

/** Puts a new demo gym at `file`, from the copies in `folder`. */
export function copyPreparedGym(file: string, folder: string, members: number, products: number): void {
  const now = Date.now();
  // Another day or another program make another gym.
  const program = createHash('sha256').update(readFileSync(fileURLToPath(import.meta.url)));
  const build = program.digest('hex').slice(0, 12);
  const kind = `${new Date(now).toISOString().slice(0, 10)}-${build}-`;
  const prepared = path.join(folder, `${kind}${members}-${products}.db`);
  mkdirSync(folder, { recursive: true });
  if (!existsSync(prepared)) {
    const outdated = readdirSync(folder).filter((name) => name.endsWith('.db') && !name.startsWith(kind));
    for (const name of outdated) rmSync(path.join(folder, name), { force: true });
    const unfinished = `${prepared}.${process.pid}`;
    const store = new Store(unfinished, () => new Date(now).toISOString());
    fillDemo(store, now, members, products);
    store.close();
    renameSync(unfinished, prepared);
  }
  copyFileSync(prepared, file, constants.COPYFILE_FICLONE);
}
