/*
 * Runs the real printing code against a shell script named `powershell` that stands first on the
 * PATH, so it needs a POSIX system. Each test writes what that script shall answer, prints, and
 * then looks at the error, at the number of runs or at the copies kept in `runs`. The queue's
 * order is tested with a plain function instead, and the cleanup with aged empty files. Every test
 * gets its own folder, which also serves as the temporary directory of the code under test.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cleanupOldPrintFiles, createPrintQueue, printRawToWindows, type PrintRaw } from './raw-printing';

/** Stands in for Windows' PowerShell: keeps what it is given and answers as the test says, attempt by attempt. */
const FAKE_POWERSHELL = `#!/bin/sh
cd "$(dirname "$0")/runs"
run=$(ls | grep -c ps1)
cp "$5" "$run.ps1"
cp "$(echo "$5" | sed 's/print_\\([0-9]*\\).ps1$/ticket_\\1.prn/')" "$run.prn"
[ -f "../answer$run" ] || run=
. "../answer$run"
`;

/**
 * Shared by the helpers and tests below; replaced before each test, so `runs` and `answer` must be
 * called from within one.
 */
let folder: string;
/**
 * The fake copies each script it is given, so the number of copies is the number of attempts.
 */
const runs = () => readdirSync(path.join(folder, 'runs')).filter((name) => name.endsWith('.ps1')).length;
/**
 * The text is sourced by the fake's shell, so `exit 1` in it sets the exit code. Runs count from
 * 0; a run without a file of its own uses the unnumbered answer.
 */
const answer = (shellText: string, run: number | '' = '') =>
  writeFileSync(path.join(folder, `answer${run}`), shellText);

beforeEach(() => {
  // The blank and the ñ in the name put every path through the quoting and encoding that a user's
  // folder may need.
  folder = mkdtempSync(path.join(os.tmpdir(), 'printing test ñ '));
  // The fake changes into this folder before it does anything else.
  mkdirSync(path.join(folder, 'runs'));
  writeFileSync(path.join(folder, 'powershell'), FAKE_POWERSHELL);
  // Without the execute permission `execFile` could not start it.
  chmodSync(path.join(folder, 'powershell'), 0o755);
  // Put before the old PATH instead of replacing it, because the fake itself needs `ls`, `grep`,
  // `cp` and `sed`.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  // `os.tmpdir()` reads this at each call, so the print files land where the tests can look for
  // them.
  vi.stubEnv('TMPDIR', path.join(folder));
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true });
});

test('hands the script the whole ticket and a printer name that can change nothing in it', async () => {
  answer('echo "[PS] Send: OK:7"; echo "PRINT_OK:completed (job #7)"');
  // One byte of every value from 0 to 255: a step that treated the ticket as text would alter some
  // of them.
  const ticket = Uint8Array.from({ length: 256 }, (_, byte) => byte);
  await printRawToWindows()("Caja d'or ’; Remove-Item C:\\ #", ticket);
  const script = readFileSync(path.join(folder, 'runs/0.ps1'), 'utf8');
  // Both the straight and the curly quotation mark must come out doubled; the semicolon and the #
  // then stay part of the name. The script must also begin with the byte-order mark.
  expect(script.startsWith("\ufeff$printerName = 'Caja d''or ’’; Remove-Item C:\\ #'\n")).toBe(true);
  expect(new Uint8Array(readFileSync(path.join(folder, 'runs/0.prn')))).toEqual(ticket);
  // The two temporary files must be gone once the print has settled.
  expect(readdirSync(folder).filter((name) => /^(ticket|print)_/.test(name))).toEqual([]);
});

const RETRY = 'Si no imprime, apaga y prende la impresora y reintenta.';
// The number is how often the script must run: once where someone has to go to the printer first,
// three times otherwise. The kind OFFLINE is final, but a job that reports Offline is tried again.
// FIRE is an unknown kind without a detail, so the message falls back to the whole output.
test.each([
  [
    'OFFLINE:la impresora esta desconectada',
    1,
    'La impresora está desconectada (offline). Revisa el cable y que esté encendida y lista.',
  ],
  ['PRINTER_ERROR:Error, PaperOut', 1, `Sin papel. Coloca papel y reintenta. ${RETRY}`],
  ['PRINTER_ERROR:dooropen', 1, `La tapa de la impresora está abierta. Ciérrala bien y reintenta. ${RETRY}`],
  ['PRINTER_ERROR:PaperJam', 1, `Papel atascado. Revisa el rollo y reintenta. ${RETRY}`],
  ['PRINTER_ERROR:Error', 1, `La impresora está en estado de error (Error). Revisa tapa y papel. ${RETRY}`],
  [
    'SEND:FAILED:OpenPrinter error 5',
    3,
    "La impresora rechazó el trabajo al enviarlo. Revisa el driver (usa 'Generic / Text Only' o el del fabricante) y los permisos.",
  ],
  ['JOB:Error, PaperOut', 1, `Sin papel. Coloca papel y reintenta. ${RETRY}`],
  ['JOB:Offline', 3, 'La impresora está offline. Revisa el cable/encendido.'],
  ['JOB:Blocked', 3, `La impresora reportó un error procesando el ticket (Blocked). Revisa tapa y papel. ${RETRY}`],
  [
    'STUCK:el trabajo no se completo (estado: Printing)',
    3,
    `El ticket quedó atascado y no se completó. Verifica que la impresora esté lista (tapa cerrada, con papel). ${RETRY}`,
  ],
  ['EXCEPTION:No existe la impresora', 3, 'Error al imprimir: No existe la impresora'],
  ['FIRE:', 3, 'No se pudo imprimir el ticket. PRINT_ERR:FIRE:'],
])('%s is tried %i times and says what to do', async (failure, attempts, message) => {
  // The line ends as Windows ends it, and the exit code is 1 as in the real script; the marker in
  // the output is what makes the code read the reason instead of reporting a failed run.
  answer(`printf '%s\\r\\n' 'PRINT_ERR:${failure}'; exit 1`);
  const print = createPrintQueue(printRawToWindows(), 0);
  await expect(print('POS', Uint8Array.of(1))).rejects.toMatchObject({ name: 'PrintError', message });
  expect(runs()).toBe(attempts);
});

/** For a busy computer: only a printer that never answers shall run into its limit. */
const PATIENT = 20_000;

// The first case exits with code 0 but prints no marker, which must not pass for success. In the
// last one `exec` puts `sleep` in the shell's place, so the limit ends `sleep` itself and leaves
// no process behind.
test.each([
  ['nothing at all', PATIENT, '', 'No se pudo confirmar la impresión. Verifica la impresora.'],
  [
    'a script that may not run',
    PATIENT,
    'echo "scripts are disabled" >&2; exit 1',
    'No se pudo ejecutar la impresión. scripts are disabled',
  ],
  [
    'a printer that never answers',
    700,
    'exec sleep 20',
    'La impresión tardó demasiado y se canceló. Verifica que la impresora esté encendida y lista.',
  ],
])('%s is a failure', async (_case, limitMs, behaviour, message) => {
  answer(behaviour);
  await expect(printRawToWindows(limitMs)('POS', Uint8Array.of(1))).rejects.toMatchObject({
    message,
    recoverable: true,
  });
});

test('a computer without PowerShell says so', async () => {
  // Replaces the whole PATH, so the fake can't be found either; the start error arrives through
  // the callback, and its message stands in for the empty stderr.
  vi.stubEnv('PATH', '/nowhere');
  await expect(printRawToWindows()('POS', Uint8Array.of(1))).rejects.toThrow(
    /^No se pudo ejecutar la impresión\. .*ENOENT/,
  );
});

test('a later attempt that succeeds is a printed ticket, also when an error stands beside the success', async () => {
  answer('echo PRINT_ERR:STUCK:x; exit 1', 0);
  // PRINT_OK outweighs both the error line and the exit code; taking this for a failure would
  // print the ticket again.
  answer('echo PRINT_ERR:JOB:x; echo PRINT_OK:Printed; exit 1', 1);
  await createPrintQueue(printRawToWindows(), 0)('POS', Uint8Array.of(1));
  expect(runs()).toBe(2);
});

test('a ticket waits until every attempt of the one before it is over, and a failure holds up nobody', async () => {
  const order: string[] = [];
  const printRaw: PrintRaw = async (printerName) => {
    order.push(printerName);
    // Gives up control in the middle of an attempt, so a queue that didn't wait would let the next
    // ticket in here.
    await Promise.resolve();
    // A plain `Error` carries no `recoverable` flag and so is tried again until the attempts run
    // out.
    if (printerName === 'first') throw new Error('busy');
  };
  const print = createPrintQueue(printRaw, 1);
  const outcomes = await Promise.allSettled(['first', 'second', 'third'].map((name) => print(name, Uint8Array.of())));
  expect(order).toEqual(['first', 'first', 'first', 'second', 'third']);
  expect(outcomes.map(({ status }) => status)).toEqual(['rejected', 'fulfilled', 'fulfilled']);
});

test('files that a crash left behind go after an hour', async () => {
  // Ages in minutes against a limit of 60: 61 goes and 10 stays. The last two are old enough, but
  // their names don't match the pattern of print files, so they must survive.
  const ages = {
    'print_12.ps1': 120,
    'ticket_12.prn': 61,
    'print_13.ps1': 10,
    'print_x1.ps1': 120,
    'ticket_1.prn.txt': 120,
  };
  for (const [name, minutes] of Object.entries(ages)) {
    writeFileSync(path.join(folder, name), '');
    // `utimesSync` takes seconds, while `Date.now()` gives milliseconds.
    const changed = Date.now() / 1000 - minutes * 60;
    utimesSync(path.join(folder, name), changed, changed);
  }
  await cleanupOldPrintFiles(folder);
  expect(Object.keys(ages).filter((name) => existsSync(path.join(folder, name)))).toEqual([
    'print_13.ps1',
    'print_x1.ps1',
    'ticket_1.prn.txt',
  ]);
});
