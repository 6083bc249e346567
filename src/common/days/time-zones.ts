/** Time zones: which one counts as a gym's, and how far a zone is from UTC at an instant. */

export type Instant = Date | number;

/** Absent or empty means the computer's own zone and calendar. */
export type TimeZone = string | null | undefined;

export const DEFAULT_TIME_ZONE = 'America/Mexico_City';

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

/** The zone itself when it is a region the platform knows, else the default: a gym never lives in bare UTC. */
export function normalizeTimeZone(zone: unknown): string {
  if (typeof zone !== 'string' || !zone.includes('/') || /^etc\//i.test(zone)) return DEFAULT_TIME_ZONE;
  try {
    offsetReaderOf(zone);
    return zone;
  } catch {
    return DEFAULT_TIME_ZONE;
  }
}

interface OffsetReader {
  formatter: Intl.DateTimeFormat;
  atMidnightsUtc: Map<number, number>;
}

const offsetReaders = new Map<string, OffsetReader>();

function offsetReaderOf(zone: string): OffsetReader {
  let reader = offsetReaders.get(zone);
  if (!reader) {
    const formatter = new Intl.DateTimeFormat('en-US', { timeZone: zone, timeZoneName: 'longOffset' });
    reader = { formatter, atMidnightsUtc: new Map() };
    offsetReaders.set(zone, reader);
  }
  return reader;
}

/** The formatter writes "1/31/2025, GMT-06:00", with seconds only for the offsets of old local times. */
function readOffset(formatter: Intl.DateTimeFormat, instant: number): number {
  const [, sign, hours = 0, minutes = 0, seconds = 0] =
    /GMT(?:([+-])(\d+):(\d+)(?::(\d+))?)?$/.exec(formatter.format(instant)) ?? [];
  const size = (Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds)) * 1000;
  return sign === '-' ? -size : size;
}

function offsetAtMidnightUtc(reader: OffsetReader, day: number): number {
  let offset = reader.atMidnightsUtc.get(day);
  if (offset === undefined) {
    offset = readOffset(reader.formatter, day * DAY_MS);
    reader.atMidnightsUtc.set(day, offset);
  }
  return offset;
}

/**
 * What to add to UTC to get the zone's wall clock: negative west of Greenwich.
 * Pages ask this for thousands of rows and asking the platform is slow, so days between two equal midnights
 * answer from memory.
 */
export function zoneOffsetMsAt(instant: Instant, zone: string): number {
  const reader = offsetReaderOf(zone);
  const ms = Number(instant);
  const day = Math.floor(ms / DAY_MS);
  const offset = offsetAtMidnightUtc(reader, day);
  return offset === offsetAtMidnightUtc(reader, day + 1) ? offset : readOffset(reader.formatter, ms);
}

/** The offset with the sign of `Date.getTimezoneOffset`: 360 for UTC-6. */
export function zoneOffsetMinutes(instant: Instant, zone?: TimeZone): number {
  return zone ? 0 - zoneOffsetMsAt(instant, zone) / 60_000 : new Date(instant).getTimezoneOffset();
}
