/** A member's visit counters. */
import { addDaysToDay } from '@/common/days/calendar-days';
import { members } from '@main/powersync/tables/members.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { Row, RowOf } from '../core/rows';

/** Visits are counted by day: several entries on one day are one visit. */
export function countVisit(keeper: Bookkeeper, { user_id, entry_time }: Row): void {
  const { store, session } = keeper;
  const member = store.get<RowOf<typeof members>>(
    'SELECT * FROM members WHERE user_id = ? AND gym_id = ? AND deleted_at IS NULL',
    user_id ?? null,
    session.gymId,
  );
  if (!member) return;
  const entry = String(entry_time);
  // Entries made without a connection arrive late and out of order.
  if (member.last_access_at && member.last_access_at >= entry) return;
  const dayOf = (instant: string) => gymDay(keeper, Date.parse(instant));
  const last = member.last_check_in && dayOf(member.last_check_in);
  const today = dayOf(entry);
  const isNewDay = last !== today;
  const streak = !isNewDay
    ? member.check_in_streak!
    : last === addDaysToDay(today, -1)
      ? member.check_in_streak! + 1
      : 1;
  store.update(members, member.id, {
    last_access_at: entry,
    last_check_in: entry,
    total_check_ins: member.total_check_ins! + Number(isNewDay),
    check_in_streak: streak,
    max_check_in_streak: Math.max(streak, member.max_check_in_streak!),
  });
}
