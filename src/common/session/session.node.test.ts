/*
 * Plays whole sessions against a running demo service: signing in, restarting, renewing, being
 * moved or dismissed, and signing out. openWindow builds a separate session over a storage;
 * handing the same storage to a second one plays a restart or a second window. Faults are queued
 * with service.next or by taking REST down, while fetch is merely watched, so the tests can read
 * which requests really went out and in what order. The service and its database last for the
 * whole run, so a test that changes a user or a role has to put it back.
 */
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  expect,
  type MockInstance,
  onTestFinished,
  test,
  vi,
} from 'vitest';
import type { WindowApi } from '@main/bridge/contract';
import { errorResult, okResult } from '@main/bridge/envelope';
import type { SyncStatus } from '@main/bridge/types/db.types';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { employees } from '@main/powersync/tables/staff.tables';
import { users } from '@main/powersync/tables/users.tables';
import { DEMO_PASSWORD } from '../../../service/demo/essentials';
import { type RunningService, startService } from '../../../service/start';
import { pause } from '../async/pause';
import { HOUR_MS, MINUTE_MS } from '../days/time-zones';
import type { PowerSyncAdapter } from '../replica/adapter';
import { wrapApiResult } from '../rest/api-result';
import { createAuthPowerSyncBridge } from './auth-power-sync-bridge';
import { createSession } from './create-session';
import type { TextStorage } from './text-storage';

const CASHIER = 'caja@animo.example';
const OWNER = 'direccion@animo.example';
const MANAGER = 'gerencia@animo.example';

let service: RunningService;
let requests: MockInstance<typeof fetch>;

beforeAll(async () => {
  service = await startService();
});
afterAll(() => service.close());
beforeEach(() => {
  for (const method of ['log', 'debug', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  requests = vi.spyOn(globalThis, 'fetch');
});
// Runs after a failed test too, so that a stopped clock or a server taken down does not spoil the
// next one.
afterEach(() => {
  vi.useRealTimers();
  service.set({ restUp: true });
});

/**
 * Answers null for a missing key, as the browser's storage does. The map is handed out as well, so
 * that a test can copy all the entries.
 */
function memoryStorage(): TextStorage & { texts: Map<string, string> } {
  const texts = new Map<string, string>();
  return {
    texts,
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => void texts.set(key, text),
    removeItem: (key) => void texts.delete(key),
  };
}

/** A window whose replica is the service's own database. */
function openWindow({
  storage = memoryStorage(),
  bridge,
}: { storage?: TextStorage; bridge?: Partial<WindowApi> } = {}) {
  // The flags are read at the moment of each call, so a test can flip them while the window is
  // open. liveReads holds the callbacks of the watched queries. Nothing here notices a change in
  // the database by itself: whoever changes a row has to call them.
  const replica = { fails: false, hasSynced: true, liveReads: new Set<() => void>() };
  const adapter: Partial<PowerSyncAdapter> = {
    query: async (sql, params = []) =>
      replica.fails ? errorResult('DB_ERROR', 'malformed') : okResult(service.store.all(sql, ...params)),
    getStatus: async () => okResult({ hasSynced: replica.hasSynced } as SyncStatus),
    watch: (sql, params, { onResult, onError }) => {
      // The error is told after watch has returned, whereas a working query gives its first result
      // before that. A watch that failed is not kept in liveReads, so it hears nothing later and
      // has to be started anew.
      if (replica.fails) queueMicrotask(() => onError('malformed'));
      if (replica.fails) return () => {};
      const tell = () => onResult(service.store.all(sql, ...params));
      replica.liveReads.add(tell);
      tell();
      return () => replica.liveReads.delete(tell);
    },
  };
  const session = createSession({
    apiAddress: service.apiAddress,
    storage,
    bridge: bridge as WindowApi | undefined,
    getReplica: async () => adapter as PowerSyncAdapter,
  });
  // state is the store's getter: each call reads the present state, while values taken out of it
  // stay as they were.
  return { ...session, storage, replica, state: session.useAuthStore.getState };
}

/**
 * Signs in through the real service and then forgets the requests made so far, so that sent()
 * begins with what the test itself causes.
 */
async function signedIn(email = CASHIER, options: Parameters<typeof openWindow>[0] = {}) {
  const window = openWindow(options);
  expect(await window.state().login(email, DEMO_PASSWORD)).toMatchObject({ success: true });
  requests.mockClear();
  return window;
}

/** "POST /auth/refresh", in the order in which they were sent. */
const sent = (filter = '') =>
  requests.mock.calls
    .map(([url, init]) => `${init?.method} ${(url as string).slice(service.apiAddress.length)}`)
    .filter((request) => request.includes(filter));

/**
 * The statement's only parameter is the id of the window's user, so the window must know its user
 * already. The watchers are told after the transaction is complete.
 */
const roleChange = (sql: string, window: ReturnType<typeof openWindow>) => {
  service.store.transaction(() => service.store.run(sql, window.state().user!.id));
  for (const tell of window.replica.liveReads) tell();
};

test('signing in brings user, branch, role and rights; after a restart the session goes on', async () => {
  const { state, storage } = await signedIn();
  expect(state()).toMatchObject({ isLoading: false, user: { name: 'Mariana' }, userRole: { name: 'Cajero' } });
  expect([state().can('sales.pos'), state().can('hr'), state().hasPermission('pos', 'create')]).toEqual([
    true,
    false,
    true,
  ]);
  const restarted = openWindow({ storage });
  // The window is undecided until checkExistingSession has run, although the storage already holds
  // a session.
  expect(restarted.state().isLoading).toBe(true);
  await restarted.state().checkExistingSession();
  const { accessGrants, currentGymContext, user } = state();
  expect(restarted.state()).toMatchObject({ isAuthenticated: true, accessGrants, currentGymContext, user });
});

test.each([
  ['a wrong password', { email: CASHIER, password: 'otra' }, 'Email o contraseña incorrectos'],
  ['a deactivated account', { refuse: 401, body: { message: 'Account is inactive' } }, /^Tu usuario está desactivado/],
  [
    'too many attempts',
    { refuse: 429, body: { message: 'Demasiados intentos: 15 min' } },
    'Demasiados intentos: 15 min',
  ],
  ['no access to the desk', { refuse: 403, body: { message: ' ' } }, 'Este usuario no tiene acceso al escritorio.'],
  ['a failing server', { refuse: 503 }, /^El servidor no pudo comprobar la contraseña/],
  ['a server that is away', { away: true }, /^No hay conexión con el servidor/],
])('%s is told in Spanish and opens nothing', async (_case, how, text) => {
  const { state, storage } = openWindow();
  if ('refuse' in how) service.next({ route: 'POST /auth/login', ...how });
  if ('away' in how) service.set({ restUp: false });
  // Just the first case brings its own credentials. The others send the right password, so that
  // the outcome rests on the server's fault alone.
  const { email = CASHIER, password = DEMO_PASSWORD } = 'email' in how ? how : {};
  const answer = await state().login(email, password);
  expect(answer).toMatchObject({ success: false, error: { message: expect.stringMatching(text) } });
  expect(state()).toMatchObject({ isAuthenticated: false, isLoading: false });
  expect(storage.getItem('korvane_auth_token')).toBeNull();
});

/**
 * Carries none of the claims that a server session has beyond the ones given here, and its
 * signature is a mere "x", so the service does not accept it.
 */
const localToken = (claims: object) => `x.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.x`;

test('without the server this computer signs in; its refusal counts, but not against "too many attempts"', async () => {
  // A real user of the service is needed, because the roles are then read from its database under
  // this id.
  const cashier = (await signedIn()).state().user!;
  const token = localToken({ sub: cashier.id, user_id: cashier.id, gym_id: 'g', branch_id: 'b' });
  const authenticate = vi.fn();
  const bridge = { user: { authenticate }, system: { nombreDelEquipo: async () => okResult({ nombre: 'Recepción' }) } };
  const { state, tokens } = openWindow({ bridge: bridge as never });

  const wrong = errorResult('AUTH_ERROR', 'Email o contraseña incorrectos');
  authenticate.mockResolvedValue(wrong);
  // The server was reached and gave a reason, so that reason stands even though this computer
  // refuses as well. With the server down, the refusal of this computer is the answer.
  service.next({ route: 'POST /auth/login', refuse: 429 });
  expect(await state().login(CASHIER, 'x')).toMatchObject({ error: { status: 429 } });
  service.set({ restUp: false });
  expect(await state().login(CASHIER, 'x')).toEqual(wrong);
  // Without a credential the computer cannot judge the password. What the user is told is then
  // that the server could not be reached.
  authenticate.mockResolvedValue(errorResult('LOCAL_AUTH_SIN_CREDENCIAL', 'Este equipo no tiene tu credencial'));
  expect(await state().login(CASHIER, 'x')).toMatchObject({ error: { code: 'NETWORK_ERROR' } });

  authenticate.mockResolvedValue(okResult({ user: cashier, token }));
  expect(await state().login(CASHIER, DEMO_PASSWORD)).toMatchObject({ success: true });
  // The access token is the one this computer issued, and the rights come from the replica as in
  // any other session.
  expect([state().can('sales.pos'), tokens.getToken()]).toEqual([true, token]);
});

test('a password that the server refused here is no use without it, until it is taken again; a mistyped one changes nothing', async () => {
  const { user } = (await signedIn()).state();
  const token = localToken({ sub: user!.id, user_id: user!.id, gym_id: 'g', branch_id: 'b' });
  // Compares the address without regard to case, so a refusal noted for one spelling has to hold
  // for the others too.
  const authenticate = async (email: string, password: string) =>
    email.toLowerCase() === CASHIER && password === DEMO_PASSWORD
      ? okResult({ user, token })
      : errorResult('AUTH_ERROR', 'Email o contraseña incorrectos');
  const bridge = { user: { authenticate }, system: { nombreDelEquipo: async () => okResult({ nombre: 'Caja' }) } };
  const { state, storage } = openWindow({ bridge: bridge as never });
  const login = (email = CASHIER, password = DEMO_PASSWORD) => state().login(email, password);
  // Tries the right password with the server down, in a new window over the same storage. It signs
  // out again and brings the server back, so it can be called repeatedly without leaving a session
  // behind.
  async function mayEnterOffline() {
    service.set({ restUp: false });
    // Also after a restart.
    const restarted = openWindow({ storage, bridge: bridge as never });
    const { success } = await restarted.state().login(CASHIER, DEMO_PASSWORD);
    await restarted.state().logout();
    service.set({ restUp: true });
    return success;
  }
  // These answers say nothing about the password: too many attempts, a failing server, a timeout.
  // After them the computer must still accept it.
  const undecided = [{ refuse: 429 }, { refuse: 503 }, { refuse: 408 }];
  for (const fault of undecided) {
    service.next({ route: 'POST /auth/login', ...fault });
    await login();
  }
  // A 403 whose body is not the API's JSON may come from something in between, so it does not
  // count as a refusal of the password either.
  for (const page of ['<html>', 'Access denied', '']) {
    requests.mockResolvedValueOnce(new Response(page, { status: 403 }));
    await login();
  }
  // Here the server does refuse, but a different password. The right one has to stay usable
  // offline.
  await login(CASHIER, 'animo2025');
  expect(await mayEnterOffline()).toBe(true);

  for (const refuse of [401, 403]) {
    service.next({ route: 'POST /auth/login', refuse });
    // The right password, refused by the API itself, under another spelling of the address. From
    // then on it no longer opens this computer offline, until a login that the server accepts
    // lifts the ban.
    await login('Caja@animo.example');
    await vi.waitFor(async () => expect(await mayEnterOffline()).toBe(false));
    expect(await login()).toMatchObject({ success: true });
    expect(await mayEnterOffline()).toBe(true);
  }
});

const DROPS = 'GET /sync-telemetry/drops';

test('any number of refused requests share one renewal and are sent again once, also the one refused late', async () => {
  const { createApiClient } = await signedIn(OWNER);
  const client = createApiClient('/sync-telemetry');
  // Tokens of the same second are equal.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR_MS });
  // Five requests are refused once each and sent again once, which makes ten. The first refusal
  // takes 150 ms and arrives when the others have already renewed; that request has to be repeated
  // with the new token instead of starting a second renewal.
  service.next({ route: DROPS, refuse: 401, delayMs: 150 });
  service.next({ route: DROPS, refuse: 401, times: 4 });
  await Promise.all(Array.from({ length: 5 }, () => client.get('/drops')));
  expect(sent('/auth/refresh')).toHaveLength(1);
  expect(sent(DROPS)).toHaveLength(10);
});

test('a token refused right after its renewal is not renewed again, until the API takes it', async () => {
  const { createApiClient, rejections, tokens } = await signedIn(OWNER);
  const read = () => wrapApiResult(() => createApiClient('').get('/sync-telemetry/drops'), '');
  // The first read uses up two refusals, one before and one after the renewal. The second read
  // uses the third and goes without a renewal, which gives the four requests below.
  service.next({ route: DROPS, refuse: 401, times: 3 });
  expect(await read()).toMatchObject({ error: { status: 401 } });
  expect(await read()).toMatchObject({ error: { status: 401 } });
  expect(sent()).toEqual([DROPS, 'POST /auth/refresh', DROPS, DROPS]);
  expect(rejections.elApiRechazaLoQueFirmamos(tokens.getToken())).toBe(true);
  // The faults are used up, so the API accepts the token. That success clears the mark, and a
  // later refusal may lead to a renewal again.
  expect(await read()).toMatchObject({ success: true });
  expect(rejections.elApiRechazaLoQueFirmamos(tokens.getToken())).toBe(false);
});

test('a write sent again keeps its key, and tells its own outcome when the answer gets lost', async () => {
  const { createApiClient } = await signedIn(MANAGER);
  const key = { headers: { 'Idempotency-Key': 'k1' } };
  // The first attempt is refused and repeated after a renewal; the repeated one arrives but its
  // answer is lost. The caller has to hear of the lost connection and not of the earlier 401,
  // since the write may have been carried out.
  service.next({ route: 'POST /suppliers', refuse: 401 });
  service.next({ route: 'POST /suppliers', dropAnswer: true });
  const answer = await wrapApiResult(() => createApiClient('/suppliers').post('', { name: 'Hielo' }, key), '');
  expect(answer).toMatchObject({ success: false, error: { code: 'NETWORK_ERROR', status: undefined } });
  const keys = requests.mock.calls.map(([, init]) => new Headers(init?.headers).get('Idempotency-Key'));
  // The renewal between the two attempts carries no key and is filtered out. The same key twice
  // lets the server recognise the second attempt as the same write.
  expect(keys.filter(Boolean)).toEqual(['k1', 'k1']);
});

test('what comes in after a sign-out changes nothing and reaches nobody else', async () => {
  const { createApiClient, renewal, state, storage } = await signedIn();
  // Both answers are held back for 100 ms, so that the renewal and the write are still under way
  // when the user signs out.
  service.next({ route: 'POST /auth/refresh', delayMs: 100 });
  service.next({ route: 'DELETE /suppliers/:id', refuse: 401, delayMs: 100 });
  const renewed = renewal.refreshNow();
  const write = wrapApiResult(() => createApiClient('/suppliers').delete('/s1'), '');
  await state().logout();
  expect(storage.getItem('korvane_refresh_token')).toBeNull();
  await state().login(MANAGER, DEMO_PASSWORD);
  const token = storage.getItem('korvane_auth_token');

  // The late renewal counts as failed and does not overwrite the next user's token. The refused
  // write keeps its 401 and is not repeated, as it would otherwise go out in the name of the next
  // user.
  expect([await renewed, await write]).toMatchObject([false, { error: { status: 401 } }]);
  expect(storage.getItem('korvane_auth_token')).toBe(token);
  expect(state().user).toMatchObject({ name: 'Héctor' });
  expect(sent('/suppliers')).toHaveLength(1);
});

test('a session that was closed elsewhere ends at its next renewal; one that is only over does not', async () => {
  const { renewal, state, tokens } = await signedIn();
  expect(await renewal.refreshNow()).toBe(true);
  // Ends the session on the server's side. The window learns of it at its next renewal and notes
  // wasRefused, which the sign-in screen uses to explain itself.
  service.identity.end(tokens.getToken()!);
  await renewal.refreshNow();
  expect([state().isAuthenticated, state().wasRefused, tokens.getToken()]).toEqual([false, true, null]);

  const expired = await signedIn();
  // With this motivo a 401 means that the term is over, not that somebody closed the session. The
  // user stays signed in until they leave by themselves.
  service.next({ route: 'POST /auth/refresh', refuse: 401, body: { motivo: 'sesion-vencida' } });
  await expired.renewal.refreshNow();
  expect(expired.state().isAuthenticated).toBe(true);
  await expired.state().logout();
  // A page that was still open.
  await expect(expired.createApiClient('/suppliers').get('')).rejects.toMatchObject({ status: 401 });
  // The 401 came after the user's own sign-out, so it must not be presented as a session closed by
  // the server.
  expect(expired.state()).toMatchObject({ isAuthenticated: false, wasRefused: false });
});

const CHECK_MS = 5 * MINUTE_MS;

test('a session that was closed elsewhere ends within five minutes, though nobody uses the desk', async () => {
  // Set before the window opens, so that the check is scheduled on the fake clock. Just the
  // intervals are faked; the network and its timeouts run on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const { state, tokens } = await signedIn(OWNER);
  // A preview without any rights must not stop the check, which asks for the user's own record.
  state().startPreview({ roleId: null, name: 'Caja', grants: {} });
  vi.advanceTimersByTime(CHECK_MS);
  await vi.waitFor(() => expect(sent()).toEqual([`GET /users/${state().user!.id}`]));
  service.identity.end(tokens.getToken()!);
  // At the second round the server no longer knows the session, so the refused question and the
  // refused renewal end it.
  vi.advanceTimersByTime(CHECK_MS);
  await vi.waitFor(() => expect([state().isAuthenticated, tokens.getToken()]).toEqual([false, null]));

  requests.mockClear();
  // Fifteen minutes hold three more rounds. A signed-out window must not ask in any of them.
  vi.advanceTimersByTime(3 * CHECK_MS);
  expect(sent()).toEqual([]);
});

test('the check leaves a session alone that was opened without the server, or that the server fails to renew', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const online = await signedIn();
  const { user } = online.state();
  const token = localToken({ sub: user!.id, user_id: user!.id, gym_id: 'g', branch_id: 'b' });
  const bridge = {
    user: { authenticate: async () => okResult({ user, token }) },
    system: { nombreDelEquipo: async () => okResult({ nombre: 'Caja' }) },
  };
  // The local sign-in brings an access token and no refresh token, so this window has nothing to
  // renew with.
  const offline = openWindow({ bridge: bridge as never });
  service.set({ restUp: false });
  await offline.state().login(CASHIER, DEMO_PASSWORD);
  service.set({ restUp: true });

  // One refusal for each of the two windows. The renewal that follows in the online one meets a
  // 503, which is a fault of the server and no verdict on the session.
  service.next({ route: 'GET /users/:id', refuse: 401, times: 2 });
  service.next({ route: 'POST /auth/refresh', refuse: 503 });
  vi.advanceTimersByTime(CHECK_MS);
  // The matcher is applied by hand to count the warnings that contain this text. Two of them, one
  // per window, prove that both checks have finished before the sessions are looked at.
  const left = expect.stringContaining('la sesión se queda como está');
  await vi.waitFor(() =>
    expect(vi.mocked(console.warn).mock.calls.filter(([text]) => left.asymmetricMatch(text))).toHaveLength(2),
  );
  expect([online, offline].map(({ state }) => state().isAuthenticated)).toEqual([true, true]);
});

test('a renewal never moves a session to another gym', async () => {
  const { renewal, state, tokens } = await signedIn();
  const owner = state().user!.id;
  const move = (gym: string) => service.store.run('UPDATE "USERS" SET gym_id = ? WHERE id = ?', gym, owner);
  const { gymId } = state().currentGymContext!;
  move('another gym');
  // Registered before the first expectation, so that the user returns to their gym even when the
  // test fails.
  onTestFinished(() => move(gymId));
  // The server would issue a token for the new gym. The window refuses it and ends the session,
  // instead of going on with another gym's data on the screen.
  expect(await renewal.refreshNow()).toBe(false);
  expect([state().isAuthenticated, tokens.getToken()]).toEqual([false, null]);
});

test('windows that share the storage sign out together', async () => {
  const first = await signedIn();
  const second = openWindow({ storage: first.storage });
  await second.state().checkExistingSession();
  await first.state().logout();
  // A browser reports a change of storage to the other windows and not to the one that made it.
  // There is no browser here, so the second window is told by hand.
  second.tokens.followStorage({ key: 'korvane_auth_token', newValue: null });
  expect(second.state()).toMatchObject({ isAuthenticated: false, user: null, accessGrants: null });
});

test('signing out needs no network', async () => {
  const { state, tokens } = await signedIn();
  service.next({ route: 'POST /auth/logout', delayMs: 100, times: 2 });
  const done = state().logout();
  // Read without waiting for the promise: token and state must be gone before the server, held
  // back here for 100 ms, has answered. Ending a session takes two requests, hence times: 2.
  expect([state().isAuthenticated, tokens.getToken()]).toEqual([false, null]);
  await done;
  expect(sent()).toEqual(['POST /auth/logout', 'POST /auth/logout']);
});

test("a restart with the server away goes on only with the record of the token's own user", async () => {
  const { storage, state } = await signedIn();
  const other = await signedIn(MANAGER);
  service.set({ restUp: false });
  const restarted = openWindow({ storage });
  await restarted.state().checkExistingSession();
  expect(restarted.state()).toMatchObject({ isAuthenticated: true, user: state().user });

  // Puts the manager's record beside the cashier's token. With the server away nobody can settle
  // which one is right, so the restart drops both instead of showing one person under the token of
  // another.
  storage.setItem('auth-storage', other.storage.getItem('auth-storage')!);
  const mixed = openWindow({ storage });
  await mixed.state().checkExistingSession();
  expect(mixed.state()).toMatchObject({ isAuthenticated: false, user: null, accessGrants: null });
  expect(storage.getItem('korvane_auth_token')).toBeNull();
});

test.each([
  ['an empty answer', 200, ''],
  ['a refusal in plain text', 401, 'Unauthorized'],
])('%s, as a proxy gives it, ends no session and keeps nobody from signing in here', async (_case, status, text) => {
  const { renewal, storage, state } = await signedIn();
  const { user } = state();
  // Answers just the next request, whichever it is: first the renewal, then the validation at the
  // restart, and finally the login.
  const proxy = () => requests.mockResolvedValueOnce(new Response(text, { status }));
  proxy();
  await renewal.refreshNow();
  expect(state().isAuthenticated).toBe(true);
  const restarted = openWindow({ storage });
  proxy();
  await restarted.state().checkExistingSession();
  expect(restarted.state()).toMatchObject({ isAuthenticated: true, user });

  const token = localToken({ sub: user!.id, user_id: user!.id, gym_id: 'g', branch_id: 'b' });
  const bridge = {
    user: { authenticate: async () => okResult({ user, token }) },
    system: { nombreDelEquipo: async () => okResult({ nombre: 'Recepción' }) },
  };
  const offline = openWindow({ bridge: bridge as never });
  proxy();
  // The proxy's answer is no decision about the password, not even as a 401, so the login falls
  // back on this computer.
  expect(await offline.state().login(CASHIER, DEMO_PASSWORD)).toMatchObject({ success: true });
});

test('a restart goes on without the word of a slow server, which still counts when it comes', async () => {
  const { storage, state } = await signedIn();
  const restart = async (answer: object) => {
    // Longer than a start waits for the validation. checkExistingSession therefore returns with
    // the session open, on the strength of the stored record.
    service.next({ route: 'POST /auth/validate', delayMs: 1300, ...answer });
    const window = openWindow({ storage });
    await window.state().checkExistingSession();
    expect(window.state()).toMatchObject({ isAuthenticated: true, user: state().user });
    return window;
  };
  expect((await restart({})).state().isAuthenticated).toBe(true);
  const refused = await restart({ refuse: 401 });
  // The refusal comes in after the start and still ends the session, with wasRefused set as for
  // any other refusal by the server.
  await vi.waitFor(() => expect(refused.state()).toMatchObject({ isAuthenticated: false, wasRefused: true }));
});

test.each([0, 1300])(
  'after an outage a session that began offline ends without blaming anybody; the server answers after %i ms',
  async (delayMs) => {
    const { storage, state } = await signedIn();
    const { id } = state().user!;
    // Replaces the server's token with a local one, as if the session had begun during the outage.
    // The server cannot accept it, but nobody closed the session, so wasRefused must stay false.
    // The two delays cover an answer during the start and one after it.
    storage.setItem('korvane_auth_token', localToken({ sub: id, user_id: id, gym_id: 'g', branch_id: 'b' }));
    service.next({ route: 'POST /auth/validate', delayMs });
    const restarted = openWindow({ storage });
    await restarted.state().checkExistingSession();
    await vi.waitFor(() => expect(restarted.state()).toMatchObject({ isAuthenticated: false, wasRefused: false }));
    expect(storage.getItem('korvane_auth_token')).toBeNull();
  },
);

test.each([
  ['nobody', null, false],
  ['somebody else', 'manager', false],
  ['the same user', 'cashier', true],
  ['no one yet, as before an update', undefined, true],
  ['nothing, because it fails', new Error('closed'), true],
])('the stored session goes on unless the main process knows better; it noted %s', async (_case, noted, goesOn) => {
  const { storage, state, tokens } = await signedIn();
  const { user } = state();
  // Null means that the main process knows of no session and undefined that it has noted nothing
  // yet. Only the first is a reason to drop the stored session; any other id than the user's is
  // one too.
  const sessionOf = noted === 'cashier' ? user!.id : noted;
  const getStatus = async () => {
    // Later than the server's refusal to answer.
    await pause(100);
    if (noted instanceof Error) throw noted;
    return okResult({ sessionOf } as SyncStatus);
  };
  service.set({ restUp: false });
  const restarted = openWindow({ storage, bridge: { db: { getStatus } } as never });
  const connect = vi.fn(async () => {});
  const parts = { connect, disconnect: async () => {}, onTokenRotated: () => {} };
  // createAuthPowerSyncBridge returns the function that undoes it, which is handed straight to the
  // clean-up.
  onTestFinished(createAuthPowerSyncBridge({ ...restarted, ...parts }));
  await restarted.state().checkExistingSession();

  expect(restarted.state()).toMatchObject({ isAuthenticated: goesOn, user: goesOn ? user : null, wasRefused: false });
  // Connecting would note the outdated session as the present one.
  expect(connect.mock.calls).toEqual(goesOn ? [[tokens.getToken()]] : []);
  expect(storage.getItem('korvane_refresh_token') !== null).toBe(goesOn);
});

test('the first renewal waits until the start has decided about the stored session', async () => {
  const { storage } = await signedIn();
  // The clock moves on by eleven and a half hours, so that the stored token is due for renewal as
  // soon as the window opens.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11.5 * HOUR_MS });
  const { renewal, state } = openWindow({ storage });
  // Started before the check on purpose. The order of the two requests shows that the renewal held
  // back until the validation was through.
  renewal.start();
  await state().checkExistingSession();
  await vi.waitFor(() => expect(sent()).toEqual(['POST /auth/validate', 'POST /auth/refresh']));
  renewal.stop();
});

test('a desk that sees its user dismissed asks the server at once, and only a refusal ends the session', async () => {
  const window = await signedIn();
  const { user, currentGymContext } = window.state();
  const employment = { gym_id: currentGymContext!.gymId, position: 'Caja', start_date: '2026-01-05', is_active: false };
  // Changes the database and then tells the watchers, as the arrival of synchronised rows would.
  const see = (change: () => void) => {
    service.store.transaction(change);
    for (const tell of window.replica.liveReads) tell();
  };
  const setActive = (isActive: boolean) => service.store.update(users, user!.id, { is_active: isActive });
  onTestFinished(() => {
    setActive(true);
    service.store.run('DELETE FROM "EMPLOYEES" WHERE user_id = ?', user!.id);
  });

  // The employment ends but the account stays active. The window asks for a renewal at once; the
  // server grants it, and the session goes on.
  see(() => service.store.insert(employees, { ...employment, user_id: user!.id }));
  await vi.waitFor(() => expect(sent('/auth/refresh')).toHaveLength(1));
  // An empty turn, awaited so that the renewal under way is over before the next fault is queued.
  await window.renewal.enExclusiva(async () => {});
  // The account is now inactive in the replica, but the server fails to say so. What the replica
  // shows prompts the question and does not end the session.
  service.next({ route: 'POST /auth/refresh', refuse: 503 });
  see(() => setActive(false));
  await vi.waitFor(() => expect(window.renewal.ultimoFalloDeRenovacion()).toBe('servidor'));
  expect(window.state().isAuthenticated).toBe(true);

  // Made active once more, so that the next change is again a dismissal. This time no fault is
  // queued and the service itself refuses the inactive user.
  see(() => setActive(true));
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR_MS });
  see(() => setActive(false));
  await vi.waitFor(() => expect(window.state()).toMatchObject({ isAuthenticated: false, user: null }));
});

/** The person signed in, who can be moved to the other branch. */
function movable(window: ReturnType<typeof openWindow>) {
  const { user, currentGymContext } = window.state();
  const home = currentGymContext!.branchId!;
  // Takes a branch other than the present one, so the demo data must hold at least two.
  const { id: other } = service.store.get<{ id: string }>('SELECT id FROM "BRANCHES" WHERE id <> ?', home)!;
  const see = (change: () => void) => {
    service.store.transaction(change);
    for (const tell of window.replica.liveReads) tell();
  };
  const moveTo = (branch: string | null) => see(() => service.store.update(users, user!.id, { branch_id: branch }));
  onTestFinished(() => moveTo(home));
  // branch is a function because the branch changes during the test; a value taken here would
  // remain the first one.
  return { home, other, see, moveTo, branch: () => window.state().currentGymContext?.branchId };
}

test('whoever is moved goes on at the new branch once their drawer is closed, also after a restart', async () => {
  const storage = memoryStorage();
  const window = await signedIn(CASHIER, { storage });
  const { user, currentGymContext } = window.state();
  const { home, other, see, moveTo, branch } = movable(window);
  const drawer = { gym_id: currentGymContext!.gymId, branch_id: home, user_id: user!.id, register_id: 'MAIN-REGISTER' };
  // An open drawer at the old branch holds the move back, since its takings belong there.
  const opened = { ...drawer, opening_balance: 0, opened_at: '2026-01-05T15:00:00Z', status: 'OPEN' } as const;
  let drawerId = '';
  see(() => (drawerId = service.store.insert(cashRegisterSessions, opened)));
  moveTo(other);
  // Checked right after the watchers were told: no renewal was asked for, and the window still
  // works at the old branch.
  expect([sent(), window.state().currentGymContext]).toEqual([[], currentGymContext]);

  // Keeps the storage as it was before the drawer was closed. The restart below begins with the
  // old branch in token and record and has to find out about the move by itself.
  const earlier = memoryStorage();
  for (const [key, text] of storage.texts) earlier.setItem(key, text);
  see(() => service.store.update(cashRegisterSessions, drawerId, { status: 'CLOSED' }));
  await vi.waitFor(() => expect(branch()).toBe(other));

  const restarted = openWindow({ storage: earlier });
  await restarted.state().checkExistingSession();
  await vi.waitFor(() => expect(restarted.state().currentGymContext?.branchId).toBe(other));
  // A user without a branch gives no place to move to, so the window stays where it is.
  moveTo(null);
  expect(branch()).toBe(other);
});

test('whoever is moved back before the new token is here stays at their branch', async () => {
  const window = await signedIn();
  const { home, other, moveTo, branch } = movable(window);
  // The real method is taken before the spy replaces it. The move back then falls exactly between
  // the server's answer and its arrival in the window.
  const renew = window.remote.refreshAccessToken.bind(window.remote);
  vi.spyOn(window.remote, 'refreshAccessToken').mockImplementationOnce(async (token) => {
    const answer = await renew(token);
    moveTo(home);
    return answer;
  });
  moveTo(other);
  // The first token names a branch that is already outdated on arrival. A second renewal brings
  // one for the old branch, hence two requests and home.
  await vi.waitFor(() => expect([sent('refresh').length, branch()]).toEqual([2, home]));
});

test('whoever is moved while no token can be had goes on at the new branch a minute later', async () => {
  const { other, moveTo, branch } = movable(await signedIn());
  // The fake clock also runs on with real time, so that short waits end by themselves while the
  // minute can be skipped.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  service.next({ route: 'POST /auth/refresh', refuse: 503 });
  moveTo(other);
  await vi.waitFor(() => expect(sent('refresh')).toHaveLength(1));
  // Leaves time for the 503 to arrive and for the next attempt to be scheduled. Skipping the
  // minute earlier would pass by a timer that does not exist yet.
  await pause(100);
  await vi.advanceTimersByTimeAsync(60_000);
  await vi.waitFor(() => expect(branch()).toBe(other));
});

test('roles that cannot be read change nothing; lost ones close everything once the replica is complete', async () => {
  const window = await signedIn('entrenador@animo.example');
  const { accessGrants } = window.state();
  expect(window.state().can('members')).toBe(true);

  window.replica.fails = true;
  await window.state().refreshPermissions();
  // Compares by identity: after a failed read the rights are not even replaced by equal ones.
  expect(window.state().accessGrants).toBe(accessGrants);

  window.replica.fails = false;
  // While the replica is incomplete, missing roles may just not have arrived yet, so an empty
  // result must not take any rights away.
  window.replica.hasSynced = false;
  roleChange("UPDATE user_roles SET deleted_at = 'x' WHERE user_id = ?", window);
  await window.state().refreshPermissions();
  expect(window.state().accessGrants).toBe(accessGrants);

  window.replica.hasSynced = true;
  // The rows are already marked. Running the statement again serves to tell the watchers, now that
  // the replica counts as complete.
  roleChange("UPDATE user_roles SET deleted_at = 'x' WHERE user_id = ?", window);
  await vi.waitFor(() => expect(window.state()).toMatchObject({ accessGrants: {}, permissions: [], userRole: null }));
  // Gives the roles back, which shows that the rights return without a new sign-in and also
  // restores the shared database.
  roleChange('UPDATE user_roles SET deleted_at = NULL WHERE user_id = ?', window);
  await vi.waitFor(() => expect(window.state().can('members')).toBe(true));
});

test('whoever signs in before the replica can be read gets their role as soon as it can', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  const window = openWindow();
  window.replica.fails = true;
  await window.state().login(CASHIER, DEMO_PASSWORD);
  // The sign-in succeeds without the replica. The null marks rights that are still unknown, as
  // opposed to the empty object of a user without any.
  expect(window.state()).toMatchObject({ isAuthenticated: true, permissionsLoadedAt: null, accessGrants: null });
  window.replica.fails = false;
  // The failed watch is not registered for changes, so the role can only arrive through the
  // window's own next attempt, which these five seconds bring about.
  vi.advanceTimersByTime(5000);
  await vi.waitFor(() => expect(window.state()).toMatchObject({ currentGymContext: { role: 'Cajero' } }));
});

test('the replica can take back the word of a token that calls its user a super administrator', async () => {
  const { storage } = await signedIn('soporte@animo.example');
  // The rights of an ordinary cashier, for comparison with what the support user has left once the
  // role is changed.
  const { accessGrants } = (await signedIn()).state();
  const change = (role: string) =>
    `UPDATE user_roles SET role_id = (SELECT id FROM "ROLES" WHERE key = '${role}') WHERE user_id = ?`;
  const window = openWindow({ storage });
  // The window has not checked its session yet, but it knows its user from the stored record, and
  // roleChange needs that id.
  roleChange(change('cashier'), window);
  await window.state().checkExistingSession();
  // The start goes by the token, which still names a super administrator. As soon as the roles
  // have been read from the replica, they overrule it.
  expect(window.state().isSuperAdmin).toBe(true);
  await vi.waitFor(() => expect(window.state()).toMatchObject({ isSuperAdmin: false, accessGrants }));
  roleChange(change('super_admin'), window);
});

test('the password entered again renews the session in place, but never as somebody else', async () => {
  const { volverAEntrar, state, tokens, renewal } = await signedIn();
  const { user, currentGymContext } = state();
  const session = { usuario: user!.id, gimnasio: currentGymContext!.gymId };
  const before = [tokens.getToken(), renewal.getRefreshToken()];

  // The manager's password is right, so the server opens a session for them. It does not belong to
  // the person at this desk: it is closed again with two requests, and the tokens here stay as
  // they were.
  expect(await volverAEntrar(MANAGER, DEMO_PASSWORD, session)).toEqual({ ok: false, motivo: 'otra-sesion' });
  await vi.waitFor(() => expect(sent('/auth/logout')).toHaveLength(2));
  service.next({ route: 'POST /auth/login', refuse: 400 });
  expect(await volverAEntrar(CASHIER, 'otra', session)).toEqual({ ok: false, motivo: 'contrasena' });
  expect([tokens.getToken(), renewal.getRefreshToken()]).toEqual(before);

  service.next({ route: 'POST /auth/login', delayMs: 50 });
  const entering = volverAEntrar(CASHIER, DEMO_PASSWORD, session);
  // Asked for while the login is still on its way. The order below shows that the renewal waits
  // for it: the login comes first, then the replaced session is ended, and the renewal goes last
  // with the new tokens.
  expect(await renewal.refreshNow()).toBe(true);
  expect(await entering).toEqual({ ok: true });
  expect(sent().slice(-4)).toEqual([
    'POST /auth/login',
    'POST /auth/logout',
    'POST /auth/logout',
    'POST /auth/refresh',
  ]);

  service.next({ route: 'POST /auth/login', delayMs: 50 });
  const tooLate = volverAEntrar(CASHIER, DEMO_PASSWORD, session);
  // Not awaited, because signing out clears the tokens at once. The login's answer comes in
  // afterwards and must not open the session again.
  void state().logout();
  expect(await tooLate).toEqual({ ok: false, motivo: 'sesion-cerrada' });
  expect(tokens.getToken()).toBeNull();
});

test('in a role preview every write is refused by its name, but photos show and one can leave', async () => {
  const lock = vi.fn();
  const bridge = { writeLock: { set: lock }, system: { nombreDelEquipo: async () => okResult({ nombre: 'Caja 1' }) } };
  const { createApiClient, state } = await signedIn(OWNER, { bridge: bridge as never });
  state().startPreview({ roleId: null, name: 'Caja', grants: { 'sales.pos': 'on' } });
  expect([state().can('sales.pos'), state().can('members')]).toEqual([true, false]);
  const client = createApiClient('');
  expect(await wrapApiResult(() => client.patch('/suppliers/s1', {}), '')).toMatchObject({
    error: { code: 'PREVIEW_WRITE_BLOCKED', message: expect.stringContaining('«Caja»') },
  });
  // The write is stopped before it leaves the window, so the server sees nothing of it.
  expect(sent()).toEqual([]);
  // A POST by its method, but it merely asks for an address to download from, so the preview lets
  // it through.
  await wrapApiResult(() => client.post('/storage/presigned-download-url/', { r2Key: 'a' }), '');
  await state().logout();
  // The part after the first slash: "POST /auth/logout" gives "auth". Besides the photo, the two
  // requests of the sign-out pass the preview as well.
  expect(sent().map((request) => request.split('/')[1])).toEqual(['storage', 'auth', 'auth']);
  // The lock is set with the name of the previewed role at the start and lifted with null when the
  // sign-out ends the preview.
  expect([state().preview, lock.mock.calls]).toEqual([null, [['Caja'], [null]]]);
});

test('a password that must be changed ends the role preview, which would refuse the change', async () => {
  const { state, volverAEntrar } = await signedIn(OWNER);
  const { user, currentGymContext } = state();
  state().startPreview({ roleId: null, name: 'Caja', grants: {} });
  const mustChange = (must_change_password: boolean) =>
    service.store.transaction(() => service.store.update(users, user!.id, { must_change_password }));
  onTestFinished(() => mustChange(false));
  mustChange(true);
  const session = { usuario: user!.id, gimnasio: currentGymContext!.gymId };
  // Entering again brings the user's fresh record, and with it the duty to change the password.
  // The preview has to end with it, since changing the password is a write.
  expect(await volverAEntrar(OWNER, DEMO_PASSWORD, session)).toEqual({ ok: true });
  expect(state()).toMatchObject({ user: { mustChangePassword: true }, preview: null });
});
