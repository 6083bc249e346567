/** Asks the main process to rewrite members on the terminals, after the server has moved their validity. */
import { waitForRow } from '@/common/replica/wait-for-row';
import { unwrapApiResponse } from '@main/bridge/envelope';

/** Never rejects: the change itself stands, and the periodic comparison finds a member who wasn't queued. */
export async function requestTerminalResync(memberIds: string[]): Promise<void> {
  const accessControl = window.api?.accessControl;
  if (!accessControl || memberIds.length === 0) return;
  try {
    unwrapApiResponse(await accessControl.enqueueResync(memberIds), 'Error encolando el re-sync');
  } catch (error) {
    console.error('[AccessControl] No se pudo encolar el re-sync del torniquete:', error);
  }
}

/** After that, the periodic comparison of the terminals finds the member. */
const STATUS_WAIT_MS = 5 * 60_000;

/** Not before the replica has the account's new status: until then a sync would write the old state again. */
export async function resyncAfterStatus(memberId: string, status: 'ACTIVE' | 'SUSPENDED'): Promise<void> {
  if (!window.api?.accessControl) return;
  const sql = 'SELECT 1 FROM members WHERE id = ? AND status = ?';
  if (await waitForRow(sql, [memberId, status], STATUS_WAIT_MS)) await requestTerminalResync([memberId]);
}
