/** Keeps a draft of the count up to date shortly after each change, and when the dialog goes. */
import { useCallback, useEffect, useRef } from 'react';
import { type CashCount, removeCountDraft, saveCountDraft } from './count-drafts';

const DELAY_MS = 600;

/** `count` is a new object after each change. Returns what removes the draft for good. */
export function useCountDraftAutosave(sessionId: string, count: CashCount): () => void {
  const unsaved = useRef<CashCount | null>(null);
  const known = useRef(count);

  const save = useCallback(() => {
    if (unsaved.current) saveCountDraft(sessionId, unsaved.current);
    unsaved.current = null;
  }, [sessionId]);

  useEffect(() => {
    if (count === known.current) return;
    known.current = count;
    unsaved.current = count;
    const timer = setTimeout(save, DELAY_MS);
    return () => clearTimeout(timer);
  }, [count, save]);

  useEffect(() => save, [save]);

  return useCallback(() => {
    unsaved.current = null;
    removeCountDraft(sessionId);
  }, [sessionId]);
}
