/** The words that several jukebox screens share. */
import { formatInZone } from '@/common/days/date-texts';
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { JukeboxReviewDecision } from '@/common/rules/jukebox/review-rules';
import { countOf } from '@/common/text/counts';
import { joinedWithAnd } from '@/common/text/words';
import type { JukeboxOfficialList, JukeboxSongCredit, RecentlyPlayedSong, SongPlace } from '../client/jukebox-records';

/** Where a recognised song already is. */
export const SONG_PLACE_LABELS: Record<SongPlace, string> = {
  round: 'en la ronda',
  pending: 'en revisión',
  official: 'en la lista oficial',
};

export function relativeTimeText(instant: string, now: number): string {
  const at = leerMarcaDeTiempo(instant);
  if (at === null) return '';
  const minutes = Math.floor(Math.max(0, now - at) / MINUTE_MS);
  if (minutes < 1) return 'hace un momento';
  if (minutes < 60) return `hace ${minutes} min`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `hace ${hours} h` : `hace ${countOf(Math.floor(hours / 24), 'día', 'días')}`;
}

/** The texts below are on the gym's clock, and empty for what is no instant. */
const written = (options: Intl.DateTimeFormatOptions) => (instant: string, zone: string) => {
  const at = leerMarcaDeTiempo(instant);
  return at === null ? '' : formatInZone(at, options, zone);
};

/** "8:05 p.m." */
const timeOfDayText = written({ hour: 'numeric', minute: '2-digit', hour12: true });

/** "12 oct" */
export const dayMonthText = written({ day: 'numeric', month: 'short' });

const dayText = written({ day: 'numeric', month: 'short', year: 'numeric' });

/** "12 oct 2025, 8:05 p.m." */
export const dateTimeText = (instant: string, zone: string): string =>
  [dayText(instant, zone), timeOfDayText(instant, zone)].filter(Boolean).join(', ');

/** A time that ends in "p.m." already has its full stop. */
export const withFinalPeriod = (text: string): string => (text.endsWith('.') ? text : `${text}.`);

/** "las 8:05 p.m.", but "la 1:05 p.m.". */
export function atTimeText(instant: string, zone: string): string {
  const time = timeOfDayText(instant, zone);
  return time && `${time.startsWith('1:') ? 'la' : 'las'} ${withFinalPeriod(time)}`;
}

export function votingClosesText(closesAt: string, zone: string): string {
  const day = dayMonthText(closesAt, zone);
  return day && `Se vota hasta el ${day} a ${atTimeText(closesAt, zone)}`;
}

export const recentlyPlayedText = (
  { song, playedAt, availableAt }: Pick<RecentlyPlayedSong, 'song' | 'playedAt' | 'availableAt'>,
  zone: string,
): string =>
  `Sonó hace poco: ${song.title}, ${withFinalPeriod(timeOfDayText(playedAt, zone))} ` +
  `Se puede volver a pedir desde ${atTimeText(availableAt, zone)}`;

export const requestCountText = (count: number): string => (count === 1 ? '1 la pide' : `${count} la piden`);

/** Under the song that plays. `secondsLeft` until its members are told; null when only a person can tell them. */
export function queueRequestNote(requestCount: number, secondsLeft: number | null): string {
  const asked = `La pidieron en la Cola (${requestCountText(requestCount)}).`;
  if (secondsLeft === null) return `${asked} Falta avisarle a quien la pidió.`;
  return secondsLeft > 0
    ? `${asked} Se le avisa sola a quien la pidió en ${secondsLeft} s.`
    : `${asked} Avisándole a quien la pidió…`;
}

/** Under a song of the queue that only resembles the one that plays. */
export const MAYBE_PLAYING_TEXT = 'Puede ser la que suena · contesta arriba';

export function songCreditText(credit: JukeboxSongCredit | undefined): string | undefined {
  if (credit?.kind === 'member') return credit.name.trim() || undefined;
  return credit?.kind === 'anonymous' ? 'Socio anónimo' : undefined;
}

export const winnersLabel = (count: number): { corto: string; conArticulo: string } =>
  count === 1
    ? { corto: 'ganadora', conArticulo: 'La ganadora' }
    : { corto: `top ${count}`, conArticulo: `El top ${count}` };

export const officialListCopyText = (
  songs: readonly { song: { title: string; artist: string } }[],
  note: JukeboxOfficialList['note'],
): string =>
  [
    'Lista oficial de la Rockola',
    ...(note?.trim() ? [note.trim()] : []),
    ...songs.map(({ song }, index) => `${index + 1}. ${song.title} — ${song.artist}`),
  ].join('\n');

/** "«A», «B» y «C»" */
const quotedTitles = (titles: readonly string[]): string => joinedWithAnd(titles.map((title) => `«${title}»`));

export function removedFromListText(removed: readonly { title: string }[], hasDraft: boolean): string {
  const titles = quotedTitles(removed.map(({ title }) => title));
  const [can, them] = removed.length === 1 ? ['ya no puede', 'la'] : ['ya no pueden', 'las'];
  return (
    `${titles} ${can} ir en la lista oficial: ${them} quitamos de tus cambios.` +
    (hasDraft ? ' Revisa el orden y vuelve a guardar.' : '')
  );
}

const REVIEW_DONE: Record<JukeboxReviewDecision, string> = {
  approve: 'entró a la ronda.',
  merge: 'quedó unida: se volvió un voto.',
  reject: 'no entró. Ya le avisamos al socio.',
  remove: 'no entró. Ya le avisamos al socio.',
};

export const reviewDoneText = (decision: JukeboxReviewDecision, title: string): string =>
  `«${title}» ${REVIEW_DONE[decision]}`;

/**
 * For a song that went straight into the queue. `branchId` is where: undefined when the server doesn't say. `shownBranchId`
 * is the branch whose queue the page shows.
 */
export function queuedAfterApprovalText(branchId: string | null | undefined, shownBranchId: string | null): string {
  if (branchId === null || branchId === shownBranchId)
    return 'Ya está en la Cola: quien la propuso está hoy en el gimnasio.';
  return branchId && shownBranchId
    ? 'Entró a la Cola de otra sucursal: quien la propuso hizo check-in allá.'
    : 'Entró a la Cola de la sucursal donde quien la propuso hizo check-in hoy.';
}
