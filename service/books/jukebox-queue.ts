/** The songs that members ask for in their branch, and what its computer plays. */
import { HOUR_MS, MINUTE_MS } from '@/common/days/time-zones';
import type {
  JukeboxQueueEntry,
  NowPlayingMatch,
  NowPlayingReport,
  RecentlyPlayedSong,
  SongPlace,
} from '@/common/rules/jukebox/jukebox-records';
import { normalizeSongText, songMatchKey } from '@/common/rules/jukebox/song-identity';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { findSong, type Jukebox, openRoundOf, type ProposedSong, type QueuedSong, songRecord } from './jukebox';

/** How long a song that was played can't be asked for again in that branch. */
const REST_MS = HOUR_MS;
/** How long a song of the queue plays before it is marked as played by itself. */
const AUTO_RESOLVE_MS = 30_000;
/** Without a report for this long, the same song counts as played anew. */
const REPORT_GAP_MS = 5 * MINUTE_MS;
const QUEUE_LIMIT = 30;

const availableAt = (playedAt: string) => Date.parse(playedAt) + REST_MS;

const queueOf = ({ queue }: Jukebox, branchId: string): QueuedSong[] =>
  queue.filter((entry) => entry.branchId === branchId);

export function queueRecord(keeper: Bookkeeper, jukebox: Jukebox, branchId: string) {
  const songOf = (songId: string) => songRecord(findSong(jukebox, songId)!);
  const entries = queueOf(jukebox, branchId);
  const data = entries.slice(0, QUEUE_LIMIT).map(({ songKey, songId, since, askedBy }): JukeboxQueueEntry => ({
    songKey,
    song: songOf(songId),
    since,
    requestCount: askedBy.length,
  }));
  const recentlyPlayed = jukebox.played
    .filter((played) => played.branchId === branchId && availableAt(played.playedAt) > keeper.clock.now())
    .map(({ songKey, songId, playedAt }): RecentlyPlayedSong => ({
      songKey,
      branchId,
      song: songOf(songId),
      playedAt,
      availableAt: new Date(availableAt(playedAt)).toISOString(),
    }));
  return { data, meta: { hasMore: entries.length > QUEUE_LIMIT, recentlyPlayed } };
}

/** A member wants to hear the song. False when it was played a short while ago. */
export function askForSong(
  { clock }: Bookkeeper,
  jukebox: Jukebox,
  branchId: string,
  song: ProposedSong,
  memberId: string,
): boolean {
  const songKey = songMatchKey(song);
  const isThisSong = (one: { branchId: string; songKey: string }) =>
    one.branchId === branchId && one.songKey === songKey;
  if (jukebox.played.some((played) => isThisSong(played) && availableAt(played.playedAt) > clock.now())) return false;
  const entry = jukebox.queue.find(isThisSong);
  if (!entry) jukebox.queue.push({ branchId, songKey, songId: song.id, since: clock.iso(), askedBy: [memberId] });
  else if (!entry.askedBy.includes(memberId)) entry.askedBy.push(memberId);
  return true;
}

export function settleSong(
  keeper: Bookkeeper,
  jukebox: Jukebox,
  { branchId, songKey, outcome }: { branchId: string; songKey: string; outcome: 'played' | 'skipped' },
): void {
  const entry = queueOf(jukebox, branchId).find((one) => one.songKey === songKey);
  if (!entry) throw new Refusal(404, 'Esa canción ya no está en la Cola.', { code: 'jukebox_not_in_queue' });
  jukebox.queue = jukebox.queue.filter((one) => one !== entry);
  if (outcome === 'skipped') return;
  const resting = jukebox.played.filter(({ playedAt }) => availableAt(playedAt) > keeper.clock.now());
  jukebox.played = [{ branchId, songKey, songId: entry.songId, playedAt: keeper.clock.iso() }, ...resting];
}

interface HeardSong {
  title: string;
  artist: string;
}

const answerKey = (heard: HeardSong, songId: string) => `${songMatchKey(heard)}\t${songId}`;

/** A title without what players add to it: "(Remasterizado)", "[En vivo]", "- Radio Edit". */
const plainTitle = (title: string) =>
  normalizeSongText(title)
    .replace(/\s*(\(.*?\)|\[.*?\]|- .*)/g, '')
    .trim();

function resembles(heard: HeardSong, song: ProposedSong): boolean {
  const title = plainTitle(heard.title);
  const [one, other] = [normalizeSongText(heard.artist), normalizeSongText(song.artist)];
  return title !== '' && title === plainTitle(song.title) && (one.includes(other) || other.includes(one));
}

/** Which of the gym's songs this is. One that members of the branch ask for comes first. */
function matchOf(jukebox: Jukebox, branchId: string, heard: HeardSong) {
  const queue = queueOf(jukebox, branchId);
  const official = new Set(jukebox.officialList.songs.map(({ id }) => id));
  const placeOf = ({ id, status, roundId }: ProposedSong): SongPlace | null => {
    if (official.has(id)) return 'official';
    if (status === 'pending') return 'pending';
    return status === 'approved' && roundId === openRoundOf(jukebox).id ? 'round' : null;
  };
  const asked = queue.flatMap((entry) => {
    const song = findSong(jukebox, entry.songId)!;
    return { song, entry, where: placeOf(song) ?? ('round' as const) };
  });
  const others = jukebox.songs.flatMap((song) => {
    const where = placeOf(song);
    return where ? { song, where, entry: undefined } : [];
  });
  const candidates = [...asked, ...others].filter(
    ({ song }) => jukebox.answers[answerKey(heard, song.id)] !== 'different',
  );
  const key = songMatchKey(heard);
  const sure = candidates.find(
    ({ song }) => songMatchKey(song) === key || jukebox.answers[answerKey(heard, song.id)] === 'same',
  );
  const found = sure ?? candidates.find(({ song }) => resembles(heard, song));
  return found && { ...found, isSure: found === sure };
}

/** When the song is marked as played by itself: it must play long enough after somebody asked for it. */
const autoResolveTime = (since: string, entry: QueuedSong) =>
  Math.max(Date.parse(since), Date.parse(entry.since)) + AUTO_RESOLVE_MS;

const NO_MATCH: NowPlayingMatch = { level: 'none' };

function nowPlayingMatch(jukebox: Jukebox, branchId: string, heard: HeardSong, autoResolve: boolean): NowPlayingMatch {
  const found = matchOf(jukebox, branchId, heard);
  if (!found) return NO_MATCH;
  const { song, where, entry, isSure } = found;
  const since = jukebox.playing[branchId]?.since;
  const resolvesAt = entry && since !== undefined && isSure && autoResolve ? autoResolveTime(since, entry) : null;
  return {
    level: isSure ? 'sure' : 'likely',
    song: { id: song.id, title: song.title, artist: song.artist, where },
    ...(entry && {
      queue: { songKey: entry.songKey, autoResolveAt: resolvesAt === null ? null : new Date(resolvesAt).toISOString() },
    }),
  };
}

/** Remembers what staff said of a song that plays. */
export function answerSong(
  jukebox: Jukebox,
  {
    branchId,
    songId,
    answer,
    ...heard
  }: HeardSong & { branchId: string; songId: string; answer: 'same' | 'different' },
): NowPlayingMatch {
  jukebox.answers[answerKey(heard, songId)] = answer;
  // The next report decides whether the song is marked as played.
  return nowPlayingMatch(jukebox, branchId, heard, false);
}

/** What a branch's computer plays, told every minute. */
export function reportNowPlaying(keeper: Bookkeeper, jukebox: Jukebox, report: NowPlayingReport) {
  const { clock } = keeper;
  const { branchId } = report;
  if (report.status === 'stopped') {
    delete jukebox.playing[branchId];
    return { match: NO_MATCH, autoResolved: false };
  }
  const { title, artist, autoResolve } = report;
  const last = jukebox.playing[branchId];
  const goesOn =
    last?.title === title && last.artist === artist && clock.now() - Date.parse(last.reportedAt) < REPORT_GAP_MS;
  const reportedAt = clock.iso();
  jukebox.playing[branchId] = { title, artist, since: goesOn ? last.since : reportedAt, reportedAt };

  const match = nowPlayingMatch(jukebox, branchId, report, autoResolve);
  const { songKey, autoResolveAt } = match.queue ?? {};
  if (!songKey || !autoResolveAt || Date.parse(autoResolveAt) > clock.now()) return { match, autoResolved: false };
  settleSong(keeper, jukebox, { branchId, songKey, outcome: 'played' });
  return { match: nowPlayingMatch(jukebox, branchId, report, autoResolve), autoResolved: true };
}
