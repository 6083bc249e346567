/** The audit log: one JSON line per event, on the console and in a daily file, so that a technician can tell afterwards what happened at a door. */
import { closeSync, createWriteStream, fstatSync, mkdirSync, openSync, renameSync, type WriteStream } from 'node:fs';
import { readdir, rm, stat } from 'node:fs/promises';
import path from 'node:path';
import { toDayString } from '@/common/days/calendar-days';
import { DAY_MS } from '@/common/days/time-zones';

const AUDIT_ROTATE_BYTES = 5 * 1024 * 1024;
const AUDIT_KEEP_DAYS = 14;
/** Devices fill in many details, and whoever answers in their place: one huge entry would push out the day. */
const DETAILS_MAX_LENGTH = 16_384;

/** Writes one entry. Never fails its caller. */
export type AuditLog = (action: string, details?: unknown) => void;

function auditLine(moment: Date, action: string, details: unknown): string {
  const entry = (written: unknown) =>
    JSON.stringify({ timestamp: moment.toISOString(), action, details: written, source: 'access-control' });
  try {
    const text = JSON.stringify(details ?? null);
    return entry(text.length > DETAILS_MAX_LENGTH ? text.slice(0, DETAILS_MAX_LENGTH) : (details ?? null));
  } catch {
    return entry('[no serializable]');
  }
}

async function pruneOldLogs(folder: string, now: number): Promise<void> {
  const oldest = now - AUDIT_KEEP_DAYS * DAY_MS;
  for (const name of await readdir(folder)) {
    const file = path.join(folder, name);
    if (name.startsWith('audit-') && (await stat(file)).mtimeMs < oldest) await rm(file, { force: true });
  }
}

/**
 * One log for the whole process; everyone who audits shares it.
 * @param userDataFolder asked until it answers: entries from before only reach the console
 */
export function createAuditLog(userDataFolder: () => string | undefined, now: () => Date = () => new Date()): AuditLog {
  let folder: string | undefined;
  let fileIsOff = false;
  let open: { day: string; stream: WriteStream; bytes: number } | undefined;

  function auditLogsFolder(): string | undefined {
    if (folder) return folder;
    const userData = userDataFolder();
    if (!userData) return undefined;
    const logs = path.join(userData, 'logs');
    mkdirSync(logs, { recursive: true });
    pruneOldLogs(logs, now().getTime()).catch(() => {});
    return (folder = logs);
  }

  function turnFileOff(): void {
    fileIsOff = true;
    open = undefined;
  }

  function openStream(file: string, day: string): void {
    // Opened at once, so that lines still on their way follow the file when it is moved aside.
    const descriptor = openSync(file, 'a');
    try {
      const stream = createWriteStream(file, { fd: descriptor });
      stream.on('error', turnFileOff);
      open = { day, stream, bytes: fstatSync(descriptor).size };
    } catch (error) {
      closeSync(descriptor);
      throw error;
    }
  }

  function auditLogStream(moment: Date): typeof open {
    const logs = fileIsOff ? undefined : auditLogsFolder();
    if (!logs) return undefined;
    // On this computer's calendar: whoever reads the file compares it with the clock beside the door.
    const day = toDayString(moment);
    const file = path.join(logs, `audit-${day}.log`);
    const isFull = open?.day === day && open.bytes > AUDIT_ROTATE_BYTES;
    if (open && (isFull || open.day !== day)) {
      open.stream.end();
      open = undefined;
    }
    if (isFull) {
      try {
        renameSync(file, `${file}.1`);
      } catch {
        // The big file goes on being used.
      }
    }
    if (!open) openStream(file, day);
    return open;
  }

  return (action, details) => {
    const moment = now();
    const line = auditLine(moment, action, details);
    console.log(line);
    try {
      const target = auditLogStream(moment);
      if (!target) return;
      target.stream.write(`${line}\n`);
      target.bytes += Buffer.byteLength(line) + 1;
    } catch {
      turnFileOff();
    }
  };
}
