/** Counts in progress, kept on this computer: counting a drawer is long work that a restart must not lose. */
import { HOUR_MS } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import { type Pesos, toCents } from '@/common/money/cents';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { assessCashCount, type DifferenceReason } from './count-assessment';
import { denominationsEmpty, type DenominationCounts } from './denominations';

const STORAGE_KEY = 'cash-cut:count-drafts';
const FIRST_COUNTS_KEY = 'cash-cut:first-counts';
const VERSION = 1;
const MAX_AGE_MS = 18 * HOUR_MS;
const KEPT = 5;
/** A drawer that is closed at another desk leaves its first count behind here. */
const FIRST_COUNTS_KEPT = 50;

export interface CashCount {
  typedPesos: number | null;
  denominations: DenominationCounts;
  denominationsOpen: boolean;
  reason: DifferenceReason | null;
  note: string;
  /** Who counted last: another user may go on with it. */
  countedBy: string | null;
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
  reason: null,
  note: '',
  countedBy: null,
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

function store(key: string, value: unknown): void {
  if (isPreviewActive()) return;
  try {
    localStorage.setItem(key, JSON.stringify(value));
  } catch {
    // Without storage the count still holds until the window closes.
  }
}

const writeDrafts = (drafts: readonly CashCountDraft[]): void =>
  store(STORAGE_KEY, Object.fromEntries(drafts.map((one) => [one.sessionId, one])));

const draftsOfOthers = (sessionId: string) => readDrafts().filter((draft) => draft.sessionId !== sessionId);

export const loadCountDraft = (sessionId: string): CashCountDraft | null =>
  readDrafts().find((draft) => draft.sessionId === sessionId) ?? null;

/** An emptied count leaves none behind. */
export function saveCountDraft(sessionId: string, count: CashCount): void {
  const draft = { ...count, sessionId, version: VERSION, savedAt: new Date().toISOString() };
  writeDrafts([...(isEmptyCount(count) ? [] : [draft]), ...draftsOfOthers(sessionId)]);
}

export const removeCountDraft = (sessionId: string): void => writeDrafts(draftsOfOthers(sessionId));

export interface FirstCount {
  counted: Pesos;
  /** What the drawer should have held then; null where an earlier version kept the count. */
  expected: Pesos | null;
}

type StoredFirstCount = [sessionId: string, counted: Pesos, expected?: Pesos | null];

function readFirstCounts(): StoredFirstCount[] {
  try {
    const stored = JSON.parse(localStorage.getItem(FIRST_COUNTS_KEY) ?? '[]') as StoredFirstCount[];
    return stored.filter(([sessionId, counted]) => typeof sessionId === 'string' && Number.isFinite(counted));
  } catch {
    return [];
  }
}

const firstCountsOfOthers = (sessionId: string) => readFirstCounts().filter(([id]) => id !== sessionId);

/**
 * What was counted before anybody was told how much there should be. Apart from the draft, because no new count, no other
 * user and no restart may take it out of the closing notes.
 */
export function loadFirstCount(sessionId: string): FirstCount | null {
  const found = readFirstCounts().find(([id]) => id === sessionId);
  return found ? { counted: found[1], expected: found[2] ?? null } : null;
}

export const keepFirstCount = (sessionId: string, { counted, expected }: FirstCount): void =>
  store(
    FIRST_COUNTS_KEY,
    [[sessionId, counted, expected], ...firstCountsOfOthers(sessionId)].slice(0, FIRST_COUNTS_KEPT),
  );

const wasRight = ({ counted, expected }: FirstCount) =>
  expected !== null && !assessCashCount(counted, expected).requiresReason;

/**
 * The one that the closing notes compare with. Who only checked the drawer, and found it right, goes on selling: as soon as
 * it should hold another amount, the next count is the first again. `isDraft`: nobody has counted since the draft was saved.
 */
export function firstCountOf(kept: FirstCount | null, next: FirstCount, isDraft: boolean): FirstCount {
  if (!kept) return next;
  // A wrong count becomes right when an expense is recorded late.
  if (toCents(kept.counted) === toCents(next.counted)) return isDraft && wasRight(kept) ? kept : next;
  return wasRight(kept) && toCents(kept.expected!) !== toCents(next.expected!) ? next : kept;
}

/** Once the drawer is closed. */
export const removeFirstCount = (sessionId: string): void => store(FIRST_COUNTS_KEY, firstCountsOfOthers(sessionId));
