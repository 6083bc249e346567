/** Chooses how tickets leave this computer: Windows' print spooler, or the folder of the demo's printer. */
import { mkdir, rename, writeFile } from 'node:fs/promises';
import path from 'node:path';
import { PrintError } from './print-failure';
import { printRawToWindows, type PrintRaw } from './raw-printing';

export const DEMO_PRINTER = 'Impresora de demostración';

/** Keeps each job as a file, named so that they sort in their order. */
function printToFolder(folder: string): PrintRaw {
  let jobs = 0;
  return async (_printerName, ticket) => {
    const time = new Date().toISOString().replaceAll(':', '-');
    const job = path.join(folder, `ticket-${time}-${String(++jobs).padStart(3, '0')}.prn`);
    await mkdir(folder, { recursive: true });
    // Whoever watches the folder sees whole tickets only.
    await writeFile(`${job}.tmp`, ticket);
    await rename(`${job}.tmp`, job);
  };
}

const refuseToPrint: PrintRaw = () =>
  Promise.reject(new PrintError('Esta computadora no puede imprimir tickets: la impresión necesita Windows.', false));

/** @param demoFolder only in development runs */
export function createPrintOutlet(platform: NodeJS.Platform, demoFolder?: string): PrintRaw {
  const print = platform === 'win32' ? printRawToWindows() : refuseToPrint;
  if (!demoFolder) return print;
  const printDemo = printToFolder(demoFolder);
  return (printerName, ticket) => (printerName === DEMO_PRINTER ? printDemo : print)(printerName, ticket);
}
