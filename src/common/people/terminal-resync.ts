/** Asks the main process to rewrite members on the terminals, after the server has changed their validity or name. */
import { waitForRow } from '@/common/replica/wait-for-row';
import type { WindowApi } from '@main/bridge/contract';
import { unwrapApiResponse } from '@main/bridge/envelope';

/** Never rejects: the change itself stands, and the periodic comparison finds a member who wasn't queued. */
export async function requestTerminalResync(
  ...request: Parameters<WindowApi['accessControl']['enqueueResync']>
): Promise<void> {
  const accessControl = window.api?.accessControl;
  if (!accessControl || request[0].length === 0) return;
  try {
    unwrapApiResponse(await accessControl.enqueueResync(...request), 'Error encolando el re-sync');
  } catch (error) {
    console.error('[AccessControl] No se pudo encolar el re-sync del torniquete:', error);
  }
}

/** After that, the periodic comparison of the terminals finds the member. */
const CHANGE_WAIT_MS = 5 * 60_000;

/** Not before the replica has the account's new status: until then a sync would write the old state again. */
export async function resyncAfterStatus(memberId: string, status: 'ACTIVE' | 'SUSPENDED'): Promise<void> {
  if (!window.api?.accessControl) return;
  const sql = 'SELECT 1 FROM members WHERE id = ? AND status = ?';
  if (await waitForRow(sql, [memberId, status], CHANGE_WAIT_MS)) await requestTerminalResync([memberId]);
}

/** With a member when the person is on the terminals. */
const RENAMED_SQL = `SELECT (SELECT m.id FROM members m
      WHERE m.user_id = u.id AND m.device_employee_no <> '' AND +m.deleted_at IS NULL) AS memberId
  FROM "USERS" u WHERE u.id = ? AND trim(COALESCE(u.name, '') || ' ' || COALESCE(u.last_name, '')) IS NOT ?`;

/**
 * The terminals know people by their names too. Call it when a change of name is sent: it waits until the replica has the
 * new one, also after an answer that was lost.
 */
export async function resyncAfterRename(userId: string, formerName: string): Promise<void> {
  if (!window.api?.accessControl) return;
  const memberId = (await waitForRow(RENAMED_SQL, [userId, formerName], CHANGE_WAIT_MS))?.memberId;
  if (typeof memberId === 'string') await requestTerminalResync([memberId], formerName);
}
