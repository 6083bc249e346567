/*
 * Drives the role, password and sign-in routes over REST against one test gym that is started once
 * and shared by the whole file. What a test saves stays for the tests after it, so those that
 * change a person mostly make one with withGrants or take a different demo user. Refusals are
 * paired with a call that succeeds, to show that the refusal comes from the rule under test and
 * not from a broken request.
 */
import { expect, test } from 'vitest';
import { users } from '@main/powersync/tables/users.tables';
import { DEMO_PASSWORD } from '../../demo/essentials';
import { callOpen } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';

const { service, store, as, withGrants } = await startTestGym();
const owner = as('owner');

const roleId = (key: string) => String(store.get('SELECT id FROM "ROLES" WHERE key = ?', key)!.id);
const rolesOf = async (userId: string) => (await owner.call(`GET /users/${userId}/roles`)).body;
const only = (id: string) => ({ roleIds: [id], primaryRoleId: id });

test('a save replaces the whole set of roles, and the new rights hold at once', async () => {
  const staff = withGrants('challenges');
  const [cashier, manager] = [roleId('cashier'), roleId('branch_manager')];
  const listUsers = async () => (await staff.call('GET /users?limit=1')).status;
  // Refused first, so the 200 further down can only come from the roles given in between.
  expect(await listUsers()).toBe(403);

  // The primary role is sent second but expected first, because the answer is sorted by is_primary
  // and not by the order of the request.
  await owner.call(`PATCH /users/${staff.userId}/roles`, { roleIds: [cashier, manager], primaryRoleId: manager });
  expect(await rolesOf(staff.userId)).toMatchObject([
    { roleId: manager, isPrimary: true },
    { roleId: cashier, isPrimary: false },
  ]);
  expect(await listUsers()).toBe(200);

  // The first save marked this person's original role deleted, so this one has to link it anew
  // while it removes the other two.
  await owner.call(`PATCH /users/${staff.userId}/roles`, only(staff.roleId));
  expect(await rolesOf(staff.userId)).toMatchObject([{ roleId: staff.roleId, isPrimary: true }]);
  expect(await listUsers()).toBe(403);
});

test('nobody gives a role beyond their own, or changes the roles or password of somebody who holds more', async () => {
  const clerk = withGrants('users', 'users.detail', 'users.detail.roles', 'hr', 'hr.employees', 'hr.employees.edit');
  const password = { newPassword: 'otra-clave-1', mustChangePassword: true };
  // In turn: a role beyond one's own, the roles and then the password of somebody who holds more,
  // a role that even the owner lacks, and a cashier who asks for the role already held. The last
  // is refused although it would change nothing.
  const attempts = [
    await clerk.call(`PATCH /users/${clerk.userId}/roles`, only(roleId('gym_admin'))),
    await clerk.call(`PATCH /users/${owner.userId}/roles`, only(clerk.roleId)),
    await clerk.call(`POST /users/${owner.userId}/reset-password`, password),
    await owner.call(`PATCH /users/${owner.userId}/roles`, only(roleId('super_admin'))),
    await as('cashier').call(`PATCH /users/${as('cashier').userId}/roles`, only(roleId('cashier'))),
  ];
  expect(attempts.map(({ status }) => status)).toEqual([403, 403, 403, 403, 403]);
  // PATCH marks the old role deleted before it checks the new one, so this also proves that a
  // refused call leaves no half-made change.
  expect(await rolesOf(clerk.userId)).toMatchObject([{ roleId: clerk.roleId }]);
  expect((await clerk.call(`PATCH /users/${clerk.userId}/roles`, only(clerk.roleId))).status).toBe(200);
});

test('an action that shares its pair with one of the caller still counts as holding more', async () => {
  // The assigner has just one grant more than the clerk, and that alone must be enough to refuse
  // both ways of taking over the account.
  const grants = ['users', 'users.detail', 'users.detail.edit', 'hr', 'hr.employees', 'hr.employees.edit'] as const;
  const [clerk, equal, assigner] = [
    withGrants(...grants),
    withGrants(...grants),
    withGrants(...grants, 'users.detail.roles'),
  ];
  const takeOver = async ({ userId }: typeof clerk) => [
    (
      await clerk.call(`POST /users/${userId}/reset-password`, {
        newPassword: 'otra-clave-1',
        mustChangePassword: false,
      })
    ).status,
    (await clerk.call(`PATCH /users/${userId}`, { email: `${userId}@correo.example` })).status,
  ];
  expect(await takeOver(assigner)).toEqual([403, 403]);
  // The same two requests pass against somebody with equal grants, so the refusals above come from
  // the extra grant.
  expect(await takeOver(equal)).toEqual([201, 200]);
});

// An empty list and a primary role outside the list fail the schema. The id 'nobody' is consistent
// in itself, so it passes the schema and is refused only when the role is looked up.
test.each([
  [{ roleIds: [], primaryRoleId: '' }, 400],
  [{ roleIds: [roleId('cashier')], primaryRoleId: roleId('trainer') }, 400],
  [only('nobody'), 404],
])('%o is refused with %i', async (body, status) => {
  expect((await owner.call(`PATCH /users/${as('trainer').userId}/roles`, body)).status).toBe(status);
});

test('a reset password signs in, and asks for another', async () => {
  const { userId } = as('receptionist');
  await owner.call(`POST /users/${userId}/reset-password`, { newPassword: 'temporal-99', mustChangePassword: true });
  const login = { email: store.find(users, userId)!.email, password: 'temporal-99' };
  expect((await callOpen(service, 'POST /auth/login', login)).body.user).toMatchObject({ mustChangePassword: true });
});

test('whoever has no role as staff any more is told so at the next sign-in', async () => {
  const { userId } = as('trainer');
  const login = { email: store.find(users, userId)!.email, password: DEMO_PASSWORD };
  // Signing in works before the change, so the later 403 is due to the role and not to the
  // password.
  expect((await callOpen(service, 'POST /auth/login', login)).status).toBe(200);
  await owner.call(`PATCH /users/${userId}/roles`, only(roleId('member')));
  expect(await callOpen(service, 'POST /auth/login', login)).toMatchObject({
    status: 403,
    body: { message: 'Este usuario no tiene acceso al escritorio.' },
  });
});
