/*
 * Runs the routes for classes, sessions, places and instructors against one test gym, as a
 * manager. Each test creates its own class through the routes, reads the resulting sessions from
 * the store as short texts, and then changes the class, enrols people or moves the clock. The
 * service, the store and one instructor are shared, so a test that moves the clock has to set it
 * back. The last test deletes the instructor whom the class bodies name by default, so it has to
 * stay at the end.
 */
import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test } from 'vitest';
import { addDaysToDay, todayInZone, weekdayOf, zonedDayStartUtc } from '@/common/days/calendar-days';
import { DAY_MS, HOUR_MS } from '@/common/days/time-zones';
import { membershipHistory } from '@main/powersync/tables/members.tables';
import { memberBody } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { service, store, as } = await startTestGym();
const manager = as('manager');

const ZONE = 'America/Mexico_City';
/**
 * Taken once when the tests load. The days below are counted from it and do not follow the
 * service's clock when a test moves that.
 */
const today = todayInZone(ZONE);
const day = (days: number) => addDaysToDay(today, days);
/** The first Monday after today. */
const monday = day(7 - ((weekdayOf(today) + 6) % 7));

/**
 * For requests that must succeed: a POST has to answer 201 and anything else 200, so a failed
 * setup step stops the test at once.
 */
async function send(request: string, body?: object, key?: string) {
  const answer = await manager.call(request, request.startsWith('GET') ? undefined : (body ?? {}), key);
  expect(answer).toMatchObject({ status: request.startsWith('POST') ? 201 : 200 });
  return answer.body;
}
/**
 * Gives the status with the code, or with the message where there is no code, as in '409
 * CLASS_FULL'. It does not itself check that the request was refused.
 */
const refusalOf = async (request: string, body: object = {}) => {
  const { status, body: answer } = await manager.call(request, body);
  return `${status} ${answer.code ?? answer.message}`;
};

const instructorId = randomUUID();
await send('POST /instructors', { id: instructorId, userId: manager.userId, specialties: ['Yoga'] });

/**
 * By default Mondays and Wednesdays over 14 days, which makes four sessions, at days 0, 2, 7 and
 * 9. The duration of 60 has to fit the two times, so a test that changes the length of the class
 * must change it too.
 */
const templateBody = (more: object = {}) => ({
  id: randomUUID(),
  branchId: manager.branchId,
  name: 'Yoga',
  type: 'yoga',
  instructorId,
  difficulty: 'todos',
  duration: 60,
  maxCapacity: 2,
  frequency: 'weekly',
  weekDays: ['monday', 'wednesday'],
  startDate: monday,
  endDate: addDaysToDay(monday, 13),
  startTime: '09:00',
  endTime: '10:00',
  classPrice: 120,
  ...more,
});

/** "0 09:00 scheduled 1": days after the first Monday, start, status, places taken. */
const sessionsOf = (templateId: string) =>
  store
    .all<{ date: string; text: string }>(
      `SELECT date, start_time || ' ' || status || ' ' || current_enrollment AS text FROM "CLASS_SESSIONS"
       WHERE template_id = ? AND deleted_at IS NULL ORDER BY date`,
      templateId,
    )
    .map(({ date, text }) => `${(Date.parse(date) - Date.parse(monday)) / DAY_MS} ${text}`);
/**
 * Expects the session to exist: without one, reading its id throws and the test fails here.
 */
const sessionOn = (templateId: string, date: string) =>
  store.get<{ id: string }>(
    'SELECT id FROM "CLASS_SESSIONS" WHERE template_id = ? AND date = ? AND deleted_at IS NULL',
    templateId,
    date,
  )!.id;

/**
 * Describes one period of one plan. An omitted type means yoga, while an explicit null means a
 * plan without classes, because a default replaces undefined and not null.
 */
interface PlanOfPerson {
  name?: string;
  /** Of classes of its type; without a type the plan has none. */
  monthlyLimit?: number | null;
  type?: string | null;
  /**
   * Today when left out.
   */
  since?: string;
  until: string;
}

/** With a period of each plan. */
async function addPerson(...plans: PlanOfPerson[]) {
  const body = memberBody();
  await send('POST /members', body);
  // The period below is inserted directly and needs the gym's id, which is taken from the member
  // just created.
  const { gym_id } = store.get<{ gym_id: string }>('SELECT gym_id FROM members WHERE id = ?', body.id)!;
  for (const { name = 'Plus', monthlyLimit = null, type = 'yoga', since = today, until } of plans) {
    const membershipId = randomUUID();
    await send('POST /memberships', { id: membershipId, name, price: 500, durationDays: 30 });
    const access = { id: randomUUID(), membershipId, classType: type, monthlyLimit };
    if (type) await send('POST /membership-class-access', access);
    // Writing the period straight into the history leaves both days free to choose, including a
    // second period that starts in the future.
    store.transaction(() =>
      store.insert(membershipHistory, {
        gym_id,
        user_id: body.newUserId,
        membership_id: membershipId,
        start_date: since,
        expiration_date: until,
        payment_method: 'CASH',
        status: 'ACTIVE',
      }),
    );
  }
  return { userId: body.newUserId, memberId: body.id };
}

/**
 * Each call makes a new id and so a new request. To repeat a request, a test has to keep the body
 * and send it again.
 */
const placeBody = (sessionId: string, person: { userId: string; memberId: string | null }) => ({
  id: randomUUID(),
  sessionId,
  ...person,
  notes: null,
});

// The expected numbers are days after the first Monday. Every other week over 21 days keeps weeks
// 0 and 2 and skips days 7 and 9. A class held once needs no end.
test.each([
  ['every Monday and Wednesday', {}, [0, 2, 7, 9]],
  ['every other week', { frequency: 'biweekly', endDate: addDaysToDay(monday, 20) }, [0, 2, 14, 16]],
  ['daily', { frequency: 'daily', weekDays: null, endDate: addDaysToDay(monday, 2) }, [0, 1, 2]],
  ['once', { frequency: 'once', weekDays: null, endDate: null }, [0]],
])('a new class has its sessions: %s', async (_, more, expected) => {
  const body = templateBody(more);
  await send('POST /class-templates', body);
  expect(sessionsOf(body.id).map((text) => Number(text.split(' ')[0]))).toEqual(expected);
});

test('a class without an end is planned some weeks ahead, a monthly one on the last day of a short month', async () => {
  const body = templateBody({ frequency: 'monthly', weekDays: null, startDate: '2026-01-31', endDate: null });
  await send('POST /class-templates', body);
  const [first] = store.all<{ date: string }>(
    'SELECT date FROM "CLASS_SESSIONS" WHERE template_id = ? ORDER BY date',
    body.id,
  );
  // If the day after the session is the first of a month, the session fell on the last day of its
  // own month. A class started on the 31st thus lands on the 28th in a February of 28 days.
  expect(addDaysToDay(first!.date, 1).slice(8)).toBe('01');
});

test('a class goes on for months, with one session a day, and what was changed for one day stays', async () => {
  // Resets the shared clock and removes the many sessions even if the test fails. The id is
  // declared further down, which works because this runs only after the test body.
  onTestFinished(() => {
    service.set({ clockOffsetMs: 0 });
    store.transaction(() => store.run('DELETE FROM "CLASS_SESSIONS" WHERE template_id = ?', id));
  });
  const { id, ...body } = templateBody({ weekDays: ['monday'], endDate: null });
  const paused = templateBody({ endDate: null });
  await send('POST /class-templates', { id, ...body });
  await send('POST /class-templates', paused);
  await send(`POST /class-templates/${paused.id}/pause`);
  // Moves the Monday of week 7, day 49, to the Tuesday after it.
  await send(`PATCH /class-sessions/${sessionOn(id, addDaysToDay(monday, 49))}`, { date: addDaysToDay(monday, 50) });
  // Puts the clock some weeks ahead and lets the service catch up twice. The second run must add
  // nothing, or a day would get two sessions.
  const after = (weeks: number) => {
    service.set({ clockOffsetMs: weeks * 7 * DAY_MS });
    for (let time = 0; time < 2; time++) service.followCalendar();
    return sessionsOf(id);
  };
  const weekly = (first: number, count: number) =>
    Array.from({ length: count }, (_, week) => `${first + 7 * week} 09:00 scheduled 0`);
  // Seven Mondays from day 0 to day 42, the moved session at 50, then day 56. Day 49 must not be
  // filled again, although the class is due on Mondays.
  expect(after(0)).toEqual([...weekly(0, 7), ...weekly(50, 1), ...weekly(56, 1)]);
  // The backend was off meanwhile.
  const coming = after(20).filter((text) => text.includes('scheduled'));
  expect(coming.length).toBeGreaterThanOrEqual(8);
  // Builds the expected list from the first coming session, whose leading number parseInt reads.
  // Equal lists mean one session every seven days, with no gap and no double.
  expect(coming).toEqual(weekly(parseInt(coming[0]!), coming.length));
  // Following the calendar must not plan sessions for a paused class.
  expect(sessionsOf(paused.id)).toEqual([]);
});

test('changes of a class move its sessions; one in which somebody has a place is never lost', async () => {
  const { id, ...body } = templateBody();
  await send('POST /class-templates', { id, ...body });
  const place = placeBody(sessionOn(id, monday), await addPerson());
  await send('POST /class-enrollments', place);

  await send(`PATCH /class-templates/${id}`, { startTime: '18:00', endTime: '19:00' });
  expect(sessionsOf(id)[0]).toBe('0 18:00 scheduled 1');
  await send(`PATCH /class-templates/${id}`, { weekDays: ['wednesday'] });
  // Monday is no longer a class day. The empty session of day 7 disappears, while that of day 0
  // stays because somebody has a place in it.
  expect(sessionsOf(id)).toEqual(['0 18:00 scheduled 1', '2 18:00 scheduled 0', '9 18:00 scheduled 0']);

  // The second pause is a repeat and has to succeed without changing anything.
  for (let time = 0; time < 2; time++) await send(`POST /class-templates/${id}/pause`);
  // Pausing removes the empty sessions. The one with a place is kept as cancelled, with its count,
  // so that resuming can bring it back.
  expect(sessionsOf(id)).toEqual(['0 18:00 cancelled 1']);
  expect(await send(`POST /class-templates/${id}/resume`)).toMatchObject({ status: 'active' });
  expect(sessionsOf(id)).toEqual(['0 18:00 scheduled 1', '2 18:00 scheduled 0', '9 18:00 scheduled 0']);

  await send(`DELETE /class-templates/${id}`);
  expect(sessionsOf(id)).toEqual([]);
  // Deleting the class goes further than pausing: the session with a place goes too, and the place
  // itself is marked cancelled.
  expect(store.get('SELECT status FROM "CLASS_ENROLLMENTS" WHERE id = ?', place.id)).toEqual({ status: 'cancelled' });
});

test("today's class is never moved to an hour that has passed", async () => {
  // Sets the service's clock to noon in the zone, whatever the real hour is. At noon 23:58 is
  // still to come and 00:00 has passed, which the test depends on.
  const noon = zonedDayStartUtc(today, ZONE) + 12 * HOUR_MS;
  service.set({ clockOffsetMs: noon - Date.now() });
  onTestFinished(() => service.set({ clockOffsetMs: 0 }));
  const { id, ...body } = templateBody({ frequency: 'once', weekDays: null, startDate: today, endDate: null });
  await send('POST /class-templates', { id, ...body, startTime: '23:58', endTime: '23:59', duration: 1 });
  await send('POST /class-enrollments', placeBody(sessionOn(id, today), await addPerson()));
  // Still one minute long, so the class itself is sound and the change is accepted. Only the
  // session has to stay where it was.
  await send(`PATCH /class-templates/${id}`, { startTime: '00:00', endTime: '00:01' });
  // The pattern leaves out the day number, which is negative here and depends on the weekday:
  // today lies one to seven days before the first Monday.
  expect(sessionsOf(id)).toEqual([expect.stringMatching(/ 23:58 scheduled 1$/)]);
});

test.each([
  ['an end before the start', { endDate: day(-400), startDate: day(-300) }],
  ['past midnight', { startTime: '23:30', endTime: '00:30' }],
  ['a duration of its own', { duration: 45 }],
  ['without a weekday', { weekDays: [] }],
  ['a misspelt weekday', { weekDays: ['lunes'] }],
  ['a status', { status: 'paused' }],
])('a faulty class is refused: %s', async (_, more) => {
  const body = templateBody(more);
  expect(await refusalOf('POST /class-templates', body)).toMatch(/^400 /);
  // The route writes the class before it checks the whole of it, so this shows that a refusal
  // leaves no row behind.
  expect(store.get('SELECT 1 FROM "CLASS_TEMPLATES" WHERE id = ?', body.id)).toBeUndefined();
});

test('the plan gives its classes until they are used up, and gets a cancelled one back', async () => {
  // Ends on the first Sunday, which leaves just two sessions, at days 0 and 2.
  const { id } = await send('POST /class-templates', templateBody({ endDate: addDaysToDay(monday, 6) }));
  const [first, second] = [sessionOn(id, monday), sessionOn(id, addDaysToDay(monday, 2))];
  // The first Monday is at most seven days away, so both sessions fall within the 20 days of this
  // period and share its limit of 1.
  const member = await addPerson({ monthlyLimit: 1, until: day(20) });
  const accessTo = (sessionId: string, { memberId } = member) =>
    send(`GET /class-enrollments/member/${memberId}/class-access?sessionId=${sessionId}`);
  expect(await accessTo(first)).toEqual({
    hasAccess: true,
    reason: null,
    monthlyLimit: 1,
    remainingClasses: 1,
    membershipName: 'Plus',
  });

  const place = placeBody(first, member);
  // The same id again takes no second place, also under a new key.
  for (let time = 0; time < 2; time++)
    expect(await send('POST /class-enrollments/with-membership', place)).toMatchObject({
      id: place.id,
      status: 'confirmed',
    });
  // Two requests with one id have raised the count to 1, not to 2.
  expect(sessionsOf(id)).toEqual(['0 09:00 scheduled 1', '2 09:00 scheduled 0']);
  expect(await accessTo(second)).toMatchObject({
    hasAccess: false,
    reason: 'Monthly limit reached',
    monthlyLimit: 1,
    remainingClasses: 0,
  });
  expect(await refusalOf('POST /class-enrollments/with-membership', placeBody(second, member))).toBe(
    '409 CLASS_NOT_COVERED',
  );
  await send(`POST /class-enrollments/${place.id}/cancel`, { reason: null });
  // The cancelled place no longer counts as used: 1 - 0 leaves one class again.
  expect(await accessTo(second)).toMatchObject({ hasAccess: true, remainingClasses: 1 });

  expect(await accessTo(first, await addPerson())).toMatchObject({ reason: 'No active membership' });
  // The plan is still valid today, but the class is on a later day. Access is judged by the day of
  // the class, so it counts as expired.
  expect(await accessTo(first, await addPerson({ monthlyLimit: null, until: day(0) }))).toMatchObject({
    reason: 'Membership expired',
  });
  // The period covers the day, but the plan includes spinning and the session is yoga.
  const spinner = await addPerson({ monthlyLimit: null, until: day(90), type: 'spinning' });
  expect(await accessTo(first, spinner)).toMatchObject({ reason: 'Class type template not found' });
});

test('whoever renewed early has the classes of the plan that covers each day, and none once the account is suspended', async () => {
  const { id } = await send('POST /class-templates', templateBody({ endDate: addDaysToDay(monday, 13) }));
  const [week, next] = [sessionOn(id, monday), sessionOn(id, addDaysToDay(monday, 7))];
  const accessTo = (sessionId: string, { memberId }: { memberId: string }) =>
    send(`GET /class-enrollments/member/${memberId}/class-access?sessionId=${sessionId}`);
  // The first period ends on the Friday after the first Monday and the second begins the next day.
  // The session of day 0 belongs to the first, that of day 7 to the second.
  const [first, second] = [{ until: addDaysToDay(monday, 4) }, { since: addDaysToDay(monday, 5), until: day(60) }];

  // The earlier plan has no classes at all, the later one two. The same person is thus refused for
  // one week and admitted for the next.
  const upgraded = await addPerson(
    { name: 'Básico', type: null, ...first },
    { name: 'Plus', monthlyLimit: 2, ...second },
  );
  expect(await accessTo(week, upgraded)).toMatchObject({ hasAccess: false, membershipName: 'Básico' });
  expect(await accessTo(next, upgraded)).toMatchObject({
    hasAccess: true,
    remainingClasses: 2,
    membershipName: 'Plus',
  });
  expect(await refusalOf('POST /class-enrollments/with-membership', placeBody(week, upgraded))).toBe(
    '409 CLASS_NOT_COVERED',
  );

  // A class of this period takes nothing from the next.
  const renewed = await addPerson({ monthlyLimit: 1, ...first }, { monthlyLimit: 1, ...second });
  await send('POST /class-enrollments/with-membership', placeBody(week, renewed));
  expect(await accessTo(next, renewed)).toMatchObject({ hasAccess: true, remainingClasses: 1 });
  const stats = () => send(`GET /members/${renewed.memberId}/access-stats`);
  // The statistics speak of the period that covers today, the first one, whose single class is
  // used: 1 - 1 = 0. The access to the next session still shows 1.
  expect(await stats()).toMatchObject({ periodEnd: first.until, classAccess: [{ usedThisPeriod: 1, remaining: 0 }] });

  await send(`POST /members/${renewed.memberId}/suspend`, {});
  // The second period would cover this day, but suspending the member takes the access away all
  // the same.
  expect(await accessTo(next, renewed)).toMatchObject({ hasAccess: false, reason: 'No active membership' });
  expect(await refusalOf('POST /class-enrollments/with-membership', placeBody(next, renewed))).toBe(
    '409 CLASS_NOT_COVERED',
  );
  expect(await stats()).toMatchObject({ hasActiveMembership: false });
});

test('a class never takes more people than it has places, nor one person twice, nor anybody after it began', async () => {
  const { id } = await send('POST /class-templates', templateBody());
  const session = sessionOn(id, monday);
  const [first, second, third] = [await addPerson(), await addPerson(), await addPerson()];
  const enroll = (person: typeof first, sessionId = session) =>
    refusalOf('POST /class-enrollments', placeBody(sessionId, person));
  // Enrols the first person without a member record. The next attempt names that record and is
  // still refused, since places are matched by user.
  await send('POST /class-enrollments', placeBody(session, { ...first, memberId: null }));
  expect(await enroll(first)).toBe('409 ALREADY_ENROLLED');
  await send('POST /class-enrollments', placeBody(session, second));
  expect(await enroll(third)).toBe('409 CLASS_FULL');
  // The third person's user with the second's member record. The mismatch is found before the
  // places are looked at, so the answer is 400 although the class is full.
  expect(await enroll({ ...third, memberId: second.memberId })).toMatch(/^400 memberId/);
  // Puts the session on yesterday directly in the store. It is still full, so the next answer also
  // shows that having begun is checked before capacity.
  store.transaction(() => store.run('UPDATE "CLASS_SESSIONS" SET date = ? WHERE id = ?', day(-1), session));
  expect(await enroll(third)).toMatch(/^409 Esta clase ya comenzó/);
});

test('an instructor stays while classes name them', async () => {
  const { id } = await send('POST /class-templates', templateBody());
  expect(await refusalOf(`DELETE /instructors/${instructorId}`)).toBe('409 INSTRUCTOR_HAS_CLASSES');
  // Classes left by the earlier tests name this instructor too, so they all have to go, not just
  // the one created here.
  for (const { id: other } of store.all<{ id: string }>(
    'SELECT id FROM "CLASS_TEMPLATES" WHERE deleted_at IS NULL AND instructor_id = ?',
    instructorId,
  ))
    await send(`DELETE /class-templates/${other}`);
  expect(store.get('SELECT 1 FROM "CLASS_TEMPLATES" WHERE id = ? AND deleted_at IS NULL', id)).toBeUndefined();
  // With no class left the same request now has to succeed, which send checks.
  await send(`DELETE /instructors/${instructorId}`);
});
