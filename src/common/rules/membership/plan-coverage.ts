/**
 * Which of a member's plans covers a day: what it includes is decided by the day of the class or the appointment, not by
 * the plan that was bought last.
 */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
import { compareInstants } from '@/common/days/timestamps';
import type { RecordOf } from '@main/powersync/tables/define-table';
import type { membershipHistory } from '@main/powersync/tables/members.tables';
import { normalizeDay } from './membership-coverage';
import { movedPeriods, pauseOf } from './period-moves';

export type PlanPeriod = Pick<
  RecordOf<typeof membershipHistory>,
  'id' | 'membershipId' | 'startDate' | 'expirationDate' | 'status' | 'createdAt' | 'frozenAt' | 'frozenUntil'
>;

/** An expired period covered its days, too. */
const COVERS: readonly string[] = ['ACTIVE', 'EXPIRED', 'FROZEN'] satisfies PlanPeriod['status'][];

/**
 * The period that covers the day, in the days that it will have by then: after a freeze, it and what follows it end later.
 * Null for a day that none covers, or that a freeze holds back.
 */
export function periodCovering(
  periods: readonly PlanPeriod[],
  day: DayString,
  zone: string,
): (PlanPeriod & { startDate: DayString }) | null {
  let standing = periods.flatMap((period) => {
    const [startDate, expirationDate] = [normalizeDay(period.startDate), normalizeDay(period.expirationDate)];
    return startDate && expirationDate && COVERS.includes(period.status)
      ? [{ ...period, startDate, expirationDate }]
      : [];
  });
  for (const { id } of standing.filter(({ status }) => status === 'FROZEN')) {
    const frozen = standing.find((period) => period.id === id)!;
    const { since, until, days } = pauseOf(frozen, zone);
    if (day < since) continue;
    if (until === null || day <= until) {
      // Once its dates are over, it holds back nothing else, as at the door.
      if (day <= frozen.expirationDate) return null;
      continue;
    }
    const moved = new Map(movedPeriods(standing, frozen, days).moved.map((period) => [period.id, period]));
    standing = standing.map((period) => moved.get(period.id) ?? period);
  }
  const covering = standing.filter(({ startDate, expirationDate }) => startDate <= day && day <= expirationDate);
  return (
    covering.toSorted(
      (a, b) => b.startDate.localeCompare(a.startDate) || compareInstants(b.createdAt, a.createdAt),
    )[0] ?? null
  );
}

/** As long as a month's membership lasts, both days included. */
const ALLOWANCE_DAYS = 31;

/** In a longer period the monthly allowance starts again each month. A freeze makes its month longer, not the allowance. */
export function allowancePeriod(
  {
    startDate,
    expirationDate,
    frozenAt,
    frozenUntil,
  }: Omit<PlanPeriod, 'id' | 'membershipId' | 'status' | 'createdAt'>,
  day: DayString,
  zone: string,
) {
  const pause = pauseOf({ startDate, frozenAt, frozenUntil }, zone);
  /** Without counting the paused days. */
  const dayAfter = (days: number) => {
    const at = addDaysToDay(startDate, days);
    return at < pause.since ? at : addDaysToDay(at, pause.days);
  };
  const elapsed = daysBetween(startDate, day) - (day < pause.since ? 0 : pause.days);
  const first = Math.max(0, Math.floor(elapsed / ALLOWANCE_DAYS)) * ALLOWANCE_DAYS;
  const end = dayAfter(first + ALLOWANCE_DAYS - 1);
  const periodEnd = end < expirationDate ? end : expirationDate;
  return { periodStart: dayAfter(first), periodEnd, renewalDate: addDaysToDay(periodEnd, 1) };
}

export type AllowancePeriod = ReturnType<typeof allowancePeriod>;
