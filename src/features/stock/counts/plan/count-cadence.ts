/** How the gym's last count stands against the cadence that it has set itself. */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
import type { CountPolicy } from '@/common/rules/counts/count-policy';
import { countOf } from '@/common/text/counts';

/**
 * DUE is lateness within the grace days and OVERDUE is lateness beyond them. DUE_TODAY holds on
 * the exact day only.
 */
export type CountCadenceStatus = 'DISABLED' | 'NEVER_COUNTED' | 'ON_TRACK' | 'DUE_TODAY' | 'DUE' | 'OVERDUE';

export interface CountCadence {
  status: CountCadenceStatus;
  lastCountedOn: DayString | null;
  lastCountedByName: string | null;
  /**
   * Null together with daysOverdue and daysSinceLastCount, when counts are disabled or none was
   * ever made.
   */
  nextDueOn: DayString | null;
  /** Negative while the next count isn't due. */
  daysOverdue: number | null;
  daysSinceLastCount: number | null;
  tone: 'neutral' | 'warning' | 'danger';
  headline: string;
}

interface LastCount {
  lastCountedOnLocal: DayString | null;
  lastCountedByName: string | null;
  todayLocal: DayString;
  policy: Pick<CountPolicy, 'cadenceDays' | 'graceDays' | 'isEnabled'>;
}

/**
 * The switch is tested before the missing count, so a gym with periodic counts turned off gets no
 * warning that it has never counted.
 */
export function computeCountCadence(input: LastCount): CountCadence {
  const { lastCountedOnLocal: lastCountedOn, lastCountedByName, todayLocal, policy } = input;
  const unknown = { nextDueOn: null, daysOverdue: null, daysSinceLastCount: null };
  if (!policy.isEnabled) {
    const headline = 'Los conteos periódicos están desactivados';
    return { status: 'DISABLED', tone: 'neutral', headline, lastCountedOn, lastCountedByName, ...unknown };
  }
  if (!lastCountedOn) {
    const headline = 'Nunca se ha hecho un conteo';
    // A name that arrives without a day is dropped, so the two fields are null together.
    const nobody = { lastCountedOn: null, lastCountedByName: null };
    return { status: 'NEVER_COUNTED', tone: 'warning', headline, ...nobody, ...unknown };
  }
  // Counted on 1 April with a cadence of 7 days, the next count is due on 8 April. On 10 April
  // daysOverdue is 2 and daysSinceLastCount is 9.
  const nextDueOn = addDaysToDay(lastCountedOn, policy.cadenceDays);
  const daysOverdue = daysBetween(nextDueOn, todayLocal);
  return {
    ...standingOf(daysOverdue, policy.graceDays),
    lastCountedOn,
    lastCountedByName,
    nextDueOn,
    daysOverdue,
    daysSinceLastCount: daysBetween(lastCountedOn, todayLocal),
  };
}

function standingOf(daysOverdue: number, graceDays: number): Pick<CountCadence, 'status' | 'tone' | 'headline'> {
  // Zero is settled first, so the text below speaks of at least one day and the sign alone tells
  // early from late.
  if (daysOverdue === 0) return { status: 'DUE_TODAY', tone: 'warning', headline: 'Hoy toca conteo' };
  const days = countOf(Math.abs(daysOverdue), 'día', 'días');
  if (daysOverdue < 0) {
    return { status: 'ON_TRACK', tone: 'neutral', headline: `Al día. El próximo conteo toca en ${days}` };
  }
  const headline = `El conteo lleva ${days} de retraso`;
  // The last grace day is still DUE: with 2 grace days, 2 days late is a warning and 3 are a
  // danger.
  return daysOverdue <= graceDays
    ? { status: 'DUE', tone: 'warning', headline }
    : { status: 'OVERDUE', tone: 'danger', headline };
}
