/** For a server action that needs what this computer wrote just before. */
import type { SqlValue } from '@main/bridge/types/db.types';
import { pause } from '../async/pause';
import { readRow } from './read-rows';

/** Longer than the sync client's pause after a failed upload. */
const LIMIT_MS = 6000;
const PAUSE_MS = 100;

/** `waiting` is the condition on `ps_crud`, the upload queue. False when such changes are still there after a few seconds. */
export async function waitForUploads(waiting: string, params: readonly SqlValue[]): Promise<boolean> {
  const end = performance.now() + LIMIT_MS;
  while (await readRow(`SELECT 1 FROM ps_crud WHERE ${waiting} LIMIT 1`, params)) {
    if (performance.now() >= end) return false;
    await pause(PAUSE_MS);
  }
  return true;
}

/** False when the server still doesn't have a record that this computer created. */
export const waitForCreation = (table: string, id: string): Promise<boolean> =>
  waitForUploads(`data ->> 'op' = 'PUT' AND data ->> 'type' = ? AND data ->> 'id' = ?`, [table, id]);
