/*
 * Checks the offline sign-in from the window's request down to the token, against a replica filled
 * in one of two ways. The first two tests sync it from a test service; the last two start no
 * service and write users, roles and credentials straight into it. `signInOffline` is handed no
 * desk: the handlers read the one replica of the process, so `openTestDesk` has to come before any
 * sign-in or `replicaExecute`. Changes made at the service arrive some time later, which is why
 * such expectations are wrapped in `soon`.
 */
import { createHash } from 'node:crypto';
import { jwtVerify } from 'jose';
import { expect, test } from 'vitest';
import { decodeJwtPayload } from '@/common/access/jwt-payload';
import { DEMO_PASSWORD, demoAccounts } from '../../service/demo/essentials';
import { openTestDesk, signInAs, soon, startTestService } from '../../service/testing/test-desk';
import { temporaryFolder } from '../shell/files/testing/temporary-folder';
import { createWindowRequests } from '../shell/testing/window-requests';
import { getReplicaStatus, replicaExecute } from './local-replica';
import { registerUsersHandlers } from './register-users-handlers';
import { users } from './tables/users.tables';

const KEY = 'a key of this installation';

/**
 * Every call registers the handlers anew on its own set of requests, so one test can ask with
 * different keys against the same replica.
 */
function signInOffline(tokenKey: string | undefined = KEY) {
  const { requests, ask } = createWindowRequests();
  registerUsersHandlers(requests, { tokenKey, supplierPortal: 'https://proveedores.example' });
  return (email: string, password: string) => ask('auth:user:authenticate', email, password);
}

test('whoever signed in here before can sign in without internet; nobody else', async () => {
  const service = await startTestService();
  const desk = openTestDesk(service);
  const { token, userId } = await signInAs(service, 'cashier');
  await desk.connect(token);
  await soon(() => expect(getReplicaStatus().hasSynced).toBe(true));
  // From here on only the replica can answer. Closing before `hasSynced` could leave it without
  // the cashier's credential.
  await service.close();
  const authenticate = signInOffline();
  const emailOf = (role: string) => demoAccounts.find((account) => account.role === role)!.email;

  const answer = await authenticate(emailOf('cashier'), DEMO_PASSWORD);
  if (!answer.success) throw new Error(answer.error.message);
  expect(answer.data.user).toMatchObject({ id: userId, isActive: true, mustChangePassword: false });
  // Verifying with KEY proves that the desk signed this token itself. The token of the online
  // sign-in serves only as the measure for gym, branch and role.
  const { payload } = await jwtVerify(answer.data.token, Buffer.from(KEY));
  const { gym_id, branch_id, roleId, email } = decodeJwtPayload(token)!;
  // `toEqual` also fails on an additional claim, such as an audience, by whose absence the
  // interface knows a local session. The lifetime is 24 hours: 24 × 3,600 = 86,400 seconds.
  expect(payload).toEqual({
    user_id: userId,
    sub: userId,
    email,
    gym_id,
    branch_id,
    roleId,
    is_super_admin: false,
    iat: expect.any(Number),
    exp: payload.iat! + 86_400,
  });

  const failure = (code: string, message: string) => ({ success: false, error: { code, message } });
  expect(await authenticate(emailOf('cashier'), 'otra')).toEqual(
    failure('AUTH_ERROR', 'Email o contraseña incorrectos'),
  );
  // The owner has an account in the demo data but never connected on this desk, so the look-up
  // ends before any password is compared. The code differs from that of a wrong password because
  // it lets the online failure stand.
  expect(await authenticate(emailOf('owner'), DEMO_PASSWORD)).toEqual(
    failure('LOCAL_AUTH_SIN_CREDENCIAL', 'Este equipo no tiene tu credencial guardada'),
  );
  // The key is looked at last, after credential, password and portal, so this message only appears
  // with a correct password.
  expect(await signInOffline('')(emailOf('cashier'), DEMO_PASSWORD)).toMatchObject({
    error: { message: expect.stringContaining('falta OFFLINE_TOKEN_KEY') },
  });
});

test("a colleague who syncs here takes nobody's offline sign-in away, but a lost account or password does", async () => {
  const service = await startTestService();
  const folder = temporaryFolder();
  const desk = openTestDesk(service, { folder });
  const [cashier, manager, owner] = [
    await signInAs(service, 'cashier'),
    await signInAs(service, 'manager'),
    await signInAs(service, 'owner'),
  ];
  const hasRowsOf = ({ userId }: typeof owner) =>
    soon(() => expect(getReplicaStatus()).toMatchObject({ hasSynced: true, rowsOf: userId }));
  // One after the other on the same desk: each sync replaces the person before, whose credential
  // must survive it. Waiting for `rowsOf` makes sure that a person's rows have come before the
  // next one connects.
  for (const person of [cashier, manager, owner]) {
    await desk.connect(person.token);
    await hasRowsOf(person);
  }
  const authenticate = signInOffline();
  const mayEnter = async (role: (typeof demoAccounts)[number]['role']) =>
    (await authenticate(demoAccounts.find((account) => account.role === role)!.email, DEMO_PASSWORD)).success;
  expect([await mayEnter('cashier'), await mayEnter('manager'), await mayEnter('owner')]).toEqual([true, true, true]);
  expect(await mayEnter('receptionist')).toBe(false);
  // The window may not read the kept credentials, even though the sign-in handler uses them.
  await expect(desk.rows('SELECT * FROM kept_user_credentials')).rejects.toThrow('Las credenciales');

  // Changes the account at the service, not here; it reaches the replica through the sync of the
  // owner, who connected last.
  const change = (userId: string, changes: object) =>
    service.store.transaction(() => service.store.update(users, userId, changes));
  change(manager.userId, { is_active: 0 });
  await soon(async () => expect(await mayEnter('manager')).toBe(false));
  change(cashier.userId, { must_change_password: 1 });
  await soon(async () => expect(await mayEnter('cashier')).toBe(false));
  change(cashier.userId, { must_change_password: 0 });
  // Waits until the reset flag has come down. Without that the last expectation could pass merely
  // because the replica still had the 1; with it, it shows that the credential is gone for good
  // and not just passed over while the flag is set.
  const mustChange = () => desk.rows('SELECT must_change_password AS flag FROM "USERS" WHERE id = ?', cashier.userId);
  await soon(async () => expect(await mustChange()).toEqual([{ flag: 0 }]));
  expect(await mayEnter('cashier')).toBe(false);
});

test('older credentials hold; suppliers are sent to their portal; inactive people have no credential', async () => {
  openTestDesk({ address: 'http://127.0.0.1:9', apiAddress: 'http://127.0.0.1:9' });
  // The older form, for the password `clave` with the suffix `-sal`: the digest of `clave-sal`, a
  // colon, then `-sal`. The check splits at the colon and hashes password and suffix again.
  const hash = `${createHash('sha256').update('clave-sal').digest('hex')}:-sal`;
  for (const [key, active] of [
    ['provider', 1],
    ['cashier', 1],
    ['super_admin', 1],
    ['gym_admin', 1],
    ['old', 0],
  ] as const)
    await replicaExecute('INSERT INTO ROLES (id, key, is_active) VALUES (?, ?, ?)', [key, key, active]);
  const addPerson = async (email: string, roles: string[], isActive = 1) => {
    await replicaExecute('INSERT INTO USERS (id, email, is_active) VALUES (?, ?, ?)', [email, email, isActive]);
    await replicaExecute('INSERT INTO USER_CREDENTIALS (id, user_id, password_hash) VALUES (?, ?, ?)', [
      email,
      email,
      hash,
    ]);
    for (const role of roles)
      await replicaExecute('INSERT INTO user_roles (id, user_id, role_id) VALUES (?, ?, ?)', [
        email + role,
        email,
        role,
      ]);
  };
  await addPerson('both', ['provider', 'super_admin']);
  // The role `old` is inactive and doesn't count, which leaves `provider` alone and makes this
  // person a mere supplier. `both` has an active role besides it and gets in.
  await addPerson('supplier', ['provider', 'old']);
  await addPerson('gone', ['cashier'], 0);
  for (const [email, role] of [
    ['dismissed', 'cashier'],
    ['owner', 'gym_admin'],
  ] as const) {
    // Both have an inactive employee record and differ only in their role: it shuts out the
    // cashier, while an active `gym_admin` role outweighs it.
    await addPerson(email, [role]);
    await replicaExecute('INSERT INTO EMPLOYEES (id, user_id, is_active) VALUES (?, ?, 0)', [email, email]);
  }

  const authenticate = signInOffline();
  const outcome = async (email: string, password: string) => {
    const answer = await authenticate(email, password);
    return answer.success ? decodeJwtPayload(answer.data.token) : answer.error.message;
  };
  expect(await outcome('both', 'clave')).toMatchObject({ is_super_admin: true, gym_id: null });
  expect(await outcome('supplier', 'clave')).toBe(
    'Tu acceso es al portal de proveedores. Entra desde https://proveedores.example con este mismo correo.',
  );
  // The password is compared before the roles are looked at, so the portal is only named to
  // someone who knows it.
  expect(await outcome('supplier', 'clav')).toBe('Email o contraseña incorrectos');
  expect(await outcome('gone', 'clave')).toBe('Este equipo no tiene tu credencial guardada');
  expect(await outcome('dismissed', 'clave')).toBe('Este equipo no tiene tu credencial guardada');
  // Perhaps the gym's last administrator, whom the server still admits.
  expect(await outcome('owner', 'clave')).toMatchObject({ sub: 'owner' });
});

test('an address counts in any case, as on the server; of two accounts with one address the last one here does', async () => {
  openTestDesk({ address: 'http://127.0.0.1:9', apiAddress: 'http://127.0.0.1:9' });
  // Each account's password is its own id, so an outcome tells which account's hash was compared.
  const hashOf = (password: string) => `${createHash('sha256').update(`${password}-sal`).digest('hex')}:-sal`;
  const addUser = (id: string, email: string | null) =>
    replicaExecute('INSERT INTO USERS (id, email, is_active) VALUES (?, ?, 1)', [id, email]);
  // The look-up prefers the kept credential with the highest rowid. Replacing a row inserts it
  // afresh, so signing in again makes an account the last one here.
  const signedInHere = (id: string) =>
    replicaExecute('INSERT OR REPLACE INTO kept_user_credentials (id, data) VALUES (?, ?)', [id, hashOf(id)]);
  const authenticate = signInOffline();
  const outcome = async (email: string, password: string) => {
    const answer = await authenticate(email, password);
    return answer.success ? answer.data.user.id : answer.error.code;
  };

  // An account without an address must not get as far as the comparison, where `trim()` on null
  // would throw and fail everybody's sign-in.
  await addUser('socio', null);
  await addUser('old', 'Caja@Animo.example');
  await addUser('peña', 'PEÑA@animo.example');
  for (const id of ['socio', 'old', 'peña']) await signedInHere(id);
  expect(await outcome('caja@animo.example', 'old')).toBe('old');
  // Needs the folding done in JavaScript: SQLite's own would leave the Ñ as it is. The spaces
  // around the address are dropped too, but n and ñ stay different letters.
  expect(await outcome(' peña@Animo.example ', 'peña')).toBe('peña');
  expect(await outcome('pena@animo.example', 'peña')).toBe('LOCAL_AUTH_SIN_CREDENCIAL');

  // The second account has the address but no credential yet, so the join leaves it out and the
  // first one still counts.
  await addUser('new', 'caja@animo.example');
  expect(await outcome('caja@animo.example', 'old')).toBe('old');
  await signedInHere('new');
  for (const email of ['caja@animo.example', 'Caja@Animo.example'])
    expect([await outcome(email, 'new'), await outcome(email, 'old')]).toEqual(['new', 'AUTH_ERROR']);
  await signedInHere('old');
  expect(await outcome('caja@animo.example', 'old')).toBe('old');
  // The present user's credential is the newest of all.
  await replicaExecute('INSERT INTO USER_CREDENTIALS (id, user_id, password_hash) VALUES (?, ?, ?)', [
    'new',
    'new',
    hashOf('new'),
  ]);
  // `old` was the last one kept, yet a row in USER_CREDENTIALS has no `kept_as`, and nulls sort
  // first. So `new` is found, and the password `old` doesn't match its hash.
  expect(await outcome('Caja@Animo.example', 'old')).toBe('AUTH_ERROR');
});
