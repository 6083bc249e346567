/** Who was at the gym when, put together from cash sessions, sales, clock-ins and the door. */
import { DAY_MS, HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';

/** To the second: a drawer that closes with the last millisecond of an hour leaves no gap before the next one opens. */
function secondOf(stored: string | null): number | null {
  const instant = leerMarcaDeTiempo(stored);
  return instant === null ? null : Math.round(instant / 1000) * 1000;
}

/** What backs a person's presence, from the weakest to the strongest. */
export const CORROBORATIONS = ['SOLO_OPENER', 'HANDOVER', 'OFF_HOURS_PRESENCE', 'ATTENDANCE'] as const;
export type Corroboration = (typeof CORROBORATIONS)[number];

interface PresentPerson {
  userId: string;
  userName: string | null;
  corroboration: Corroboration;
}

interface ShiftSegment extends PresentPerson {
  startMs: number;
  endMs: number;
}

interface TimelineSegment {
  startMs: number;
  endMs: number;
  present: PresentPerson[];
}

export interface ShiftTimeline {
  /** In time order, without the stretches in which nobody was recorded. */
  segments: TimelineSegment[];
  attributableMinutes: number;
  uncoveredMinutes: number;
  daysWithoutAnySource: number;
  hasPresenceData: boolean;
}

export interface CashSession {
  id: string;
  userId: string;
  userName: string | null;
  openedAt: string;
  closedAt: string | null;
}

export interface CashierSale {
  sessionId: string;
  cashierUserId: string;
  cashierName: string | null;
  at: string;
}

export interface Presence {
  userId: string;
  userName: string | null;
  startsAt: string;
  endsAt: string | null;
}

interface TimelineInput {
  windowStartsAt: string;
  windowEndsAt: string;
  sessions: readonly CashSession[];
  /** The oldest first. */
  sales: readonly CashierSale[];
  presence: readonly Presence[];
  /** The longest that a shift without an end may last. */
  maxOpenShiftHours: number;
  nowMs: number;
}

const MIN_HANDOVER_SALES = 2;

/**
 * The shifts of one drawer. Whoever rings several sales in a session that somebody else opened has taken it over. Later
 * sales by the opener don't take it back.
 */
function splitSessionByHandover(
  { id, userId, userName }: Pick<CashSession, 'id' | 'userId' | 'userName'>,
  startMs: number,
  endMs: number,
  sales: readonly CashierSale[],
): ShiftSegment[] {
  const others = sales
    .filter(({ sessionId, cashierUserId }) => sessionId === id && cashierUserId !== userId)
    .map((sale) => ({ ...sale, atMs: secondOf(sale.at) ?? NaN }))
    .filter(({ atMs }) => atMs > startMs && atMs < endMs);
  let shift: ShiftSegment = { userId, userName, startMs, endMs, corroboration: 'SOLO_OPENER' };
  const shifts = [shift];
  others.forEach(({ cashierUserId, cashierName, atMs }, at) => {
    if (cashierUserId === others[at - 1]?.cashierUserId || atMs <= shift.startMs) return;
    const fromHere = others.slice(at).filter((sale) => sale.cashierUserId === cashierUserId);
    if (fromHere.length < MIN_HANDOVER_SALES) return;
    shift.endMs = atMs;
    shift = { userId: cashierUserId, userName: cashierName, startMs: atMs, endMs, corroboration: 'HANDOVER' };
    shifts.push(shift);
  });
  return shifts;
}

/** UTC days, as numbers. */
function daysFrom(startMs: number, lastMs: number): number[] {
  const first = Math.floor(startMs / DAY_MS);
  return Array.from({ length: Math.floor(lastMs / DAY_MS) - first + 1 }, (_, day) => first + day);
}

function countDaysWithoutSource(segments: readonly TimelineSegment[], startMs: number, endMs: number): number {
  const covered = new Set(segments.flatMap((segment) => daysFrom(segment.startMs, segment.endMs - 1)));
  // By whole hours from the start: a last day of which the window has only minutes isn't missing a shift.
  const lastHour = startMs + Math.floor((endMs - 1 - startMs) / HOUR_MS) * HOUR_MS;
  return daysFrom(startMs, lastHour).filter((day) => !covered.has(day)).length;
}

/** Somebody who clocked in counts as such also where they had the drawer. */
function peopleIn(shifts: readonly ShiftSegment[], stretches: readonly ShiftSegment[]): PresentPerson[] {
  const people = new Map<string, PresentPerson>();
  for (const { userId, userName, corroboration } of shifts) people.set(userId, { userId, userName, corroboration });
  for (const { userId, userName } of stretches) {
    const listed = people.get(userId);
    const corroboration = listed || shifts.length > 0 ? 'ATTENDANCE' : 'OFF_HOURS_PRESENCE';
    people.set(userId, { userId, userName: listed ? listed.userName : userName, corroboration });
  }
  return [...people.values()];
}

export const emptyTimeline = (hasPresenceData = false): ShiftTimeline => ({
  segments: [],
  attributableMinutes: 0,
  uncoveredMinutes: 0,
  daysWithoutAnySource: 0,
  hasPresenceData,
});

export function buildShiftTimeline(input: TimelineInput): ShiftTimeline {
  const { sessions, sales, presence, maxOpenShiftHours, nowMs } = input;
  const hasPresenceData = presence.length > 0;
  const windowStart = secondOf(input.windowStartsAt) ?? NaN;
  const windowEnd = secondOf(input.windowEndsAt) ?? NaN;
  if (!(windowEnd > windowStart)) return emptyTimeline(hasPresenceData);

  /** Null for what lies outside the window. */
  function withinWindow(startsAt: string, endsAt: string | null) {
    const start = secondOf(startsAt) ?? NaN;
    const end = secondOf(endsAt) ?? Math.min(start + maxOpenShiftHours * HOUR_MS, nowMs);
    const clamped = { startMs: Math.max(start, windowStart), endMs: Math.min(end, windowEnd) };
    return clamped.endMs > clamped.startMs ? clamped : null;
  }

  const shifts = sessions.flatMap((session) => {
    const span = withinWindow(session.openedAt, session.closedAt);
    return span ? splitSessionByHandover(session, span.startMs, span.endMs, sales) : [];
  });
  const stretches = presence.flatMap(({ userId, userName, startsAt, endsAt }): ShiftSegment[] => {
    const span = withinWindow(startsAt, endsAt);
    return span ? [{ userId, userName, ...span, corroboration: 'ATTENDANCE' }] : [];
  });

  const bounds = [...shifts, ...stretches].flatMap(({ startMs, endMs }) => [startMs, endMs]);
  const boundaries = [...new Set([windowStart, windowEnd, ...bounds])].sort((a, b) => a - b);
  const segments: TimelineSegment[] = [];
  let attributableMs = 0;
  boundaries.slice(1).forEach((endMs, at) => {
    const startMs = boundaries[at]!;
    const isThere = (segment: ShiftSegment) => segment.startMs < endMs && segment.endMs > startMs;
    const present = peopleIn(shifts.filter(isThere), stretches.filter(isThere));
    if (present.length === 0) return;
    segments.push({ startMs, endMs, present });
    attributableMs += endMs - startMs;
  });
  return {
    segments,
    attributableMinutes: attributableMs / MINUTE_MS,
    uncoveredMinutes: (windowEnd - windowStart - attributableMs) / MINUTE_MS,
    daysWithoutAnySource: countDaysWithoutSource(segments, windowStart, windowEnd),
    hasPresenceData,
  };
}
