/** The editable copy of stored values. A change of those values replaces whatever was edited. */
import { useState } from 'react';

/** `stored` is plain data, and is compared by content. */
export function useDraft<Values>(stored: Values) {
  const version = JSON.stringify(stored);
  const [seen, setSeen] = useState(version);
  const [draft, setDraft] = useState(stored);
  if (version !== seen) {
    setSeen(version);
    setDraft(stored);
  }
  const change = (changes: Partial<Values>) => setDraft((current) => ({ ...current, ...changes }));
  return [draft, change] as const;
}
