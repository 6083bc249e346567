/*
 * Runs the guard on a valid notice with a few changes per case and compares the message, not the
 * reason code. Unchanged, the notice goes to one member at noon with no earlier sends, so it
 * passes and a case needs to give only what it is about.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '../../days/time-zones';
import { type AnnouncementGuardInput, type AnnouncementScope, guardAnnouncement } from './announcement-guard';

/**
 * The offset is that of the zone in `verdict`, so the time written is the gym's own.
 */
const at = (time: string) => new Date(`2026-08-10T${time}-06:00`);
const NOON = at('12:00');
const sent = (scope: AnnouncementScope, ...agesMs: number[]) =>
  agesMs.map((age) => ({ scope, sentAt: new Date(Number(NOON) - age).toISOString() }));

function verdict(changes: Partial<AnnouncementGuardInput>) {
  const notice = { title: 'Hola', body: 'Pasa a recepción', scope: 'member', previousSends: [] } as const;
  // `changes` comes last, so an undefined `timeZone` in it removes the zone.
  const result = guardAnnouncement({ ...notice, now: NOON, timeZone: 'America/Mexico_City', ...changes });
  return result.ok ? 'ok' : result.message;
}

// Text is judged first, then the hour, then the quota: a used-up quota at 22:00 is refused for the
// hour. Lengths are untrimmed UTF-16 units, so 159 letters and an emoji make 161. A send exactly
// seven days old still counts, one a millisecond older doesn't, and one with an unreadable time
// does.
test.each<[string, Partial<AnnouncementGuardInput>, string]>([
  ['texts at their limits', { title: 'a'.repeat(50), body: 'a'.repeat(160) }, 'ok'],
  ['a long title of blanks', { title: ' '.repeat(60) }, 'El aviso necesita título y cuerpo.'],
  ['a blank after a full title', { title: `${'a'.repeat(50)} ` }, 'El título tiene 51 caracteres; el máximo es 50.'],
  ['an emoji at the limit', { body: `${'a'.repeat(159)}💪` }, 'El mensaje tiene 161 caracteres; el máximo es 160.'],
  ['the first minute of the window', { now: at('08:00') }, 'ok'],
  ['its last minute', { now: at('20:59') }, 'ok'],
  ['its end', { now: at('21:00') }, 'Son las 21:00 en el gimnasio. Los avisos se envían de 8:00 a 21:00.'],
  ['the minute before it', { now: at('07:59') }, 'Son las 07:59 en el gimnasio. Los avisos se envían de 8:00 a 21:00.'],
  ['midnight in a window of the whole day', { now: at('00:00'), window: { start: 0, end: 24 } }, 'ok'],
  [
    'a window across midnight',
    { now: at('23:00'), window: { start: 22, end: 6 } },
    'Son las 23:00 en el gimnasio. Los avisos se envían de 22:00 a 6:00.',
  ],
  [
    'no zone',
    { now: new Date(2026, 7, 10, 7, 30), timeZone: undefined },
    'Son las 07:30 en este equipo. Los avisos se envían de 8:00 a 21:00.',
  ],
  [
    'a third send exactly a week ago',
    { previousSends: sent('member', 0, 1, 7 * DAY_MS) },
    'Ya se enviaron los 3 avisos de esta semana para este socio.',
  ],
  ['one a moment older', { previousSends: sent('member', 0, 1, 7 * DAY_MS + 1) }, 'ok'],
  ['sends of the other scope', { previousSends: sent('broadcast', 0, 1, 2) }, 'ok'],
  [
    'a send whose time is unreadable',
    { scope: 'broadcast', previousSends: [...sent('broadcast', 0), { scope: 'broadcast', sentAt: 'ayer' }] },
    'Ya se enviaron los 2 avisos generales de esta semana.',
  ],
  [
    'a used-up quota outside the window',
    { now: at('22:00'), previousSends: sent('member', 0, 1, 2) },
    'Son las 22:00 en el gimnasio. Los avisos se envían de 8:00 a 21:00.',
  ],
])('a notice with %s', (_, changes, expected) => {
  expect(verdict(changes)).toBe(expected);
});
