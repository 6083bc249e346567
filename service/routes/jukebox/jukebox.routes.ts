/** The members' jukebox, which only the server holds. Its writes carry their ids in the body. */
import { z } from 'zod';
import {
  LIST_NOTE_MAX_LENGTH,
  NOW_PLAYING_MAX_SECONDS,
  NOW_PLAYING_TEXT_MAX,
} from '@/common/rules/jukebox/jukebox-limits';
import { JUKEBOX_REJECT_REASON_OPTIONS, REVIEW_NOTE_MAX_LENGTH } from '@/common/rules/jukebox/review-rules';
import { branches } from '@main/powersync/tables/gym.tables';
import { users } from '@main/powersync/tables/users.tables';
import {
  activateJukebox,
  changeJukebox,
  changeOnce,
  findSong,
  officialListRecord,
  readJukebox,
  requestRecord,
  roundRecord,
  setOfficialList,
  songsOfRound,
} from '../../books/jukebox';
import { answerSong, queueRecord, reportNowPlaying, settleSong } from '../../books/jukebox-queue';
import { reviewSong } from '../../books/jukebox-reviews';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import type { Right } from '../../core/rights';
import { type Call, route, type Route, type RouteName } from '../../core/routes';

/**
 * Trimming comes before the length check, so a title of blanks becomes empty and is refused.
 */
const text = z.string().trim().min(1).max(NOW_PLAYING_TEXT_MAX);
/**
 * Query values arrive as strings, hence the coercion. With limit(100), a missing value becomes
 * 100, "25" becomes 25, and "250" is refused rather than cut down to 100.
 */
const limit = (most: number) => z.coerce.number().int().min(1).max(most).default(most);

/**
 * The status decides which fields are allowed: approved songs need a roundId, and a pending query
 * that names one is refused because the objects are strict.
 */
const requestsQuery = z.discriminatedUnion('status', [
  z.strictObject({ status: z.literal('pending'), limit: limit(100) }),
  z.strictObject({ status: z.literal('approved'), roundId: z.string(), limit: limit(100) }),
]);

/**
 * The schema accepts reason, note and mergeIntoId with any decision. Which of them a decision
 * needs is not checked here, so the whole review is handed to reviewSong.
 */
const reviewBody = z.strictObject({
  reviewId: z.uuid(),
  requestId: z.string(),
  decision: z.enum(['approve', 'reject', 'remove', 'merge']),
  reason: z.enum(JUKEBOX_REJECT_REASON_OPTIONS.map(({ value }) => value)).optional(),
  note: z.string().max(REVIEW_NOTE_MAX_LENGTH).optional(),
  mergeIntoId: z.string().optional(),
  authorExternalMemberId: z.string().optional(),
});

/**
 * The version is the one the sender last saw, so that a save based on an outdated list can be told
 * apart. A repeated song is refused outright: two equal ids give a set of size 1 against a length
 * of 2.
 */
const officialListBody = z.strictObject({
  opId: z.uuid(),
  expectedVersion: z.number().int(),
  requestIds: z
    .array(z.string())
    .max(200)
    .refine((ids) => new Set(ids).size === ids.length, 'must not repeat a song'),
  note: z.string().trim().min(1).max(LIST_NOTE_MAX_LENGTH).nullable().optional(),
});

const resolveBody = z.strictObject({
  playOpId: z.uuid(),
  branchId: z.string(),
  songKey: z.string(),
  outcome: z.enum(['played', 'skipped']),
});

/**
 * A stopped report carries nothing but the branch; any song details sent with it are refused.
 */
const reportBody = z.discriminatedUnion('status', [
  z.strictObject({
    branchId: z.string(),
    status: z.literal('playing'),
    title: text,
    artist: z.string().max(NOW_PLAYING_TEXT_MAX),
    durationSeconds: z.number().int().min(1).max(NOW_PLAYING_MAX_SECONDS).optional(),
    autoResolve: z.boolean(),
  }),
  z.strictObject({ branchId: z.string(), status: z.literal('stopped') }),
]);

const answerBody = z.strictObject({
  answerId: z.uuid(),
  branchId: z.string(),
  title: text,
  artist: z.string().max(NOW_PLAYING_TEXT_MAX),
  songId: z.string(),
  answer: z.enum(['same', 'different']),
});

/** What a server offers that knows the jukebox, but neither its settings nor the song that plays. */
const FIRST_ROUTES = /\/(requests|rounds|official-list|queue)\b/;

/**
 * Wraps each jukebox route so that the switch is looked at before its handler reads the body or
 * the jukebox. With "outdated", the route's own name decides: "/gym-jukebox/queue/resolve"
 * contains "/queue" and goes through, while settings and now-playing match none of the listed
 * words and answer 404.
 */
function jukeboxRoute(name: RouteName, right: Right, handle: Route['handle']): Route {
  return route(name, right, (call) => {
    if (call.switches.jukebox === 'off')
      throw new Refusal(404, 'La Rockola no está encendida en este gimnasio.', {
        code: 'jukebox_partner_not_configured',
      });
    if (call.switches.jukebox === 'outdated' && !FIRST_ROUTES.test(name))
      throw new Refusal(404, 'El servicio todavía no ofrece esta función.', { code: 'nubo_route_missing' });
    return handle(call);
  });
}

/** A branch of the gym, by default the caller's. */
function branchIn(call: Call, branchId: string | null | undefined): string {
  // The caller's branch steps in for null or undefined only. An empty branchId in the query stays
  // empty and is refused by the next check, as is a caller who has no branch.
  const id = branchId ?? call.store.find(users, call.session.userId)?.branch_id;
  if (!id) throw new Refusal(400, ['branchId should not be empty']);
  return requireOwn(call, branches, id).id;
}

export default [
  jukeboxRoute('GET /gym-jukebox/requests', 'jukebox_requests:read', (call) => {
    const query = readBody(Object.fromEntries(call.query), requestsQuery);
    const jukebox = readJukebox(call);
    // Pending songs are counted whatever the query asks for, and before the limit cuts the list:
    // with 130 pending and a limit of 100, the answer holds 100 songs and a pendingCount of 130.
    const pending = jukebox.songs.filter(({ status }) => status === 'pending');
    const songs = query.status === 'pending' ? pending : songsOfRound(jukebox, query.roundId);
    return { data: songs.slice(0, query.limit).map(requestRecord), meta: { pendingCount: pending.length } };
  }),
  jukeboxRoute('POST /gym-jukebox/requests/review', 'jukebox_requests:update', (call) => {
    // The reviewId is split off because changeOnce takes it apart from the content. The same id
    // with the same content is answered as a replay; the same id with other content is a conflict.
    const { reviewId, ...review } = readBody(call.body, reviewBody);
    const { answer, replayed } = changeOnce(call, reviewId, review, (jukebox) => reviewSong(call, jukebox, review));
    return { data: { ...answer, replayed } };
  }),
  jukeboxRoute('GET /gym-jukebox/rounds', 'jukebox_requests:read', (call) => {
    const query = readBody(Object.fromEntries(call.query), z.strictObject({ limit: limit(10) }));
    const jukebox = readJukebox(call);
    // Rounds come newest first, so a limit of 1 yields the current one.
    return { data: jukebox.rounds.slice(0, query.limit).map((round) => roundRecord(call, jukebox, round)) };
  }),

  jukeboxRoute('GET /gym-jukebox/official-list', 'jukebox_official_list:read', (call) => ({
    data: officialListRecord(readJukebox(call)),
  })),
  jukeboxRoute('POST /gym-jukebox/official-list/set', 'jukebox_official_list:update', (call) => {
    const { opId, ...list } = readBody(call.body, officialListBody);
    // The list is wrapped as its own field and, unlike in a review, the answer does not tell
    // whether the save was a replay.
    return { data: { list: changeOnce(call, opId, list, (jukebox) => setOfficialList(call, jukebox, list)).answer } };
  }),

  jukeboxRoute('GET /gym-jukebox/queue', 'jukebox_queue:read', (call) =>
    queueRecord(call, readJukebox(call), branchIn(call, call.query.get('branchId'))),
  ),
  jukeboxRoute('POST /gym-jukebox/queue/resolve', 'jukebox_queue:update', (call) => {
    const { playOpId, ...outcome } = readBody(call.body, resolveBody);
    // Called for its refusal, not its result: a branch that is not the gym's own stops the request
    // before the queue changes.
    branchIn(call, outcome.branchId);
    changeOnce(call, playOpId, outcome, (jukebox) => settleSong(call, jukebox, outcome));
    return {};
  }),

  jukeboxRoute('POST /gym-jukebox/now-playing/set', 'jukebox_queue:update', (call) => {
    const report = readBody(call.body, reportBody);
    branchIn(call, report.branchId);
    // Reports carry no operation id and go through changeJukebox, so the same report sent again is
    // worked through again. That repetition matters, as a later report is what finds that a song
    // has played long enough.
    return { data: changeJukebox(call, (jukebox) => reportNowPlaying(call, jukebox, report)) };
  }),
  jukeboxRoute('POST /gym-jukebox/now-playing/answer', 'jukebox_queue:update', (call) => {
    const { answerId, ...answer } = readBody(call.body, answerBody);
    branchIn(call, answer.branchId);
    const { answer: match } = changeOnce(call, answerId, answer, (jukebox) => {
      // The song is looked up inside the change, in the same jukebox that answerSong then works
      // on, so the check and the answer see one state.
      if (!findSong(jukebox, answer.songId))
        throw new Refusal(404, 'Esa canción ya no existe.', { code: 'jukebox_song_not_found' });
      return answerSong(jukebox, answer);
    });
    return { data: { match } };
  }),

  jukeboxRoute('GET /gym-jukebox/settings', 'jukebox_settings:read', (call) => ({ data: readJukebox(call).settings })),
  jukeboxRoute('POST /gym-jukebox/settings', 'jukebox_settings:update', (call) => {
    const { active } = readBody(call.body, z.strictObject({ active: z.boolean() }));
    return { data: { settings: activateJukebox(call, active) } };
  }),
];
