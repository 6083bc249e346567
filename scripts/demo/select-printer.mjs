// Imports the program's TypeScript: load it with `importSource`.
import { mkdirSync } from 'node:fs';
import { DEMO_PRINTER } from '@main/services/printing/print-outlet';
import { createWorkstationConfigStore } from '@main/shell/workstation/workstation-config-store';

/** The wizard's station step starts from the stored settings. @param {string} userDataPath */
export async function selectDemoPrinter(userDataPath) {
  mkdirSync(userDataPath, { recursive: true, mode: 0o700 });
  await createWorkstationConfigStore({ userDataPath }).updateConfig({ printerName: DEMO_PRINTER });
}
