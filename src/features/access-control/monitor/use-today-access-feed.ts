/** Today's entries, newest first, live from the replica. The day is this computer's, like the clock beside the list. */
import { useClockTick } from '@/common/clock/use-clock-tick';
import { dayBoundsInZone, dayStringInZone } from '@/common/days/calendar-days';
import { expresionDeInstante, instanteDesde } from '@/common/days/instant-clauses';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { userIdsSql } from '@/common/people/people-search';
import { USER_FULL_NAME_SQL } from '@/common/people/user-columns';
import { QUERY_KEYS } from '@/common/query-keys';
import { useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { globContaining } from '@/common/text/search';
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

/** Of a full feed nobody knows who came before its rows. */
export const FEED_LIMIT = 300;

/** The "+" keeps SQLite on the index of the time: any other would lead it through years of entries. */
const accessFeedSql = (condition: string) => `
  SELECT l.id, l.entered_at, l.access_type, l.user_id, l.visitor_name, u.profile_picture_url,
    u.name || coalesce(' ' || nullif(u.last_name, ''), '') AS member_name,
    m.id AS member_id, m.member_number, m.membership_expiration_date, m.membership_status
  FROM (
    SELECT id, ${expresionDeInstante('entry_time')} AS entered_at, access_type, user_id, visitor_name
    FROM "GYM_ACCESS_LOGS" WHERE +deleted_at IS NULL AND ${condition}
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

/** Who has that word in their name or member number, as in `selectEntries`. The three inner reads need only an index. */
const HAS_WORD = `(+user_id IN (${userIdsSql(`${USER_FULL_NAME_SQL} GLOB ?`)})
  OR +user_id IN (SELECT user_id FROM members
    WHERE member_number IN (SELECT member_number FROM members WHERE member_number GLOB ?))
  OR visitor_name GLOB ?)`;

function useTodayEntries(search: string, isEnabled: boolean) {
  const day = dayStringInZone(useClockTick(60_000));
  const words = search.split(/\s+/).filter(Boolean);
  const since = instanteDesde('entry_time', dayBoundsInZone(day).startOfDay);
  const { gymId } = useGymContext();
  return useRows(
    [...QUERY_KEYS.ACCESS_LOGS.BY_DAY(day), ...words],
    accessFeedSql([since.clause, ...words.map(() => HAS_WORD)].join(' AND ')),
    [...since.params, ...words.map(globContaining).flatMap((pattern) => [pattern, pattern, pattern])],
    { transform: feedRowOf, enabled: gymId !== null && isEnabled },
  );
}

export const useTodayAccessFeed = () => useTodayEntries('', true);

/** Finds also who came before the rows of a full feed; the newest of them, if they are many. */
export const useTodayAccessSearch = (search: string, isFeedFull: boolean) =>
  useTodayEntries(search, isFeedFull && search !== '');

/** Keeps the feed in the cache, so that a monitor opens with its rows. */
export function AccessFeedMount() {
  useTodayAccessFeed();
  return null;
}
