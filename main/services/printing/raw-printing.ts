/** Puts finished tickets on paper: one at a time, with another attempt where one may help. */
import { execFile } from 'node:child_process';
import { readdir, rm, stat, writeFile } from 'node:fs/promises';
import os from 'node:os';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { oneAtATime } from '@/common/async/one-at-a-time';
import { PrintError, printFailureOf } from './print-failure';
import { buildRawPrintScript } from './raw-print-script';

const MAX_ATTEMPTS = 3;
const RETRY_DELAY_MS = 1500;
/** Slow printers take their time. */
const SCRIPT_LIMIT_MS = 60_000;
const PRINT_FILE_MAX_AGE_MS = 60 * 60 * 1000;
const PRINT_FILE_NAME = /^(ticket_\d+\.prn|print_\d+\.ps1)$/;

/** One attempt. Rejects with a `PrintError` that tells the user what to do. */
export type PrintRaw = (printerName: string, ticket: Uint8Array) => Promise<void>;

interface ScriptRun {
  stdout: string;
  stderr: string;
  /** Why the run failed; null for exit code 0. */
  failure: string | null;
  timedOut: boolean;
}

/** Without the command interpreter: the limit would end that one only, and PowerShell would go on printing. */
const runPowerShell = (scriptFile: string, limitMs: number): Promise<ScriptRun> =>
  new Promise((resolve) => {
    const args = ['-NoProfile', '-ExecutionPolicy', 'Bypass', '-File', scriptFile];
    execFile('powershell', args, { timeout: limitMs, windowsHide: true }, (error, stdout, stderr) =>
      resolve({ stdout, stderr, failure: error?.message ?? null, timedOut: error?.killed ?? false }),
    );
  });

async function removePrintFiles(files: readonly string[]): Promise<void> {
  for (const file of files) {
    // An antivirus may hold a file for a moment.
    await rm(file, { force: true }).catch(async () => {
      await pause(1500);
      await rm(file, { force: true }).catch(() => {});
    });
  }
}

/** Files that a crash left behind. */
export async function cleanupOldPrintFiles(folder = os.tmpdir(), maxAgeMs = PRINT_FILE_MAX_AGE_MS): Promise<void> {
  for (const name of await readdir(folder).catch(() => [])) {
    if (!PRINT_FILE_NAME.test(name)) continue;
    const file = path.join(folder, name);
    const changed = await stat(file).then(
      ({ mtimeMs }) => mtimeMs,
      () => Infinity,
    );
    if (Date.now() - changed > maxAgeMs) await rm(file, { force: true }).catch(() => {});
  }
}

/** Prints through Windows' spooler, which takes the bytes as they are. */
export const printRawToWindows =
  (limitMs = SCRIPT_LIMIT_MS): PrintRaw =>
  async (printerName, ticket) => {
    const startedAt = Date.now();
    const dataFile = path.join(os.tmpdir(), `ticket_${startedAt}.prn`);
    const scriptFile = path.join(os.tmpdir(), `print_${startedAt}.ps1`);
    try {
      await writeFile(dataFile, ticket);
      // Without the byte-order mark PowerShell 5.1 reads accents in the computer's old code page.
      await writeFile(scriptFile, `\ufeff${buildRawPrintScript(printerName, dataFile)}`);
      const { stdout, stderr, failure, timedOut } = await runPowerShell(scriptFile, limitMs);
      if (failure !== null && !/PRINT_(OK|ERR):/.test(stdout)) {
        throw new PrintError(
          timedOut
            ? 'La impresión tardó demasiado y se canceló. Verifica que la impresora esté encendida y lista.'
            : `No se pudo ejecutar la impresión. ${stderr || failure}`.trim(),
          true,
        );
      }
      console.log('[ESC/POS] PowerShell stdout:', stdout);
      if (stderr) console.warn('[ESC/POS] PowerShell stderr:', stderr);
      const refusal = printFailureOf(stdout);
      if (refusal) throw refusal;
    } finally {
      await removePrintFiles([dataFile, scriptFile]);
    }
  };

/** The whole of a ticket's attempts holds the queue: tickets come out in order and never mixed. */
export function createPrintQueue(printRaw: PrintRaw, retryDelayMs = RETRY_DELAY_MS): PrintRaw {
  const enqueuePrint = oneAtATime();
  return (printerName, ticket) =>
    enqueuePrint(async () => {
      for (let attempt = 1; ; attempt++) {
        try {
          await printRaw(printerName, ticket);
          if (attempt > 1) console.log(`[ESC/POS] Impreso en el intento ${attempt}`);
          return;
        } catch (error) {
          const isFinal = error instanceof PrintError && !error.recoverable;
          if (isFinal || attempt === MAX_ATTEMPTS) throw error;
          console.warn(
            `[ESC/POS] Intento ${attempt}/${MAX_ATTEMPTS} falló (recuperable), reintentando en 1.5s:`,
            error instanceof Error ? error.message : error,
          );
          await pause(retryDelayMs);
        }
      }
    });
}
