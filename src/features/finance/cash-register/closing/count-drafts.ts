/** Counts in progress, kept on this computer: counting a drawer is long work that a restart must not lose. */
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import { isPreviewActive } from '@/common/preview/preview-writes';
import type { DifferenceReason } from './count-assessment';
import { denominationsEmpty, type DenominationCounts } from './denominations';

const STORAGE_KEY = 'cash-cut:count-drafts';
const VERSION = 1;
const MAX_AGE_MS = 18 * 3_600_000;
const KEPT = 5;

export interface CashCount {
  typedPesos: number | null;
  denominations: DenominationCounts;
  denominationsOpen: boolean;
  /** The amount that was first taken to the review. */
  firstCommittedPesos: number | null;
  reason: DifferenceReason | null;
  note: string;
}

export interface CashCountDraft extends CashCount {
  sessionId: string;
  version: number;
  savedAt: string;
}

export const EMPTY_COUNT: CashCount = {
  typedPesos: null,
  denominations: {},
  denominationsOpen: false,
  firstCommittedPesos: null,
  reason: null,
  note: '',
};

const isEmptyCount = ({ typedPesos, denominations, reason, note }: CashCount) =>
  typedPesos === null && denominationsEmpty(denominations) && reason === null && note.trim() === '';

function isUsable(draft: Partial<CashCountDraft> | null): draft is CashCountDraft {
  const age = Date.now() - (leerMarcaDeTiempo(draft?.savedAt) ?? NaN);
  return draft?.version === VERSION && typeof draft.sessionId === 'string' && Math.abs(age) < MAX_AGE_MS;
}

function readDrafts(): CashCountDraft[] {
  try {
    const stored = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}') as Record<string, CashCountDraft>;
    const usable = Object.values(stored).filter(isUsable);
    return usable.toSorted((a, b) => compareInstants(b.savedAt, a.savedAt)).slice(0, KEPT);
  } catch {
    return [];
  }
}

function writeDrafts(drafts: readonly CashCountDraft[]): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(STORAGE_KEY, JSON.stringify(Object.fromEntries(drafts.map((one) => [one.sessionId, one]))));
  } catch {
    // Without storage the count still holds until the window closes.
  }
}

const draftsOfOthers = (sessionId: string) => readDrafts().filter((draft) => draft.sessionId !== sessionId);

export const loadCountDraft = (sessionId: string): CashCountDraft | null =>
  readDrafts().find((draft) => draft.sessionId === sessionId) ?? null;

/** An emptied count leaves none behind. */
export function saveCountDraft(sessionId: string, count: CashCount): void {
  const draft = { ...count, sessionId, version: VERSION, savedAt: new Date().toISOString() };
  writeDrafts([...(isEmptyCount(count) ? [] : [draft]), ...draftsOfOthers(sessionId)]);
}

export const removeCountDraft = (sessionId: string): void => writeDrafts(draftsOfOthers(sessionId));
