/** Today's entries, newest first, live from the replica. The day is this computer's, like the clock beside the list. */
import { useClockTick } from '@/common/clock/use-clock-tick';
import { dayBoundsInZone, dayStringInZone } from '@/common/days/calendar-days';
import { expresionDeInstante, instanteDesde } from '@/common/days/instant-clauses';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { AccessType } from '@main/bridge/types/door.types';
import { ACCESS_TYPES } from '@main/powersync/tables/enums';

export interface TodayAccessRow {
  id: string;
  /** Milliseconds since the epoch. */
  entryAt: number | null;
  accessType: AccessType;
  /** Null for a visitor. */
  userId: string | null;
  memberId: string | null;
  memberName: string;
  memberNumber: string | null;
  profilePictureUrl: string | null;
  membershipExpirationDate: string | null;
  membershipStatus: string | null;
}

const FEED_LIMIT = 300;

/** The "+" keeps SQLite from reading every live row through the index on `deleted_at`. */
const accessFeedSql = (sinceMidnight: string) => `
  SELECT l.id, l.entered_at, l.access_type, l.user_id, l.visitor_name, u.profile_picture_url,
    u.name || coalesce(' ' || nullif(u.last_name, ''), '') AS member_name,
    m.id AS member_id, m.member_number, m.membership_expiration_date, m.membership_status
  FROM (
    SELECT id, ${expresionDeInstante('entry_time')} AS entered_at, access_type, user_id, visitor_name
    FROM "GYM_ACCESS_LOGS" WHERE +deleted_at IS NULL AND ${sinceMidnight}
    ORDER BY entered_at DESC LIMIT ${FEED_LIMIT}
  ) l
  LEFT JOIN "USERS" u ON u.id = l.user_id
  LEFT JOIN members m ON m.id = (
    SELECT own.id FROM members own WHERE own.user_id = l.user_id AND +own.deleted_at IS NULL
    ORDER BY ${expresionDeInstante('own.created_at', 'DESC')} LIMIT 1)
  ORDER BY l.entered_at DESC`;

function feedRowOf(stored: SqlRow): TodayAccessRow {
  const text = (column: string) => stored[column] as string | null;
  return {
    id: stored.id as string,
    entryAt: leerMarcaDeTiempo(text('entered_at')),
    accessType: ACCESS_TYPES.find((type) => type === stored.access_type) ?? 'MEMBERSHIP',
    userId: text('user_id'),
    memberId: text('member_id'),
    memberName: text('member_name')?.trim() || text('visitor_name')?.trim() || 'Sin nombre',
    memberNumber: text('member_number'),
    profilePictureUrl: text('profile_picture_url'),
    membershipExpirationDate: text('membership_expiration_date'),
    membershipStatus: text('membership_status'),
  };
}

export const FEED_FAILED_TEXT = 'Falló la lectura de accesos al gimnasio';

export function useTodayAccessFeed() {
  const day = dayStringInZone(useClockTick(60_000));
  const { clause, params } = instanteDesde('entry_time', dayBoundsInZone(day).startOfDay);
  const { gymId } = useGymContext();
  return useRows(QUERY_KEYS.ACCESS_LOGS.BY_DAY(day), accessFeedSql(clause), params, {
    transform: feedRowOf,
    enabled: gymId !== null,
  });
}

/** Keeps the feed in the cache, so that a monitor opens with its rows. */
export function AccessFeedMount() {
  useTodayAccessFeed();
  return null;
}
