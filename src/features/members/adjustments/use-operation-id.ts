/** One id for each opening of a dialog: whatever is sent twice in that opening is the same operation to the server. */
import { useState } from 'react';

export function useOperationId(open: boolean): string {
  const [opening, setOpening] = useState(() => ({ open, id: crypto.randomUUID() }));
  if (opening.open !== open) setOpening({ open, id: open ? crypto.randomUUID() : opening.id });
  return opening.id;
}
