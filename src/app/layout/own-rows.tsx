/** After a change of user the pages wait for that user's rows: the last one's would look like answers. */
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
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
  const areHere = owner === 'nobody else';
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
  return isPatient && !isOffline && !isLocal ? 'awaited' : 'late';
}

/** Lies above the pages while they show a colleague's rows. */
export function LateRowsNotice() {
  const cache = useQueryClient();
  useEffect(
    () => () => {
      // Reports were computed from the old rows, and some would stand for minutes.
      void cache.invalidateQueries({ predicate: (query) => !isWatched(query) });
      void cache.refetchQueries({ predicate: isWatched, type: 'active' });
    },
    [cache],
  );
  return (
    <Alert kind="warning" title="Tus datos aún no llegan a esta computadora">
      Ves los que recibió quien la usó antes: pueden faltar tu corte de caja, ventas y totales.
    </Alert>
  );
}
