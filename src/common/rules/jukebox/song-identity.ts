/** When two songs are the same one, which links may be opened, and how a round ranks its songs. */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { compareTexts } from '@/common/text/collation';
import type { JukeboxSongLink } from './jukebox-records';

/** How many songs of a round can enter the official list. */
export const JUKEBOX_TOP_SIZE = 5;

const SONG_LINK_HOSTS: readonly string[] = [
  'open.spotify.com',
  'music.apple.com',
  'youtu.be',
  'youtube.com',
  'www.youtube.com',
  'm.youtube.com',
  'music.youtube.com',
];

/** The form in which titles and artists are compared: phones and keyboards write the same song in many ways. */
export const normalizeSongText = (text: string): string =>
  text
    .replace(/\p{Cf}/gu, '')
    .replace(/[\u2018\u2019\u201A\u201B\u2032\u02BC\u00B4\u0060]/g, "'")
    .replace(/[\u201C\u201D\u201E\u201F\u2033\u00AB\u00BB]/g, '"')
    .replace(/[\u2010-\u2015\u2212]/g, '-')
    .normalize('NFKD')
    .replace(/[\u0300-\u036F]/g, '')
    .replace(/-{2,}/g, '-')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim();

export const songMatchKey = ({ title, artist }: { title: string; artist: string }): string =>
  `${normalizeSongText(title)}\t${normalizeSongText(artist)}`;

/** The address in its standard form; null for one that must be neither opened nor compared. */
export function normalizeSongLink(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const url = new URL(address);
  // `URL` drops a written ":443", so a port or a user name shows only in the text.
  const host = address
    .trim()
    .replace(/^https:[/\\]*/i, '')
    .split(/[/\\?#]/, 1)[0]!;
  const isPlainHost = url.protocol === 'https:' && !/[:@]/.test(host);
  return isPlainHost && SONG_LINK_HOSTS.includes(url.hostname) ? url.href : null;
}

export interface IdentifiedSong {
  id: string;
  title: string;
  artist: string;
  link: JukeboxSongLink | null;
}

const comparedLink = ({ link }: IdentifiedSong) => (link ? normalizeSongLink(link.url) : null);

/** Finds the first other song of the list that has the same title and artist, or the same link. For many songs. */
export function duplicateFinder<Song extends IdentifiedSong>(songs: readonly Song[]) {
  const known = songs.map((song) => ({ song, key: songMatchKey(song), link: comparedLink(song) }));
  return (wanted: IdentifiedSong): Song | null => {
    const key = songMatchKey(wanted);
    const link = comparedLink(wanted);
    const isSame = (other: (typeof known)[number]) =>
      other.song.id !== wanted.id && (other.key === key || (link !== null && other.link === link));
    return known.find(isSame)?.song ?? null;
  };
}

export const findDuplicateSong = <Song extends IdentifiedSong>(
  song: IdentifiedSong,
  songs: readonly Song[],
): Song | null => duplicateFinder(songs)(song);

interface VotedSong {
  id: string;
  votes: number | null;
  statusChangedAt: string;
}

/** The most voted first; of equals the one approved earlier. */
export function rankRoundSongs<Song extends VotedSong>(songs: readonly Song[]): Song[] {
  const approvedAt = ({ statusChangedAt }: Song) => leerMarcaDeTiempo(statusChangedAt) ?? 0;
  return songs.toSorted(
    (a, b) => (b.votes ?? 0) - (a.votes ?? 0) || approvedAt(a) - approvedAt(b) || compareTexts(a.id, b.id),
  );
}

/** How many of the ranked songs would win if the round closed now. */
export function wouldWinCount(ranked: readonly { votes: number | null }[]): number {
  const leaders = ranked.slice(0, JUKEBOX_TOP_SIZE);
  const firstWithoutVotes = leaders.findIndex(({ votes }) => !((votes ?? 0) > 0));
  return firstWithoutVotes === -1 ? leaders.length : firstWithoutVotes;
}
