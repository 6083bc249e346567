/*
 * Checks the sign-in log in two ways. The first test makes real sign-ins over the service and
 * closes one through the route, so it covers the effect on tokens. The second writes entries with
 * fixed times straight into the store, so it can test day limits, paging and the flag for a new
 * device.
 */
import { expect, test } from 'vitest';
import { recordSignIn } from '../../books/sign-ins';
import { callOpen, signIn } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';

const { service, store, as } = await startTestGym();
const owner = as('owner');

const logOf = async (userId: string, query = '') => (await owner.call(`GET /access-log?userId=${userId}${query}`)).body;

test('the log has failed attempts, sessions and how they ended; a closed session is refused from then on', async () => {
  const email = 'caja@animo.example';
  await callOpen(service, 'POST /auth/login', { email, password: 'not-this-one' });
  const left = await signIn(service, email);
  await callOpen(service, 'POST /auth/logout', { token: left.token });
  const open = await signIn(service, email);

  const { data } = await logOf(open.userId);
  // Newest first, so `data[0]` is the session still open, which `close` below relies on.
  expect(data).toMatchObject([
    { status: 'active', ip: '127.0.0.1' },
    { status: 'ended', endReason: 'logout' },
    { status: 'failed', outcome: 'wrong_password' },
  ]);
  expect(await logOf(open.userId, '&onlyFlagged=true')).toMatchObject({ total: 1, data: [{ status: 'failed' }] });

  const close = (caller = owner) => caller.call(`POST /access-log/${data[0].id}/close`, {});
  expect((await close(as('cashier'))).status).toBe(403);
  expect((await close()).body).toMatchObject({ endReason: 'closed', endedByName: 'Lucía Arriaga Montes' });
  // Closing must stop both tokens: the access token on an ordinary request, and the refresh token
  // when a new one is asked for.
  expect((await open.call('GET /users/check-email/a@b.c')).status).toBe(401);
  expect((await callOpen(service, 'POST /auth/refresh', { refreshToken: open.refreshToken })).status).toBe(401);
  // The session has ended by now, so closing it again is a conflict.
  expect((await close()).status).toBe(409);
});

test("days are the gym's, pages count all matches, and only a second computer is a new one", async () => {
  const { userId } = as('trainer');
  const unknown = { device: null, client_type: null, app_version: null, ip: null };
  // The gym's day starts at 06:00 UTC here, so these times lie one minute before and exactly at
  // the start of 9 and 10 March.
  for (const [started_at, installation_id] of [
    ['2026-03-09T05:59:00.000Z', 'first'],
    ['2026-03-09T06:00:00.000Z', 'first'],
    ['2026-03-10T05:59:00.000Z', 'second'],
    ['2026-03-10T06:00:00.000Z', 'second'],
  ] as const)
    recordSignIn(store, { ...unknown, id: started_at, user_id: userId, outcome: 'ok', started_at, installation_id });

  const day = '&from=2026-03-09&to=2026-03-09&limit=1';
  // The second and third entries fall on the gym's 9 March. The third comes first as the newest,
  // and is flagged as the first sign-in from `second`.
  expect(await logOf(userId, day)).toMatchObject({
    total: 2,
    data: [{ status: 'expired', flags: { newDevice: true } }],
  });
  expect((await logOf(userId, `${day}&page=2`)).data).toMatchObject([{ id: '2026-03-09T06:00:00.000Z' }]);
  // Of the four, only the third is flagged: neither the very first sign-in nor a later one from a
  // known installation counts.
  expect((await logOf(userId, '&onlyFlagged=true')).total).toBe(1);
});
