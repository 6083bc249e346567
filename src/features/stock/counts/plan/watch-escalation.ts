/**
 * A product that loses pieces without explanation is watched: counted more often, until enough counts in a row find
 * nothing missing or the watch runs out. Nothing about it is stored; it follows from the product's count lines.
 */
import { formatInZone } from '@/common/days/date-texts';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { CountPolicy } from '@/common/rules/counts/count-policy';
import { isOneOf } from '@/common/text/codes';
import type { AbcClass, CountDifferenceReason, CountLineStatus } from '@main/powersync/tables/enums';
import { UNEXPLAINED_REASONS } from '../records/count-texts';
import { classIntervalDays } from './count-classes';

export interface WatchLine {
  /** Null until the server has judged the line. */
  status: CountLineStatus | null;
  differenceQty: number | null;
  reason: CountDifferenceReason | null;
  countedAt: string;
}

export interface WatchState {
  isWatched: boolean;
  /** Unexplained shortages within the lookback window. */
  strikes: number;
  watchUntil: string | null;
  /** Clean counts since the last strike. */
  cleanStreak: number;
  /** Infinite for class Z. */
  effectiveIntervalDays: number;
  explanation: string | null;
}

function isUnexplainedStrike({ status, differenceQty, reason }: WatchLine): boolean {
  if (status === 'REJECTED' || status === 'RECOUNT_REQUESTED') return true;
  const isJudged = status === 'PENDING_APPROVAL' || status === 'APPROVED';
  return isJudged && (differenceQty ?? 0) < 0 && (reason === null || isOneOf(UNEXPLAINED_REASONS, reason));
}

const isCleanCount = ({ status }: WatchLine): boolean => status === 'MATCHED' || status === 'AUTO_ADJUSTED';

function watchEscalation(strikes: number, policy: Pick<CountPolicy, 'watchIntervalDays' | 'watchDays'>) {
  if (strikes >= 3) return { intervalDays: 2, watchDays: 90 };
  if (strikes === 2) return { intervalDays: 3, watchDays: 60 };
  return { intervalDays: policy.watchIntervalDays, watchDays: policy.watchDays };
}

/** "3 de marzo", on this computer's calendar. */
const formatWatchDay = (instant: string): string =>
  formatInZone(leerMarcaDeTiempo(instant) ?? NaN, { day: 'numeric', month: 'long' });

function whatHappened({ status, differenceQty }: WatchLine): string {
  if (status === 'REJECTED') return 'la diferencia se rechazó';
  if (status === 'RECOUNT_REQUESTED') return 'se pidió recontarlo';
  const missing = Math.abs(differenceQty ?? 0);
  return missing === 1 ? 'faltó 1 pieza sin explicar' : `faltaron ${missing} piezas sin explicar`;
}

/** `lines` are the product's, in any order. */
export function watchState(
  lines: readonly WatchLine[],
  abcClass: AbcClass,
  policy: CountPolicy,
  nowMs: number,
): WatchState {
  const classInterval = classIntervalDays(abcClass, policy);
  const unwatched = { isWatched: false, effectiveIntervalDays: classInterval, explanation: null };

  const windowStart = nowMs - policy.watchLookbackDays * DAY_MS;
  const dated = lines
    .map((line) => ({ line, at: leerMarcaDeTiempo(line.countedAt) ?? -Infinity }))
    .filter(({ at }) => at >= windowStart)
    .sort((a, b) => a.at - b.at);
  const strikes = dated.filter(({ line }) => isUnexplainedStrike(line));
  const last = strikes.at(-1);
  if (!last) return { ...unwatched, strikes: 0, watchUntil: null, cleanStreak: 0 };

  const { intervalDays, watchDays } = watchEscalation(strikes.length, policy);
  const until = last.at + watchDays * DAY_MS;
  const cleanStreak = dated.filter(({ line, at }) => at > last.at && isCleanCount(line)).length;
  const facts = { strikes: strikes.length, watchUntil: new Date(until).toISOString(), cleanStreak };
  if (cleanStreak >= policy.watchCleanStreak || nowMs > until) return { ...unwatched, ...facts };
  return {
    ...facts,
    isWatched: true,
    effectiveIntervalDays: Math.min(classInterval, intervalDays),
    explanation: `En vigilancia desde el conteo del ${formatWatchDay(last.line.countedAt)}: ${whatHappened(last.line)}. Lleva ${cleanStreak} de ${policy.watchCleanStreak} conteos limpios.`,
  };
}
