/** Makes a membership period longer or shorter without changing the length of those that were bought after it. */
import { addDaysToDay, type DayString } from '@/common/days/calendar-days';
import { movedPeriods, pauseOf } from '@/common/rules/membership/period-moves';
import { membershipHistory } from '@main/powersync/tables/members.tables';
import type { MembershipPeriod } from '@main/powersync/tables/row-types';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay, gymZone } from '../core/gym-days';
import type { RowOf } from '../core/rows';

type PeriodRow = RowOf<typeof membershipHistory>;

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
  const { moved, before, after } = movedPeriods(periods, period, days);
  for (const { id, startDate, expirationDate, status } of moved)
    keeper.store.update(membershipHistory, id, {
      start_date: startDate,
      expiration_date: expirationDate,
      // `projectMember` marks those that have ended.
      ...(status === 'EXPIRED' && expirationDate >= today && { status: 'ACTIVE' }),
    });
  return { before, after };
}

/** How many days of the period a freeze held back, its last day included. They come back when it ends. */
export function pausedDays(
  keeper: Bookkeeper,
  { start_date, frozen_at, frozen_until }: Pick<PeriodRow, 'start_date' | 'frozen_at' | 'frozen_until'>,
): number {
  if (!frozen_until) return 0;
  return pauseOf({ startDate: start_date!, frozenAt: frozen_at, frozenUntil: frozen_until }, gymZone(keeper)).days;
}
