/** What a count sheet derives from the numbers typed on it: the differences, what must be explained, and what is signed. */
import {
  assessCountLine,
  type CountAssessment,
  type CountTolerance,
  type CountTone,
  MIN_COUNT_NOTE_LENGTH,
} from '@/common/rules/counts/count-tolerance';
import { compareSpanish } from '@/common/text/collation';
import { magnitudDeValor } from '../records/count-costs';
import { reasonNeedsNote, reasonsForDifference } from '../records/count-texts';
import type { CountSubmitLine } from '../records/count-writer';
import type { CountCandidate } from './count-candidates';
import { type CountEntry, EMPTY_ENTRY, isCaptured } from './count-sheet-drafts';

export type CountEntries = Readonly<Record<string, CountEntry>>;

export interface SheetRow {
  candidate: CountCandidate;
  entry: CountEntry;
}

export interface ReviewedRow extends SheetRow {
  countedQty: number;
  expectedQty: number;
  assessment: CountAssessment;
}

export const rowsOf = (candidates: readonly CountCandidate[], entries: CountEntries): SheetRow[] =>
  candidates.map((candidate) => ({ candidate, entry: entries[candidate.id] ?? EMPTY_ENTRY }));

const isNoteTooShort = ({ reasonNote }: CountEntry) => reasonNote.trim().length < MIN_COUNT_NOTE_LENGTH;

const isExplained = (entry: CountEntry): boolean =>
  entry.reason !== null && !(reasonNeedsNote(entry.reason) && isNoteTooShort(entry));

/** A corrected number can turn a shortage into a surplus, which nothing that broke explains. */
const withFittingReason = (entry: CountEntry, difference: number): CountEntry =>
  entry.reason === null || reasonsForDifference(difference).some(({ value }) => value === entry.reason)
    ? entry
    : { ...entry, reason: null, reasonNote: '' };

export interface SheetReview {
  /** Those to explain come first, then the largest value. */
  differences: ReviewedRow[];
  notFound: number;
  uncounted: number;
  /** How many differences still lack their explanation. */
  unexplained: number;
  worstTone: CountTone;
}

/** `byValue` is false where the viewer may not see the values, which their order would give away. */
export function reviewOf(rows: readonly SheetRow[], tolerance: CountTolerance, byValue: boolean): SheetReview {
  const differences: ReviewedRow[] = [];
  for (const row of rows) {
    const { countedQty, notFound, expectedQty } = row.entry;
    if (countedQty === null || notFound) continue;
    const expected = expectedQty ?? row.candidate.expectedQty;
    const assessment = assessCountLine(countedQty, expected, row.candidate.cost, tolerance);
    const { differenceQty } = assessment;
    if (differenceQty === 0) continue;
    const entry = withFittingReason(row.entry, differenceQty);
    differences.push({ ...row, entry, countedQty, expectedQty: expected, assessment });
  }
  const size = ({ assessment }: ReviewedRow) => (byValue ? magnitudDeValor(assessment.valueImpact) : 0);
  differences.sort(
    (a, b) =>
      Number(b.assessment.requiresReason) - Number(a.assessment.requiresReason) ||
      size(b) - size(a) ||
      compareSpanish(a.candidate.name, b.candidate.name),
  );
  const tones = new Set(differences.map(({ assessment }) => assessment.tone));
  return {
    differences,
    notFound: rows.filter(({ entry }) => entry.notFound).length,
    uncounted: rows.filter(({ entry }) => !isCaptured(entry)).length,
    unexplained: differences.filter(({ assessment, entry }) => assessment.requiresReason && !isExplained(entry)).length,
    worstTone: tones.has('danger') ? 'danger' : tones.has('warning') ? 'warning' : 'neutral',
  };
}

/** A product that nobody captured has no line. A reason is signed only where one was asked for. */
export function linesToSign(rows: readonly SheetRow[], { differences }: SheetReview): CountSubmitLine[] {
  const toExplain = new Set(
    differences.filter(({ assessment }) => assessment.requiresReason).map(({ candidate }) => candidate.id),
  );
  return rows
    .filter(({ entry }) => isCaptured(entry))
    .map(({ candidate, entry }) => {
      const { notFound, countedQty, firstCountedQty, abcClass, selectionReason } = entry;
      const isAsked = toExplain.has(candidate.id);
      return {
        id: crypto.randomUUID(),
        productId: candidate.id,
        notFound,
        countedQty: notFound ? null : countedQty,
        firstCountedQty: firstCountedQty === countedQty ? null : firstCountedQty,
        expectedQty: entry.expectedQty,
        countedAt: entry.countedAt ?? new Date().toISOString(),
        abcClass,
        selectionReason,
        reason: isAsked ? entry.reason : null,
        reasonNote: isAsked && !isNoteTooShort(entry) ? entry.reasonNote.trim() : null,
      };
    });
}
