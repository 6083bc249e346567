/*
 * Sends the operator's three requests, for a member, for a visitor and for the bare opening, to a
 * desk with tables in memory and test terminals. `withOperator` builds a new desk with one
 * operator and the rights a case needs; the tests then compare the answers with the doors that
 * opened and the entries that were logged. Door results are polled, because the member and visitor
 * requests answer before the door does.
 */
import { describe, expect, it, vi } from 'vitest';
import type { SqlRow } from '@main/bridge/types/db.types';
import { openDoorDesk } from './testing/door-desk';

const actorUserId = 'clerk';
const MANUAL = 'db:access-control:grant-manual-access';
const VISITOR = 'db:access-control:grant-visitor-access';
const OPEN = 'db:access-control:open-door';

/**
 * By default the operator holds `create` on `check_in` through role r1, and a case overrides
 * single columns of the role or the permission. The untouched permission of r2, a role the
 * operator doesn't have, must never help: it would let the refused cases pass if the query forgot
 * to tie permissions to the user's roles.
 */
async function withOperator({ role = {}, permission = {} }: { role?: SqlRow; permission?: SqlRow } = {}) {
  const desk = await openDoorDesk();
  const { memory } = desk;
  memory.put('ROLES', { id: 'r1', key: 'cashier', is_active: 1, ...role });
  memory.put('user_roles', { user_id: actorUserId, role_id: 'r1' });
  const granted = { role_id: 'r1', module: 'check_in', access_level: 'create', is_active: 1 };
  memory.put('role_permissions', { ...granted, ...permission }, { ...granted, role_id: 'r2' });
  return desk;
}

const refusal = (code: string) => ({ success: false, error: { code } });

// The super admin passes although the only permission is for another module. The `admin` level is
// refused because the level must match exactly and doesn't include `create`.
it.each([
  [{ role: { key: 'super_admin' }, permission: { module: 'pos' } }, true],
  [{ role: { is_active: 0 } }, false],
  [{ permission: { access_level: 'admin' } }, false],
  [{ permission: { is_active: 0 } }, false],
  [{ permission: { deleted_at: '2026-01-01T00:00:00Z' } }, false],
])('an operator with %j may open: %s', async (rights, allowed) => {
  const { addTerminal, ask, audited } = await withOperator(rights);
  const terminal = await addTerminal({ branchId: 'b1' });
  const answers = [
    await ask(MANUAL, { actorUserId, memberId: 'm1' }),
    await ask(VISITOR, { actorUserId, visitorName: 'Eva' }),
    await ask(OPEN, { actorUserId }),
  ];
  expect(answers).toMatchObject(answers.map(() => (allowed ? { success: true } : refusal('FORBIDDEN'))));
  expect(audited(/_DENIED$/)).toHaveLength(allowed ? 0 : 3);
  // Polled for the allowed case, where two of the three openings are only commanded by the time
  // the answers are in.
  await expect.poll(() => terminal.doorOpenings).toHaveLength(allowed ? 3 : 0);
});

describe('a member let in by hand', () => {
  it("passes the named terminal, under the operator's name; the member's finger just after is the same entry", async () => {
    const { addTerminal, ask, post, entries, doorResults } = await withOperator();
    const [first, side] = [await addTerminal({ branchId: 'b1' }), await addTerminal({ branchId: 'b2' })];
    await ask(MANUAL, { actorUserId, memberId: 'm1', motivo: 'Trae yeso', deviceId: side.device.id });
    await expect.poll(doorResults).toMatchObject([{ success: true }]);
    // The first terminal stays shut although it would be the default without a `deviceId`.
    expect([first.doorOpenings, side.doorOpenings]).toEqual([[], [1]]);
    await post('192.168.1.77');
    expect(await entries()).toMatchObject([
      { user_id: 'u1', branch_id: 'b2', access_type: 'MEMBERSHIP', verified_by: actorUserId, notes: 'Trae yeso' },
    ]);
  });
});

it('a refused opening touches no door and logs nothing', async () => {
  // The only active terminal has no branch and the only one with a branch is inactive. That gives
  // NO_DEVICE for the member request naming the inactive one, and NO_BRANCH for the visitor, since
  // a sole branch is sought among active terminals only.
  const { addTerminal, ask, memory, entries, audited } = await withOperator();
  await addTerminal({ branchId: null });
  const deviceId = (await addTerminal({ branchId: 'b1', isActive: false })).device.id;
  memory.put('members', { id: 'no-user' });
  // Each request breaks one condition, in the order of the codes below.
  expect([
    await ask(MANUAL, { actorUserId: '', memberId: 'm1' }),
    await ask(MANUAL, { actorUserId, memberId: 'nobody' }),
    await ask(MANUAL, { actorUserId, memberId: 'no-user' }),
    await ask(MANUAL, { actorUserId, memberId: 'm1', deviceId }),
    await ask(VISITOR, { actorUserId, visitorName: '  ' }),
    await ask(VISITOR, { actorUserId, visitorName: 'Eva' }),
    await ask(OPEN, { actorUserId, deviceId: 'gone' }),
  ]).toMatchObject(
    'FORBIDDEN MEMBER_NOT_FOUND MEMBER_WITHOUT_USER NO_DEVICE VISITOR_WITHOUT_NAME NO_BRANCH DEVICE_NOT_FOUND'
      .split(' ')
      .map(refusal),
  );
  expect([await entries(), audited(/^ISAPI_/)]).toEqual([[], []]);
});

it("a visitor's entry is logged by name each time, and a failed write is told", async () => {
  const { addTerminal, ask, context, entries, doorResults } = await withOperator();
  await addTerminal({ branchId: 'b1' });
  const visit = () => ask(VISITOR, { actorUserId, visitorName: ' Eva ', motivo: 'Proveedor' });
  // Both at once and under the same name, yet two rows are expected: visitor entries are not
  // merged as a member's are.
  await Promise.all([visit(), visit()]);
  const entry = { user_id: null, visitor_name: 'Eva', branch_id: 'b1', access_type: 'GUEST', notes: 'Proveedor' };
  expect(await entries()).toMatchObject([entry, entry]);
  vi.spyOn(context.replica, 'execute').mockRejectedValue(new Error('disk full'));
  expect(await visit()).toMatchObject(refusal('LOG_FAILED'));
  // Three results for three visits: the door is commanded before the write, so the failed write
  // didn't keep it shut.
  await expect.poll(doorResults).toHaveLength(3);
});

describe('a paid visit', () => {
  const paid = (branchId: string) => ({ actorUserId, visitaPagada: true, branchId });

  it("opens its branch's first terminal by name, else one without branch, never another branch's", async () => {
    const { addTerminal, ask, entries } = await withOperator();
    await addTerminal({ branchId: 'b1', name: 'Trasera' });
    // Added second but first by name, so the pick can't come from the order of the list.
    await addTerminal({ branchId: 'b1', name: 'Entrada' });
    expect(await ask(OPEN, paid('b1'))).toMatchObject({ data: { deviceName: 'Entrada', visitaRegistrada: true } });
    expect(await ask(OPEN, paid('b2'))).toMatchObject(refusal('DEVICE_NOT_FOUND'));
    await addTerminal({ branchId: null, name: 'Suelta' });
    expect(await ask(OPEN, paid('b2'))).toMatchObject({ data: { deviceName: 'Suelta' } });
    // The second terminal has no branch of its own, so its entry takes b2 from the request.
    const entry = { visitor_name: 'Visita pagada', access_type: 'DAY_PASS', verified_by: actorUserId };
    expect(await entries()).toMatchObject(['b1', 'b2'].map((branch_id) => ({ ...entry, branch_id })));
  });

  it('fails only when the door stays closed, so that the till gives back no entry that was used', async () => {
    const { addTerminal, ask, context, entries } = await withOperator();
    const terminal = await addTerminal({ branchId: 'b1' });
    // Fails a single write, so the second request below could record its visit if it got that far.
    // It doesn't, because the closed door rejects first.
    vi.spyOn(context.replica, 'execute').mockRejectedValueOnce(new Error('disk full'));
    expect(await ask(OPEN, paid('b1'))).toMatchObject({ success: true, data: { visitaRegistrada: false } });
    terminal.set({ on: false });
    expect(await ask(OPEN, paid('b1'))).toMatchObject(refusal('DOOR_OPEN_FAILED'));
    expect(await entries()).toEqual([]);
  });
});
