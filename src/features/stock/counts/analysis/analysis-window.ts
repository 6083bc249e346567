/** Since when a difference can have built up: the time since the product's last usable count. */
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { CountLineStatus } from '@main/powersync/tables/enums';

export interface CountedLine {
  id: string;
  /** Null until the server has judged the line. */
  status: CountLineStatus | null;
  /** Null when the product wasn't found. */
  countedQty: number | null;
  countedAt: string;
  /** The movement that corrected the stock after this line. */
  adjustmentId: string | null;
}

type AnchorQuality = 'CLEAN' | 'ADJUSTED' | 'PRIOR_UNRESOLVED';

/** The earlier count that the analysed one is compared with. */
interface WindowAnchor {
  countedAt: string;
  physicalQty: number;
  quality: AnchorQuality;
}

export interface AnchoredWindow {
  kind: 'ANCHORED';
  anchor: WindowAnchor;
  startsAt: string;
  endsAt: string;
  /** A fraction. */
  windowDays: number;
  /** Corrections of the two counts. They moved no goods. */
  excludedAdjustmentIds: readonly string[];
  /** Newer counts that were passed over because they were rejected or had to be repeated. */
  skippedAnchors: number;
}

export type AnalysisWindow = AnchoredWindow | { kind: 'FIRST_COUNT' | 'NO_BASELINE'; endsAt: string };

const QUALITIES: Partial<Record<CountLineStatus, AnchorQuality>> = {
  MATCHED: 'CLEAN',
  AUTO_ADJUSTED: 'ADJUSTED',
  APPROVED: 'ADJUSTED',
  PENDING_APPROVAL: 'PRIOR_UNRESOLVED',
};

interface WindowInput {
  current: CountedLine;
  /** Other lines of the product, the newest first. */
  previous: readonly CountedLine[];
  hasKardexHistory: boolean;
}

export function buildAnalysisWindow({ current, previous, hasKardexHistory }: WindowInput): AnalysisWindow {
  const endsAt = current.countedAt;
  const endMs = leerMarcaDeTiempo(endsAt) ?? NaN;
  let skippedAnchors = 0;
  for (const { status, countedQty, countedAt, adjustmentId } of previous) {
    const startMs = leerMarcaDeTiempo(countedAt) ?? NaN;
    if (!(startMs < endMs)) continue;
    const quality = status && QUALITIES[status];
    if (quality && countedQty !== null)
      return {
        kind: 'ANCHORED',
        anchor: { countedAt, physicalQty: countedQty, quality },
        startsAt: countedAt,
        endsAt,
        windowDays: (endMs - startMs) / DAY_MS,
        excludedAdjustmentIds: [current.adjustmentId, adjustmentId].filter((id) => id !== null),
        skippedAnchors,
      };
    if (status === 'REJECTED' || status === 'RECOUNT_REQUESTED') skippedAnchors++;
  }
  return { kind: hasKardexHistory ? 'FIRST_COUNT' : 'NO_BASELINE', endsAt };
}
