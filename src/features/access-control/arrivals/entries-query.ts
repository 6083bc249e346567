/** Which entries the report needs: of 29 days only today's, the typical ones, and those who may still be inside. */
import { addDaysToDay, dayBoundsInZone, type DayString, zonedDayStartUtc } from '@/common/days/calendar-days';
import type { ClauseWithParams } from '@/common/days/day-clauses';
import { instanteDesde, instanteEnRango } from '@/common/days/instant-clauses';
import { MINUTE_MS } from '@/common/days/time-zones';
import { placeholders } from '@/common/text/sql-lists';
import { COUNTED_TYPES, PRESENCE_WINDOW_MINUTES, typicalDaysOf } from './compute-arrivals';

/**
 * The "+" keeps SQLite from every index but the one on the time: the others would lead it through years of entries. The
 * time comes first, since its index holds it: of the entries that it excludes, the stored JSON is never read.
 */
const entriesAt = (time: string) => `SELECT entry_time, user_id, access_type FROM "GYM_ACCESS_LOGS"
  WHERE ${time} AND +branch_id = ? AND +deleted_at IS NULL AND +access_type IN (${placeholders(COUNTED_TYPES)})`;

function latestEntries(day: DayString, zone: string): ClauseWithParams {
  const since = zonedDayStartUtc(day, zone) - PRESENCE_WINDOW_MINUTES * MINUTE_MS;
  return instanteDesde('entry_time', new Date(since).toISOString());
}

function entriesOf(day: DayString, zone: string): ClauseWithParams {
  const { startOfDay, endOfDay } = dayBoundsInZone(day, zone);
  return instanteEnRango('entry_time', startOfDay, endOfDay);
}

export function entriesQuery(branchId: string, day: DayString, zone: string) {
  const typicalDays = typicalDaysOf(day);
  const wanted = [latestEntries(day, zone), ...typicalDays.map((typical) => entriesOf(typical, zone))];
  const afterFirst = dayBoundsInZone(addDaysToDay(typicalDays.at(-1)!, 1), zone).startOfDay;
  const since = instanteDesde('entry_time', afterFirst);
  // One entry of the other days tells a quiet branch from one that has no terminal.
  const other = {
    clause: `${since.clause} AND NOT (${wanted.map(({ clause }) => clause).join(' OR ')})`,
    params: [...since.params, ...wanted.flatMap(({ params }) => params)],
  };
  const parts = [...wanted, other];
  return {
    sql: `${wanted.map(({ clause }) => entriesAt(clause)).join(' UNION ALL ')}
      UNION ALL SELECT * FROM (${entriesAt(other.clause)} LIMIT 1)`,
    params: parts.flatMap(({ params }) => [...params, branchId, ...COUNTED_TYPES]),
  };
}
