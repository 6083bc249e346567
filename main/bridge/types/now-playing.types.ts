/** What the window asks of the `nowPlaying` namespace and what comes back, channel by channel. */

/** This computer's own settings. The main process itself reads `enabled` and `sourceAppId` only. */
export interface NowPlayingConfig {
  enabled: boolean;
  /** Don't report this computer's song to the server. */
  hidden: boolean;
  /** The media app whose song counts. */
  sourceAppId: string | null;
  /** The branch for which the song is reported. */
  branchId: string | null;
  /** Let the server mark requests as played. */
  autoResolve: boolean;
}

export type NowPlayingReaderState = 'off' | 'starting' | 'reading' | 'unavailable';

export interface NowPlayingTrack {
  title: string;
  artist: string;
  durationSeconds: number | null;
  /** ISO instant at which the song was first seen. */
  since: string;
}

export interface NowPlayingStatus {
  config: NowPlayingConfig;
  reader: NowPlayingReaderState;
  /** Only what passed the filter: what else is played here stays private. */
  track: NowPlayingTrack | null;
  sourceLabel: string | null;
  /** Whether the chosen app plays anything, never what. */
  sourcePlaying: boolean;
  /** ISO instant at which this was so. */
  at: string;
}

/** One player of this computer, for staff who choose it. */
export interface NowPlayingSource {
  appId: string;
  label: string;
  playing: boolean;
  title: string;
  artist: string;
}

export interface NowPlayingRequests {
  'now-playing:get-config': () => NowPlayingConfig;
  'now-playing:update-config': (patch: Partial<NowPlayingConfig>) => NowPlayingStatus;
  'now-playing:list-sources': () => NowPlayingSource[];
  'now-playing:get-status': () => NowPlayingStatus;
}

export interface NowPlayingEvents {
  'now-playing:status': NowPlayingStatus;
  /** After every reading: the reader is alive. */
  'now-playing:tick': undefined;
}
