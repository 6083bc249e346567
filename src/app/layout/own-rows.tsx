/**
 * The pages wait for the user's rows: after a change of user the last one's would look like answers, and so would the empty
 * lists of a replica that was made anew because its file was damaged.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { useSyncStatus } from '@/common/replica/use-sync-status';
import { isWatched } from '@/common/replica/watched-reads';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { esTokenDeSesionLocal } from '@/common/session/token-claims';
import { useRowsOwner } from '@/common/session/use-rows-owner';
import { useSessionToken } from '@/common/session/use-session-token';
import { Alert } from '@/common/ui/feedback/alert';

/** A customer may be waiting too. */
const PATIENCE_MS = 10_000;

/** `late`: the pages open without them, with `LateRowsNotice`. */
export function useOwnRows(): 'here' | 'awaited' | 'late' {
  const owner = useRowsOwner();
  const { connected, hasSynced, rowsOf } = useSyncStatus();
  const areHere = owner === 'nobody else' && (hasSynced || rowsOf !== null);
  const isOffline = useOnlineOnlyAction().blocked;
  const isLocal = esTokenDeSesionLocal(useSessionToken());
  const [isPatient, setPatient] = useState(true);
  useEffect(() => {
    if (areHere) return;
    const timer = setTimeout(() => setPatient(false), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [areHere]);
  if (areHere) return 'here';
  if (owner === 'unknown') return isPatient ? 'awaited' : 'here';
  // At each start the file is opened first, and nobody waits for that.
  if (owner === 'nobody else' && !connected) return isPatient ? 'here' : 'late';
  if (isPatient && !isOffline && !isLocal) return 'awaited';
  // Once open they stay so: when the line is back and the session renewed, something may be half typed there.
  if (isPatient) setPatient(false);
  return 'late';
}

/** Lies above the pages while they show a colleague's rows, or none. */
export function LateRowsNotice() {
  const cache = useQueryClient();
  const hasColleaguesRows = useRowsOwner() === 'a colleague';
  useEffect(
    () => () => {
      // Reports were computed from the old rows, and some would stand for minutes.
      void cache.invalidateQueries({ predicate: (query) => !isWatched(query) });
      void cache.refetchQueries({ predicate: isWatched, type: 'active' });
    },
    [cache],
  );
  if (!hasColleaguesRows)
    return (
      <Alert kind="warning" title="Los datos del gimnasio aún no llegan a esta computadora">
        Hasta que lleguen verás listas vacías y totales en cero.
      </Alert>
    );
  return (
    <Alert kind="warning" title="Tus datos aún no llegan a esta computadora">
      Ves los que recibió quien la usó antes: pueden faltar tu corte de caja, ventas y totales.
    </Alert>
  );
}
