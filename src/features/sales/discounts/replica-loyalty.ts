/** A member's loyalty as the server last sent it. */
import type { DayString } from '@/common/days/calendar-days';
import { readRow, readRows } from '@/common/replica/read-rows';
import { streakOn } from '@/common/rules/discounts/loyalty-offers';
import { LOYALTY_SETTINGS_SQL, loyaltySettingsOf } from '@/common/rules/loyalty/loyalty-settings';
import { ACTIVE_LOYALTY_TIERS_SQL, loyaltyTierOf } from '@/features/engagement/loyalty/public/use-loyalty-config';

/**
 * The months are typed as never null because the query below drops members without them; the other
 * nullable columns are not filtered and can arrive empty.
 */
interface MemberRow {
  gym_id: string;
  loyalty_months: number;
  loyalty_renew_by: DayString | null;
  preferred_branch_id: string | null;
  current_membership_id: string | null;
}

/**
 * The unary plus signs keep SQLite from using an index on those columns, so the lookup goes by
 * `id`.
 */
const COUNTED_MEMBER_SQL = `SELECT gym_id, loyalty_months, loyalty_renew_by, preferred_branch_id, current_membership_id
  FROM members WHERE id = ? AND +deleted_at IS NULL
    AND +gym_id IS NOT NULL AND +loyalty_months IS NOT NULL AND +loyalty_computed_at IS NOT NULL`;

/** Null for a member whose months the server hasn't counted yet. Throws when a read fails. */
export async function readReplicaLoyalty(memberId: string, today: DayString) {
  const member = await readRow<MemberRow>(COUNTED_MEMBER_SQL, [memberId]);
  if (!member) return null;
  // The settings are looked up by the member's gym, so this has to wait for the member row. The
  // two reads don't depend on each other and run together; if either fails, the whole call
  // rejects.
  const [settings, tiers] = await Promise.all([
    readRow(LOYALTY_SETTINGS_SQL, [member.gym_id]),
    readRows(ACTIVE_LOYALTY_TIERS_SQL),
  ]);
  // The streak is worked out for the given `today`, so a result kept past that day may no longer
  // hold.
  return {
    programme: { enabled: loyaltySettingsOf(settings).enabled, tiers: tiers.map(loyaltyTierOf) },
    streak: streakOn(today, { months: member.loyalty_months, renewBy: member.loyalty_renew_by }),
    branchId: member.preferred_branch_id,
    planId: member.current_membership_id,
  };
}
