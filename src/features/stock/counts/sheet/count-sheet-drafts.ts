/** Unfinished counts, kept on this computer: counting shelves is long work that a closed window must not lose. */
import { formatTime } from '@/common/days/date-texts';
import { DAY_MS, type TimeZone } from '@/common/days/time-zones';
import { compareInstants, leerMarcaDeTiempo } from '@/common/days/timestamps';
import { isPreviewActive } from '@/common/preview/preview-writes';
import type { InventoryCount } from '@main/powersync/tables/row-types';
import type { CountSubmitLine } from '../records/count-writer';

const STORAGE_KEY = 'inventory-count:sheet-drafts';
const VERSION = 1;
const MAX_AGE_MS = 3 * DAY_MS;
const KEPT = 3;
const WARN_AFTER_MS = DAY_MS / 2;

type SignedFields = 'countedQty' | 'notFound' | 'firstCountedQty' | 'expectedQty' | 'reason' | 'abcClass';

/** What was captured of one product: a number, "not found", or nothing yet. */
export interface CountEntry extends Pick<CountSubmitLine, SignedFields | 'selectionReason'> {
  /** Null until the first capture. */
  countedAt: string | null;
  reasonNote: string;
}

export interface CountSheetDraft extends Pick<InventoryCount, 'scope' | 'scopeRefId' | 'startedAt' | 'plannedCount'> {
  /** The id with which the sheet will be signed. */
  countId: string;
  branchId: string;
  /** In the sheet's order. */
  productIds: string[];
  entries: Record<string, CountEntry>;
  /**
   * A draft of another version is passed over on reading, and gone with the next write.
   */
  version: number;
  savedAt: string;
}

export const EMPTY_ENTRY: Readonly<CountEntry> = {
  countedQty: null,
  notFound: false,
  firstCountedQty: null,
  expectedQty: null,
  countedAt: null,
  reason: null,
  reasonNote: '',
  abcClass: null,
  selectionReason: null,
};

/**
 * A counted zero is a capture too, so the number is compared with null and not tested for being
 * truthy.
 */
export const isCaptured = ({ countedQty, notFound }: CountEntry): boolean => countedQty !== null || notFound;

function isLive(draft: Partial<CountSheetDraft> | null): draft is CountSheetDraft {
  // Without a readable time the age is NaN, which fails both comparisons below, so the draft
  // counts as expired.
  const age = Date.now() - (leerMarcaDeTiempo(draft?.savedAt) ?? NaN);
  const isDraft =
    draft?.version === VERSION &&
    typeof draft.countId === 'string' &&
    draft.entries &&
    typeof draft.entries === 'object';
  // The clock may have been set back since.
  return Boolean(isDraft) && age >= -MAX_AGE_MS && age < MAX_AGE_MS;
}

/** Newest first. */
export function listCountSheetDrafts(): CountSheetDraft[] {
  // Text that doesn't parse, a stored null and a storage that refuses access all end in the catch
  // and read as no drafts.
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '{}');
    if (Array.isArray(stored)) return [];
    const live = Object.values(stored as Record<string, CountSheetDraft>).filter(isLive);
    return live.toSorted((a, b) => compareInstants(b.savedAt, a.savedAt)).slice(0, KEPT);
  } catch {
    return [];
  }
}

function writeDrafts(drafts: readonly CountSheetDraft[]): void {
  // In a preview neither saving nor clearing touches the storage.
  if (isPreviewActive()) return;
  try {
    // Replaces the whole store: what isn't among the given drafts is dropped, expired and damaged
    // ones included.
    localStorage.setItem(STORAGE_KEY, JSON.stringify(Object.fromEntries(drafts.map((one) => [one.countId, one]))));
  } catch {
    // Without storage the count still holds until the window closes.
  }
}

export const readCountSheetDraft = (countId: string): CountSheetDraft | null =>
  listCountSheetDrafts().find((draft) => draft.countId === countId) ?? null;

const draftsBeside = (countId: string) => listCountSheetDrafts().filter((draft) => draft.countId !== countId);

export function saveCountSheetDraft(draft: Omit<CountSheetDraft, 'version' | 'savedAt'>): void {
  if (!draft.countId) return;
  // Each save renews the time, so the three days run from the last save and not from the start of
  // the count.
  const saved = { ...draft, version: VERSION, savedAt: new Date().toISOString() };
  // Up to three others are listed, so four may be written. The next reading leaves out the oldest.
  writeDrafts([saved, ...draftsBeside(draft.countId)]);
}

export function clearCountSheetDraft(countId: string): void {
  // An id that isn't listed leaves the storage as it is.
  if (readCountSheetDraft(countId)) writeDrafts(draftsBeside(countId));
}

export interface DraftResume {
  tone: 'neutral' | 'warning';
  headline: string;
  countedEntries: number;
}

/** The older a draft, the less its numbers can be trusted. */
export function describeDraftResume(draft: CountSheetDraft, now: number, zone?: TimeZone): DraftResume {
  // A time in the future, or one that can't be read, counts as no age and gets the neutral text.
  const age = Math.max(0, now - (leerMarcaDeTiempo(draft.savedAt) ?? now));
  const countedEntries = Object.values(draft.entries).filter(isCaptured).length;
  if (age < WARN_AFTER_MS) {
    const progress = `Llevabas ${countedEntries} de ${draft.productIds.length}.`;
    const headline = `Retomamos tu conteo de las ${formatTime(draft.savedAt, zone)}. ${progress}`;
    return { tone: 'neutral', headline, countedEntries };
  }
  // 36 hours are 1.5 days and round to 2. The youngest age that gets here, 12 hours, is 0.5 and
  // rounds to 1.
  const days = Math.max(1, Math.round(age / DAY_MS));
  const since = days === 1 ? 'un día' : `${days} días`;
  const headline = `Retomas un conteo de hace ${since}. Vuelve a contar los productos de los que no estés seguro.`;
  return { tone: 'warning', headline, countedEntries };
}
