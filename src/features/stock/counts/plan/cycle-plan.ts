/** Which products to count today: those that are due, the most urgent first, as many as one session holds. */
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { CountPolicy } from '@/common/rules/counts/count-policy';
import { compareSpanish } from '@/common/text/collation';
import type { CountSelectionReason } from '@main/powersync/tables/enums';
import { CLASS_WEIGHT, type ClassifiedProduct } from './count-classes';
import type { WatchState } from './watch-escalation';

export interface PlanCandidate
  extends Omit<ClassifiedProduct, 'heldValue'>, Pick<WatchState, 'isWatched' | 'effectiveIntervalDays'> {
  watchExplanation: string | null;
  /** Null when no count lies within the lookback window of the watch. */
  lastCountedAt: string | null;
}

export interface CyclePlanLine extends PlanCandidate {
  /**
   * In fractions of a day. Null when there is no last count to measure from.
   */
  daysSinceLastCount: number | null;
  /** 0 on the day that the count is due, 1 when a whole interval has passed since. */
  overdueRatio: number;
  /**
   * Decides which lines get a place. The finished plan isn't in this order, as its lines are
   * sorted for the sheet.
   */
  priority: number;
  selectionReason: CountSelectionReason;
}

type CyclePlanMode = 'BOOTSTRAP' | 'CYCLE';

type CyclePlanWarning =
  | { code: 'MULTI_BRANCH_STOCK_UNPARTITIONED'; branchCount: number }
  | { code: 'INACTIVE_WITH_STOCK' | 'COST_MISSING'; count: number }
  | { code: 'EMPTY_CATALOG' }
  | { code: 'CAPPED'; dropped: number; totalDue: number };

export interface CyclePlan {
  lines: CyclePlanLine[];
  mode: CyclePlanMode;
  /** Also those that don't fit into the session. */
  totalDue: number;
  /**
   * In a fixed order: branches, inactive stock, missing costs, then EMPTY_CATALOG or CAPPED, which
   * exclude each other.
   */
  warnings: CyclePlanWarning[];
  /** Every product, also those that are never counted. */
  classified: ClassifiedProduct[];
}

/**
 * Measures elapsed time and not calendar days, so 30 hours are 1.25 days. A count stamped later
 * than nowMs gives 0 instead of a negative age.
 */
function daysSinceCount(lastCountedAt: string | null, nowMs: number): number | null {
  const countedAt = leerMarcaDeTiempo(lastCountedAt);
  return countedAt === null ? null : Math.max(0, (nowMs - countedAt) / DAY_MS);
}

/**
 * A product without a count is treated as one whole interval late, which makes it due. An interval
 * that is infinite, zero or negative gives 0, so that the division can't yield NaN or an infinite
 * priority. Otherwise 14 days at an interval of 7 give 1, and 6 days give about -0.14.
 */
function countOverdueRatio(daysSince: number | null, intervalDays: number): number {
  if (daysSince === null) return 1;
  if (!Number.isFinite(intervalDays) || intervalDays <= 0) return 0;
  return (daysSince - intervalDays) / intervalDays;
}

/**
 * The bonuses add up: a class A product that is below zero, watched and without a count gets 1000
 * + 500 + 200 + 1 * 3 = 1703. The weight makes the same relative delay count three times as much
 * in class A as in class C.
 */
const countPriority = (
  { currentStock, isWatched, abcClass }: Pick<PlanCandidate, 'currentStock' | 'isWatched' | 'abcClass'>,
  daysSince: number | null,
  overdueRatio: number,
): number =>
  (currentStock < 0 ? 1000 : 0) +
  (isWatched ? 500 : 0) +
  (daysSince === null ? 200 : 0) +
  overdueRatio * CLASS_WEIGHT[abcClass];

/**
 * Tests in the order of the bonuses in countPriority, so the reason names the largest one that
 * applies. Choosing the session may still replace it with BOOTSTRAP or STARVATION.
 */
function selectionReasonOf(
  { currentStock, isWatched }: Pick<PlanCandidate, 'currentStock' | 'isWatched'>,
  daysSince: number | null,
): CountSelectionReason {
  if (currentStock < 0) return 'NEGATIVE_STOCK';
  if (isWatched) return 'WATCH';
  return daysSince === null ? 'NEVER_COUNTED' : 'CYCLE';
}

function lineOf(candidate: PlanCandidate, nowMs: number): CyclePlanLine {
  const daysSinceLastCount = daysSinceCount(candidate.lastCountedAt, nowMs);
  const overdueRatio = countOverdueRatio(daysSinceLastCount, candidate.effectiveIntervalDays);
  return {
    ...candidate,
    daysSinceLastCount,
    overdueRatio,
    priority: countPriority(candidate, daysSinceLastCount, overdueRatio),
    selectionReason: selectionReasonOf(candidate, daysSinceLastCount),
  };
}

/**
 * Breaks ties, so that equal products are chosen by name and not by the order in which they were
 * read.
 */
const byName = (a: { name: string }, b: { name: string }) => compareSpanish(a.name, b.name);

/** As one walks along the shelves. */
const sortForCountSheet = <Line extends { name: string; categoryName: string | null }>(lines: readonly Line[]) =>
  lines.toSorted((a, b) => compareSpanish(a.categoryName ?? '', b.categoryName ?? '') || byName(a, b));

/** The first count of a gym: what moves the most value, so that later counts have something to compare with. */
const firstSession = (pool: readonly CyclePlanLine[], cap: number): CyclePlanLine[] =>
  pool
    .toSorted(
      (a, b) => CLASS_WEIGHT[b.abcClass] - CLASS_WEIGHT[a.abcClass] || b.unitsPerDay - a.unitsPerDay || byName(a, b),
    )
    .slice(0, cap)
    .map((line) => ({ ...line, selectionReason: 'BOOTSTRAP' }));

/** A few places go to those that were counted longest ago: by priority alone, class C might never have its turn. */
function cycleSession(due: readonly CyclePlanLine[], cap: number, starvationQuota: number): CyclePlanLine[] {
  // At least one place and at most the whole session: a cap of 20 with a quota of 0.1 reserves 2,
  // and a cap of 5 still reserves 1.
  const reserved = Math.min(cap, Math.max(1, Math.floor(cap * starvationQuota)));
  // Products without a count have no age to compare and rely on their bonus of 200 instead. The
  // filter makes a new array, so the sort leaves the caller's list as it was.
  const oldest = due
    .filter((line) => line.daysSinceLastCount !== null)
    .sort((a, b) => b.daysSinceLastCount! - a.daysSinceLastCount!)
    .slice(0, reserved);
  // Membership goes by object identity, so this must hold the lines of due themselves and not the
  // relabelled copies made below.
  const taken = new Set(oldest);
  const rest = due.filter((line) => !taken.has(line)).sort((a, b) => b.priority - a.priority || byName(a, b));
  // Subtracts the places really used: when fewer products than reserved places have a dated count,
  // the rest fill the gap. A reserved line reads STARVATION even if it is also watched or below
  // zero.
  return [
    ...oldest.map((line): CyclePlanLine => ({ ...line, selectionReason: 'STARVATION' })),
    ...rest.slice(0, cap - oldest.length),
  ];
}

interface CyclePlanInput {
  candidates: readonly PlanCandidate[];
  policy: Pick<CountPolicy, 'maxSkusPerSession' | 'starvationQuota'>;
  nowMs: number;
  branchCount?: number;
  inactiveWithStockCount?: number;
  costMissingCount?: number;
  /** Products that were ever counted, at any time. */
  everCountedCount?: number;
}

export function buildCyclePlan({
  candidates,
  policy,
  nowMs,
  branchCount = 1,
  inactiveWithStockCount = 0,
  costMissingCount = 0,
  everCountedCount = 0,
}: CyclePlanInput): Omit<CyclePlan, 'classified'> {
  const warnings: CyclePlanWarning[] = [];
  if (branchCount > 1) warnings.push({ code: 'MULTI_BRANCH_STOCK_UNPARTITIONED', branchCount });
  if (inactiveWithStockCount > 0) warnings.push({ code: 'INACTIVE_WITH_STOCK', count: inactiveWithStockCount });
  if (costMissingCount > 0) warnings.push({ code: 'COST_MISSING', count: costMissingCount });

  // Class Z leaves before any scoring, so not even stock below zero brings such a product into the
  // plan.
  const pool = candidates.filter(({ abcClass }) => abcClass !== 'Z').map((candidate) => lineOf(candidate, nowMs));
  if (pool.length === 0) {
    return { lines: [], mode: 'CYCLE', totalDue: 0, warnings: [...warnings, { code: 'EMPTY_CATALOG' }] };
  }

  const cap = Math.max(1, policy.maxSkusPerSession);
  // Rests on the count over all time. A null lastCountedAt on every candidate wouldn't prove a
  // first count, since it only covers the lookback window.
  const isFirstCount = everCountedCount === 0;
  // In a first count everything is due. Later, a ratio of exactly 0 is enough, while products
  // below zero or watched come in even before their interval is over.
  const due = isFirstCount
    ? pool
    : pool.filter((line) => line.overdueRatio >= 0 || line.currentStock < 0 || line.isWatched);
  const selected = isFirstCount ? firstSession(due, cap) : cycleSession(due, cap, policy.starvationQuota);
  const dropped = due.length - selected.length;
  if (dropped > 0) warnings.push({ code: 'CAPPED', dropped, totalDue: due.length });
  return {
    lines: sortForCountSheet(selected),
    mode: isFirstCount ? 'BOOTSTRAP' : 'CYCLE',
    totalDue: due.length,
    warnings,
  };
}
