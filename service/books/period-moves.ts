/** Makes a membership period longer or shorter without changing the length of those that were bought after it. */
import { addDaysToDay, type DayString, daysBetween } from '@/common/days/calendar-days';
import { membershipHistory } from '@main/powersync/tables/members.tables';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { RowOf } from '../core/rows';

type PeriodRow = RowOf<typeof membershipHistory>;

const startingAfter = (periods: readonly MembershipPeriod[], { startDate }: MembershipPeriod) =>
  periods.filter((other) => other.startDate > startDate).sort((a, b) => a.startDate.localeCompare(b.startDate));

/** The period and the renewals that follow it without a free day, the last day of them all, and the period after that. */
export function runFrom(periods: readonly MembershipPeriod[], first: MembershipPeriod) {
  const run = [first];
  let lastDay = first.expirationDate;
  for (const period of startingAfter(periods, first)) {
    if (period.startDate > addDaysToDay(lastDay, 1)) return { run, lastDay, next: period };
    run.push(period);
    if (period.expirationDate > lastDay) lastDay = period.expirationDate;
  }
  return { run, lastDay, next: null };
}

/** A period keeps at least its first day. */
export const canMoveEnd = ({ startDate, expirationDate }: MembershipPeriod, days: number): boolean =>
  addDaysToDay(expirationDate, days) >= startDate;

export interface MovedEnd {
  before: DayString;
  after: DayString;
}

/** `periods` are all of the member's that stand. Answers how the last day of the period's run moved. */
export function movePeriodEnd(
  keeper: Bookkeeper,
  periods: readonly MembershipPeriod[],
  period: MembershipPeriod,
  days: number,
): MovedEnd {
  const today = gymDay(keeper);
  function move({ id, startDate, expirationDate, status }: MembershipPeriod, start: number, end: number) {
    const expiration_date = addDaysToDay(expirationDate, end);
    keeper.store.update(membershipHistory, id, {
      start_date: addDaysToDay(startDate, start),
      expiration_date,
      // `projectMember` marks those that have ended.
      ...(status === 'EXPIRED' && expiration_date >= today && { status: 'ACTIVE' }),
    });
    return expiration_date;
  }

  const { run, lastDay } = runFrom(periods, period);
  for (const next of run) move(next, next === period ? 0 : days, days);
  const after = addDaysToDay(lastDay, days);

  // A prepaid period that the run now reaches begins after it.
  let taken = after;
  for (const later of startingAfter(periods, period).slice(run.length - 1)) {
    const overlap = daysBetween(later.startDate, taken) + 1;
    if (overlap <= 0) break;
    taken = move(later, overlap, overlap);
  }
  return { before: lastDay, after };
}

/** How many days of the period a freeze held back, its last day included. They come back when it ends. */
export function pausedDays(
  keeper: Bookkeeper,
  { start_date, frozen_at, frozen_until }: Pick<PeriodRow, 'start_date' | 'frozen_at' | 'frozen_until'>,
): number {
  if (!frozen_until) return 0;
  const frozenOn = frozen_at ? gymDay(keeper, Date.parse(frozen_at)) : start_date!;
  const since = frozenOn > start_date! ? frozenOn : start_date!;
  return Math.max(0, daysBetween(since, frozen_until.slice(0, 10)) + 1);
}
