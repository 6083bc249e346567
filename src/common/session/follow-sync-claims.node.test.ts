/** A change of rights with the real backend, a real replica and a session connected to it as in the window. */
import { SignJWT } from 'jose';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { WindowApi } from '@main/bridge/contract';
import { okResult } from '@main/bridge/envelope';
import { Replica } from '@main/powersync/replica';
import { cashRegisterSessions, expenses } from '@main/powersync/tables/cash.tables';
import { users } from '@main/powersync/tables/users.tables';
import { temporaryFolder } from '@main/shell/files/testing/temporary-folder';
import { DEMO_PASSWORD } from '../../../service/demo/essentials';
import { SyncService } from '../../../service/sync/stream';
import { soon, startTestService } from '../../../service/testing/test-desk';
import { decodeJwtPayload } from '../access/jwt-payload';
import type { PowerSyncAdapter } from '../replica/adapter';
import { createAuthPowerSyncBridge } from './auth-power-sync-bridge';
import { createSession } from './create-session';

const MANAGER = 'gerencia@animo.example';
const REFRESH = 'POST /auth/refresh';

beforeEach(() => {
  // Each method is replaced by one that returns nothing, so what the session and the service log
  // doesn't reach the test output.
  for (const method of ['log', 'info', 'debug', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});
// One test swaps `setTimeout` and `clearTimeout` for fakes; leaving them in place would stall the
// waits of whatever test runs next.
afterEach(() => void vi.useRealTimers());

/**
 * Three methods are enough for the session here. `Pick` still checks them against the real
 * interface, while the cast hides the rest: code that starts to call another adapter method
 * compiles and then fails at run time.
 */
function adapterOf(replica: Replica): PowerSyncAdapter {
  const adapter: Pick<PowerSyncAdapter, 'query' | 'getStatus' | 'watch'> = {
    query: async (sql, params) => okResult(await replica.getAll(sql, params)),
    getStatus: async () => okResult(replica.status),
    watch: (sql, params, callbacks) => replica.watch(sql, params, callbacks),
  };
  return adapter as PowerSyncAdapter;
}

/** The gym has one drawer, the cashier's: only who may read cash cuts is sent it. */
async function signedIn(email: string) {
  const service = await startTestService();
  const { store } = service;
  // The aliases are column names of the drawer's table, so the row can be spread into the insert
  // below as it is.
  const cashier = store.get(`SELECT id AS user_id, gym_id, branch_id FROM "USERS" WHERE email = 'caja@animo.example'`);
  const drawer = { register_id: 'MAIN-REGISTER', opening_balance: 500, opened_at: new Date().toISOString() };
  store.transaction(() => store.insert(cashRegisterSessions, { ...cashier, ...drawer }));

  const replica = new Replica({
    powerSyncUrl: service.address,
    apiUrl: service.apiAddress,
    folder: temporaryFolder(),
    version: '1.0.0',
    // Neither callback does anything: what the replica asks for can't add a renewal to the ones
    // that the tests count.
    upload: async () => {},
    requestToken: () => {},
  });
  onTestFinished(() => replica.close());
  const texts = new Map<string, string>();
  // There is no `db` here. That works because the storage starts empty: `endOutdatedSession` finds
  // no token and returns before it would read `bridge.db`.
  const bridge = {
    writeLock: { set: () => {} },
    system: { nombreDelEquipo: async () => okResult({ nombre: 'Caja' }) },
  };
  const session = createSession({
    apiAddress: service.apiAddress,
    storage: {
      getItem: (key) => texts.get(key) ?? null,
      setItem: (key, text) => void texts.set(key, text),
      removeItem: (key) => void texts.delete(key),
    },
    bridge: bridge as unknown as WindowApi,
    getReplica: async () => adapterOf(replica),
  });
  // The latest handover of a token to the replica. It starts out resolved, so `settled` also works
  // when no token has been rotated yet.
  let handedOver = Promise.resolve();
  const stopBridge = createAuthPowerSyncBridge({
    tokens: session.tokens,
    connect: (token) => replica.connect(token),
    disconnect: () => replica.disconnect(),
    onTokenRotated: (token) => void (handedOver = replica.updateToken(token)),
  });
  onTestFinished(stopBridge);
  // Both spies let the calls through, and both stand before the login, so the stream that the
  // sign-in opens is counted too.
  const syncRequests = vi.spyOn(SyncService.prototype, 'handle');
  const renewals = vi.spyOn(session.remote, 'refreshAccessToken');
  const state = session.useAuthStore.getState;
  await state().login(email, DEMO_PASSWORD);
  // Both are needed: until the permissions are loaded, `wantedClaims` gives null, and a change
  // made that early would compare with nothing.
  await soon(() => expect(replica.status.hasSynced && state().permissionsLoadedAt).toBeTruthy());

  /** Gives or takes a module from the managers, and waits until the session knows. */
  async function setRight(module: 'cash_cut' | 'members', isHeld: boolean) {
    // The write goes into the server's database and names no access level, so the module's rows
    // for that role all switch together. The wait below ends once the change has come through the
    // stream and the replica into the store, which is also what wakes `followSyncClaims`.
    store.transaction(() =>
      store.run(
        `UPDATE role_permissions SET is_active = ? WHERE module = ?
         AND role_id = (SELECT id FROM "ROLES" WHERE key = 'branch_manager')`,
        Number(isHeld),
        module,
      ),
    );
    await soon(() => expect(state().hasPermission(module, 'read')).toBe(isHeld));
  }

  return {
    ...session,
    service,
    state,
    renewals,
    setRight,
    /** Until no renewal is in flight and the replica has the latest token. */
    async settled() {
      // The renewal comes first, since a token it stores replaces `handedOver`; awaited the other
      // way round, this could wait for an older handover.
      await session.renewal.enExclusiva(async () => {});
      await handedOver;
    },
    rows: (sql: string) => replica.getAll(sql),
    streams: () => syncRequests.mock.calls.filter(([{ url }]) => url === '/sync/stream').length,
    seesDrawers: (count: number) =>
      soon(async () => expect(await replica.getAll('SELECT id FROM cash_register_sessions')).toHaveLength(count)),
  };
}

test('a lost right takes its rows away and a gained one brings them, with one renewal and one new stream each', async () => {
  const desk = await signedIn(MANAGER);
  await desk.seesDrawers(1);
  await desk.setRight('cash_cut', false);
  await desk.seesDrawers(0);
  await desk.setRight('cash_cut', true);
  await desk.seesDrawers(1);
  // One renewal for each of the two changes; three streams, as the sign-in opened the first and
  // each new token another.
  expect([desk.renewals.mock.calls.length, desk.streams()]).toEqual([2, 3]);
});

test('whoever is moved to another branch gets its scheduled expenses instead of those of the former one', async () => {
  const desk = await signedIn('caja@animo.example');
  const { store } = desk.service;
  const { gymId: gym_id, branchId } = desk.state().currentGymContext!;
  const { id: other } = store.get<{ id: string }>('SELECT id FROM "BRANCHES" WHERE id <> ?', branchId)!;
  const scheduled = { gym_id, date: '2026-03-09', due_date: '2026-03-12', amount: 900, category: 'RENT' } as const;
  store.transaction(() => {
    store.run(`UPDATE cash_register_sessions SET status = 'CLOSED'`);
    store.insert(expenses, { ...scheduled, branch_id: branchId, concept: 'Renta del centro' });
    store.insert(expenses, { ...scheduled, branch_id: other, concept: 'Renta de Juriquilla' });
  });
  // The whole result is compared, so the former branch's expense must have gone as well as the new
  // one come.
  const sees = (concept: string) =>
    soon(async () => expect(await desk.rows('SELECT concept FROM "EXPENSES"')).toEqual([{ concept }]));
  await sees('Renta del centro');
  store.transaction(() => store.update(users, desk.state().user!.id, { branch_id: other }));
  await sees('Renta de Juriquilla');
});

test('a right without a claim and a role preview renew nothing; a token with the same claims keeps the stream', async () => {
  const desk = await signedIn(MANAGER);
  // `wantedClaims` reads `permissions` and not `preview`, so the key stays equal and the
  // subscriber returns early.
  desk.useAuthStore.setState({ preview: { roleId: null, name: 'Caja', grants: { 'sales.pos': 'on' } } });
  desk.state().stopPreview();
  await desk.setRight('members', false);
  await desk.settled();
  expect(desk.renewals).not.toHaveBeenCalled();

  // With the clock a minute on, the renewed token differs in its times though not in its claims.
  // Issued in the same second, it could be the very same text, and no rotation would be tested.
  desk.service.set({ clockOffsetMs: 60_000 });
  const before = desk.tokens.getToken();
  await desk.renewal.refreshNow();
  await desk.settled();
  expect(desk.tokens.getToken()).not.toBe(before);
  // This right arrives over the stream that was open before the renewal, which shows that it still
  // delivers.
  await desk.setRight('members', true);
  expect(desk.streams()).toBe(1);
});

test('a new token that still differs is not renewed again, until the rights change once more', async () => {
  const desk = await signedIn(MANAGER);
  const { identity } = desk.service;
  // The argument is worked out while the spy still calls through, so the rights of this moment are
  // frozen. From here on the server issues tokens that keep the cash claim, whatever the replica
  // says.
  vi.spyOn(identity, 'rightsOf').mockReturnValue(identity.rightsOf(desk.state().user!.id));
  desk.service.set({ clockOffsetMs: 60_000 });
  await desk.setRight('cash_cut', false);
  await desk.settled();
  await desk.setRight('members', false);
  await desk.settled();
  expect(desk.renewals).toHaveBeenCalledTimes(1);

  // Giving the right back makes the wanted claims match the frozen token, so nothing is renewed.
  // Taking it again makes a new `change` with `isRenewed` false, and the token differs: the second
  // renewal.
  await desk.setRight('cash_cut', true);
  await desk.setRight('cash_cut', false);
  await desk.settled();
  expect(desk.renewals).toHaveBeenCalledTimes(2);
});

test('a renewal that was answered before the change does not count for it', async () => {
  const desk = await signedIn(MANAGER);
  // A genuine answer, fetched while the right is still held, is kept back and delivered after the
  // change. The token in it is therefore already outdated when the session stores it.
  const answer = await desk.remote.refreshAccessToken(desk.renewal.getRefreshToken());
  let deliver = () => {};
  desk.renewals.mockReturnValueOnce(new Promise((resolve) => (deliver = () => resolve(answer))));
  void desk.renewal.refreshNow();
  await desk.setRight('cash_cut', false);
  deliver();
  await desk.seesDrawers(0);
  expect(decodeJwtPayload(desk.tokens.getToken())).not.toHaveProperty('perm_finance');
});

test.each([401, 503])('a renewal that fails with %i signs nobody out and is tried again', async (refuse) => {
  const desk = await signedIn(MANAGER);
  // Faked after the sign-in, and only these two. `shouldAdvanceTime` lets them run on with real
  // time, so the polling in `soon` goes on while the retry can be skipped to.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  desk.service.next({ route: REFRESH, refuse });
  await desk.setRight('cash_cut', false);
  await desk.settled();
  expect(desk.renewals).toHaveBeenCalledTimes(1);
  // The null matters with 401: a recorded 'credencial' would make the session call `endRefused`.
  expect([desk.state().isAuthenticated, desk.renewal.ultimoFalloDeRenovacion()]).toEqual([true, null]);

  // As long as `RETRY_MS`, so the retry set after the failed attempt comes due.
  await vi.advanceTimersByTimeAsync(60_000);
  await desk.seesDrawers(0);
});

test('a super administrator, who has no pairs, renews nothing', async () => {
  const desk = await signedIn('soporte@animo.example');
  await desk.settled();
  expect(desk.renewals).not.toHaveBeenCalled();
});

test('an offline session, whose token has no claims, renews nothing', async () => {
  const desk = await signedIn(MANAGER);
  // The identity is kept and the `perm_` claims are dropped. The token thus still belongs to the
  // signed-in user, and its claims differ from the wanted ones: what holds the renewal back is the
  // check for a local session.
  const { sub, user_id, gym_id } = decodeJwtPayload(desk.tokens.getToken())!;
  const local = new SignJWT({ sub: sub as string, user_id, gym_id }).setProtectedHeader({ alg: 'HS256' });
  desk.tokens.setToken(await local.sign(Buffer.from('key of this computer')));
  await desk.settled();
  expect(desk.renewals).not.toHaveBeenCalled();
});
