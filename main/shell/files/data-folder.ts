/** The folder of all that this computer keeps, without which the program can't start. */
import fs from 'node:fs';
import path from 'node:path';
import process from 'node:process';
import { CannotStart } from '../../../platform/port';
import { errorCode } from './durable-file';

/** Creates the folder where it is missing, and makes sure that files can be written in it. */
export function requireDataFolder(folder: string): void {
  const trial = path.join(folder, `prueba-${process.pid}.tmp`);
  try {
    // It holds the gym's records and the session's tokens.
    fs.mkdirSync(folder, { recursive: true, mode: 0o700 });
    fs.writeFileSync(trial, '');
  } catch (error) {
    throw new CannotStart(
      `Nubo Desk no puede escribir en la carpeta donde guarda los datos de este equipo. Revisa sus permisos y el espacio del disco: ${folder} (${errorCode(error)}).`,
    );
  }
  // An antivirus may still be looking at it.
  fs.rm(trial, { force: true }, () => {});
}
