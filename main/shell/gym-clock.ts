/** The main process's gym clock: the time zone in which the gym's days are counted, read from the replica. */
import { GYM_ZONE_BY_BRANCH_QUERY, GYM_ZONE_QUERY } from '@/common/days/gym-zone-queries';
import { DEFAULT_TIME_ZONE, MINUTE_MS, normalizeTimeZone } from '@/common/days/time-zones';

/** Every door event and member sync asks for the zone, which hardly ever changes. */
export const GYM_TIME_ZONE_CACHE_MS = 5 * MINUTE_MS;

interface GymTimeZoneCache {
  zona: string;
  expiraEn: number;
  /** False while the default stands in for a missing or unusable zone. */
  leida: boolean;
}

export interface GymClockDeps {
  /** One read of the replica: its first row or null; rejects while the replica is closed. */
  replicaGetOptional: (sql: string, params?: readonly string[]) => Promise<Record<string, unknown> | null>;
  now?: () => number;
}

/** No lookup ever fails: before the replica is open, days are counted in the default zone. */
export interface GymClock {
  gymTimeZone(options?: { fresca?: boolean }): Promise<string>;
  /** The zone of the gym that owns the branch. */
  branchTimeZone(branchId: string | null | undefined): Promise<string>;
  /** For callers who would do harm with a guessed zone, like setting a terminal's clock: null until it was read. */
  gymTimeZoneIfRead(): Promise<string | null>;
}

export function createGymClock({ replicaGetOptional, now = Date.now }: GymClockDeps): GymClock {
  let cache: GymTimeZoneCache | null = null;

  const gymTimeZone: GymClock['gymTimeZone'] = async ({ fresca = false } = {}) => {
    const left = cache ? cache.expiraEn - now() : 0;
    // More time left than an entry ever gets means that the computer's clock was set back.
    if (!fresca && cache && left > 0 && left <= GYM_TIME_ZONE_CACHE_MS) return cache.zona;
    try {
      const stored = (await replicaGetOptional(GYM_ZONE_QUERY))?.timezone;
      const zona = normalizeTimeZone(stored);
      cache = { zona, expiraEn: now() + GYM_TIME_ZONE_CACHE_MS, leida: zona === stored };
      return zona;
    } catch {
      return cache?.zona ?? DEFAULT_TIME_ZONE;
    }
  };

  return {
    gymTimeZone,
    async branchTimeZone(branchId) {
      if (!branchId) return gymTimeZone();
      const row = await replicaGetOptional(GYM_ZONE_BY_BRANCH_QUERY, [branchId]).catch(() => null);
      return row ? normalizeTimeZone(row.timezone) : gymTimeZone();
    },
    async gymTimeZoneIfRead() {
      const zone = await gymTimeZone();
      return cache?.leida && cache.zona === zone ? zone : null;
    },
  };
}
