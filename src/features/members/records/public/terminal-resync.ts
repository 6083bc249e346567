/** Asks the main process to rewrite members on the terminals, after the server has moved their validity. */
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
