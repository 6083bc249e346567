/**
 * Who is signed in on this computer. The session itself lies in the browser's storage, which is written seconds later: after
 * a power cut it may still hold somebody who had signed out. The note holds only the person's id, so it opens nothing.
 */
import { rm } from 'node:fs/promises';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { oneAtATime } from '@/common/async/one-at-a-time';
import { readJsonWithBackupSync, writeFileAtomic } from '../shell/files/durable-file';

const LABEL = '[SessionNote]';
const RETRY_MS = 1000;

interface Note {
  userId: string | null;
}

function parseNote(text: string): Note | null {
  const { userId } = JSON.parse(text) as Partial<Note>;
  return userId === null || typeof userId === 'string' ? { userId } : null;
}

/** Undefined when there is no note that can be read: the browser's word must do then. */
function readNote(file: string): string | null | undefined {
  try {
    return readJsonWithBackupSync(file, parseNote, { label: LABEL }).value?.userId;
  } catch (error) {
    console.error(`${LABEL} no se pudo leer ${file}:`, error);
    return undefined;
  }
}

export function openSessionNote(folder: string) {
  const file = path.join(folder, 'signed-in.json');
  const inTurn = oneAtATime();
  let current = readNote(file);
  let isClosed = false;

  async function save(): Promise<void> {
    for (let failures = 0; failures === 0 || !isClosed; failures++)
      try {
        return await writeFileAtomic(file, JSON.stringify({ userId: current }), { backup: false, label: LABEL });
      } catch (error) {
        if (failures === 0) console.error(`${LABEL} no se pudo escribir ${file}; se reintenta:`, error);
        // An outdated note would end the session of whoever is signed in now.
        await rm(file, { force: true }).catch(() => {});
        // An antivirus may hold the file for a moment.
        await pause(RETRY_MS);
      }
  }

  return {
    /** Null for nobody, undefined as long as nothing has been noted on this computer. */
    get userId(): string | null | undefined {
      return current;
    },
    /** Returns at once. */
    write(userId: string | null): void {
      if (userId === current) return;
      current = userId;
      void inTurn(save);
    },
    /** Resolves when nothing is being written any more. */
    close(): Promise<void> {
      isClosed = true;
      return inTurn(async () => {});
    },
  };
}
