/** The song of the queue that surely plays is shown by the card above the list, and nowhere else. */
import type { JukeboxQueueEntry, NowPlayingMatch, RecentlyPlayedSong } from '../client/jukebox-records';
import type { PlayingRequest } from '../now-playing/playing-song';

interface SplitQueue {
  enLaLista: readonly JukeboxQueueEntry[];
  enLaTarjeta: JukeboxQueueEntry | null;
  yaSonaron: readonly RecentlyPlayedSong[];
}

export function splitQueueForCard(
  entries: readonly JukeboxQueueEntry[],
  recentlyPlayed: readonly RecentlyPlayedSong[],
  match: NowPlayingMatch | null,
  recognised: PlayingRequest | null,
  handMarkedSongId: string | null,
): SplitQueue {
  const enLaTarjeta = (recognised?.segura && entries.find(({ songKey }) => songKey === recognised.songKey)) || null;
  const playingId = match?.level === 'sure' ? match.song?.id : handMarkedSongId;
  return {
    enLaLista: entries.filter((entry) => entry !== enLaTarjeta),
    enLaTarjeta,
    yaSonaron: recentlyPlayed.filter(({ song }) => song.id !== playingId),
  };
}
