// Measures areas one after another, each in its own process, so that a crash or a hang in one doesn't stop the others.
import { fork } from 'node:child_process';
import path from 'node:path';

/** @typedef {import('./figure.mjs').Figure} Figure */

/** The first area of a day also generates the large gym. */
const TIMEOUT_MS = 15 * 60_000;

/** @param {string} file @returns {Promise<Omit<Figure, 'area'>[] | null>} null if it failed */
function runArea(file) {
  // Whatever the area prints goes to the error output: the standard output is for the results.
  const child = fork(path.join(import.meta.dirname, 'run-area.mjs'), [file], {
    stdio: ['ignore', 2, 2, 'ipc'],
    timeout: TIMEOUT_MS,
  });
  /** @type {Figure[] | null} */
  let figures = null;
  child.once('message', (message) => (figures = /** @type {Figure[]} */ (message)));
  return new Promise((resolve) => child.once('close', () => resolve(figures)));
}

/**
 * Gives each area's result before the next area starts: all of them together take the better part of an hour.
 * @param {string[]} files each exports `measure`
 * @returns {AsyncGenerator<{ area: string, figures: Figure[] | null }, void>} `figures` is null if the area failed
 */
export async function* runAreas(files) {
  for (const [index, file] of files.entries()) {
    const area = path.basename(file, '.mjs');
    console.log(`${area} (${index + 1} of ${files.length})…`);
    const measured = await runArea(file);
    yield { area, figures: measured && measured.map((figure) => ({ area, ...figure })) };
  }
}
