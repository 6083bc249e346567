/**
 * Which song of this computer the gym gets to see: one that the chosen player has played for a while, and never an
 * advertisement. Pure rules, run on every reading and every change of the settings.
 */
import { NOW_PLAYING_TEXT_MAX } from '@/common/rules/jukebox/jukebox-limits';
import type { NowPlayingConfig, NowPlayingTrack } from '@main/bridge/types/now-playing.types';
import type { MediaSession } from './media-session';

/** Someone who skips through songs publishes none of them. */
const NOW_PLAYING_PUBLISH_AFTER_MS = 10_000;
/** The song before stays while the next one hasn't played long enough, so that the screens don't flicker. */
const NOW_PLAYING_HOLD_MS = 20_000;
const NOW_PLAYING_AD_MAX_SECONDS = 120;
const NOW_PLAYING_MISSES_MAX = 2;

/** The filter's memory from one reading to the next. */
export interface NowPlayingCandidate {
  /** The song: title and artist. */
  key: string;
  /** First seen playing without a break, in epoch milliseconds. */
  since: number;
  anuncio?: boolean;
  /** The song on show meanwhile: this one, or the one before. */
  publicada?: NowPlayingTrack;
  /** Until when the one before may stay. */
  sostenerHasta?: number;
}

/** Never cuts a character in half. */
export function truncateTrackText(text: string, max = NOW_PLAYING_TEXT_MAX): string {
  const trimmed = text.trim();
  if (trimmed.length <= max) return trimmed;
  return trimmed
    .slice(0, max)
    .replace(/[\ud800-\udbff]$/, '')
    .trimEnd();
}

function isAdvert({ appId, artist, durationSeconds }: MediaSession): boolean {
  const isShort = durationSeconds !== null && durationSeconds < NOW_PLAYING_AD_MAX_SECONDS;
  return isShort || (/spotify/i.test(appId) && artist.trim().toLowerCase() === 'spotify');
}

/** Windows forgets a player for a moment now and then: for two readings it keeps its last sessions. */
export function keepMissingSource(
  previous: readonly MediaSession[],
  current: readonly MediaSession[],
  sourceAppId: string | null,
  misses: number,
): { sesiones: readonly MediaSession[]; faltas: number } {
  const ofSource = (sessions: readonly MediaSession[]) => sessions.filter(({ appId }) => appId === sourceAppId);
  const kept = ofSource(previous);
  if (!sourceAppId || ofSource(current).length > 0 || kept.length === 0 || misses >= NOW_PLAYING_MISSES_MAX) {
    return { sesiones: current, faltas: 0 };
  }
  return { sesiones: [...current, ...kept], faltas: misses + 1 };
}

interface Decision {
  candidate: NowPlayingCandidate | null;
  track: NowPlayingTrack | null;
}

export function decidirCancionPublicada(
  before: NowPlayingCandidate | null,
  sessions: readonly MediaSession[],
  { enabled, sourceAppId }: Pick<NowPlayingConfig, 'enabled' | 'sourceAppId'>,
  now: number,
): Decision {
  if (!enabled || !sourceAppId) return { candidate: null, track: null };
  const session = sessions.find(
    ({ appId, status, title }) => appId === sourceAppId && status === 'playing' && title.trim(),
  );
  if (!session) return { candidate: before?.anuncio ? before : null, track: null };

  const [title, artist] = [truncateTrackText(session.title), truncateTrackText(session.artist)];
  const key = `${title}\n${artist}`;
  const same = before?.key === key ? before : null;
  const since = same?.since ?? now;
  // Once an advertisement, always one: its length may read as unknown later.
  if (same?.anuncio || isAdvert(session)) return { candidate: { key, since, anuncio: true }, track: null };

  if (now - since >= NOW_PLAYING_PUBLISH_AFTER_MS) {
    const { durationSeconds } = session;
    const track = { title, artist, durationSeconds, since: new Date(since).toISOString() };
    return { candidate: { key, since, publicada: track }, track };
  }
  const sostenerHasta = before?.sostenerHasta ?? now + NOW_PLAYING_HOLD_MS;
  if (before?.publicada && now < sostenerHasta) {
    return { candidate: { key, since, publicada: before.publicada, sostenerHasta }, track: before.publicada };
  }
  return { candidate: { key, since }, track: null };
}
