/** How a song is recognised: the rules shared with the backend, and the coloured square that stands for it everywhere. */
import type { JukeboxSongLink } from '../client/jukebox-records';

export {
  duplicateFinder,
  JUKEBOX_TOP_SIZE,
  normalizeSongLink,
  rankRoundSongs,
  wouldWinCount,
} from '@/common/rules/jukebox/song-identity';

const PROVIDERS = new Map([
  ['spotify', 'Spotify'],
  ['apple_music', 'Apple Music'],
  ['youtube', 'YouTube'],
]);

/** Completes "Escuchar en …". */
export const songLinkProviderLabel = ({ provider }: Pick<JukeboxSongLink, 'provider'>): string =>
  PROVIDERS.get(provider) ?? 'el navegador';

/** From colour, to colour. */
const SONG_AVATAR_GRADIENTS: readonly (readonly [string, string])[] = [
  ['#2A6FFC', '#5E4DFA'],
  ['#5E4DFA', '#A138FD'],
  ['#A138FD', '#E0479E'],
  ['#FB7185', '#F97316'],
  ['#F97316', '#FACC15'],
  ['#0EA5E9', '#22D3EE'],
  ['#10B981', '#4ADE80'],
];

export interface SongAvatarLook {
  /** The place in `SONG_AVATAR_GRADIENTS`. */
  palette: number;
  from: string;
  to: string;
  initial: string;
}

/** The 32-bit FNV-1a hash over UTF-16 code units. */
function fnv1aHash(text: string): number {
  let hash = 2166136261;
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  return hash >>> 0;
}

/** The same for a title on every computer. */
export function songAvatar(title: string): SongAvatarLook {
  const trimmed = title.trim();
  const palette = fnv1aHash(trimmed) % SONG_AVATAR_GRADIENTS.length;
  const [from, to] = SONG_AVATAR_GRADIENTS[palette]!;
  const [firstLetter] = /[\p{L}\p{N}]/u.exec(trimmed) ?? [];
  const [initial = '♪'] = firstLetter?.toUpperCase() ?? '';
  return { palette, from, to, initial };
}
