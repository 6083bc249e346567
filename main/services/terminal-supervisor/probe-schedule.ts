/** When a terminal is probed. */

const HEALTHY_PROBE_MS = 45_000;
/** After the first, second, third and every later probe in a row that didn't find it online. */
const DOWN_PROBE_BACKOFF_MS = [5000, 10_000, 20_000, 45_000];
const FLAPPING_MIN_PROBE_MS = 60_000;
/** Posts prove that a terminal is alive, but only a probe checks its event host and clock. */
const MAX_WITHOUT_PROBE_MS = 300_000;

/** `downStreak` is 0 for a terminal that is online. */
export function probeInterval(downStreak: number, flapping: boolean): number {
  const interval =
    downStreak === 0 ? HEALTHY_PROBE_MS : (DOWN_PROBE_BACKOFF_MS[downStreak - 1] ?? DOWN_PROBE_BACKOFF_MS.at(-1)!);
  return flapping ? Math.max(interval, FLAPPING_MIN_PROBE_MS) : interval;
}

export interface ScheduleFacts {
  nextProbeAt: number;
  online: boolean;
  /** The terminal's last post, of any kind. */
  ultimoAvisoAt: number | null;
  ultimoSondeoAt: number;
  now: number;
}

export interface ProbeDecision {
  sondear: boolean;
  posponerHasta?: number;
}

/** A time in the future means that this computer's clock was set back: it proves nothing. */
export const isWithin = (at: number | null | undefined, spanMs: number, now: number): boolean =>
  at != null && at <= now && now - at < spanMs;

/** For a terminal that was probed before. */
export function probeSchedule({
  nextProbeAt,
  online,
  ultimoAvisoAt,
  ultimoSondeoAt,
  now,
}: ScheduleFacts): ProbeDecision {
  // Zero is a probe that a repair asked for, which posts don't replace. A last probe in the future would put the next one
  // off by as much as the clock was set back.
  if (nextProbeAt === 0 || ultimoSondeoAt > now) return { sondear: true };
  if (now < nextProbeAt) return { sondear: false };
  const keepsPosting = online && isWithin(ultimoAvisoAt, HEALTHY_PROBE_MS, now);
  if (keepsPosting && isWithin(ultimoSondeoAt, MAX_WITHOUT_PROBE_MS, now))
    return { sondear: false, posponerHasta: now + HEALTHY_PROBE_MS };
  return { sondear: true };
}
