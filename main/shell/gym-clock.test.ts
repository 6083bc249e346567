/*
 * Runs the gym clock's own queries on an in-memory SQLite database that plays the replica. The
 * clock takes its time from `time`, and each query it sends raises `reads`; both start afresh with
 * the database before every test. The tests change the gym's zone behind the clock's back, and the
 * zone that comes back tells whether it was read again or remembered.
 */
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { createGymClock, GYM_TIME_ZONE_CACHE_MS } from './gym-clock';

const DEFAULT = 'America/Mexico_City';

let db: Database.Database;
let time: number;
let reads: number;

beforeEach(() => {
  db = new Database(':memory:');
  // The deleted gym comes first, so a query that overlooked `deleted_at` could answer Madrid. The
  // two branches cross the cases: a deleted one of the open gym, and a live one of the deleted
  // gym.
  db.exec(`
    CREATE TABLE "GYMS" (id TEXT, timezone TEXT, deleted_at TEXT);
    CREATE TABLE "BRANCHES" (id TEXT, gym_id TEXT, deleted_at TEXT);
    INSERT INTO "GYMS" VALUES ('closed', 'Europe/Madrid', '2020-01-01'), ('g', 'America/Tijuana', NULL);
    INSERT INTO "BRANCHES" VALUES ('removed branch', 'g', '2024-01-01'), ('of closed gym', 'closed', NULL);
  `);
  [time, reads] = [1_000_000, 0];
});
afterEach(() => db.close());

const newClock = () =>
  createGymClock({
    async replicaGetOptional(sql, params = []) {
      reads++;
      // `get` answers undefined when no row matches, while the clock is promised null.
      return (db.prepare(sql).get(params) as Record<string, unknown> | undefined) ?? null;
    },
    now: () => time,
  });

const moveGymTo = (zone: string | null) => db.prepare(`UPDATE "GYMS" SET timezone = ? WHERE id = 'g'`).run(zone);

test('the zone is read once in five minutes, or when asked fresh', async () => {
  const clock = newClock();
  expect([await clock.gymTimeZone(), await clock.gymTimeZoneIfRead()]).toEqual(['America/Tijuana', 'America/Tijuana']);
  moveGymTo('America/Cancun');
  expect(await clock.gymTimeZone()).toBe('America/Tijuana');
  expect(reads).toBe(1);
  expect(await clock.gymTimeZone({ fresca: true })).toBe('America/Cancun');

  moveGymTo('America/Hermosillo');
  // Exactly at the expiry nothing is left of the entry, and 0 no longer counts as valid.
  time += GYM_TIME_ZONE_CACHE_MS;
  expect(await clock.gymTimeZone()).toBe('America/Hermosillo');

  moveGymTo('America/Cancun');
  // The entry now seems to have a day and five minutes left. Without the upper limit on that span,
  // Hermosillo would be answered until the clock caught up.
  time -= DAY_MS; // someone set the computer's clock back
  expect(await clock.gymTimeZone()).toBe('America/Cancun');
});

test('a replica that fails leaves the last zone read, however old, else the default', async () => {
  const clock = newClock();
  await clock.gymTimeZone();
  db.exec('DROP TABLE "GYMS"');
  // Past the expiry, so the answer comes from the failed read's fallback and not from a valid
  // entry.
  time += 10 * GYM_TIME_ZONE_CACHE_MS;
  expect([await clock.gymTimeZone(), await clock.branchTimeZone('b')]).toEqual(['America/Tijuana', 'America/Tijuana']);

  const startedWithoutReplica = newClock();
  expect(await startedWithoutReplica.gymTimeZone()).toBe(DEFAULT);
  expect(await startedWithoutReplica.gymTimeZoneIfRead()).toBeNull();
});

test('the default stands in for a zone that is no region, but never counts as read', async () => {
  moveGymTo('UTC');
  const clock = newClock();
  expect([await clock.gymTimeZone(), await clock.gymTimeZoneIfRead()]).toEqual([DEFAULT, null]);
  // One query for both questions: the default is cached as well, marked as not read because it
  // differs from the stored `UTC`.
  expect(reads).toBe(1);

  db.exec('DELETE FROM "GYMS"');
  expect(await newClock().gymTimeZoneIfRead()).toBeNull();
});

test("a branch has its own gym's zone", async () => {
  const clock = newClock();
  // Caches Tijuana, which tells the two paths apart below: Cancun can only come from the branch's
  // own query, Tijuana only from the fallback.
  await clock.gymTimeZone();
  moveGymTo('America/Cancun');
  expect(await clock.branchTimeZone('removed branch')).toBe('America/Cancun');
  for (const branch of ['of closed gym', 'unknown', '', null])
    expect(await clock.branchTimeZone(branch)).toBe('America/Tijuana');

  // The branch's row is still found, so its empty zone becomes the default instead of the cached
  // Tijuana.
  moveGymTo(null);
  expect(await clock.branchTimeZone('removed branch')).toBe(DEFAULT);
});
