/*
 * Reads the gym's member figures from the local replica and shapes them into one nested object.
 * One aggregate statement gives all the single figures; four further queries give the
 * distributions and the longest streaks. The flat row of the first is then split into its sections
 * and joined with those lists. The hook at the end ties the result to the gym's time zone and day,
 * so a new day asks for new figures.
 */
import { wrapRead } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { type DayString } from '@/common/days/calendar-days';
import { diaComparado } from '@/common/days/day-clauses';
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { camelizeRow } from '@/common/powersync/rows';
import { QUERY_KEYS } from '@/common/query-keys';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import {
  expiringSoon,
  HAS_NO_MEMBERSHIP,
  IS_EXPIRED,
  MEMBERSHIP_DISTRIBUTION_SQL,
} from '@/features/members/records/public/member-sql';
import { members, memberships } from '@main/powersync/tables/members.tables';
/** The gym's member counts by status, all branches together. */

/** Counts of members that match something are null while there are none at all. */
type Count = number | null;

/**
 * The shape handed to the screens. Fields typed number come from COUNT or are given a 0 by
 * COALESCE, and those typed Count come from a bare SUM.
 */
export interface MembersStats {
  total: number;
  active: Count;
  suspended: Count;
  cancelled: Count;
  averageLevel: number;
  totalXpPoints: number;
  withHealthConditions: Count;
  withMedicalClearance: Count;
  joinedThisMonth: Count;
  joinedThisYear: Count;
  statusDistribution: { status: string; count: number }[];
  levelDistribution: { level: number; count: number }[];
  membershipStats: {
    activeMemberships: Count;
    expiredMemberships: Count;
    withoutMemberships: Count;
    expiringSoon: Count;
    overduePayments: Count;
    membershipDistribution: { membershipName: string; count: number }[];
  };
  checkInStats: {
    totalCheckIns: number;
    averageCheckInsPerMember: number;
    averageWeeklyCheckIns: number;
    membersWithRecentCheckIn: Count;
    topStreaks: { memberNumber: string; streak: number }[];
  };
}

/**
 * Rows that do not match add 0, and so do rows where the clause is NULL, such as a missing
 * health_conditions. SUM over no rows gives NULL, which is where the null in Count comes from. The
 * clause goes in as text, so its values have to be bound separately.
 */
const countIf = (clause: string, name: string) => `SUM(CASE WHEN ${clause} THEN 1 ELSE 0 END) AS ${name}`;

/** Every figure that one pass over the members gives. */
function membersAggregateStatement(today: DayString, now: number) {
  // Dates are cut as text: for 2025-03-10 the first 8 characters are '2025-03-', which gives
  // 2025-03-01.
  const joinedThisMonth = diaComparado('join_date', '>=', `${today.slice(0, 8)}01`);
  // Likewise the first 5 characters, '2025-', give 2025-01-01.
  const joinedThisYear = diaComparado('join_date', '>=', `${today.slice(0, 5)}01-01`);
  const isExpiringSoon = expiringSoon(today);
  const overdue = diaComparado('next_payment_due', '<', today);
  // Seven times 24 hours back from this moment, not from the start of a day, so this figure moves
  // with the clock while the others move with the date.
  const recentCheckIn = instanteDesde('last_check_in', new Date(now - 7 * DAY_MS).toISOString());
  // The params are listed in the order in which their clauses stand in the SQL. Placeholders are
  // matched by position, so moving or adding a clause with values means changing that list in the
  // same way. IS_EXPIRED and HAS_NO_MEMBERSHIP are plain text and bring no values. Deleted members
  // are left out of every figure.
  return {
    sql: `SELECT COUNT(*) AS total,
        ${countIf("status = 'ACTIVE'", 'active')},
        ${countIf("status = 'SUSPENDED'", 'suspended')},
        ${countIf("status = 'CANCELLED'", 'cancelled')},
        COALESCE(AVG(level), 0) AS average_level,
        COALESCE(SUM(total_xp_points), 0) AS total_xp_points,
        ${countIf("health_conditions NOT IN ('', '[]')", 'with_health_conditions')},
        ${countIf('medical_clearance = 1', 'with_medical_clearance')},
        ${countIf(joinedThisMonth.clause, 'joined_this_month')},
        ${countIf(joinedThisYear.clause, 'joined_this_year')},
        ${countIf("membership_status = 'ACTIVE'", 'active_memberships')},
        ${countIf(IS_EXPIRED, 'expired_memberships')},
        ${countIf(HAS_NO_MEMBERSHIP, 'without_memberships')},
        ${countIf(isExpiringSoon.clause, 'expiring_soon')},
        ${countIf(overdue.clause, 'overdue_payments')},
        COALESCE(SUM(total_check_ins), 0) AS total_check_ins,
        COALESCE(AVG(total_check_ins), 0) AS average_check_ins_per_member,
        COALESCE(AVG(average_weekly_check_ins), 0) AS average_weekly_check_ins,
        ${countIf(recentCheckIn.clause, 'members_with_recent_check_in')}
      FROM members m WHERE deleted_at IS NULL`,
    params: [joinedThisMonth, joinedThisYear, isExpiringSoon, overdue, recentCheckIn].flatMap(({ params }) => params),
  };
}

/**
 * The aggregate row once its names are in camel case: all the single figures on one level, without
 * the lists, which come from their own queries. The names must match the SQL aliases, as nothing
 * checks them at run time.
 */
type StatsRow = Omit<MembersStats, 'membershipStats' | 'checkInStats' | `${string}Distribution`> &
  Omit<MembersStats['membershipStats'], 'membershipDistribution'> &
  Omit<MembersStats['checkInStats'], 'topStreaks'>;

async function readMembersStats(today: DayString): Promise<MembersStats> {
  // The day comes from the caller and the instant is taken here, so the seven-day figure is as
  // recent as the read itself.
  const { sql, params } = membersAggregateStatement(today, Date.now());
  // An aggregate without GROUP BY returns one row even when the table is empty, which is why the
  // row is later used without a check.
  const [row] = await readRows(sql, params);

  // One after the other: each takes long, and the list beside the figures must find a free reader.
  const list = async <T>(query: string) => (await readRows(query)).map((one) => camelizeRow<T>(one));
  const membershipDistribution = await list<{ membershipName: string; count: number }>(MEMBERSHIP_DISTRIBUTION_SQL);
  const statusDistribution = await list<{ status: string; count: number }>(
    'SELECT status, COUNT(*) AS count FROM members WHERE deleted_at IS NULL GROUP BY status',
  );
  // Levels that nobody has are missing from the list instead of appearing with a count of 0.
  const levelDistribution = await list<{ level: number; count: number }>(
    'SELECT level, COUNT(*) AS count FROM members WHERE deleted_at IS NULL GROUP BY level ORDER BY level ASC',
  );
  // At most ten, longest first, and none with a streak of zero. The plus sign leaves the value of
  // deleted_at alone but keeps SQLite from using an index for that condition, so the planner can
  // pick its path by the streak instead.
  const topStreaks = await list<{ memberNumber: string; streak: number }>(
    `SELECT member_number, check_in_streak AS streak FROM members
      WHERE +deleted_at IS NULL AND check_in_streak > 0 ORDER BY check_in_streak DESC LIMIT 10`,
  );

  const figures = camelizeRow<StatsRow>(row!);
  // Each destructuring takes out the figures of one section and passes the rest on. A figure added
  // to the SQL and not named here ends up at the top level of the result.
  const { activeMemberships, expiredMemberships, withoutMemberships, expiringSoon, overduePayments, ...others } =
    figures;
  // What remains in ofAccounts is the top level: the total, the account statuses, levels, points,
  // health and joining dates.
  const { totalCheckIns, averageCheckInsPerMember, averageWeeklyCheckIns, membersWithRecentCheckIn, ...ofAccounts } =
    others;
  return {
    ...ofAccounts,
    statusDistribution,
    levelDistribution,
    membershipStats: {
      activeMemberships,
      expiredMemberships,
      withoutMemberships,
      expiringSoon,
      overduePayments,
      membershipDistribution,
    },
    checkInStats: {
      totalCheckIns,
      averageCheckInsPerMember,
      averageWeeklyCheckIns,
      membersWithRecentCheckIn,
      topStreaks,
    },
  };
}

/**
 * The zone and the day are part of the key, so figures kept for yesterday or for another zone are
 * not shown as today's. With enabled false the caller still gets the same kind of result, as the
 * hook itself has to run on every render.
 */
export function useMembersStats({ enabled = true } = {}) {
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  return useReport([...QUERY_KEYS.MEMBERS.STATS(), zone, today], () => readMembersStats(today), {
    tables: [members, memberships],
    enabled,
  });
}

/**
 * The same figures in the form that wrapRead gives. Called without options it passes undefined on,
 * and the default there leaves the reading enabled.
 */
export const useGetMembersStatsQuery = (options?: { enabled?: boolean }) => wrapRead(useMembersStats(options));
