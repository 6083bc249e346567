import { useState } from 'react';

/**
 * A React key for a dialog's content: new at every opening, also one that comes while the dialog still fades out, and
 * when `subject` changes while it is open.
 */
export function useOpeningKey(open: boolean, subject = ''): number {
  const shown = open ? subject : null;
  const [last, setLast] = useState({ key: 0, shown });
  if (last.shown !== shown) setLast({ key: last.key + (open ? 1 : 0), shown });
  return last.key;
}
