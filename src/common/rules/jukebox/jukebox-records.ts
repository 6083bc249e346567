/** The jukebox as the server tells it: what members propose, vote and ask for. Instants are ISO texts. */

export interface JukeboxSongLink {
  url: string;
  /** "spotify", "apple_music", "youtube" or another service. */
  provider: string;
}

export type JukeboxSongCredit = { kind: 'member'; name: string } | { kind: 'anonymous' };

export interface JukeboxSong {
  /** The id of the member's request behind the song. */
  id: string;
  title: string;
  artist: string;
  link: JukeboxSongLink | null;
  /** Winners of a round only. */
  credit?: JukeboxSongCredit;
}

export interface JukeboxRequest {
  id: string;
  title: string;
  artist: string;
  link: JukeboxSongLink | null;
  /** Without an `externalMemberId` (the member's id in the desk) when the member's account is gone. */
  author?: { externalMemberId?: string };
  sentAt: string;
  /** Reserved likes while pending, votes in a round; null when the server doesn't count them. */
  votes: number | null;
  /** "pending", "approved", "merged" and others. */
  status: string;
  statusChangedAt: string;
}

export interface JukeboxRoundWinner {
  rank: number;
  song: JukeboxSong;
  votes: number;
}

export interface JukeboxRound {
  id: string;
  /** "open" while members vote, "revealed" once the winners are out; anything else while they are being revealed. */
  state: string;
  startsAt: string;
  closesAt: string;
  winners: JukeboxRoundWinner[];
}

export interface JukeboxOfficialList {
  /** Grows with every save. */
  version: number;
  songs: { song: JukeboxSong; addedByName?: string }[];
  note: string | null;
}

export interface JukeboxQueueEntry {
  /** The queue's own key of the song. */
  songKey: string;
  song: JukeboxSong;
  since: string;
  /** How many members ask for it. */
  requestCount: number;
}

export interface RecentlyPlayedSong {
  songKey: string;
  branchId: string;
  song: JukeboxSong;
  playedAt: string;
  /** From then on members may ask for it again. */
  availableAt: string;
}

export type SongPlace = 'round' | 'pending' | 'official';

/** What the server makes of the song that a computer plays. */
export interface NowPlayingMatch {
  level: 'none' | 'likely' | 'sure';
  song?: { id: string; title: string; artist: string; where: SongPlace };
  queue?: { songKey: string; autoResolveAt: string | null };
}

export type NowPlayingReport =
  | {
      branchId: string;
      status: 'playing';
      title: string;
      artist: string;
      durationSeconds?: number;
      /** The server may mark a song of the queue as played by itself. */
      autoResolve: boolean;
    }
  | { branchId: string; status: 'stopped' };

export interface JukeboxSettings {
  /** The members see the jukebox. */
  active: boolean;
  activatedAt: string | null;
  /** Null when nobody has ever activated or paused it. */
  changedAt: string | null;
  changedBy: { name: string } | null;
}
