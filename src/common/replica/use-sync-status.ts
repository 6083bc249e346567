/** Whether this computer talks to the sync service, and what the server demands of this version. */
import { useQuery } from '@tanstack/react-query';
import { SYNC_STATUS_DEFAULT } from '@/common/powersync/sync-status';
import type { SyncStatus } from '@main/bridge/types/db.types';
import { usePowerSyncAdapter } from './adapter';

export function useSyncStatus(): SyncStatus {
  const adapter = usePowerSyncAdapter();
  const { data = SYNC_STATUS_DEFAULT } = useQuery({
    queryKey: ['sync', 'status'],
    queryFn: async () => {
      const answer = await adapter.getStatus().catch(() => null);
      return answer?.success ? { ...SYNC_STATUS_DEFAULT, rowsOf: null, ...answer.data } : SYNC_STATUS_DEFAULT;
    },
    // Whoever waits for a connection, or for their rows, sees it at once; the answer comes from this computer and costs nothing.
    refetchInterval: ({ state: { data } }) => (data?.connected && data.hasSynced ? 5000 : 500),
    staleTime: 2000,
    networkMode: 'always',
  });
  return data;
}
