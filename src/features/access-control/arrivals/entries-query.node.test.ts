/*
 * Proves that the narrowed query loses nothing the report needs. The same entries go into an
 * in-memory SQLite table and into an array; `computeAfluencia` runs over what the query reads and
 * over the full array, and the two results must agree. This is tried at several minutes around the
 * edge of the presence window, with a dense month and with single entries at day boundaries.
 */
import Database from 'better-sqlite3';
import { afterAll, expect, test } from 'vitest';
import { dayStringInZone } from '@/common/days/calendar-days';
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { computeAfluencia, type EntryRow } from './compute-arrivals';
import { entriesQuery } from './entries-query';

const ZONE = 'America/Mexico_City';
const MIDNIGHT = Date.parse('2026-03-10T00:00:00-06:00');

const db = new Database(':memory:');
afterAll(() => db.close());
db.exec(
  `CREATE TABLE "GYM_ACCESS_LOGS" (entry_time TEXT, user_id TEXT, access_type TEXT, branch_id TEXT, deleted_at TEXT)`,
);

/** The report from what is read, and from all entries. */
function reportsOf(instants: readonly number[], now: number) {
  // Each fifth row is a nameless day pass; the rest share a small set of ids, so people repeat.
  // Odd rows end in "+00" instead of "Z", which makes the time clauses cope with both spellings.
  const all = instants.map((instant, at): EntryRow => ({
    entryTime: new Date(instant).toISOString().replace('Z', at % 2 ? '+00' : 'Z'),
    userId: at % 5 ? `p${at % 40}` : null,
    accessType: at % 5 ? 'MEMBERSHIP' : 'DAY_PASS',
  }));
  // The table is shared by all calls, so rows of the previous one must go first.
  db.exec('DELETE FROM "GYM_ACCESS_LOGS"');
  const insert = db.prepare(`INSERT INTO "GYM_ACCESS_LOGS" VALUES (?, ?, ?, 'b1', NULL)`);
  for (const { entryTime, userId, accessType } of all) insert.run(entryTime, userId, accessType);
  const dia = dayStringInZone(now, ZONE);
  const { sql, params } = entriesQuery('b1', dia, ZONE);
  const read = db.prepare(`SELECT entry_time AS entryTime, user_id AS userId, access_type AS accessType FROM (${sql})`);
  const [some, every] = [read.all(params) as EntryRow[], all].map((filas) =>
    computeAfluencia({ filas, dia, zona: ZONE, ahora: now }),
  );
  return { some, every };
}

// 89 and 91 lie on either side of the point where the 90-minute window stops reaching into
// yesterday.
test.each([0, 1, 89, 91, 720, 1439])('%i minutes after midnight, the unread entries make no difference', (minutes) => {
  const now = MIDNIGHT + minutes * MINUTE_MS;
  // Starts an hour after `now` and goes back in steps of 23 minutes. 1999 steps are almost 32
  // days, so it passes the oldest day of the report.
  const month = Array.from({ length: 2000 }, (_, at) => now + HOUR_MS - at * 23 * MINUTE_MS);
  const { some, every } = reportsOf(month, now);
  expect(every!.ahoraAprox).toBeGreaterThan(0);
  expect(some).toEqual(every);
  // A single entry decides whether the branch has any.
  for (let day = 0; day <= 30; day++)
    for (const instant of [MIDNIGHT - day * 1440 * MINUTE_MS, MIDNIGHT - day * 1440 * MINUTE_MS - 1]) {
      // The entry falls exactly at a midnight or one millisecond before it, where a range that is
      // off by one would lose it. Both results may be null, which also counts as agreement.
      const alone = reportsOf([instant], now);
      expect(alone.some).toEqual(alone.every);
    }
});
