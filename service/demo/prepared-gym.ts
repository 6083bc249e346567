/** Generating a demo gym takes many seconds, so the first start of a day caches the database and later ones copy it. */
import { createHash } from 'node:crypto';
import {
  constants,
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
} from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';
import { MINUTE_MS } from '@/common/days/time-zones';
import { Store } from '../core/store';
import { demoDay } from './builder';
import { fillDemo } from './fill-demo';

/** Another process may still be writing or copying a younger file. */
const IN_USE_MS = 5 * MINUTE_MS;

/** Removes the gyms of other days and builds, and what interrupted runs left behind. */
function removeOutdated(folder: string, kind: string): void {
  for (const name of readdirSync(folder)) {
    const file = path.join(folder, name);
    const { mtimeMs = 0 } = statSync(file, { throwIfNoEntry: false }) ?? {};
    const isCurrent = name.startsWith(kind) && name.endsWith('.db');
    if (!isCurrent && Date.now() - mtimeMs > IN_USE_MS) rmSync(file, { force: true });
  }
}

/** With 0 products and orders, the gym has the usual ones. */
type DemoSize = Record<'members' | 'products' | 'orders', number>;

/** Puts a new demo gym at `file`, using the cache in `folder`. A cached gym is some hours old and needs `catchUp`. */
export function copyPreparedGym(file: string, folder: string, { members, products, orders }: DemoSize): void {
  const now = Date.now();
  // The cache is valid for one day of the gym and one build of the service.
  const program = createHash('sha256').update(readFileSync(fileURLToPath(import.meta.url)));
  const build = program.digest('hex').slice(0, 12);
  const kind = `${demoDay(now)}-${build}-`;
  const prepared = path.join(folder, `${kind}${members}-${products}-${orders}.db`);
  mkdirSync(folder, { recursive: true });
  if (!existsSync(prepared)) {
    removeOutdated(folder, kind);
    const unfinished = `${prepared}.${process.pid}`;
    const store = new Store(unfinished, () => new Date(now).toISOString());
    fillDemo(store, now, members, products, orders);
    store.close();
    renameSync(unfinished, prepared);
  }
  copyFileSync(prepared, file, constants.COPYFILE_FICLONE);
}
