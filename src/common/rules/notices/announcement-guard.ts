/** What a notice for the member app must meet. The desk checks it before sending, and the server again. */
import { gymConfigurations } from '@main/powersync/tables/gym.tables';
import { hourInZone, timeOfDayInZone } from '../../days/clock-times';
import { DAY_MS, type Instant } from '../../days/time-zones';
import { leerMarcaDeTiempo } from '../../days/timestamps';

/** Both in UTF-16 units, untrimmed: most emoji count 2. */
export const ANNOUNCEMENT_TITLE_MAX = 50;
export const ANNOUNCEMENT_BODY_MAX = 160;

export type AnnouncementScope = 'broadcast' | 'member';

/** Whole hours of the gym's day. The start is inside the window and the end is not; it never wraps past midnight. */
export interface AnnouncementWindow {
  start: number;
  end: number;
}

export const DEFAULT_ANNOUNCEMENT_WINDOW: AnnouncementWindow = {
  start: gymConfigurations.columns.announcement_window_start.default,
  end: gymConfigurations.columns.announcement_window_end.default,
};
export const ANNOUNCEMENT_WEEKLY_QUOTA: Record<AnnouncementScope, number> = { broadcast: 2, member: 3 };
export const ANNOUNCEMENT_QUOTA_PERIOD_MS = 7 * DAY_MS;

interface PreviousAnnouncementSend {
  scope: AnnouncementScope;
  sentAt: string;
}

export interface AnnouncementGuardInput {
  title: string;
  body: string;
  now: Instant;
  scope: AnnouncementScope;
  previousSends: readonly PreviousAnnouncementSend[];
  window?: AnnouncementWindow;
  timeZone?: string;
}

type AnnouncementRefusal = 'empty' | 'title_too_long' | 'body_too_long' | 'out_of_window' | 'quota_exceeded';

export type AnnouncementGuardResult = { ok: true } | { ok: false; reason: AnnouncementRefusal; message: string };

const refused = (reason: AnnouncementRefusal, message: string) => ({ ok: false, reason, message }) as const;

/** The checks that also hold for WhatsApp, which has neither window nor quota. */
export function guardAnnouncementText(title: string, body: string): AnnouncementGuardResult {
  if (!title.trim() || !body.trim()) return refused('empty', 'El aviso necesita título y cuerpo.');
  if (title.length > ANNOUNCEMENT_TITLE_MAX)
    return refused(
      'title_too_long',
      `El título tiene ${title.length} caracteres; el máximo es ${ANNOUNCEMENT_TITLE_MAX}.`,
    );
  if (body.length > ANNOUNCEMENT_BODY_MAX)
    return refused(
      'body_too_long',
      `El mensaje tiene ${body.length} caracteres; el máximo es ${ANNOUNCEMENT_BODY_MAX}.`,
    );
  return { ok: true };
}

export function guardAnnouncement(input: AnnouncementGuardInput): AnnouncementGuardResult {
  const { title, body, now, scope, previousSends, timeZone } = input;
  const text = guardAnnouncementText(title, body);
  if (!text.ok) return text;

  const { start, end } = input.window ?? DEFAULT_ANNOUNCEMENT_WINDOW;
  const hour = hourInZone(now, timeZone);
  if (hour < start || hour >= end) {
    const place = timeZone ? 'en el gimnasio' : 'en este equipo';
    const time = timeOfDayInZone(now, timeZone);
    return refused('out_of_window', `Son las ${time} ${place}. Los avisos se envían de ${start}:00 a ${end}:00.`);
  }

  const quota = ANNOUNCEMENT_WEEKLY_QUOTA[scope];
  const since = Number(now) - ANNOUNCEMENT_QUOTA_PERIOD_MS;
  // A send whose time can't be read may be a recent one.
  const used = previousSends.filter(
    (send) => send.scope === scope && (leerMarcaDeTiempo(send.sentAt) ?? Infinity) >= since,
  );
  if (used.length < quota) return { ok: true };
  return refused(
    'quota_exceeded',
    scope === 'broadcast'
      ? `Ya se enviaron los ${quota} avisos generales de esta semana.`
      : `Ya se enviaron los ${quota} avisos de esta semana para este socio.`,
  );
}
