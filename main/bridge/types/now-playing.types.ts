/** What the window asks of the `nowPlaying` namespace and what comes back, channel by channel. */

export interface NowPlayingRequests {
  'now-playing:get-config': () => unknown;
  'now-playing:update-config': (patch: unknown) => unknown;
  'now-playing:list-sources': () => unknown;
  'now-playing:get-status': () => unknown;
}

export interface NowPlayingEvents {
  'now-playing:status': unknown;
  'now-playing:tick': undefined;
}
