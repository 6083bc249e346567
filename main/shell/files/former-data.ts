/** A computer that has run the program from its project's folder, with `npm start`, keeps its data in the installed one. */
import fs from 'node:fs';
import path from 'node:path';
import { REPLICA_FILE, UnusableDataFolder } from './data-folder';
import { errorCode } from './durable-file';
import { decodeText } from './edited-files';

/** Names the data's folder. The installer leaves it when it is run in the project's folder. */
const NOTE = 'datos-anteriores.txt';

const holdsData = (folder: string) => fs.existsSync(path.join(folder, REPLICA_FILE));

function formerFolder(resourcesPath: string): string | null {
  try {
    return decodeText(fs.readFileSync(path.join(resourcesPath, NOTE))).trim();
  } catch {
    return null;
  }
}

function move(from: string, to: string): void {
  try {
    return fs.renameSync(from, to);
  } catch (error) {
    if (errorCode(error) !== 'EXDEV') throw error;
  }
  // It lies on another drive. Windows renames no folder that a running program uses, but would copy it.
  const trial = `${from}-traslado`;
  fs.renameSync(from, trial);
  fs.renameSync(trial, from);
  const copy = `${to}-traslado`;
  fs.rmSync(copy, { recursive: true, force: true });
  fs.cpSync(from, copy, { recursive: true });
  fs.renameSync(copy, to);
  // What waits there for its upload must not go up a second time.
  fs.rmSync(from, { recursive: true, force: true });
}

/** Does nothing once this user's folder holds data of its own. */
export function takeOverFormerData(resourcesPath: string, folder: string): void {
  const former = formerFolder(resourcesPath);
  if (!former || !holdsData(former) || holdsData(folder)) return;
  try {
    // A start without the gym's settings may have left it.
    fs.rmSync(folder, { recursive: true, force: true });
    fs.mkdirSync(path.dirname(folder), { recursive: true });
    move(former, folder);
  } catch (error) {
    throw new UnusableDataFolder(
      `Los datos que este equipo guarda en ${former} no se pudieron traer (${errorCode(error)}). Cierra el Nubo Desk que se abrió desde esa carpeta y abre este de nuevo, o mueve tú la carpeta a ${folder}.`,
    );
  }
}
