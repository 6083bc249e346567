/** The state of one count sheet: what was captured, its step, and its draft on this computer. */
import { useEffect, useMemo, useRef, useState } from 'react';
import type { CountPolicy } from '@/common/rules/counts/count-policy';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { CountDifferenceReason } from '@main/powersync/tables/enums';
import type { CountSubmitInput } from '../records/count-writer';
import type { CountCandidate } from './count-candidates';
import { type CountEntries, linesToSign, reviewOf, rowsOf } from './count-sheet';
import {
  clearCountSheetDraft,
  type CountEntry,
  type CountSheetDraft,
  EMPTY_ENTRY,
  isCaptured,
  saveCountSheetDraft,
} from './count-sheet-drafts';

/** A new sheet, or one that was left unfinished. */
export type SheetStart = Omit<CountSheetDraft, 'productIds' | 'version' | 'savedAt'>;

interface CountSheetOptions {
  start: SheetStart;
  /** Those that the sheet opened with, then those that were added. */
  candidates: readonly CountCandidate[];
  onAdd: (candidate: CountCandidate) => void;
  /** The stock as it is now. */
  stockOf: (productId: string) => number;
  policy: CountPolicy;
  /** Whether differences may be ordered by their value. */
  byValue: boolean;
}

export function useCountSheet({ start, candidates, onAdd, stockOf, policy, byValue }: CountSheetOptions) {
  const { countId, branchId, scope, scopeRefId, startedAt, plannedCount } = start;
  const [step, setStep] = useState<'count' | 'review' | 'success'>('count');
  const [entries, setEntries] = useState<CountEntries>(start.entries);
  const [notes, setNotes] = useState('');
  const entriesBeforeScan = useRef(entries);

  const rows = useMemo(() => rowsOf(candidates, entries), [candidates, entries]);
  const visitedCount = rows.filter(({ entry }) => isCaptured(entry)).length;
  const review = useMemo(() => reviewOf(rows, policy, byValue), [rows, policy, byValue]);

  const isNew = Object.keys(start.entries).length === 0;
  const isEmpty = isNew && visitedCount === 0;
  const hasChanged = useRef(false);
  useEffect(() => {
    // A signed count must not come back.
    if (step === 'success') return;
    // Opening a draft doesn't make its numbers fresh. Taking back a scan's digits must reach a draft that has them.
    hasChanged.current ||= entries !== start.entries;
    if (!hasChanged.current) return;
    // A sheet without a number must not push out a real draft.
    if (isEmpty) clearCountSheetDraft(countId);
    else saveCountSheetDraft({ ...start, productIds: candidates.map(({ id }) => id), entries: { ...entries } });
  }, [step, entries, start, candidates, countId, isEmpty]);

  const change = (productId: string, changes: (entry: CountEntry) => Partial<CountEntry>) =>
    setEntries((current) => {
      const entry = current[productId] ?? EMPTY_ENTRY;
      return { ...current, [productId]: { ...entry, ...changes(entry) } };
    });

  return {
    step,
    rows,
    review,
    notes,
    setNotes,
    visitedCount,
    canSubmit: visitedCount > 0 && review.unexplained === 0,
    countId,
    candidates,
    /** A planned count stays as it was planned. */
    isByHand: plannedCount === 0,

    addProduct(candidate: CountCandidate) {
      onAdd(candidate);
      change(candidate.id, () => ({ selectionReason: 'MANUAL_ADD' }));
    },
    /** Each new number is compared with the stock of its own moment. */
    setQuantity: useStableCallback((productId: string, countedQty: number | null) => {
      const isCounted = countedQty !== null;
      const expectedQty = isCounted ? stockOf(productId) : null;
      const countedAt = isCounted ? new Date().toISOString() : null;
      change(productId, () => ({ countedQty, notFound: false, expectedQty, countedAt }));
    }),
    toggleNotFound: useStableCallback((productId: string) => {
      const countedAt = new Date().toISOString();
      change(productId, ({ notFound }) =>
        notFound ? { notFound: false } : { notFound: true, countedQty: null, expectedQty: null, countedAt },
      );
    }),
    setReason: (productId: string, reason: CountDifferenceReason | null) =>
      change(productId, (entry) => (entry.reason === reason ? {} : { reason, reasonNote: '' })),
    setReasonNote: (productId: string, reasonNote: string) => change(productId, () => ({ reasonNote })),

    /** A scan types its first digits into a field. Taking them back also brings back when that field was counted. */
    noteScanStart: () => void (entriesBeforeScan.current = entries),
    undoScan: () => setEntries(entriesBeforeScan.current),

    /** From here on the counter sees the differences: the first number is kept beside a corrected one. */
    goToReview() {
      setEntries((current) =>
        Object.fromEntries(
          Object.entries(current).map(([id, entry]) => [
            id,
            entry.countedQty === null || entry.firstCountedQty !== null
              ? entry
              : { ...entry, firstCountedQty: entry.countedQty },
          ]),
        ),
      );
      setStep('review');
    },
    backToCount: () => setStep('count'),

    buildSubmitInput: (): CountSubmitInput => ({
      countId,
      branchId,
      scope,
      scopeRefId,
      startedAt,
      submittedAt: new Date().toISOString(),
      cashSessionId: null,
      plannedCount,
      notes: notes.trim() || null,
      lines: linesToSign(rows, review),
    }),
    markSubmitted() {
      clearCountSheetDraft(countId);
      setStep('success');
    },
  };
}
