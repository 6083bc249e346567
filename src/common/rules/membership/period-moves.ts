/** What becomes of a member's other periods when one of them gets longer or shorter. Days are plain "yyyy-MM-dd". */
import { addDaysToDay, type DayString, daysBetween, dayStringInZone } from '@/common/days/calendar-days';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

export interface PeriodDays {
  startDate: DayString;
  expirationDate: DayString;
}

const startingAfter = <Period extends PeriodDays>(periods: readonly Period[], { startDate }: PeriodDays): Period[] =>
  periods.filter((other) => other.startDate > startDate).sort((a, b) => a.startDate.localeCompare(b.startDate));

/** The period and the renewals that follow it without a free day, the last day of them all, and the period after that. */
export function runFrom<Period extends PeriodDays>(periods: readonly Period[], first: Period) {
  const run = [first];
  let lastDay = first.expirationDate;
  for (const period of startingAfter(periods, first)) {
    if (period.startDate > addDaysToDay(lastDay, 1)) return { run, lastDay, next: period };
    run.push(period);
    if (period.expirationDate > lastDay) lastDay = period.expirationDate;
  }
  return { run, lastDay, next: null };
}

/** The periods that move when the end of one does: none that was bought after it changes its length. */
export function movedPeriods<Period extends PeriodDays>(periods: readonly Period[], period: Period, days: number) {
  const shifted = (one: Period, start: number, end: number): Period => ({
    ...one,
    startDate: addDaysToDay(one.startDate, start),
    expirationDate: addDaysToDay(one.expirationDate, end),
  });
  const { run, lastDay } = runFrom(periods, period);
  const moved = run.map((one) => shifted(one, one === period ? 0 : days, days));
  const after = addDaysToDay(lastDay, days);

  // A prepaid period that the run now reaches begins after it.
  let taken = after;
  for (const later of startingAfter(periods, period).slice(run.length - 1)) {
    const overlap = daysBetween(later.startDate, taken) + 1;
    if (overlap <= 0) break;
    const next = shifted(later, overlap, overlap);
    taken = next.expirationDate;
    moved.push(next);
  }
  return { moved, before: lastDay, after };
}

interface FrozenPeriod {
  startDate: DayString;
  frozenAt: string | null;
  frozenUntil: string | null;
}

/** The days of the period that its freeze holds back, both included. They come back when it ends. */
export function pauseOf({ startDate, frozenAt, frozenUntil }: FrozenPeriod, zone: string) {
  const instant = leerMarcaDeTiempo(frozenAt);
  const frozenOn = instant === null ? startDate : dayStringInZone(instant, zone);
  const since = frozenOn > startDate ? frozenOn : startDate;
  const until = frozenUntil?.slice(0, 10) ?? null;
  return { since, until, days: until === null ? 0 : Math.max(0, daysBetween(since, until) + 1) };
}
