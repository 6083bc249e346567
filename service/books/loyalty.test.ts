/*
 * Checks how a member's paid months and last day to renew follow from membership periods, through
 * the stored member row and not by calling the counting code. Periods are written as day offsets
 * from today, and streakOf reads the result back in the same form, so the expected numbers hold on
 * whatever day the tests run. One gym and one backend serve all tests: each adds its own members,
 * and the clock and the grace days are put back after each test. Changes go through the API where
 * the request itself must cause the recount.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, expect, test, vi } from 'vitest';
import { addDaysToDay, daysBetween, todayInZone } from '@/common/days/calendar-days';
import { HOUR_MS } from '@/common/days/time-zones';
import { members, membershipHistory, memberships } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { Clock } from '../core/clock';
import { cashPayment, drawerBody, saleBody, visitLine } from '../testing/request-bodies';
import { startTestGym } from '../testing/test-gym';
import { projectMember } from './memberships';

// Before the backend starts, so that a test can run its check for the days that have ended.
vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
const { service, store, as } = await startTestGym();
const owner = as('owner');
const gym_id = store.find(users, owner.userId)!.gym_id!;
/**
 * Taken once for all tests, as the zero from which every offset is counted.
 */
const today = todayInZone('America/Mexico_City');

/** First and last day, counted from today. */
type Period = [first: number, last: number];

/**
 * The periods are inserted directly, so nothing is counted until projectMember runs. It has to
 * come last, because the streak is derived from the rows stored before it.
 */
const addMember = (...periods: Period[]) =>
  store.transaction(() => {
    const userId = store.insert(users, { gym_id, name: 'Ximena', password_hash: '' });
    const id = store.insert(members, { gym_id, user_id: userId, member_number: randomUUID(), join_date: today });
    for (const [first, last] of periods)
      store.insert(membershipHistory, {
        gym_id,
        user_id: userId,
        start_date: addDaysToDay(today, first),
        expiration_date: addDaysToDay(today, last),
        payment_method: 'CASH',
        status: 'ACTIVE',
      });
    projectMember({ store, clock: new Clock(), session: { gymId: gym_id, userId: owner.userId } }, userId);
    return { id, userId };
  });

/** The months, and the days from today to the last one for renewing. */
function streakOf({ id }: { id: string }) {
  // Without a day to renew by, the null is passed on as it is, which is why an ended streak reads
  // as 0 and null.
  const { loyalty_months, loyalty_renew_by } = store.find(members, id)!;
  return [loyalty_months, loyalty_renew_by && daysBetween(today, loyalty_renew_by)];
}

/**
 * Goes through the API, because changing the setting also has to recount the members who are
 * already stored.
 */
const setGrace = (gracePeriodDays: number) =>
  owner.call('PATCH /loyalty-discount-config/settings', { gracePeriodDays });

// The clock goes back first, so that the recount that comes with the 15 grace days uses the real
// today.
afterEach(async () => {
  service.set({ clockOffsetMs: 0 });
  await setGrace(15);
});

// prettier-ignore
test.each<[string, Period[], (number | null)[]]>([
  ['never bought a plan', [], [0, null]],
  ['renewed on the last day of grace', [[-55, -25], [-10, 20]], [2, 35]],
  ['renewed a day later', [[-56, -26], [-10, 20]], [1, 35]],
  ['paid a year ahead', [[-10, 20], [21, 386]], [13, 401]],
  ['bought a week', [[-2, 5]], [0, 20]],
  ['may still renew today', [[-105, -15]], [3, 0]],
  ['had to renew by yesterday', [[-106, -16]], [0, null]],
])('a member who %s', (_, periods, streak) => {
  // With 15 days of grace, a period that ended at -25 and one that starts at -10 are 15 days
  // apart, so 30 + 30 days make 2 months; ending at -26 makes the gap 16 and only the last period
  // counts. A year paid ahead gives 30 + 365 = 395 days, which is 13 whole months.
  expect(streakOf(addMember(...periods))).toEqual(streak);
});

test('a sale adds its month, and its cancellation takes it back', async () => {
  const member = addMember([-20, 10]);
  const planId = store.insert(memberships, { gym_id, name: 'Mensual', price: 549, duration_days: 30 });
  const metadata = { membershipId: planId, durationDays: 30 };
  const items = [{ ...visitLine(549, planId), itemType: 'MEMBERSHIP', metadata }];
  const drawer = drawerBody(owner);
  await owner.call('POST /cash-register-sessions/open', drawer);
  const sale = saleBody(549, [cashPayment(549, drawer.id)], { userId: member.userId, items });
  expect((await owner.call('POST /sales', sale)).status).toBe(201);
  // The sold 30 days follow the period that ends at 10, so they end at 41, and 15 days of grace
  // lead to 56. After the cancellation the end is 10 again, and the day to renew by is 25.
  expect(streakOf(member)).toEqual([2, 56]);
  await owner.call(`POST /sales/${sale.id}/cancel`, {});
  expect(streakOf(member)).toEqual([1, 25]);
});

test('days that are taken or given move the day to renew by, not the paid months', async () => {
  const member = addMember([-20, 10]);
  // A function, so that each request gets an operation id of its own.
  const operation = () => ({ operationId: randomUUID(), reasonNote: 'Acordado con gerencia' });
  await owner.call('POST /membership-adjustments/apply-penalty', { ...operation(), memberId: member.id, days: 2 });
  expect(streakOf(member)).toEqual([1, 23]);
  const gift = { ...operation(), memberIds: [member.id], days: 40, reasonCode: 'COURTESY' };
  await owner.call('POST /membership-adjustments/apply', gift);
  // The penalty moved the end from 10 to 8 and the gift moves it to 48, so the day is 48 + 15 =
  // 63. The period now spans 68 days, but without the net 38 that were adjusted, the 30 paid ones
  // still make 1 month.
  expect(streakOf(member)).toEqual([1, 63]);
});

test('other grace days recount everybody; without any, a renewal in time still continues the streak', async () => {
  // Their gaps are 1 day and 5 days; the third member has a single period, which ended 20 days
  // ago.
  const [punctual, late, lapsed] = [
    addMember([-41, -11], [-10, 20]),
    addMember([-45, -15], [-10, 20]),
    addMember([-50, -20]),
  ];
  await setGrace(0);
  expect([punctual, late, lapsed].flatMap(streakOf)).toEqual([2, 20, 1, 20, 0, null]);
  // The lapsed member gets the month back, since the recount starts from the periods and not from
  // the zero stored before: -20 + 30 gives 10 days more to renew.
  await setGrace(30);
  expect([punctual, late, lapsed].flatMap(streakOf)).toEqual([2, 50, 2, 50, 1, 10]);
});

test('a running backend ends a streak once its day has passed', () => {
  // With 15 days of grace, the first may renew until today and the second until the day after
  // tomorrow.
  const [lapsing, inTime] = [addMember([-45, -15]), addMember([-43, -13])];
  // 25 hours lead to tomorrow, or to the day after when the test runs shortly before midnight. The
  // second member's last day hasn't passed in either case.
  service.set({ clockOffsetMs: 25 * HOUR_MS });
  // Only the intervals are faked, so this sets off the backend's periodic check but doesn't move
  // the time that it reads; the offset does that.
  vi.advanceTimersByTime(HOUR_MS);
  expect([lapsing, inTime].flatMap(streakOf)).toEqual([0, null, 1, 2]);
});
