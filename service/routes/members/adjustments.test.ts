/** Days given and taken: who gets them, that nothing counts twice, and that sales beside them stay right. */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { addDaysToDay, daysBetween, todayInZone } from '@/common/days/calendar-days';
import { formatDayShort } from '@/common/days/date-texts';
import { branches } from '@main/powersync/tables/gym.tables';
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { endFreezes } from '../../books/freezes';
import { Clock } from '../../core/clock';
import { addMemberWith, type TestPeriod } from '../../testing/member-with-periods';
import { saleBody, visitLine } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

/**
 * One gym and store serve the whole file, so each test adds its own members and judges only those.
 * The writes made straight to the store below stand in for time that has passed.
 */
const { store, as, withGrants } = await startTestGym();
const owner = as('owner');
const gymId = store.find(users, owner.userId)!.gym_id!;
/**
 * Expectations are written as distances from this day, so they hold on whatever date the tests
 * run. It is read in one fixed time zone, not in the machine's own.
 */
const today = todayInZone('America/Mexico_City');
const day = (days: number) => addDaysToDay(today, days);

/**
 * The store is bound as the first argument; callers pass only the periods as [first day, last day,
 * status], counted from today, and optional member fields.
 */
const addMember = addMemberWith.bind(null, store);

/** The member's status and last day, and the periods that stand. */
function standingOf(id: string) {
  const { membership_status, membership_expiration_date, user_id } = store.find(members, id)!;
  // Cancelled periods are left out, so a renewal whose sale was cancelled vanishes from the text.
  // The order by start date makes the texts comparable.
  const periods = store
    .all<Record<string, string>>(
      `SELECT * FROM "MEMBERSHIP_HISTORY" WHERE user_id = ? AND status <> 'CANCELLED' ORDER BY start_date`,
      user_id,
    )
    .map((row) => `${daysBetween(today, row.start_date!)}..${daysBetween(today, row.expiration_date!)}`);
  // A member whose single period began ten days ago and ends in twenty reads "ACTIVE until 20:
  // -10..20". The first number comes from the member's own row and the ranges from the history, so
  // a test also notices when the two drift apart.
  return `${membership_status} until ${daysBetween(today, membership_expiration_date!)}: ${periods.join(' ')}`;
}

/**
 * Gives back the raw answer, status included, for the calls that are meant to be refused.
 */
const post = (path: string, body: object = {}) => owner.call(`POST /membership-adjustments${path}`, body);

/**
 * Insists on 201 and unwraps the body. An undo that fails for a member still answers 201, so tests
 * read its `counts` to learn what happened.
 */
async function send(path: string, body?: object) {
  const answer = await post(path, body);
  expect(answer).toMatchObject({ status: 201 });
  return answer.body;
}

/**
 * Each call draws a new operationId, so two gifts with equal fields are two operations. `more` is
 * spread last and can therefore replace the five days or the reason.
 */
const gift = (more: object) => ({ operationId: randomUUID(), days: 5, reasonCode: 'COURTESY', ...more });
const grant = (id: string, more: object = {}) => send('/apply', gift({ memberIds: [id], ...more }));
/**
 * The days are positive in the request but stored as negative, which is why the tests undo a
 * sanction of 3 with `undo(id, -3)`.
 */
const penalty = (memberId: string, days: number) => ({
  operationId: randomUUID(),
  memberId,
  days,
  reasonNote: 'Prestó su acceso',
});

/**
 * Finds the adjustment by member and signed days, so a test that undoes something should give that
 * member only one adjustment of that size. The row outlives its undo: a second call still finds it
 * and is answered with `alreadyReverted`.
 */
const undo = (id: string, days: number) =>
  send(`/${store.get('SELECT id FROM membership_adjustments WHERE member_id = ? AND days = ?', id, days)!.id}/revert`);

/** Thirty days through the point of sale. Resolves to the sale's cancellation. */
async function renew(id: string) {
  // The id doubles as the plan's name, which keeps the names of plans distinct when several tests
  // renew.
  const membershipId = randomUUID();
  await owner.call('POST /memberships', { id: membershipId, name: membershipId, price: 549, durationDays: 30 });
  const line = {
    ...visitLine(549, membershipId),
    itemType: 'MEMBERSHIP',
    metadata: { membershipId, durationDays: 30 },
  };
  // The sale names the buyer by user id, not by member id, and its single card payment covers the
  // full price.
  const sale = saleBody(549, [{ id: randomUUID(), paymentMethod: 'CARD', amount: 549 }], {
    paymentMethod: 'CARD',
    userId: store.find(members, id)!.user_id,
    items: [line],
  });
  expect(await owner.call('POST /sales', sale)).toMatchObject({ status: 201 });
  // Handed back as a function so that the test decides what happens between the renewal and its
  // cancellation.
  return async () => expect(await owner.call(`POST /sales/${sale.id}/cancel`, {})).toMatchObject({ status: 201 });
}

/**
 * Five whole days, both ends included, ending yesterday. A membership that ended on day -3 ended
 * inside it, one that ended on day -6 before it.
 */
const CLOSURE = { closureStartDate: day(-5), closureEndDate: day(-1) };

// The last column is either the standing after the gift or the reason for skipping. In the prepaid
// case the first period grows from 2 to 7 and meets the one that starts on 6; that one moves just
// far enough to start on 8, so its end goes from 36 to 38 and not to 41. In the renewed case there
// is no gap to absorb, and the next period moves by all five days, from 3..33 to 8..38.
test.each<[string, TestPeriod[], object, string]>([
  ['ends today', [[-30, 0]], {}, 'ACTIVE until 5: -30..5'],
  ['starts later', [[3, 33]], {}, 'ACTIVE until 38: 3..38'],
  ['is already renewed', [[-28, 2], [3, 33]], {}, 'ACTIVE until 38: -28..7 8..38'], // prettier-ignore
  ['would reach a prepaid one', [[-5, 2], [6, 36]], {}, 'ACTIVE until 38: -5..7 8..38'], // prettier-ignore
  ['ended in the closure', [[-33, -3]], { ...CLOSURE, includeLapsed: true }, 'ACTIVE until 2: -33..2'],
  ['ended in the closure, not included', [[-33, -3]], CLOSURE, 'NO_ELIGIBLE_ROW'],
  ['ended before the closure', [[-36, -6]], { ...CLOSURE, includeLapsed: true }, 'NO_ELIGIBLE_ROW'],
  ['is frozen', [[-10, 20, 'FROZEN']], {}, 'FROZEN'],
  ['never existed', [], {}, 'NO_HISTORY'],
])('five days for a membership that %s', async (_, periods, more, expected) => {
  const id = addMember(periods);
  // The preview runs first, on the untouched member, and has to foretell what the gift then does.
  const preview = await send('/preview', gift({ memberIds: [id], ...more }));
  const { applied, skipped } = await grant(id, more);
  expect(skipped[0]?.reason ?? standingOf(id)).toBe(expected);
  expect(preview).toMatchObject({ eligible: applied.length, skipped: applied[0] ? {} : { [expected]: 1 } });
  // Only a lapsed membership that the gift brings back to life is reported as restored; extending
  // a running one is not.
  expect(applied.map((entry: any) => entry.statusRestored)).toEqual(applied[0] ? ['includeLapsed' in more] : []);
});

// The columns are the first gift, the second one and how many times the second applies. Other
// days, another reason, another occasion or other closure dates make a different gift. Upper and
// lower case in the occasion do not, nor does an occasion added to the same closure, nor a plain
// gift after a closure gift of the same size and reason.
test.each<[object, object, number]>([
  [{}, {}, 0],
  [{}, { days: 6 }, 1],
  [{}, { reasonCode: 'MEDICAL' }, 1],
  [{}, { occasionTag: 'Aniversario' }, 1],
  [{ occasionTag: 'Aniversario' }, { occasionTag: 'aniversario' }, 0],
  [{ occasionTag: 'Aniversario' }, { occasionTag: 'Navidad' }, 1],
  [CLOSURE, { ...CLOSURE, occasionTag: 'Obras' }, 0],
  [CLOSURE, { ...CLOSURE, closureEndDate: today }, 1],
  [CLOSURE, {}, 0],
])('after a gift with %j, a new operation with %j applies %i', async (first, second, applied) => {
  const id = addMember([[-10, 20]]);
  await grant(id, first);
  // Both grants carry their own operationId, so it is the content of the gift that is recognised
  // here, not a repeated request.
  expect((await grant(id, second)).counts).toEqual({ applied, skipped: 1 - applied, failed: 0 });
});

test('an equal gift counts again after an undo and in another year; a member named twice gets it once', async () => {
  const id = addMember([[-10, 20]]);
  await grant(id);
  await undo(id, 5);
  expect((await undo(id, 5)).counts).toEqual({ reverted: 0, alreadyReverted: 1, failed: 0 });
  // The equal gift is accepted because the first was undone. The repeated id is dropped without
  // being reported, so the unknown member is the only skipped entry.
  const { skipped } = await send('/apply', gift({ memberIds: [id, id, randomUUID()] }));
  expect(skipped).toEqual([{ reason: 'NOT_IN_GYM' }]);
  // 370 days back is always in an earlier calendar year. At 18:00 UTC it is midday in Mexico City,
  // so the date is the same in both zones. The next gift then counts: 20 + 5 + 5 gives the 30
  // expected below.
  store.run('UPDATE membership_adjustments SET created_at = ? WHERE member_id = ?', `${day(-370)}T18:00:00.000Z`, id);
  await grant(id);
  expect(standingOf(id)).toBe('ACTIVE until 30: -10..30');
});

// The gift takes the first period from 10 to 15, so the renewal is sold as 16..46. The undo pulls
// the end back to 10 and the renewal with it to 11..41: still the same length, only five days
// earlier.
test('a gift undone after a renewal leaves the paid period whole, also when that sale is cancelled later', async () => {
  const id = addMember([[-20, 10]]);
  await grant(id);
  const cancel = await renew(id);
  expect(standingOf(id)).toBe('ACTIVE until 46: -20..15 16..46');
  await undo(id, 5);
  expect(standingOf(id)).toBe('ACTIVE until 41: -20..10 11..41');
  await cancel();
  expect(standingOf(id)).toBe('ACTIVE until 10: -20..10');
});

test('cancelling a renewal keeps a gift, and takes a sanction on it along', async () => {
  const id = addMember([[-20, 10]]);
  const cancel = await renew(id);
  // With a renewal waiting, the gift lengthens the current period from 10 to 15 and pushes the
  // renewal from 11..41 to 16..46, hence the new last day of 46.
  expect((await grant(id)).applied).toEqual([{ memberId: id, newExpirationDate: day(46), statusRestored: false }]);
  await send('/apply-penalty', penalty(id, 3));
  await cancel();
  // The sanction had shortened the renewal, the last period, and went with it when the sale was
  // cancelled. Its undo is reported with an outcome of its own and gives back no days, so the
  // member keeps 15, which is 10 plus the gift.
  expect((await undo(id, -3)).reverted).toEqual([{ memberId: id, outcome: 'SUBSCRIPTION_CANCELLED' }]);
  expect(standingOf(id)).toBe('ACTIVE until 15: -20..15');
});

test('the days of a freeze come back at its end, also when a gift is undone and a renewal bought meanwhile', async () => {
  const id = addMember([[-20, 10]]);
  await grant(id);
  const { gym_id, user_id } = store.find(members, id)!;
  // Freezes the one period that exists at this point. The renewal has to come after this write,
  // which would otherwise freeze it too.
  store.run(
    `UPDATE "MEMBERSHIP_HISTORY" SET status = 'FROZEN', frozen_at = ?, frozen_until = ? WHERE user_id = ?`,
    `${day(-4)}T18:00:00.000Z`,
    day(-1),
    user_id,
  );
  await renew(id);
  await undo(id, 5);
  // While the freeze lasts, the member's own row shows the last day of the frozen period, 10, and
  // not the 41 of the renewal behind it.
  expect(standingOf(id)).toBe('FROZEN until 10: -20..10 11..41');
  // Ending the freeze gives back the four frozen days: the first period goes from 10 to 14, the
  // renewal from 11..41 to 15..45, and the member's last day is that of the renewal again.
  store.transaction(() => endFreezes({ store, clock: new Clock(), session: { gymId: gym_id!, userId: '' } }));
  expect(standingOf(id)).toBe('ACTIVE until 45: -20..14 15..45');
});

test('a sanction counts once for each operation, and its days come back whole, also when the renewal it forced is cancelled', async () => {
  const id = addMember([[-20, 10]]);
  const request = penalty(id, 15);
  const result = { memberId: id, newExpirationDate: day(-5), leftExpired: true };
  expect(await send('/apply-penalty', request)).toEqual({ ...result, alreadyApplied: false, daysRemoved: 15 });
  // The very same request, operationId included, is sent again. It reports the same last day but
  // removes nothing, so a retry after a lost answer does no harm.
  expect(await send('/apply-penalty', request)).toEqual({ ...result, alreadyApplied: true, daysRemoved: 0 });
  expect(standingOf(id)).toBe('EXPIRED until -5: -20..-5');
  // The sanction moved the end from 10 to -5, so this renewal starts today, as 0..30. The undo
  // then puts fifteen days in front of it: the old period runs to 14 and the renewal becomes
  // 15..45. Cancelling the renewal leaves those fifteen days standing.
  const cancel = await renew(id);
  await undo(id, -15);
  expect(standingOf(id)).toBe('ACTIVE until 45: -20..14 15..45');
  await cancel();
  expect(standingOf(id)).toBe('ACTIVE until 14: -20..14');
});

// In both cases the renewal is bought as 0..30 after the old period has lapsed. Undoing the gift
// cuts it to 0..25, undoing the sanction stretches it to 0..35, and the old period keeps its end
// at -9.
test.each<[string, number, (id: string) => Promise<unknown>, string]>([
  ['gift', 5, grant, 'ACTIVE until 25: -40..-9 0..25'],
  ['sanction', -5, (id) => send('/apply-penalty', penalty(id, 5)), 'ACTIVE until 35: -40..-9 0..35'],
])('a %s undone after a long break moves the period bought since', async (_, days, adjust, expected) => {
  const id = addMember([[-40, 10]]);
  await adjust(id);
  const { user_id } = store.find(members, id)!;
  // Rewrites the end of the only period so that it looks long over. It must run before the
  // renewal, since it touches each period of this user.
  store.run('UPDATE "MEMBERSHIP_HISTORY" SET expiration_date = ? WHERE user_id = ?', day(-9), user_id);
  await renew(id);
  await undo(id, days);
  expect(standingOf(id)).toBe(expected);
});

test('an undone sanction reopens the membership, unless its days have passed meanwhile', async () => {
  const [soon, late] = [addMember([[-20, 1]]), addMember([[-20, 1]])];
  // Four days off a last day of 1 gives -3, so both memberships are expired before their undo.
  for (const id of [soon, late]) await send('/apply-penalty', penalty(id, 4));
  expect((await undo(soon, -4)).reverted[0].outcome).toBe('REVERTED');
  expect(standingOf(soon)).toBe('ACTIVE until 1: -20..1');
  const { user_id } = store.find(members, late)!;
  // With the end moved to -9, four days more reach only -5, which is still in the past. The undo
  // succeeds but cannot reopen the membership.
  store.run('UPDATE "MEMBERSHIP_HISTORY" SET expiration_date = ? WHERE user_id = ?', day(-9), user_id);
  expect((await undo(late, -4)).reverted[0].outcome).toBe('RESTORED_STILL_EXPIRED');
});

// The last day goes from 7 to 27 with the gift and to 2 with the sanction. Taking back the 20 days
// first would give -18, before the start on day 0, so that undo counts as failed. Once the
// sanction is undone the end is 27 again, and the same undo lands on 7.
test('an undo that would end a period before its start fails, and works once the sanction is undone', async () => {
  const id = addMember([[0, 7]]);
  await grant(id, { days: 20 });
  await send('/apply-penalty', penalty(id, 25));
  expect((await undo(id, 20)).counts).toEqual({ reverted: 0, alreadyReverted: 0, failed: 1 });
  await undo(id, -25);
  await undo(id, 20);
  expect(standingOf(id)).toBe('ACTIVE until 7: 0..7');
});

// The bodies are functions because the member's id exists only once the test runs. Fourteen days
// off a last day of 10 gives -4, one day before the start. The blank-padded note shows that spaces
// do not make up a reason, and the list of 201 repeats one member, so its length counts before
// duplicates are dropped.
test.each<[string, TestPeriod, (id: string) => object, number]>([
  ['/apply-penalty', [-3, 10], (id) => penalty(id, 14), 422],
  ['/apply-penalty', [-30, -1], (id) => penalty(id, 1), 409],
  ['/apply-penalty', [-3, 10, 'FROZEN'], (id) => penalty(id, 1), 409],
  ['/apply-penalty', [-3, 10], (id) => ({ ...penalty(id, 1), reasonNote: `x${' '.repeat(10)}` }), 400],
  ['/apply', [-3, 10], (id) => gift({ memberIds: [id], days: 366 }), 400],
  ['/apply', [-3, 10], (id) => gift({ memberIds: [id], reasonCode: 'PENALTY' }), 400],
  ['/apply', [-3, 10], (id) => gift({ memberIds: [id], closureStartDate: today }), 400],
  ['/apply', [-3, 10], (id) => gift({ memberIds: Array(201).fill(id) }), 400],
  ['/apply', [-3, 10], () => gift({}), 400],
  ['/apply-bulk', [-3, 10], () => gift({ memberIds: [] }), 400],
  ['/apply-bulk', [-3, 10], () => gift({ branchId: randomUUID() }), 404],
])('%s is refused and moves nothing (%#)', async (path, period, bodyOf, status) => {
  const id = addMember([period]);
  const before = standingOf(id);
  // Compares the standing along with the status, so a call that answers with an error after moving
  // a date would fail too.
  expect([(await post(path, bodyOf(id))).status, standingOf(id)]).toEqual([status, before]);
});

test('whoever may give days to a few may neither reach the whole gym, nor take days, nor undo a batch', async () => {
  const clerk = withGrants('members', 'members.add_days_many');
  const id = addMember([[-3, 10]]);
  const request = gift({ memberIds: [id] });
  // `post` always calls as the owner, so the clerk needs a helper that sends the same paths under
  // their own grants.
  const statusOf = async (path: string, body: object) =>
    (await clerk.call(`POST /membership-adjustments${path}`, body)).status;
  expect(await statusOf('/apply', request)).toBe(201);
  expect(await statusOf('/apply-bulk', gift({}))).toBe(403);
  expect(await statusOf('/apply-penalty', penalty(id, 1))).toBe(403);
  expect(await statusOf(`/batches/${request.operationId}/revert`, {})).toBe(403);
});

/**
 * Repeats the same body with the cursor of the last page until a page brings none. The operationId
 * stays the same throughout, which makes all the pages one operation.
 */
async function allPages(path: string, body: object) {
  const pages = [await send(path, body)];
  while (pages.at(-1).nextCursor) pages.push(await send(path, { ...body, cursor: pages.at(-1).nextCursor }));
  return pages;
}

test('a branch of 1,030 is served up to the cap as one batch, the rest by a new launch, and undone in pages', async () => {
  const branchId = store.transaction(() => store.insert(branches, { gym_id: gymId, name: 'Sur' }));
  const ids = store.transaction(() => Array.from({ length: 1030 }, () => addMember([[-10, 20]], { branchId })));
  // Belongs to another branch and must come out untouched, which shows that the branch limits the
  // gift.
  const elsewhere = addMember([[-10, 20]]);
  // Equal standings collapse into one entry, so a single member who differs would show up as a
  // second one.
  const standings = () => new Set(ids.map(standingOf));
  const [first, second] = [gift({ branchId }), gift({ branchId })];

  expect(await send('/preview-bulk', first)).toEqual({ eligible: 1030, total: 1030, skipped: {}, truncated: true });
  // One operation serves at most 1,000 members, so 30 of the 1,030 are left. The second launch
  // skips the 1,000 as already adjusted, reaches those 30 and ends without a stop reason.
  const capped = await allPages('/apply-bulk', first);
  expect(capped.flatMap((page) => page.applied)).toHaveLength(1000);
  expect(capped.at(-1).stopReason).toBe('OPERATION_CAP');
  expect(new Set(capped.map((page) => page.batchId)).size).toBe(1);
  expect(await send('/preview-bulk', second)).toMatchObject({ skipped: { ALREADY_ADJUSTED: 1000 }, truncated: false });
  const rest = await allPages('/apply-bulk', second);
  expect(rest.at(-1).stopReason).toBeUndefined();
  expect(standings()).toEqual(new Set(['ACTIVE until 25: -10..25']));
  expect(standingOf(elsewhere)).toBe('ACTIVE until 20: -10..20');

  const undoFirst = `/batches/${capped[0].batchId}/revert`;
  expect(await send(undoFirst)).toMatchObject({ counts: { reverted: 100 }, pending: 900, notificationsSuppressed: 50 });
  // Starts over without a cursor, as after an interrupted run. Its first page meets the 100
  // members undone above and counts them as already reverted, and the pages after it work through
  // the 900 pending.
  const resumed = await allPages(undoFirst, {});
  expect([resumed[0].counts.alreadyReverted, resumed.at(-1).pending]).toEqual([100, 0]);
  await allPages(`/batches/${rest[0].batchId}/revert`, {});
  expect(standings()).toEqual(new Set(['ACTIVE until 20: -10..20']));
});

test('the notice gives each member their own date, and skips those without an address or whose days were undone', async () => {
  // The last days are 20, 21 and 22, so that after the gift each member has a date of their own
  // and a shared one would be noticed.
  const [ana, eva, undone] = ['ana', 'eva', 'noe'].map((name, at) =>
    addMember([[-10, 20 + at]], { email: `${name}@correo.example` }),
  );
  const { batchId } = await send('/apply', gift({ memberIds: [ana, eva, undone, addMember([[-10, 20]])] }));
  await undo(undone!, 5);
  const notice = { subject: 'Para {{nombre}}', body: '{{dias}} días más: vence el {{vence}}.' };
  // The member without an address is counted, while the one whose days were undone appears in none
  // of the three numbers.
  expect(await send(`/batches/${batchId}/notify`, notice)).toEqual({ sent: 2, withoutEmail: 1, failed: 0 });
  // Reads the whole outbox, so it counts on no other test in this file having sent mail. Five days
  // on top of 20 and 21 give the dates 25 and 26.
  expect(store.all('SELECT recipient, subject, body FROM _emails ORDER BY recipient')).toEqual(
    ['ana', 'eva'].map((name, at) => ({
      recipient: `${name}@correo.example`,
      subject: 'Para Ximena',
      body: `5 días más: vence el ${formatDayShort(day(25 + at))}.`,
    })),
  );
});
