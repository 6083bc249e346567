/*
 * Sends requests to the role routes of one test gym that is started once, so the roles that a test
 * creates are still there for the next. `create` and `save` wrap the grants in a profile, and the
 * tests compare the status, the refusal code or the stored row. Users from `withGrants` hold just
 * the listed nodes, which shows what an editor may pass on. The last two tables skip HTTP and call
 * `requireHoldsRole` with the access of a seeded account.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { roles } from '@main/powersync/tables/users.tables';
import { accessOf } from '../../core/rights';
import type { Call } from '../../core/routes';
import { pairsOfRole } from '../../core/staff-roles';
import type { SignedIn } from '../../testing/rest-client';
import { startTestGym } from '../../testing/test-gym';
import { requireHoldsRole } from './role-limits';

const { store, as, withGrants } = await startTestGym();
const owner = as('owner');
const gymId = store.get<{ id: string }>('SELECT id FROM "GYMS"')!.id;

const idOfKey = (key: string) => store.get<{ id: string }>('SELECT id FROM "ROLES" WHERE key = ?', key)!.id;
/**
 * Revision 4 is the one that the service accepts here: the table of refused roles sends 3 as too
 * old and 5 as too new, and both get 409.
 */
const profile = (grants: object) => ({ rev: 4, grants });
/**
 * The random default name keeps roles of different tests from clashing, since two roles of a gym
 * can't share one.
 */
const create = (user: SignedIn, grants: object, name: string = randomUUID()) =>
  user.call('POST /permissions/roles', { name, access: profile(grants) });
const save = (user: SignedIn, id: string, grants: object) =>
  user.call(`PUT /permissions/roles/${id}/access`, profile(grants));
const idOfNew = async (grants: object, name?: string) => (await create(owner, grants, name)).body.id as string;

test('a new role is stored with its profile and the pairs that it carries, and is in the catalogue', async () => {
  // The spaces around the name are there to be trimmed: the catalogue below must show «Auditoría».
  const id = await idOfNew({ 'finance.cash_cut': 'on' }, ' Auditoría ');
  // The stored profile carries `v`, which the desk doesn't send and may not send: a body with it
  // is refused with 400.
  expect(JSON.parse(store.find(roles, id)!.access!)).toEqual({ v: 1, rev: 4, grants: { 'finance.cash_cut': 'on' } });
  expect(pairsOfRole(store, id)).toContain('cash_cut:read');
  const catalogue = (await owner.call('GET /permissions/roles')).body.data as { role: { key: string } }[];
  expect(catalogue).toContainEqual({ role: { id, key: expect.any(String), name: 'Auditoría', gymId } });
  // The owner is no super administrator, so the route leaves that role out of the list.
  expect(catalogue.map(({ role }) => role.key)).not.toContain('super_admin');
});

test('a saved role holds from the next request on, also for a pair that was taken and is given again', async () => {
  const inventory = { 'resources.inventory': 'on' };
  const withSuppliers = { ...inventory, 'resources.inventory.suppliers.create': 'on' };
  // The holder's role begins with the same two nodes as `withSuppliers`, which is why the first
  // save below reports no change.
  const holder = withGrants('resources.inventory', 'resources.inventory.suppliers.create');
  const addSupplier = async () =>
    (await holder.call('POST /suppliers', { id: randomUUID(), name: randomUUID() })).status;

  expect((await save(owner, holder.roleId, withSuppliers)).body).toEqual({ changed: false });
  expect((await save(owner, holder.roleId, inventory)).body).toEqual({ changed: true });
  // The holder doesn't sign in again between the saves: the same session loses the right, and gets
  // it back two lines further down.
  expect(await addSupplier()).toBe(403);
  await save(owner, holder.roleId, withSuppliers);
  expect(await addSupplier()).toBe(201);
  await owner.call(`DELETE /permissions/roles/${holder.roleId}`);
  // With the role deleted the answer is 401 and no longer 403: the session itself is refused, not
  // just the action.
  expect(await addSupplier()).toBe(401);
  expect((await save(owner, holder.roleId, inventory)).status).toBe(404);
});

test('nobody gives what they lack, but a role keeps what it had', async () => {
  // Holds `loans` but not the cash cut, so each refusal below can be traced to one missing node.
  const editor = withGrants('hr.access', 'hr.access.create', 'hr.access.edit', 'loans');
  const cut = { 'finance.cash_cut': 'on' };
  const refusal = await create(editor, { loans: 'on', ...cut });
  expect(refusal).toMatchObject({ status: 403, body: { code: 'ACCESO_QUE_NO_TIENES' } });
  expect(refusal.body.faltantes).toContainEqual({
    path: 'Gestión Financiera › Corte de Caja',
    key: 'finance.cash_cut',
    wants: 'open',
  });
  expect(refusal.body.permisos).toContain('cash_cut:read');
  // The editor's own role is no way round the rule: it never had the cash cut, so `before` doesn't
  // excuse it.
  expect((await save(editor, editor.roleId, { 'hr.access': 'on', ...cut })).status).toBe(403);

  // The owner gives this role the cash cut. The editor may then save it with that node still on,
  // because the role had it before.
  const id = await idOfNew(cut);
  expect((await save(editor, id, { ...cut, loans: 'on' })).status).toBe(200);
  // The match needs an array of the same length, so this also proves that the cash cut, which the
  // editor lacks too, isn't listed.
  expect((await save(editor, id, { ...cut, loans: 'on', 'loans.active.lend': 'on' })).body.faltantes).toMatchObject([
    { key: 'loans.active.lend', wants: 'allowed' },
  ]);
});

test.for([
  [{ 'loans.active.lend': 'on' }, 'orphan'],
  [{ 'finance.crypto': 'on' }, 'unknown'],
  [{ loans: 'mask' }, 'invalid-value'],
  [{ loans: true }, 'invalid-value'],
] as const)('the grants %j are refused as %s', async ([grants, code]) => {
  // Each case has a single grant, so its first key is the one that the problem must name.
  expect(await create(owner, grants)).toMatchObject({
    status: 400,
    body: { code: 'PERFIL_DE_ACCESO_INVALIDO', problemas: [{ code, key: Object.keys(grants)[0] }] },
  });
});

test.for([
  [{ name: 'cajéro ' }, 409, { code: 'NOMBRE_DE_ROL_REPETIDO' }],
  [{ name: ' a ' }, 400, { message: ['name must be longer than or equal to 2 characters'] }],
  [{ description: 'a'.repeat(501) }, 400, { message: ['description must be shorter than or equal to 500 characters'] }],
  [{ key: 'super_admin' }, 400, { message: ['property key should not exist'] }],
  [{ access: { rev: 3, grants: {} } }, 409, { code: 'ARBOL_DE_ACCESO_VIEJO' }],
  [{ access: { rev: 5, grants: {} } }, 409, { code: 'ARBOL_DE_ACCESO_MAS_NUEVO' }],
  [{ access: { v: 1, rev: 4, grants: {} } }, 400, { message: ['property v should not exist'] }],
] as const)('a new role is refused, case %#', async ([changes, status, body]) => {
  // The changes are spread last and replace the valid fields. All cases are refused, so the name
  // «Otro» stays free for the next one. The accent and the trailing space of «cajéro » don't save
  // it from a clash.
  const answer = await owner.call('POST /permissions/roles', { name: 'Otro', access: profile({}), ...changes });
  expect(answer).toMatchObject({ status, body });
});

test('a role is renamed, but not to the name of another; an empty description clears it', async () => {
  const id = await idOfNew({}, 'Mañana');
  const rename = (name: string, description: string) =>
    owner.call(`PATCH /permissions/roles/${id}`, { name, description });
  // The new name equals the old one once normalized, so this passes only because the role is left
  // out of its own search.
  expect((await rename('MAÑANA', 'Turno')).body).toMatchObject({ name: 'MAÑANA', description: 'Turno' });
  expect((await rename('Recepcionista', '')).body.code).toBe('NOMBRE_DE_ROL_REPETIDO');
  expect((await rename('Tarde', '')).body).toMatchObject({ name: 'Tarde', description: null });
});

test('a base role is read-only for the gym; a super administrator changes only what it gives', async () => {
  const [base, support] = [idOfKey('receptionist'), as('support')];
  expect((await save(owner, base, {})).status).toBe(403);
  // Support passes the test for shared roles, so this 403 comes from `is_system_role`, which holds
  // for a super administrator as well.
  expect((await save(support, idOfKey('member'), {})).status).toBe(403);
  for (const user of [owner, support]) {
    expect((await user.call(`PATCH /permissions/roles/${base}`, { name: 'Mostrador' })).status).toBe(409);
    expect((await user.call(`DELETE /permissions/roles/${base}`)).status).toBe(409);
  }
  expect((await save(support, base, { loans: 'on' })).body).toEqual({ changed: true });
});

function assign(account: Parameters<typeof as>[0], roleKey: string) {
  // Only the parts of a call that `requireHoldsRole` and its helpers read are built, hence the
  // cast. A helper that starts to read another part needs it added here.
  const call = { store, session: { gymId }, access: accessOf(store, as(account).userId) } as Call;
  return requireHoldsRole(call, idOfKey(roleKey));
}

test.for([
  ['owner', 'branch_manager'],
  ['support', 'super_admin'],
  ['manager', 'cashier'],
  ['manager', 'trainer'],
  ['cashier', 'member'],
] as const)('the %s holds all that the role %s holds', ([account, key]) => {
  expect(assign(account, key).key).toBe(key);
});

test.for([
  ['owner', 'super_admin'],
  ['manager', 'gym_admin'],
  ['cashier', 'trainer'],
] as const)('the %s lacks something that the role %s holds', ([account, key]) => {
  expect(() => assign(account, key)).toThrow('da acceso que tú no tienes');
});
