/** Waits for the main process to open the replica. */

/** False when it hasn't opened after all attempts; never fails. */
export async function waitForReplicaReady(attempts = 10, pauseMs = 250): Promise<boolean> {
  for (let attempt = 0; attempt < attempts; attempt++) {
    const status = await window.api?.db.getStatus().catch(() => null);
    if (status?.success && status.data.initialized) return true;
    await new Promise((resolve) => setTimeout(resolve, pauseMs));
  }
  return false;
}
