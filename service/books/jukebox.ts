/**
 * The members' jukebox: the songs that they propose and vote in the member app, and the gym's official list. Desks see
 * it only over REST. `jukebox-queue.ts` has the songs that members ask for, and the one that plays.
 */
import { addDaysToDay, weekdayOf, zonedDayStartUtc } from '@/common/days/calendar-days';
import { HOUR_MS } from '@/common/days/time-zones';
import type {
  JukeboxOfficialList,
  JukeboxRequest,
  JukeboxRound,
  JukeboxSettings,
  JukeboxSong,
  JukeboxSongLink,
} from '@/common/rules/jukebox/jukebox-records';
import type { JukeboxRejectReason } from '@/common/rules/jukebox/review-rules';
import { rankRoundSongs, wouldWinCount } from '@/common/rules/jukebox/song-identity';
import type { Bookkeeper } from '../core/bookkeeper';
import { Refusal } from '../core/errors';
import { gymDay, gymZone } from '../core/gym-days';
import { userName } from './user-name';

/** A song that a member proposed. */
export interface ProposedSong {
  id: string;
  title: string;
  artist: string;
  link: JukeboxSongLink | null;
  /** Null once the member's account is gone. */
  memberId: string | null;
  isAnonymous: boolean;
  sentAt: string;
  votes: number | null;
  status: 'pending' | 'approved' | 'rejected' | 'merged' | 'removed';
  statusChangedAt: string;
  /** The round that it entered. */
  roundId: string | null;
  /** Why it didn't enter, or left; the member reads it in the app. */
  refusal: { reason: JukeboxRejectReason; note: string } | null;
}

export interface WeeklyRound {
  id: string;
  startsAt: string;
  closesAt: string;
}

export interface QueuedSong {
  branchId: string;
  songKey: string;
  songId: string;
  since: string;
  /** The members who ask for it. */
  askedBy: string[];
}

interface PlayedSong {
  branchId: string;
  songKey: string;
  songId: string;
  playedAt: string;
}

interface PlayingTrack {
  title: string;
  artist: string;
  since: string;
  reportedAt: string;
}

export interface Jukebox {
  settings: JukeboxSettings;
  songs: ProposedSong[];
  /** The latest first. */
  rounds: WeeklyRound[];
  officialList: { version: number; note: string | null; songs: { id: string; addedByName: string }[] };
  queue: QueuedSong[];
  played: PlayedSong[];
  /** By branch. */
  playing: Record<string, PlayingTrack>;
  /** What staff answered to "is it this one?", by the heard song's key and the id of the one it was compared with. */
  answers: Record<string, 'same' | 'different'>;
  /** The writes of the last day by their own ids, so that a repeated one changes nothing. */
  writes: Record<string, { request: string; answer: unknown; at: string }>;
}

const NEW_JUKEBOX: Jukebox = {
  settings: { active: false, activatedAt: null, changedAt: null, changedBy: null },
  songs: [],
  rounds: [],
  officialList: { version: 1, note: null, songs: [] },
  queue: [],
  played: [],
  playing: {},
  answers: {},
  writes: {},
};

const WRITES_KEPT_MS = 24 * HOUR_MS;
/** How long members' wishes outlive a pause of the jukebox. */
const PAUSED_QUEUE_MS = 2 * HOUR_MS;
/** Rounds end on Sunday at this hour, and the next one begins. */
const REVEAL_HOUR = 20;
const REVEAL_LASTS_MS = 60_000;

const settingName = ({ session }: Bookkeeper) => `jukebox:${session.gymId}`;

/** The week's round of an instant, from one Sunday evening to the next. Its id follows from its first day. */
export function roundAt(keeper: Bookkeeper, instant: number): WeeklyRound {
  const zone = gymZone(keeper);
  const day = gymDay(keeper, instant);
  const revealOf = (sunday: string) => zonedDayStartUtc(sunday, zone) + REVEAL_HOUR * HOUR_MS;
  const lastSunday = addDaysToDay(day, -weekdayOf(day));
  const start = revealOf(lastSunday) > instant ? addDaysToDay(lastSunday, -7) : lastSunday;
  return {
    id: `round-${start}`,
    startsAt: new Date(revealOf(start)).toISOString(),
    closesAt: new Date(revealOf(addDaysToDay(start, 7))).toISOString(),
  };
}

/** The jukebox as it is now. */
export function readJukebox(keeper: Bookkeeper): Jukebox {
  const stored = keeper.store.get<{ value: string }>('SELECT value FROM _settings WHERE name = ?', settingName(keeper));
  const jukebox: Jukebox = stored ? JSON.parse(stored.value) : structuredClone(NEW_JUKEBOX);
  const current = roundAt(keeper, keeper.clock.now());
  if (!jukebox.rounds.some(({ id }) => id === current.id)) jukebox.rounds.unshift(current);
  const { active, changedAt } = jukebox.settings;
  if (!active && changedAt && keeper.clock.now() - Date.parse(changedAt) >= PAUSED_QUEUE_MS) jukebox.queue = [];
  return jukebox;
}

export function changeJukebox<T>(keeper: Bookkeeper, change: (jukebox: Jukebox) => T): T {
  const jukebox = readJukebox(keeper);
  const result = change(jukebox);
  keeper.store.saveSetting(settingName(keeper), JSON.stringify(jukebox));
  return result;
}

/** Runs a write that carries its own id. A repetition gets the first answer, and `replayed`. */
export function changeOnce<T>(
  keeper: Bookkeeper,
  id: string,
  body: Record<string, unknown>,
  change: (jukebox: Jukebox) => T,
): { answer: T; replayed: boolean } {
  return changeJukebox(keeper, (jukebox) => {
    const request = JSON.stringify(body);
    const known = jukebox.writes[id];
    if (known && known.request !== request)
      throw new Refusal(409, 'Ese identificador ya se usó para otra acción.', { code: 'jukebox_id_reused' });
    if (known) return { answer: known.answer as T, replayed: true };
    const answer = change(jukebox);
    const oldest = keeper.clock.now() - WRITES_KEPT_MS;
    const recent = Object.entries(jukebox.writes).filter(([, { at }]) => Date.parse(at) > oldest);
    jukebox.writes = { ...Object.fromEntries(recent), [id]: { request, answer, at: keeper.clock.iso() } };
    return { answer, replayed: false };
  });
}

export const findSong = (jukebox: Jukebox, id: string): ProposedSong | undefined =>
  jukebox.songs.find((song) => song.id === id);

export const openRoundOf = (jukebox: Jukebox): WeeklyRound => jukebox.rounds[0]!;

export const songsOfRound = ({ songs }: Jukebox, roundId: string): ProposedSong[] =>
  songs.filter((song) => song.status === 'approved' && song.roundId === roundId);

export const songRecord = ({ id, title, artist, link }: ProposedSong): JukeboxSong => ({ id, title, artist, link });

export const requestRecord = (song: ProposedSong): JukeboxRequest => ({
  ...songRecord(song),
  author: song.memberId ? { externalMemberId: song.memberId } : {},
  sentAt: song.sentAt,
  votes: song.votes,
  status: song.status,
  statusChangedAt: song.statusChangedAt,
});

function winnersOf(keeper: Bookkeeper, jukebox: Jukebox, round: WeeklyRound): JukeboxRound['winners'] {
  const creditOf = ({ memberId, isAnonymous }: ProposedSong) => {
    const member = memberId && !isAnonymous && keeper.store.get('SELECT user_id FROM members WHERE id = ?', memberId);
    return member
      ? { kind: 'member' as const, name: userName(keeper, String(member.user_id)) ?? '' }
      : { kind: 'anonymous' as const };
  };
  const ranked = rankRoundSongs(songsOfRound(jukebox, round.id));
  return ranked.slice(0, wouldWinCount(ranked)).map((song, index) => ({
    rank: index + 1,
    song: { ...songRecord(song), credit: creditOf(song) },
    votes: song.votes ?? 0,
  }));
}

export function roundRecord(keeper: Bookkeeper, jukebox: Jukebox, round: WeeklyRound): JukeboxRound {
  const sinceClose = keeper.clock.now() - Date.parse(round.closesAt);
  const state = sinceClose < 0 ? 'open' : sinceClose < REVEAL_LASTS_MS ? 'revealing' : 'revealed';
  return { ...round, state, winners: state === 'revealed' ? winnersOf(keeper, jukebox, round) : [] };
}

export function officialListRecord(jukebox: Jukebox): JukeboxOfficialList {
  const { version, note, songs } = jukebox.officialList;
  return {
    version,
    note,
    songs: songs.map(({ id, addedByName }) => ({ song: songRecord(findSong(jukebox, id)!), addedByName })),
  };
}

/** Puts these songs into the list, in this order. Only winners of a revealed round may enter it. */
export function setOfficialList(
  keeper: Bookkeeper,
  jukebox: Jukebox,
  {
    expectedVersion,
    requestIds,
    note,
  }: { expectedVersion: number; requestIds: string[]; note?: string | null | undefined },
): JukeboxOfficialList {
  const { officialList } = jukebox;
  if (officialList.version !== expectedVersion)
    throw new Refusal(409, 'Alguien más cambió la lista oficial. Ya está al día: vuelve a hacer tus cambios.', {
      code: 'jukebox_list_version_conflict',
      list: officialListRecord(jukebox),
    });
  const winners = new Set(
    jukebox.rounds.flatMap((round) => roundRecord(keeper, jukebox, round).winners).map(({ song }) => song.id),
  );
  const listed = new Map(officialList.songs.map((song) => [song.id, song]));
  const addedByName = userName(keeper, keeper.session.userId) ?? '';
  const songs = requestIds.map((id) => {
    const song = findSong(jukebox, id);
    if (!song) throw new Refusal(404, 'Una canción de la lista ya no existe.', { code: 'jukebox_song_not_found' });
    if (!listed.has(id) && !winners.has(id))
      throw new Refusal(422, `«${song.title}» no ganó ninguna ronda: no puede ir en la lista oficial.`, {
        code: 'jukebox_song_not_eligible',
      });
    return listed.get(id) ?? { id, addedByName };
  });
  jukebox.officialList = {
    version: expectedVersion + 1,
    note: note === undefined ? officialList.note : note,
    songs,
  };
  return officialListRecord(jukebox);
}

/** Setting the state that it already has changes nothing. */
export function activateJukebox(keeper: Bookkeeper, active: boolean): JukeboxSettings {
  return changeJukebox(keeper, (jukebox) => {
    const { settings } = jukebox;
    if (settings.active === active) return settings;
    const changedAt = keeper.clock.iso();
    jukebox.settings = {
      active,
      activatedAt: active ? changedAt : settings.activatedAt,
      changedAt,
      changedBy: { name: userName(keeper, keeper.session.userId) ?? '' },
    };
    return jukebox.settings;
  });
}
