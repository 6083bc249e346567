/** The end of frozen memberships: their paused days come back. */
import { membershipHistory } from '@main/powersync/tables/members.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import { periodsOf, projectMember } from './memberships';
import { movePeriodEnd, pausedDays } from './period-moves';

/** Runs by itself, for freezes that ended before today: no request asks for it. */
export function endFreezes(keeper: Bookkeeper): void {
  const { store, session } = keeper;
  const ended = store.all<RowOf<typeof membershipHistory>>(
    `SELECT * FROM "MEMBERSHIP_HISTORY"
     WHERE gym_id = ? AND status = 'FROZEN' AND deleted_at IS NULL AND substr(frozen_until, 1, 10) < ?`,
    session.gymId,
    gymDay(keeper),
  );
  for (const row of ended) {
    store.update(membershipHistory, row.id, { status: 'ACTIVE' });
    const periods = periodsOf(keeper, row.user_id!);
    const period = periods.find(({ id }) => id === row.id);
    if (period) movePeriodEnd(keeper, periods, period, pausedDays(keeper, row));
    projectMember(keeper, row.user_id!);
  }
}
