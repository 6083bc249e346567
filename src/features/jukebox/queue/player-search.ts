/** Finding a song in the program that plays the gym's music. */

export const PLAYER_NAMES = { spotify: 'Spotify', youtube_music: 'YouTube Music' } as const;
export type Player = keyof typeof PLAYER_NAMES;

const PLAYER_SEARCH_MAX_CHARS = 200;

/** An installed browser app is known by the id of its extension. */
const INSTALLED_YOUTUBE_MUSIC = 'cinhimbnkkaeohfgghhklpknlkffjgod';

/** @param sourceAppId the player that was chosen for this computer */
export function detectPlayer(sourceAppId: string | null | undefined): Player | null {
  const id = sourceAppId?.toLowerCase() ?? '';
  if (id.includes('spotify')) return 'spotify';
  return id.includes('music.yout') || id.includes(INSTALLED_YOUTUBE_MUSIC) ? 'youtube_music' : null;
}

/** Empty when nothing can be searched for. Members type titles, so whatever would break a link goes. */
export function playerSearchText({ title, artist }: { title: string; artist: string }): string {
  const clean = `${title} ${artist}`
    .replace(/\p{Cs}/gu, '')
    .replace(/[\p{Cc}\p{Cf}]+/gu, ' ')
    .replace(/\s+/g, ' ')
    .trim();
  return Array.from(clean).slice(0, PLAYER_SEARCH_MAX_CHARS).join('').trim();
}

export const playerSearchLink = (player: Player, text: string): string =>
  player === 'spotify'
    ? `spotify:search:${encodeURIComponent(text)}`
    : `https://music.youtube.com/search?q=${encodeURIComponent(text)}`;

export const playerQueueName = (player: Player | null): string =>
  player ? `la fila de ${PLAYER_NAMES[player]}` : 'la fila del reproductor';

export function enFilaProgressText(player: Player | null, marked: number, listed: number): string {
  const missing = listed - marked;
  const rest = missing === 0 ? 'No falta ninguna.' : missing === 1 ? 'Falta 1.' : `Faltan ${missing}.`;
  return `En ${playerQueueName(player)}: ${marked} de ${listed}. ${rest}`;
}
