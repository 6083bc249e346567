/** Waits for the main process to open the replica. */
import { pause } from '../async/pause';

/** False when it hasn't opened after all attempts; never fails. */
export async function waitForReplicaReady(attempts = 10, pauseMs = 250): Promise<boolean> {
  for (let attempt = 0; attempt < attempts; attempt++) {
    const status = await window.api?.db.getStatus().catch(() => null);
    if (status?.success && status.data.initialized) return true;
    await pause(pauseMs);
  }
  return false;
}
