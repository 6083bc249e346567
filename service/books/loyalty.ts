/** A member's consecutive paid months, counted from the membership periods. */
import { addDaysToDay, daysBetween, type DayString } from '@/common/days/calendar-days';
import { LOYALTY_SETTINGS_SQL, type LoyaltySettings, loyaltySettingsOf } from '@/common/rules/loyalty/loyalty-settings';
import { members, membershipHistory } from '@main/powersync/tables/members.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { RowOf } from '../core/rows';
import { pausedDays } from './period-moves';

const DAYS_PER_MONTH = 30;

export interface LoyaltyStreak {
  /** The months that count at the member's next purchase. */
  months: number;
  /** The last day on which a renewal keeps them; null once it has passed. */
  renewBy: DayString | null;
}

const NO_STREAK: LoyaltyStreak = { months: 0, renewBy: null };

export const loyaltySettings = ({ store, session }: Bookkeeper): LoyaltySettings =>
  loyaltySettingsOf(store.get(LOYALTY_SETTINGS_SQL, session.gymId));

function streakOf(keeper: Bookkeeper, userId: string, graceDays: number, today: DayString): LoyaltyStreak {
  const periods = keeper.store.all<RowOf<typeof membershipHistory> & { adjusted: number }>(
    `SELECT h.*,
       (SELECT TOTAL(days) FROM membership_adjustments a
        WHERE a.user_id = h.user_id AND a.subscription_id = h.id AND a.reverted_at IS NULL AND a.deleted_at IS NULL) AS adjusted
     FROM "MEMBERSHIP_HISTORY" h LEFT JOIN sales s ON s.id = h.sale_id
     WHERE h.user_id = ? AND h.expiration_date IS NOT NULL AND h.deleted_at IS NULL AND COALESCE(s.status, '') <> 'CANCELLED'
     ORDER BY h.start_date DESC`,
    userId,
  );
  const [latest] = periods;
  if (!latest) return NO_STREAK;
  const renewBy = addDaysToDay(latest.expiration_date!, graceDays);
  if (renewBy < today) return NO_STREAK;
  // A renewal in time starts on the day after the last one, also in a gym without grace days.
  const longestGap = Math.max(graceDays, 1);
  let [since, days] = [latest.start_date!, 0];
  for (const period of periods) {
    const { start_date: first, expiration_date: last, adjusted, status } = period;
    if (daysBetween(last!, since) > longestGap) break;
    since = first!;
    // Days that were given, taken or paused move the day to renew by, but don't change what was paid.
    days += daysBetween(since, last!) - adjusted - (status === 'FROZEN' ? 0 : pausedDays(keeper, period));
  }
  return { months: Math.floor(days / DAYS_PER_MONTH), renewBy };
}

/** As of the keeper's today. The months are counted also while the programme is off. */
export const loyaltyStreak = (keeper: Bookkeeper, userId: string): LoyaltyStreak =>
  streakOf(keeper, userId, loyaltySettings(keeper).gracePeriodDays, gymDay(keeper));

export const loyaltyColumns = ({ clock }: Bookkeeper, { months, renewBy }: LoyaltyStreak) => ({
  loyalty_months: months,
  loyalty_renew_by: renewBy,
  loyalty_computed_at: clock.iso(),
});

/** After the grace days changed. Rows that stay the same are left alone, so that they don't sync again. */
export function recountLoyalty(keeper: Bookkeeper): void {
  const { store, session } = keeper;
  const { gracePeriodDays } = loyaltySettings(keeper);
  const today = gymDay(keeper);
  const all = store.all<Pick<RowOf<typeof members>, 'id' | 'user_id' | 'loyalty_months' | 'loyalty_renew_by'>>(
    `SELECT id, user_id, loyalty_months, loyalty_renew_by FROM members
     WHERE gym_id = ? AND user_id IS NOT NULL AND deleted_at IS NULL`,
    session.gymId,
  );
  for (const member of all) {
    const streak = streakOf(keeper, member.user_id!, gracePeriodDays, today);
    if (streak.months !== member.loyalty_months || streak.renewBy !== member.loyalty_renew_by)
      store.update(members, member.id, loyaltyColumns(keeper, streak));
  }
}

/** Takes the months from those whose last day to renew has passed; no request does that. */
export function endLapsedStreaks(keeper: Bookkeeper): void {
  const lapsed = keeper.store.all<{ id: string }>(
    'SELECT id FROM members WHERE gym_id = ? AND deleted_at IS NULL AND loyalty_renew_by < ?',
    keeper.session.gymId,
    gymDay(keeper),
  );
  for (const { id } of lapsed) keeper.store.update(members, id, loyaltyColumns(keeper, NO_STREAK));
}
