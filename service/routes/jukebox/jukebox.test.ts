/*
 * Exercises the jukebox routes against a test gym, from a song's review through the round and the
 * queue to the official list. Songs and members' requests are put straight into the store through
 * the book functions, while what staff do goes through the service. All tests share one gym, one
 * store and one clock that only moves forward, so songs, rounds and the paused or active state
 * carry over. Their order therefore matters, and tests that need an empty queue rely on earlier
 * ones having emptied it.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { changeJukebox, type Jukebox, openRoundOf, type ProposedSong } from '../../books/jukebox';
import { askForSong } from '../../books/jukebox-queue';
import { Clock } from '../../core/clock';
import { memberBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { service, store, as, withGrants } = await startTestGym();
const { branchId, userId } = as('owner');

const clock = new Clock();
const gymId = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;
/**
 * The book functions called directly need a store, a clock and a session; this object provides
 * them in place of a real request.
 */
const keeper = { store, clock, session: { gymId, userId } };
const change = <T>(work: (jukebox: Jukebox) => T) => changeJukebox(keeper, work);

/** Time only goes forward here: a round that has begun stays. */
function letPass(ms: number) {
  // Both clocks must move together. Otherwise songs stamped here and the time the service reckons
  // with would drift apart, and rests, pauses and rounds would be measured wrongly.
  clock.offsetMs += ms;
  service.set({ clockOffsetMs: clock.offsetMs });
}

/** Signs in anew, because sessions end as the clock moves. */
const call = (route: string, body?: unknown) => as('owner').call(route, body);

/**
 * Titles must differ because a song whose title and artist are in the round already is refused;
 * the counter gives "Canción 1", "Canción 2" and so on.
 */
let count = 0;

/** A pending song with a title of its own. */
function propose(values: Partial<ProposedSong> = {}): ProposedSong {
  // The given values are spread last, so a test can override any default, including the id and the
  // status.
  const song: ProposedSong = {
    id: randomUUID(),
    title: `Canción ${++count}`,
    artist: 'Marea Cúbica',
    link: null,
    memberId: null,
    isAnonymous: false,
    sentAt: clock.iso(),
    votes: 0,
    status: 'pending',
    statusChangedAt: clock.iso(),
    roundId: null,
    refusal: null,
    ...values,
  };
  change(({ songs }) => songs.push(song));
  return song;
}

/**
 * Places a song in the open round without a review, so no duplicate check or automatic queueing
 * takes part in the setup.
 */
const inRound = (values: Partial<ProposedSong> = {}) =>
  propose({ status: 'approved', roundId: change((jukebox) => openRoundOf(jukebox).id), ...values });

/**
 * Asks as a member would, straight through the books. The result tells whether the request was
 * taken: it is false while a played song rests.
 */
const ask = (song: ProposedSong) => change((jukebox) => askForSong(keeper, jukebox, branchId, song, 'a-member'));

/**
 * Each call gets a new reviewId, which makes it a new write. A test that wants a replay passes its
 * own reviewId in the last argument, which overrides this one.
 */
const review = ({ id }: { id: string }, decision: string, more: object = {}) =>
  call('POST /gym-jukebox/requests/review', { reviewId: randomUUID(), requestId: id, decision, ...more });

/**
 * The first round listed is the open one, so this reads the songs of the current round.
 */
async function roundSongs(): Promise<{ id: string; votes: number }[]> {
  const rounds = await call('GET /gym-jukebox/rounds?limit=1');
  return (await call(`GET /gym-jukebox/requests?status=approved&roundId=${rounds.body.data[0].id}`)).body.data;
}

const queue = async () => (await call(`GET /gym-jukebox/queue?branchId=${branchId}`)).body;

test('an approved song enters the round once, however often the same review arrives', async () => {
  const song = propose();
  // Fixing the reviewId makes the second approval a repetition of the first instead of a second
  // review.
  const same = { reviewId: randomUUID() };
  expect((await review(song, 'approve', same)).body.data).toMatchObject({
    request: { id: song.id, status: 'approved' },
    replayed: false,
    autoQueued: false,
  });
  expect((await review(song, 'approve', same)).body.data).toMatchObject({ replayed: true });
  expect((await roundSongs()).filter(({ id }) => id === song.id)).toHaveLength(1);

  // The two conflicts differ: here a used reviewId comes with another song, and below a new
  // reviewId comes for a song that was decided before. The latter answer also carries the song's
  // present status.
  expect(await review(propose(), 'approve', same)).toMatchObject({ status: 409, body: { code: 'jukebox_id_reused' } });
  expect(await review(song, 'reject', { reason: 'not_found' })).toMatchObject({
    status: 409,
    body: { code: 'jukebox_already_reviewed', request: { status: 'approved' } },
  });
});

test('a song that is in the round already is refused, and becomes a vote when it is merged', async () => {
  const first = inRound({ title: 'Azoteas sin prisa', votes: 3 });
  // Capitals, a doubled space and a trailing one do not make another song, so this title counts as
  // the one above.
  const copy = propose({ title: 'AZOTEAS  sin prisa ' });
  expect(await review(copy, 'approve')).toMatchObject({
    status: 409,
    body: {
      code: 'jukebox_duplicate_in_round',
      existing: { id: first.id, title: first.title, artist: first.artist },
    },
  });
  expect((await review(copy, 'merge', { mergeIntoId: first.id })).body.data.request.status).toBe('merged');
  // The first song had 3 votes and the merged copy adds one, which makes 4.
  expect((await roundSongs()).find(({ id }) => id === first.id)).toMatchObject({ votes: 4 });
  // The copy is merged by now and no longer stands in the round, so nothing can be merged into it.
  expect((await review(propose(), 'merge', { mergeIntoId: copy.id })).body.code).toBe(
    'jukebox_merge_target_unavailable',
  );
});

// The first two cases pass the schema and fail a rule, which answers with one sentence; a note of
// blanks counts as no note. The last two fail the schema, which answers with a list that names the
// field.
test.for([
  [{}, 'Elige un motivo.'],
  [{ reason: 'other', note: '  ' }, 'Con «Otro», escribe el motivo en la nota.'],
  [{ reason: 'rude' }, expect.arrayContaining([expect.stringContaining('reason')])],
  [{ reason: 'not_found', vote: 1 }, expect.arrayContaining([expect.stringContaining('vote')])],
] as const)('a rejection with %j is refused', async ([more, message]) => {
  expect(await review(propose(), 'reject', more)).toMatchObject({ status: 400, body: { message } });
});

test('a song that leaves the round also leaves the queue', async () => {
  const song = inRound();
  // The song has to be queued first, or the empty queue at the end would prove nothing.
  ask(song);
  expect((await review(song, 'remove', { reason: 'explicit_lyrics' })).status).toBe(201);
  expect((await queue()).data).toEqual([]);
});

test('an approved song joins the queue of the branch where its author is today', async () => {
  const author = memberBody();
  await call('POST /members', author);
  const song = propose({ memberId: author.id });
  // A second song by the same author is needed because an approval is final: this one is spent on
  // the case without a visit, and the first stays pending for the case with one.
  const other = propose({ memberId: author.id });
  const known = { authorExternalMemberId: author.id };
  expect((await review(other, 'approve', known)).body.data).toMatchObject({ autoQueued: false });

  // This visit is what ties the author to a branch today; before it the same kind of approval
  // queued nothing.
  const entry = { id: randomUUID(), userId: author.newUserId, branchId, entryTime: clock.iso() };
  await call('POST /gym-access-logs', { ...entry, accessType: 'MEMBERSHIP' });
  // An author who does not match the song's member is refused, and the song stays pending, as the
  // approval below still succeeds.
  expect((await review(song, 'approve', { authorExternalMemberId: randomUUID() })).status).toBe(400);
  // Nobody hears of a queue while the jukebox is paused.
  await call('POST /gym-jukebox/settings', { active: true });
  expect((await review(song, 'approve', known)).body.data).toMatchObject({
    autoQueued: true,
    autoQueuedBranchId: branchId,
  });
  const [queued] = (await queue()).data;
  expect(queued).toMatchObject({ song: { id: song.id }, requestCount: 1 });
  // Empties the shared queue for the tests that follow. The song is skipped rather than played, so
  // it does not show up among the recently played ones either.
  await call('POST /gym-jukebox/queue/resolve', {
    branchId,
    songKey: queued.songKey,
    outcome: 'skipped',
    playOpId: randomUUID(),
  });
});

test('a played song rests for an hour, and repeating the same write settles nothing else', async () => {
  const song = inRound();
  ask(song);
  const [{ songKey }] = (await queue()).data;
  const played = { branchId, songKey, outcome: 'played', playOpId: randomUUID() };
  // Both attempts carry the same playOpId and both succeed, yet the song is listed as played once.
  for (let attempt = 0; attempt < 2; attempt++)
    expect((await call('POST /gym-jukebox/queue/resolve', played)).status).toBe(201);
  expect(await queue()).toMatchObject({ data: [], meta: { recentlyPlayed: [{ songKey, song: { id: song.id } }] } });
  expect(ask(song)).toBe(false);

  // One minute more than the hour of rest, so the same song may be asked for again.
  letPass(61 * MINUTE_MS);
  expect(ask(song)).toBe(true);
  // The old write arrives once more after the song has been queued anew. It is recognised by its
  // playOpId and leaves the new entry alone, hence the length of 1.
  await call('POST /gym-jukebox/queue/resolve', played);
  expect((await queue()).data).toHaveLength(1);
  const again = { ...played, outcome: 'skipped', playOpId: randomUUID() };
  expect((await call('POST /gym-jukebox/queue/resolve', again)).status).toBe(201);
  // Nothing is recently played now: the first play is over an hour old, and a skip does not count
  // as one.
  expect(await queue()).toMatchObject({ data: [], meta: { recentlyPlayed: [] } });
});

test('a queued song that plays for thirty seconds is marked by itself, once staff say which one it is', async () => {
  const song = inRound({ title: 'Linternas con eco' });
  ask(song);
  // The added "(En vivo)" keeps the title from matching exactly, which is why the first report
  // finds a likely match and sets no time for settling.
  const heard = { branchId, title: 'Linternas con eco (En vivo)', artist: 'Marea Cúbica' };
  const report = async (changes: object = {}) => {
    const body = { ...heard, status: 'playing', autoResolve: true, ...changes };
    return (await call('POST /gym-jukebox/now-playing/set', body)).body.data;
  };
  const answer = async (given: 'same' | 'different') => {
    const body = { ...heard, songId: song.id, answer: given, answerId: randomUUID() };
    return (await call('POST /gym-jukebox/now-playing/answer', body)).body.data.match;
  };

  expect(await report()).toMatchObject({
    match: { level: 'likely', song: { id: song.id, where: 'round' }, queue: { autoResolveAt: null } },
    autoResolved: false,
  });
  // An answer can be changed: "different" removes the match, and "same" then makes it sure, which
  // starts the countdown on the next report.
  expect(await answer('different')).toEqual({ level: 'none' });
  expect(await answer('same')).toMatchObject({ level: 'sure' });
  expect((await report()).match.queue.autoResolveAt).toEqual(expect.any(String));
  // Half of 60,000 ms is the thirty seconds the song must play.
  letPass(MINUTE_MS / 2);
  // The time is up, but a report with autoResolve off settles nothing. The next one, with it on,
  // does.
  expect(await report({ autoResolve: false })).toMatchObject({ autoResolved: false });
  expect(await report()).toMatchObject({ match: { level: 'sure' }, autoResolved: true });
  expect((await queue()).data).toEqual([]);
  expect(await report({ title: 'Otra' })).toEqual({ match: { level: 'none' }, autoResolved: false });
});

test('a pause lets what members asked for lapse after two hours', async () => {
  const setActive = async (active: boolean) =>
    (await call('POST /gym-jukebox/settings', { active })).body.data.settings;
  const { activatedAt } = await setActive(true);
  ask(inRound());
  const paused = await setActive(false);
  expect(paused).toMatchObject({ active: false, activatedAt, changedBy: { name: 'Lucía Arriaga Montes' } });
  letPass(119 * MINUTE_MS);
  // Pausing again changes nothing in the settings, so the pause still counts from its first
  // moment.
  expect(await setActive(false)).toEqual(paused);
  expect((await queue()).data).toHaveLength(1);
  // 119 minutes and this one make 120, the full two hours. Before it the request was still in the
  // queue; once the jukebox is active again it is gone.
  letPass(MINUTE_MS);
  await setActive(true);
  expect((await queue()).data).toEqual([]);
});

test('without the jukebox every route says so, and an older service lacks the settings only', async () => {
  service.set({ jukebox: 'off' });
  expect(await call('GET /gym-jukebox/requests?status=pending')).toMatchObject({
    status: 404,
    body: { code: 'jukebox_partner_not_configured' },
  });
  service.set({ jukebox: 'outdated' });
  expect((await call('GET /gym-jukebox/settings')).body.code).toBe('nubo_route_missing');
  expect((await call('GET /gym-jukebox/official-list')).status).toBe(200);
  // The switch belongs to the shared service, so it is turned on again for the check below and for
  // the next test.
  service.set({ jukebox: 'on' });
  expect((await withGrants('jukebox.queue').call('GET /gym-jukebox/rounds')).status).toBe(403);
});

test('the winners of a closed round, and only they, may enter the official list', async () => {
  const winner = inRound({ votes: 90 });
  const loser = inRound({ votes: 0 });
  // The list starts at version 1, which is what each save claims to have seen unless the body says
  // otherwise.
  const setList = async (body: object) =>
    call('POST /gym-jukebox/official-list/set', { opId: randomUUID(), expectedVersion: 1, ...body });
  // While its round is open, even the song with the most votes has not won.
  expect(await setList({ requestIds: [winner.id] })).toMatchObject({ status: 422 });

  // Past the minute in which the winners are being revealed.
  letPass((7 * 24 * 60 + 2) * MINUTE_MS);
  const rounds = (await call('GET /gym-jukebox/rounds')).body.data;
  expect(rounds[0]).toMatchObject({ state: 'open', winners: [] });
  expect(rounds[1]).toMatchObject({
    state: 'revealed',
    winners: expect.arrayContaining([
      { rank: 1, votes: 90, song: expect.objectContaining({ id: winner.id, credit: { kind: 'anonymous' } }) },
    ]),
  });
  // A closed round keeps its songs: the winner can no longer be removed.
  expect((await review(winner, 'remove', { reason: 'not_found' })).body.code).toBe('jukebox_round_closed');

  // One song that did not win is enough to refuse the whole list.
  expect(await setList({ requestIds: [winner.id, loser.id] })).toMatchObject({ status: 422 });
  expect(await setList({ requestIds: [randomUUID()] })).toMatchObject({ status: 404 });
  const save = { opId: randomUUID(), requestIds: [winner.id], note: 'De 6 a 9' };
  const saved = { version: 2, note: 'De 6 a 9', songs: [{ song: { id: winner.id } }] };
  // The first save raises the version to 2. The second still expects version 1 and would be a
  // conflict, but its opId marks it as a repetition, so it gets the same answer.
  for (let attempt = 0; attempt < 2; attempt++) expect((await setList(save)).body.data.list).toMatchObject(saved);
  // A new opId with the outdated version 1 is a real conflict, and the answer brings the stored
  // list along.
  expect(await setList({ requestIds: [] })).toMatchObject({
    status: 409,
    body: { code: 'jukebox_list_version_conflict', list: saved },
  });
  // The new round does not hold this title; the refusal comes from the official list.
  expect((await review(propose({ title: winner.title }), 'approve')).body.code).toBe('jukebox_duplicate_in_official');
});
