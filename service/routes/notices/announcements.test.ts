/*
 * Sends and previews notices through the service's routes, and checks whom they reach, when they
 * are refused and when a spent quota frees up. Members are put straight into the store, while the
 * service's clock is moved to chosen hours counted from tomorrow's midnight, so that opening hours
 * and week-long quotas can be tried without waiting. The tests share one gym whose members pile
 * up; the step before each test resets the clock, the deliveries and the sending window.
 */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test } from 'vitest';
import { addDaysToDay, todayInZone, zonedDayStartUtc } from '@/common/days/calendar-days';
import { DAY_MS, DEFAULT_TIME_ZONE, HOUR_MS } from '@/common/days/time-zones';
import { members } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { deliveriesOf, MAX_RECIPIENTS } from '../../books/announcements';
import { acceptInvitation, inviteToApp, revokeAppLink } from '../../books/app-links';
import { Clock } from '../../core/clock';
import { startTestGym } from '../../testing/test-gym';

const { service, store, as } = await startTestGym();
const { gym_id } = store.find(users, as('owner').userId)!;
/**
 * Midnight in the default time zone at the start of the day after the run; the hours and days
 * given to setClock count from here.
 */
const TOMORROW = zonedDayStartUtc(addDaysToDay(todayInZone(DEFAULT_TIME_ZONE), 1), DEFAULT_TIME_ZONE);

/**
 * The service takes an offset from real time, so the present is subtracted. Hours may be
 * fractions: setClock(11.9, 7) means 11:54 on the seventh day after tomorrow.
 */
const setClock = (hour: number, daysLater = 0) =>
  service.set({ clockOffsetMs: TOMORROW + daysLater * DAY_MS + hour * HOUR_MS - Date.now() });

/**
 * The app-link functions are called directly rather than through a route, so they are handed the
 * service's store and a clock.
 */
const keeper = { store, clock: new Clock() };

/** Returns the member's user id. */
function addMember(link: 'linked' | 'invited' | 'revoked' = 'linked'): string {
  const user_id = store.insert(users, { gym_id, name: 'Ana', last_name: 'Ruiz', password_hash: '' });
  const id = store.insert(members, { gym_id, user_id, member_number: user_id.slice(0, 13), join_date: '2026-01-02' });
  inviteToApp(keeper, id);
  // A revoked link must first have been accepted, so 'revoked' passes through both steps and only
  // 'invited' stops before this one.
  if (link !== 'invited') acceptInvitation(keeper, id, 'ana');
  if (link === 'revoked') revokeAppLink(keeper, id);
  return user_id;
}

/**
 * Each call gets a new announcement id unless the changes carry one; with a fixed id, a second
 * send would count as a repeat and deliver nothing. The changes are spread last, so they can
 * replace any field.
 */
const send = (userIds: string[], changes: object = {}) =>
  as('receptionist').call('POST /gym-announcements', {
    announcementId: randomUUID(),
    title: 'Pasa a recepción',
    body: 'Tenemos un pendiente.',
    audience: 'member',
    userIds,
    ...changes,
  });

const preview = async (userIds: string[]) =>
  (await as('receptionist').call('POST /gym-announcements/preview', { userIds }, '')).body;

const recipients = () => deliveriesOf(store).map(({ userId }) => userId);

// Old deliveries would use up the quotas of later tests, and one test saves another window. Noon
// lies inside the window from 8 to 21.
beforeEach(async () => {
  setClock(12);
  store.run('DELETE FROM _announcement_deliveries');
  await as('owner').call('PATCH /gym-announcements/window', { start: 8, end: 21 });
});

test('the preview needs no key, counts each person once and says why the others are left out', async () => {
  const [ana, tired] = [addMember(), addMember()];
  // Three notices in the same week use up this member's own quota.
  for (let sent = 0; sent < 3; sent++) await send([tired]);
  // The invited, the revoked and the owner have no accepted link, which makes 3, and the random id
  // belongs to nobody in the gym. With ana counted once and the tired member, the total is 6.
  const others = [addMember('invited'), addMember('revoked'), as('owner').userId, randomUUID()];
  expect(await preview([ana, ana, tired, ...others])).toMatchObject({
    eligible: [ana],
    total: 6,
    skipped: { NO_NUBO_LINK: 3, QUOTA_EXHAUSTED: 1, NOT_IN_GYM: 1 },
    truncated: false,
  });
});

test('a notice reaches those who are still eligible, once, also when it is repeated at night with another key', async () => {
  const [ana, announcementId] = [addMember(), randomUUID()];
  const userIds = [ana, addMember('revoked')];
  expect((await send(userIds, { announcementId })).status).toBe(201);
  // 23:00 is past the window's end, so a new notice would be refused. The repeat still succeeds
  // because stored deliveries are looked up before the guard runs.
  setClock(23);
  expect((await send(userIds, { announcementId })).status).toBe(201);
  expect(deliveriesOf(store)).toMatchObject([{ announcementId, userId: ana, title: 'Pasa a recepción' }]);
});

test("a member's fourth notice waits until the first is a week old", async () => {
  const ana = addMember();
  for (const day of [0, 1, 2]) {
    setClock(12, day);
    expect((await send([ana])).status).toBe(201);
  }
  // Six minutes short of a week after the first notice, all three still count.
  setClock(11.9, 7);
  expect((await send([ana])).status).toBe(429);
  const firstSent = Date.parse(deliveriesOf(store)[0]!.sentAt);
  expect((await preview([ana])).quotaResetsAt).toBe(new Date(firstSent + 7 * DAY_MS).toISOString());
  // Now the first notice is more than a week old and two remain, which leaves room for one.
  setClock(12.1, 7);
  expect((await send([ana])).status).toBe(201);
});

test('the gym sends two notices to many members a week, and single ones beyond that', async () => {
  const pair = () => [addMember(), addMember()];
  // Each pair consists of new members, so no personal quota is involved: the third pair fails on
  // the gym's own limit. The stored deliveries are 2 + 2 + 1 = 5.
  const statuses = [await send(pair()), await send(pair()), await send(pair()), await send([addMember()])];
  expect(statuses.map(({ status }) => status)).toEqual([201, 201, 429, 201]);
  expect(recipients()).toHaveLength(5);
});

test('the preview for several says so when the notices of the week are spent, and when one may be sent again', async () => {
  const [ana, luis] = [addMember(), addMember()];
  await send([addMember(), addMember()]);
  setClock(12, 1);
  await send([addMember(), addMember()]);
  const firstSent = Date.parse(deliveriesOf(store)[0]!.sentAt);
  // Neither ana nor luis has received anything, yet both count as exhausted, because the gym's two
  // notices to several members are spent.
  expect(await preview([ana, luis, addMember('revoked')])).toMatchObject({
    eligible: [],
    skipped: { NO_NUBO_LINK: 1, QUOTA_EXHAUSTED: 2 },
    quotaResetsAt: new Date(firstSent + 7 * DAY_MS).toISOString(),
  });

  // It reaches one member, whose own quota is free.
  const userIds = [ana, addMember('revoked')];
  // Two ids are given but only one is eligible, so the notice counts as a single one and the gym's
  // limit for several does not apply.
  expect(await preview(userIds)).toMatchObject({ eligible: [ana], quotaResetsAt: null });
  expect((await send(userIds)).status).toBe(201);
  // The first of the two group notices has left the week and the second, sent a day later, has
  // not, so one more is possible.
  setClock(12.1, 7);
  expect((await preview([ana, luis])).eligible).toEqual([ana, luis]);
});

test('more members than one send carries are cut off by the preview and refused by the send', async () => {
  const many = store.transaction(() => Array.from({ length: MAX_RECIPIENTS + 1 }, () => addMember()));
  const { eligible, truncated } = await preview(many);
  // The preview keeps the given order and drops the last member. The send cuts nothing off and
  // refuses the whole list, but accepts exactly MAX_RECIPIENTS.
  expect([eligible, truncated]).toEqual([many.slice(0, -1), true]);
  expect((await send(many)).status).toBe(422);
  expect((await send(eligible)).status).toBe(201);
});

// The statuses come from different stages: the body's schema refuses the other audience, the guard
// refuses the texts, and only then is a notice without eligible members refused with 409.
test.for([
  ['nobody linked', 'revoked', {}, 409],
  ['a long title', 'linked', { title: 'a'.repeat(51) }, 422],
  ['a long body', 'linked', { body: 'a'.repeat(161) }, 422],
  ['a blank body', 'linked', { body: ' ' }, 400],
  ['another audience', 'linked', { audience: 'all' }, 400],
] as const)('a notice with %s is refused and reaches nobody', async ([, link, changes, status]) => {
  expect((await send([addMember(link)], changes)).status).toBe(status);
  expect(recipients()).toEqual([]);
});

test("the saved window binds the server, on the gym's clock", async () => {
  await as('owner').call('PATCH /gym-announcements/window', { start: 6, end: 10 });
  // This is 36 seconds past 10:00, so the closing hour itself is already outside the window.
  setClock(10.01);
  expect(await send([addMember()])).toEqual({
    status: 400,
    body: { message: 'Son las 10:00 en el gimnasio. Los avisos se envían de 6:00 a 10:00.' },
  });
  setClock(6.01);
  expect((await send([addMember()])).status).toBe(201);
});
