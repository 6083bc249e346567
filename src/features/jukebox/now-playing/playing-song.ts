/** What this computer plays, read together with what staff marked by hand and with what the server answered. */
import { MINUTE_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { NowPlayingStatus, NowPlayingTrack } from '@main/bridge/types/now-playing.types';
import type { NowPlayingMatch } from '../client/jukebox-records';

/** A song of a branch's queue that somebody said is playing. */
interface MarkedSong {
  songKey: string;
  songId: string;
  title: string;
  artist: string;
  branchId: string;
}

/** Since when it holds, in epoch milliseconds. */
export type HandMarkedSong = MarkedSong & { at: number };
export type SongCheck = MarkedSong & { at: number };

/** Marked while the player shows another track, whose key it keeps. */
export type SongDispute = MarkedSong & { clave: string };

/** The server's answer to the last report of a song that reached it. */
export interface NowPlayingAnswer {
  clave: string;
  branchId: string;
  title: string;
  artist: string;
  data: { match: NowPlayingMatch; autoResolved: boolean };
}

export const HAND_MARK_MS = 10 * MINUTE_MS;
/** How long a marked song waits for the player to show it. */
export const MATCH_WAIT_MS = 15_000;

type Status = NowPlayingStatus | null;

export const trackKey = ({ title, artist }: Pick<NowPlayingTrack, 'title' | 'artist'>): string => `${title}\n${artist}`;

/** The chosen player is open and silent. */
export const isSourcePaused = (status: Status): boolean =>
  status !== null &&
  status.config.enabled &&
  status.reader === 'reading' &&
  Boolean(status.config.sourceAppId) &&
  !status.track &&
  !status.sourcePlaying;

export const isWaitingForTrack = (status: Status): status is NowPlayingStatus =>
  status !== null && status.config.enabled && !status.track && !isSourcePaused(status);

/** The player plays something that the reader doesn't tell: a song that has just begun, or an advertisement. */
export const isTrackUnknown = (status: Status): boolean =>
  status !== null &&
  status.config.enabled &&
  !status.config.hidden &&
  status.reader === 'reading' &&
  Boolean(status.config.sourceAppId) &&
  !status.track &&
  status.sourcePlaying;

/** A song marked by hand counts as the track while the player shows none. */
export function withManualTrack<S extends Status>(status: S, manual: HandMarkedSong | null, now = Date.now()): S {
  if (!manual || !isWaitingForTrack(status) || now - manual.at > HAND_MARK_MS) return status;
  const { title, artist, at } = manual;
  return { ...status, track: { title, artist, durationSeconds: null, since: new Date(at).toISOString() } };
}

export function answerForCurrentTrack(
  status: Status,
  answer: NowPlayingAnswer | null,
  branchId: string | null,
): NowPlayingAnswer | null {
  const track = status?.track;
  return track && branchId && answer?.branchId === branchId && answer.clave === trackKey(track) ? answer : null;
}

export type CheckOutcome =
  | { tipo: 'coincide' | 'seguir' | 'silencio' | 'a-mano' }
  | { tipo: 'no-coincide'; clave: string };

/** Whether a song under check is the one that plays, as far as the player and the server can tell by now. */
export function compareQueueWithTrack(
  check: SongCheck,
  status: Status,
  match: NowPlayingMatch | null,
  now: number,
): CheckOutcome {
  const hasWaited = now - check.at >= MATCH_WAIT_MS;
  const track = status?.track;
  if (track && match?.level === 'sure' && match.song?.id === check.songId) return { tipo: 'coincide' };
  if (track && (match || hasWaited)) return { tipo: 'no-coincide', clave: trackKey(track) };
  if (!hasWaited) return { tipo: 'seguir' };
  return { tipo: isSourcePaused(status) ? 'silencio' : 'a-mano' };
}

export interface PlayingRequest {
  songKey: string;
  segura: boolean;
  /** Until the server tells those who asked for it; null when it won't do so by itself. */
  segundos: number | null;
}

/** What the server recognised in the queue, and how long it still waits. */
export function playingRequestState(match: NowPlayingMatch | null, now: number): PlayingRequest | null {
  if (!match?.queue || match.level === 'none') return null;
  const { songKey, autoResolveAt } = match.queue;
  if (match.level === 'likely') return { songKey, segura: false, segundos: null };
  const at = leerMarcaDeTiempo(autoResolveAt);
  return { songKey, segura: true, segundos: at === null ? null : Math.max(0, Math.ceil((at - now) / 1000)) };
}
