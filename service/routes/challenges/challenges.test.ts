/*
 * Runs the challenge and prize routes against one test gym, mostly as its owner. Delivery and
 * standings are written straight into the store, and the tests then check route answers and stored
 * rows. A running challenge is built in a fixed order: create, publish, record the delivery, save
 * the standings; settling it and bringing in its winners is a separate step. The store is shared,
 * so each test makes challenges under fresh ids. The test of the active list expects exactly one
 * entry, so no earlier test may leave a delivered challenge behind.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { DAY_MS } from '@/common/days/time-zones';
import { gymChallenges, gymChallengeWinners } from '@main/powersync/tables/engagement.tables';
import { recordDelivery, saveStandings } from '../../books/challenge-app';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const owner = as('owner');

const inDays = (days: number) => new Date(Date.now() + days * DAY_MS).toISOString();

/**
 * Without changes the challenge began five days ago and ends in five, so it is running. The
 * changes are spread last and win over these values. Ranks come from the position: 'Mes' is 1,
 * 'Termo' 2, 'Toalla' 3.
 */
const challengeBody = (changes: object = {}) => ({
  id: randomUUID(),
  title: 'Julio',
  metric: 'asistencias',
  goal: 10,
  startsAt: inDays(-5),
  endsAt: inDays(5),
  prizes: ['Mes', 'Termo', 'Toalla'].map((label, at) => ({ rank: at + 1, label })),
  ...changes,
});

/** Two of its three participants have reached the goal. */
async function runningChallenge(changes?: object) {
  const body = challengeBody(changes);
  await owner.call('POST /gym-challenges', body);
  await owner.call(`PATCH /gym-challenges/${body.id}`, { status: 'PUBLISHED' });
  // Publishing leaves the delivery pending. The store calls below move it on, and without them the
  // challenge would not count as delivered.
  expect(store.find(gymChallenges, body.id)!.nubo_delivery_status).toBe('pending');
  // Against the default goal of 10 one value meets it exactly, one misses by 1 and one passes it.
  // They are out of order, so a correct ranking has to sort them.
  const participants = [10, 9, 14].map((value) => ({ memberId: randomUUID(), displayName: `con${value}`, value }));
  store.transaction(() => {
    recordDelivery(store, body.id, 'delivered');
    saveStandings(store, body.id, { participants });
  });
  return body.id;
}

async function settle(id: string) {
  // No participants are passed here. Those saved by runningChallenge have to survive this second
  // save, because the winners are drawn from them.
  saveStandings(store, id, { settledAt: inDays(0) });
  await owner.call(`POST /gym-challenges/${id}/sync-winners`);
  return store.all<{ id: string }>('SELECT * FROM gym_challenge_winners WHERE challenge_id = ? ORDER BY rank', id);
}

// Each fault is laid over a valid body, so it alone causes the refusal. An end at -6 days, for
// example, lies one day before the default start at -5.
test.each([
  { goal: 0 },
  { goal: 1.5 },
  { title: 'x'.repeat(201) },
  { endsAt: inDays(-6) },
  { prizes: [{ rank: 1, label: '' }] },
  { nuboDeliveryStatus: 'delivered' },
])('a challenge with %o is refused', async (fault) => {
  expect((await owner.call('POST /gym-challenges', challengeBody(fault))).status).toBe(400);
});

test('the app lists a delivered challenge with its standings, until it is cancelled for good', async () => {
  const id = await runningChallenge({ kind: 'collective', goal: 100 });
  const listed = async () => (await owner.call('GET /gym-challenges/nubo/active')).body.challenges;
  expect(await listed()).toMatchObject([{ externalChallengeId: id, status: 'active', participantsCount: 3 }]);
  const { body } = await owner.call(`GET /gym-challenges/nubo/leaderboard/${(await listed())[0].id}`);
  // The collective total is 10 + 9 + 14 = 33. The empty object accepts any second contributor, but
  // the list must still have three entries.
  expect(body.collective).toMatchObject({ current: 33, goal: 100, topContributors: [{ value: 14 }, {}, { rank: 3 }] });

  const setStatus = async (status: string) => (await owner.call(`PATCH /gym-challenges/${id}`, { status })).status;
  // The calls run one after the other: back to draft is refused, cancelling works, and cancelling
  // again is accepted as a repeat.
  expect([await setStatus('DRAFT'), await setStatus('CANCELLED'), await setStatus('CANCELLED')]).toEqual([
    409, 200, 200,
  ]);
  expect(await setStatus('PUBLISHED')).toBe(409);
  expect(await listed()).toEqual([]);
});

test('once it has begun a challenge keeps its terms, and can still be cancelled; a draft stays open', async () => {
  const change = async (id: string, changes: object) =>
    (await owner.call(`PATCH /gym-challenges/${id}`, changes)).status;
  const running = await runningChallenge();
  // Moving the start to tomorrow is refused as well, otherwise a begun challenge could be reopened
  // for changes that way.
  expect([await change(running, { goal: 5 }), await change(running, { startsAt: inDays(1) })]).toEqual([409, 409]);
  expect(await change(running, { status: 'CANCELLED' })).toBe(200);
  // Published and delivered, but it starts tomorrow, so its goal may still change.
  expect(await change(await runningChallenge({ startsAt: inDays(1) }), { goal: 5 })).toBe(200);
  const draft = challengeBody();
  await owner.call('POST /gym-challenges', draft);
  expect(await change(draft.id, { goal: 5 })).toBe(200);
});

test('a challenge that has ended is not deleted before its winners are known and have their prizes', async () => {
  const remove = async (id: string) => {
    const { status, body } = await owner.call(`DELETE /gym-challenges/${id}`);
    return status === 200 ? 'deleted' : body.message;
  };
  const ended = { endsAt: inDays(-1) };
  const won = await runningChallenge(ended);
  expect(await remove(won)).toMatch(/todavía no da a conocer a los ganadores/);
  saveStandings(store, won, { settledAt: inDays(0) });
  // Nobody has asked for the winners yet.
  expect(await remove(won)).toMatch(/premios sin entregar/);

  // The best value is 14, so a goal of 99 leaves no winners and no prizes to wait for.
  const missed = await runningChallenge({ ...ended, goal: 99 });
  saveStandings(store, missed, { settledAt: inDays(0) });
  const cancelled = await runningChallenge(ended);
  await owner.call(`PATCH /gym-challenges/${cancelled}`, { status: 'CANCELLED' });
  // Never settled, but without prizes there is nothing to hand over.
  const plain = await runningChallenge({ ...ended, prizes: [] });
  expect([await remove(missed), await remove(cancelled), await remove(plain)]).toEqual(Array(3).fill('deleted'));
});

test('winners come in once, after the settlement, and only those who reached the goal', async () => {
  const id = await runningChallenge();
  const sync = async () => (await owner.call(`POST /gym-challenges/${id}/sync-winners`)).body;
  // Two participants have already reached the goal, yet nobody wins before the settlement.
  expect(await sync()).toEqual({ settled: false, winners: 0 });
  // 'Toalla', the third prize, finds no taker: con9 stays below 10.
  expect(await settle(id)).toMatchObject([
    { display_name: 'con14', prize: 'Mes' },
    { display_name: 'con10', prize: 'Termo' },
  ]);
  expect(await sync()).toEqual({ settled: true, winners: 2 });
  expect((await owner.call(`DELETE /gym-challenges/${id}`)).status).toBe(409);
});

test('a prize is handed out once or voided, never both', async () => {
  const id = await runningChallenge();
  const [first, second] = (await settle(id)).map((winner) => winner.id) as [string, string];
  const post = async (path: string, body: object, caller = owner) =>
    (await caller.call(`POST /gym-challenges/winners/${path}`, body)).status;
  const [redemption, reason] = [{ redeemedAt: inDays(0) }, { reason: 'Podio equivocado' }];

  // The same redemption sent twice gets the same answer, so a retry does no harm.
  expect([await post(`${first}/redeem`, redemption), await post(`${first}/redeem`, redemption)]).toEqual([201, 201]);
  // A time one day earlier counts as a different redemption.
  expect(await post(`${first}/redeem`, { redeemedAt: inDays(-1) })).toBe(409);
  expect(await post(`${first}/void`, reason)).toBe(409);

  // The edit grant is not enough here, since voiding asks for the admin right.
  expect(await post(`${second}/void`, reason, withGrants('challenges', 'challenges.edit'))).toBe(403);
  expect(await post(`${second}/void`, { reason: 'no' })).toBe(400);
  expect(await post(`${second}/void`, reason)).toBe(201);
  expect(await post(`${second}/redeem`, redemption)).toBe(409);
  expect(store.find(gymChallengeWinners, second)).toMatchObject({ redeemed_at: null, voided_by_user_id: owner.userId });
  // One prize is redeemed and the other voided, so none is left open to block the deletion.
  expect((await owner.call(`DELETE /gym-challenges/${id}`)).status).toBe(200);
});
