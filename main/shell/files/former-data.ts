/** A computer that has run the program from its project's folder, with `npm start`, keeps its data in the installed one. */
import { existsSync } from 'node:fs';
import fs from 'node:fs/promises';
import path from 'node:path';
import { CannotStart } from '../../../platform/port';
import { REPLICA_FILE } from './data-folder';
import { errorCode } from './durable-file';
import { decodeText } from './edited-files';

/** Names the data's folder. The installer leaves it when it is run in the project's folder. */
const NOTE = 'datos-anteriores.txt';

const holdsData = (folder: string) => existsSync(path.join(folder, REPLICA_FILE));

const formerFolder = (resourcesPath: string): Promise<string | null> =>
  fs.readFile(path.join(resourcesPath, NOTE)).then(
    (bytes) => decodeText(bytes).trim(),
    () => null,
  );

const remove = (folder: string) => fs.rm(folder, { recursive: true, force: true });

async function move(from: string, to: string): Promise<void> {
  try {
    return await fs.rename(from, to);
  } catch (error) {
    if (errorCode(error) !== 'EXDEV') throw error;
  }
  // It lies on another drive. Windows renames no folder that a running program uses, but would copy it.
  const trial = `${from}-traslado`;
  await fs.rename(from, trial);
  await fs.rename(trial, from);
  const copy = `${to}-traslado`;
  await remove(copy);
  // On Windows, `cpSync` ends the process without a word when a folder's name has an accent.
  await fs.cp(from, copy, { recursive: true });
  await fs.rename(copy, to);
  // What waits there for its upload must not go up a second time.
  await remove(from);
}

/** Does nothing once this user's folder holds data of its own. */
export async function takeOverFormerData(resourcesPath: string, folder: string): Promise<void> {
  const former = await formerFolder(resourcesPath);
  if (!former || !holdsData(former) || holdsData(folder)) return;
  try {
    // A start without the gym's settings may have left it.
    await remove(folder);
    await fs.mkdir(path.dirname(folder), { recursive: true });
    await move(former, folder);
  } catch (error) {
    throw new CannotStart(
      `Los datos que este equipo guarda en ${former} no se pudieron traer (${errorCode(error)}). Cierra el Nubo Desk que se abrió desde esa carpeta y abre este de nuevo, o mueve tú la carpeta a ${folder}.`,
    );
  }
}
