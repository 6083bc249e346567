/**
 * One id for each opening of a dialog: whatever is sent twice in that opening is the same operation to the server. `renew`
 * is only for an answer that says that nothing was done. After any other, a new id could give the days twice.
 */
import { useState } from 'react';

export function useOperationId(open: boolean): [operationId: string, renew: () => void] {
  const [opening, setOpening] = useState(() => ({ open, id: crypto.randomUUID() }));
  if (opening.open !== open) setOpening({ open, id: open ? crypto.randomUUID() : opening.id });
  return [opening.id, () => setOpening((current) => ({ ...current, id: crypto.randomUUID() }))];
}
