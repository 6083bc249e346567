/** Follows the first sync of this computer's replica. */
import { useEffect, useState } from 'react';
import { usePowerSyncAdapter } from '@/common/replica/adapter';
import type { SyncStatus } from '@main/bridge/types/db.types';

export interface FirstSyncProgress {
  phase: 'connecting' | 'syncing' | 'synced' | 'timeout' | 'failed';
  connected: boolean;
  /** 0 to 100. Nobody knows how much there is to come: it only shows that something moves. */
  percent: number;
  elapsedSeconds: number;
}

const POLL_MS = 1000;
const SLOW_AFTER_SECONDS = 120;

/** `final`: nothing will change any more. */
export function firstSyncProgress(
  status: Pick<SyncStatus, 'hasSynced' | 'connected' | 'openFailure'> | null,
  elapsedSeconds: number,
  limit: number,
): { progreso: FirstSyncProgress; final: boolean } {
  // Without a status the link counts as down.
  const connected = status?.connected ?? false;
  const at = (phase: FirstSyncProgress['phase'], percent: number, changes?: { connected: boolean }) => ({
    progreso: { phase, connected, percent, elapsedSeconds, ...changes },
    final: phase === 'synced' || phase === 'failed',
  });
  // Looked at before the limit, so a sync that ends late still counts. A synced replica is shown
  // as connected even if the link has dropped since.
  if (status?.hasSynced) return at('synced', 100, { connected: true });
  if (status?.openFailure) return at('failed', 0, { connected: false });
  // Not final: polling goes on, and a later status can still turn this into synced or failed.
  if (elapsedSeconds >= limit) return at('timeout', connected ? 60 : 20);
  // With a link, 10 seconds give 50, and from 30 seconds on it stays at 90. Without one, 5 seconds
  // give 15, and from the ninth it stays at 25.
  return connected
    ? at('syncing', Math.min(90, 30 + 2 * elapsedSeconds))
    : at('connecting', Math.min(25, 3 * elapsedSeconds));
}

export function useFirstSyncProgress(limit = SLOW_AFTER_SECONDS): FirstSyncProgress {
  const adapter = usePowerSyncAdapter();
  const [progress, setProgress] = useState(() => firstSyncProgress(null, 0, limit).progreso);

  useEffect(() => {
    const start = performance.now();
    let timer: ReturnType<typeof setTimeout> | undefined;
    // Clearing the timer can't stop a poll that is awaiting its answer. This keeps such a poll
    // from setting state or planning another one after the cleanup.
    let isOver = false;
    const poll = async () => {
      const elapsed = Math.floor((performance.now() - start) / 1000);
      const answer = await adapter.getStatus().catch(() => null);
      if (isOver) return;
      // A call that throws leaves the last progress as it is and is tried again. An answer without
      // success counts as no status, so the time still runs towards the limit.
      if (answer) {
        const { progreso, final } = firstSyncProgress(answer.success ? answer.data : null, elapsed, limit);
        setProgress(progreso);
        if (final) return;
      }
      // Planned once the answer is in, so a slow one never overlaps with the next poll.
      timer = setTimeout(poll, POLL_MS);
    };
    void poll();
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  }, [adapter, limit]);

  return progress;
}
