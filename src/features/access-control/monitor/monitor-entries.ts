/** What the monitor shows of an entry, whether it is a row of the log or a door event just pushed. */
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { factOf } from '@/common/text/codes';
import { matchesSearch } from '@/common/text/search';
import type { AccessEvent, AccessType } from '@main/bridge/types/door.types';
import type { TodayAccessRow } from './use-today-access-feed';

export interface MonitorEntry {
  /**
   * Identifies the entry in React lists: the id of a log row, or a "live:" text for a pushed
   * event.
   */
  key: string;
  /** Whose record a click opens. */
  userId: string | null;
  memberId: string | null;
  name: string;
  memberNumber: string | null;
  profilePictureUrl: string | null;
  /**
   * Epoch milliseconds, or null if there is no readable time; such an entry appears only in the
   * window for the whole day.
   */
  at: number | null;
  accessGranted: boolean;
  membershipExpiresAt: string | null;
  typeLabel: string | null;
}

/**
 * An ordinary membership has no label, so a badge marks only the exceptions.
 */
const ACCESS_TYPE_LABELS: Record<AccessType, string | null> = {
  MEMBERSHIP: null,
  EMPLOYEE: 'Empleado',
  DAY_PASS: 'Visita',
  GUEST: 'Invitado',
};

export const feedMonitorEntry = (row: TodayAccessRow): MonitorEntry => ({
  key: row.id,
  userId: row.userId,
  memberId: row.memberId,
  name: row.memberName,
  memberNumber: row.memberNumber,
  profilePictureUrl: row.profilePictureUrl,
  at: row.entryAt,
  // Refusals are never logged.
  accessGranted: true,
  membershipExpiresAt: row.membershipExpirationDate,
  typeLabel: factOf(ACCESS_TYPE_LABELS, row.accessType) ?? null,
});

/**
 * A pushed event leaves both record ids null. Its key joins member and time, so two passes of one
 * person count as different entries, and the only label it can have is that of an employee.
 */
const liveMonitorEntry = (event: AccessEvent): MonitorEntry => ({
  key: `live:${event.memberId}:${event.accessTime}`,
  userId: null,
  memberId: null,
  name: event.memberName,
  memberNumber: event.memberNumber,
  profilePictureUrl: event.profilePictureUrl ?? null,
  at: leerMarcaDeTiempo(event.accessTime),
  accessGranted: event.accessGranted,
  membershipExpiresAt: event.alerts.membershipExpiresAt ?? null,
  typeLabel: event.employeeInfo ? ACCESS_TYPE_LABELS.EMPLOYEE : null,
});

/**
 * The logged entry wins only if it is strictly later, so on a tie the event just pushed is shown.
 * A missing time counts as zero and loses to any later one; if both are missing, the event wins.
 */
export function latestAccess(logged: MonitorEntry | undefined, event: AccessEvent | null): MonitorEntry | undefined {
  if (!event) return logged;
  const live = liveMonitorEntry(event);
  return logged && (logged.at ?? 0) > (live.at ?? 0) ? logged : live;
}

export function timeAgoText(at: number | null, now: number): string {
  if (at === null) return '';
  // Rounded down: 3599 seconds are 59 minutes, and 7500 are 125, which reads "2 h 5 min". An entry
  // ahead of the clock gives a negative number and falls under "hace un momento".
  const minutes = Math.floor((now - at) / MINUTE_MS);
  if (minutes < 1) return 'hace un momento';
  if (minutes < 60) return `hace ${minutes} min`;
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return rest === 0 ? `hace ${hours} h` : `hace ${hours} h ${rest} min`;
}

export interface TimeWindow {
  label: string;
  /** Null for the whole day. */
  minutes: number | null;
}

/**
 * The list below holds this very object, and the dialog compares windows by identity; a copy with
 * equal values would not appear as chosen.
 */
export const DEFAULT_TIME_WINDOW: TimeWindow = { label: '30 min', minutes: 30 };

export const MONITOR_TIME_WINDOWS: readonly TimeWindow[] = [
  { label: '5 min', minutes: 5 },
  { label: '10 min', minutes: 10 },
  { label: '15 min', minutes: 15 },
  DEFAULT_TIME_WINDOW,
  { label: '1 h', minutes: 60 },
  { label: '2 h', minutes: 120 },
  { label: '4 h', minutes: 240 },
  { label: 'Hoy', minutes: null },
];

/**
 * An entry must pass both the window and the text, and the order received is kept. The border is
 * included: at 12:00, a window of 30 minutes keeps an entry of 11:30. There is no upper bound, so
 * one slightly ahead of the clock also passes.
 */
export function selectEntries(entries: MonitorEntry[], { minutes }: TimeWindow, search: string, now: number) {
  return entries.filter(
    ({ at, name, memberNumber }) =>
      (minutes === null || (at !== null && at >= now - minutes * MINUTE_MS)) &&
      matchesSearch([name, memberNumber], search),
  );
}
