/**
 * Writes and reads this computer's own settings files so that neither a power cut, nor a file left truncated, nor an
 * antivirus that locks a file ever costs the last good content. The contents are the callers' business.
 *
 * Callers write one file one at a time (`one-at-a-time.ts`): the name of the temporary file is fixed.
 */
import fs from 'node:fs';
import path from 'node:path';
import { decodeText } from './edited-files';

export interface DurableWriteOptions {
  /** Keep the content that is replaced as "<file>.bak". */
  backup: boolean;
  /** Stands in front of every log line, such as "[Workstation]". */
  label: string;
}

export interface DurableReadOptions {
  label: string;
  /** Never write the file's content to the log. */
  sensitive?: boolean;
}

export interface JsonReadResult<T> {
  /** Null when neither the file nor its backup is usable. */
  value: T | null;
  source: 'main' | 'backup' | 'none';
  /** Set when the file was there but did not parse; `quarantinedAt` is null when it could not be moved aside. */
  corrupt: { quarantinedAt: string | null; raw: string } | null;
}

/** Gives null, or throws, for a text that doesn't have the expected shape. */
export type FileParser<T> = (text: string) => T | null;

export const errorCode = (error: unknown): string | undefined => (error as NodeJS.ErrnoException | null)?.code;

/**
 * What each step does to the disk. The steps below are written once as generators and run either way: the synchronous
 * form serves callers that must have the value before they return.
 */
interface Disk {
  makeFolder(folder: string): unknown;
  writeFlushed(file: string, text: string): unknown;
  copy(from: string, to: string): unknown;
  rename(from: string, to: string): unknown;
  remove(file: string): unknown;
  read(file: string): unknown;
}

const waitingDisk: Disk = {
  makeFolder: (folder) => fs.promises.mkdir(folder, { recursive: true }),
  async writeFlushed(file, text) {
    const handle = await fs.promises.open(file, 'w');
    try {
      await handle.writeFile(text, 'utf8');
      await handle.sync();
    } finally {
      await handle.close();
    }
  },
  copy: (from, to) => fs.promises.copyFile(from, to),
  rename: (from, to) => fs.promises.rename(from, to),
  remove: (file) => fs.promises.rm(file, { force: true }),
  read: async (file) => decodeText(await fs.promises.readFile(file)),
};

const blockingDisk: Disk = {
  makeFolder: (folder) => fs.mkdirSync(folder, { recursive: true }),
  writeFlushed(file, text) {
    const handle = fs.openSync(file, 'w');
    try {
      fs.writeFileSync(handle, text, 'utf8');
      fs.fsyncSync(handle);
    } finally {
      fs.closeSync(handle);
    }
  },
  copy: (from, to) => fs.copyFileSync(from, to),
  rename: (from, to) => fs.renameSync(from, to),
  remove: (file) => fs.rmSync(file, { force: true }),
  read: (file) => decodeText(fs.readFileSync(file)),
};

type Steps<T> = Generator<unknown, T, unknown>;

async function runWaiting<T>(steps: Steps<T>): Promise<T> {
  let step = steps.next();
  while (!step.done) {
    let outcome: unknown;
    try {
      outcome = await step.value;
    } catch (error) {
      step = steps.throw(error);
      continue;
    }
    step = steps.next(outcome);
  }
  return step.value;
}

function runBlocking<T>(steps: Steps<T>): T {
  let step = steps.next();
  while (!step.done) step = steps.next(step.value);
  return step.value;
}

/** Files that hold a damaged content which could not be moved aside: it must not become the backup. */
const damagedInPlace = new Set<string>();

function* writeSteps(disk: Disk, file: string, text: string, { backup, label }: DurableWriteOptions): Steps<void> {
  const next = `${file}.tmp`;
  const previous = `${file}.bak`;
  yield disk.makeFolder(path.dirname(file));
  try {
    yield disk.writeFlushed(next, text);
    if (backup && !damagedInPlace.has(file)) {
      try {
        yield disk.copy(file, previous);
      } catch (error) {
        if (errorCode(error) !== 'ENOENT') console.warn(`${label} no se pudo respaldar en ${previous}:`, error);
      }
    }
    yield disk.rename(next, file);
    damagedInPlace.delete(file);
  } catch (error) {
    try {
      yield disk.remove(next);
    } catch (failure) {
      console.warn(`${label} no se pudo borrar ${next}:`, failure);
    }
    throw error;
  }
}

function parsed<T>(text: string, parse: FileParser<T>): T | null {
  try {
    return parse(text);
  } catch {
    return null;
  }
}

function* readSteps<T>(
  disk: Disk,
  file: string,
  parse: FileParser<T>,
  { label, sensitive = false }: DurableReadOptions,
): Steps<JsonReadResult<T>> {
  let corrupt: JsonReadResult<T>['corrupt'] = null;
  let raw: string | null = null;
  try {
    raw = (yield disk.read(file)) as string;
  } catch (error) {
    // Anything but a missing file may be a good one that is locked for a moment: the caller must not replace it.
    if (errorCode(error) !== 'ENOENT') throw error;
  }
  if (raw !== null) {
    const value = parsed(raw, parse);
    if (value !== null) return { value, source: 'main', corrupt };
    corrupt = { quarantinedAt: `${file}.corrupto-${Date.now()}`, raw };
    console.error(
      `${label} ${file} está corrupto o con forma inválida; se aparta a ${corrupt.quarantinedAt}. Revísalo a mano si hace falta.`,
    );
    try {
      yield disk.rename(file, corrupt.quarantinedAt!);
    } catch (error) {
      console.error(`${label} no se pudo apartar ${file}:`, error, ...(sensitive ? [] : ['contenido crudo:', raw]));
      corrupt.quarantinedAt = null;
      damagedInPlace.add(file);
    }
  }

  const backup = `${file}.bak`;
  let saved: string;
  try {
    saved = (yield disk.read(backup)) as string;
  } catch {
    return { value: null, source: 'none', corrupt };
  }
  const value = parsed(saved, parse);
  if (value === null) return { value, source: 'none', corrupt };
  console.warn(`${label} se recupera ${file} de ${backup}`);
  try {
    yield* writeSteps(disk, file, saved, { backup: false, label });
  } catch (error) {
    console.warn(`${label} no se pudo restaurar ${file} desde ${backup}:`, error);
  }
  return { value, source: 'backup', corrupt };
}

/** When it completes the file holds the text; when it fails the file holds what it held before. */
export const writeFileAtomic = (file: string, text: string, options: DurableWriteOptions): Promise<void> =>
  runWaiting(writeSteps(waitingDisk, file, text, options));

export const writeFileAtomicSync = (file: string, text: string, options: DurableWriteOptions): void =>
  runBlocking(writeSteps(blockingDisk, file, text, options));

/**
 * Reads a file and falls back to its backup. Fails only when the file is there and can't be read: then don't write it,
 * report the failure and try again on a later operation.
 */
export const readJsonWithBackup = <T>(
  file: string,
  parse: FileParser<T>,
  options: DurableReadOptions,
): Promise<JsonReadResult<T>> => runWaiting(readSteps(waitingDisk, file, parse, options));

export const readJsonWithBackupSync = <T>(
  file: string,
  parse: FileParser<T>,
  options: DurableReadOptions,
): JsonReadResult<T> => runBlocking(readSteps(blockingDisk, file, parse, options));
