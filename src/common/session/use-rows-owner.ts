/** Whose rows the replica holds. After a change of user they are the last one's until the first sync. */
import { useSyncStatus } from '../replica/use-sync-status';
import { useAuthStore } from './session';

/** `unknown`: the main process hasn't answered yet. A replica that has never synced holds nobody else's rows. */
export function useRowsOwner(): 'unknown' | 'nobody else' | 'a colleague' {
  const userId = useAuthStore(({ user }) => user?.id);
  const { rowsOf } = useSyncStatus();
  if (rowsOf === undefined) return 'unknown';
  return rowsOf === null || rowsOf === userId ? 'nobody else' : 'a colleague';
}
