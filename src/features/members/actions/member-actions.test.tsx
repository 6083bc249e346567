/*
 * Runs `useMemberActions` on a rendered page over a test replica and checks what staff read, what
 * the action resolves to and which calls reach the terminals. The terminals' bridge is a stub on
 * `window.api`, and the server is replaced at `fetch` or at the writes service. Each test sets
 * these up before `act`, since `act` starts the action itself. For a change of status the server's
 * answer is just the first half: the terminals are told later, depending on what `replica.sync`
 * brings.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { HOUR_MS } from '@/common/days/time-zones';
import { forgetFingerprintRequests, useRequestedFingerprint } from '@/common/people/fingerprint-request';
import { SYNC_STATUS_DEFAULT } from '@/common/powersync/sync-status';
import { useAuthStore } from '@/common/session/session';
import { renderScreen } from '@/common/testing/render-screen';
import { replicaWithStatus } from '@/common/testing/test-replica';
import { toast } from '@/common/ui/feedback/toast';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { membersWritesService } from '@/features/members/records/public/members-writes-service';
import { errorResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { type MemberMenuAction, useMemberActions } from './public/use-member-actions';

const ana = { id: 'ana', userName: 'Ana Ruiz', deviceEmployeeNo: '7' } as MemberRecord;

/**
 * Renders a page that does nothing but call the hooks, and starts `action` on `member`. The hooks'
 * results are kept in outer variables that each render overwrites, so the functions returned here
 * use those of the latest render.
 */
async function act(action: MemberMenuAction, member = ana) {
  let actions!: ReturnType<typeof useMemberActions>;
  let requested: ReturnType<typeof useRequestedFingerprint>;
  function Page() {
    actions = useMemberActions();
    requested = useRequestedFingerprint();
    return null;
  }
  const rows = {
    members: [{ id: 'ana', user_id: 'u-ana', status: 'ACTIVE' as const, device_employee_no: '7' }],
    users: [{ id: 'u-ana', name: 'Ana', last_name: 'Ruiz' }],
  };
  // A copy, because `hasSynced` writes to it later. The replica is given this same object, and the
  // shared default stays as it was for the other tests.
  const status = { ...SYNC_STATUS_DEFAULT };
  const screen = await renderScreen(<Page />, { replica: await replicaWithStatus(status, rows) });
  /** Errors are also announced, out of sight. */
  const notice = (text: string) => screen.getByText(text, { exact: true }).first();
  const press = (another = action) => actions.handleMenuAction(another, member);
  // `isDone` is a promise inside an object on purpose: returned bare from an async function, it
  // would be awaited by the caller's `await act(…)`, and no test could look at the screen while
  // the action is still under way.
  return {
    notice,
    isDone: press(),
    press,
    replica: screen.replica,
    // Marks a completed sync without changing any row, unlike `replica.sync`, which brings rows.
    hasSynced: () => void (status.lastSyncedAt = new Date().toISOString()),
    asksForFingerprint: () => requested?.memberId,
  };
}

/**
 * An answer from two terminals, of which `successCount` took the member.
 */
const onTerminals = (successCount: number) => okResult({ summary: { successCount, totalDevices: 2 } });

// One of two terminals is enough for success. An accepted call without a summary is a failure with
// the general text; a refusal shows its own reason, or a translated one for a known code. When the
// terminals report results of their own, the message of the one that failed is preferred to the
// envelope's.
test.each<[string, () => unknown, string, boolean]>([
  ['take the member', () => onTerminals(1), 'Ana Ruiz sincronizado exitosamente en 1/2 dispositivo(s).', true],
  ['have no place for the member', () => okResult({}), 'Error al sincronizar socio', false],
  ['say why not', () => errorResult('X', 'Sin terminales'), 'Sin terminales', false],
  [
    'refuse an expired member',
    () => errorResult('MEMBERSHIP_NOT_ACTIVE', 'Member does not have an active membership (status: EXPIRED)'),
    'El socio no tiene una membresía activa.',
    false,
  ],
  [
    'are all off',
    () => ({
      ...errorResult('SYNC_FAILED', 'Failed to sync member'),
      data: { summary: { results: [{ success: false, errorMessage: 'El terminal "Entrada" no responde' }] } },
    }),
    'El terminal "Entrada" no responde',
    false,
  ],
  [
    'throw',
    () => {
      // Thrown inside an async stub, so it reaches the hook as a rejected promise and takes the
      // path with the separate text for a crash.
      throw new Error('ECONNRESET');
    },
    'Error al sincronizar socio con control de acceso',
    false,
  ],
])('when the terminals %s staff read it', async (_, answer, text, done) => {
  // The crash path also logs to the console, which would clutter the test's output.
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('api', { accessControl: { syncMember: async () => answer() } });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { notice, isDone } = await act('syncToAccessControl');
  await expect.element(notice(text)).toBeVisible();
  expect(await isDone).toBe(done);
});

// The request for a fingerprint is kept outside the page, so it is cleared afterwards or it would
// still stand in the next test.
test('a member who was never on a terminal is asked for a fingerprint meanwhile', async () => {
  const syncMember = vi.fn(async () => onTerminals(2));
  vi.stubGlobal('api', { accessControl: { syncMember } });
  onTestFinished(() => void vi.unstubAllGlobals());
  onTestFinished(forgetFingerprintRequests);
  const { asksForFingerprint } = await act('syncToAccessControl', { ...ana, deviceEmployeeNo: null });
  expect(syncMember).toHaveBeenCalledExactlyOnceWith('ana');
  await vi.waitFor(() => expect(asksForFingerprint()).toBe('ana'));
});

// The real writes service runs here over a replaced `fetch`, so this covers the way from a 409 to
// the toast: the server's own message is shown, and the action resolves to false instead of
// rejecting.
test('a suspension that the server refuses is no success', async () => {
  vi.spyOn(window, 'fetch').mockResolvedValue(Response.json({ message: 'Ya no es socio' }, { status: 409 }));
  const { notice, isDone } = await act('suspend');
  await expect.element(notice('Ya no es socio')).toBeVisible();
  expect(await isDone).toBe(false);
});

// The replica starts with the member as ACTIVE. The action is done as soon as the server accepts
// it, while the terminals wait until the row itself says SUSPENDED.
test('the terminals learn of a suspension when it has come back by sync, not before', async () => {
  const enqueueResync = vi.fn(async () => okResult({ enqueued: 1 }));
  vi.stubGlobal('api', { accessControl: { enqueueResync } });
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.spyOn(membersWritesService, 'suspend').mockResolvedValue(okResult(ana));
  const { notice, isDone, replica } = await act('suspend');
  expect(await isDone).toBe(true);
  await expect.element(notice('Socio suspendido exitosamente')).toBeVisible();
  expect(enqueueResync).not.toHaveBeenCalled();
  await replica.sync({ members: [{ id: 'ana', status: 'SUSPENDED' }] });
  await vi.waitFor(() => expect(enqueueResync).toHaveBeenCalledExactlyOnceWith(['ana']));
});

describe('while no sync brings the new status', () => {
  // Suspends the member and returns at the point where the server has accepted but the replica
  // still says ACTIVE.
  async function suspendAna() {
    const enqueueResync = vi.fn(async () => okResult({ enqueued: 1 }));
    const memberTerminals = async () => okResult(1);
    vi.stubGlobal('api', { accessControl: { enqueueResync, memberTerminals } });
    onTestFinished(() => void vi.unstubAllGlobals());
    vi.spyOn(membersWritesService, 'suspend').mockResolvedValue(okResult(ana));
    vi.spyOn(membersWritesService, 'reactivate').mockResolvedValue(okResult(ana));
    // The clock is replaced before the action starts, so that the timers it sets are the fake
    // ones. They still advance with real time, or the polling in `waitFor` and `expect.element`
    // could hang.
    vi.useFakeTimers({ shouldAdvanceTime: true });
    onTestFinished(() => void vi.useRealTimers());
    const screen = await act('suspend');
    await screen.isDone;
    // Until the replica is being watched, moving the clock or bringing a row could come too early
    // for the wait to notice.
    await vi.waitFor(() => expect(screen.replica.watches()).toHaveLength(1));
    const comes = (status: 'ACTIVE' | 'SUSPENDED') => screen.replica.sync({ members: [{ id: 'ana', status }] });
    return { ...screen, enqueueResync, comes };
  }

  test('a warning says that the turnstile follows later, until it does', async () => {
    const { notice, enqueueResync, comes } = await suspendAna();
    // The spy just counts: the real toast still appears, and the test looks for it on the screen.
    const warn = vi.spyOn(toast, 'warning');
    await vi.advanceTimersByTimeAsync(20_000);
    const warning = notice('El torniquete aún no sabe de la suspensión de Ana Ruiz');
    await expect.element(warning).toBeVisible();
    await vi.advanceTimersByTimeAsync(HOUR_MS);
    await expect.element(warning).toBeVisible();
    // Whoever closes it isn't told again.
    expect(warn).toHaveBeenCalledOnce();
    expect(enqueueResync).not.toHaveBeenCalled();
    await comes('SUSPENDED');
    await vi.waitFor(() => expect(enqueueResync).toHaveBeenCalledExactlyOnceWith(['ana']));
    await expect.element(warning).not.toBeInTheDocument();
  });

  // The row stays ACTIVE throughout. Twenty more seconds without a sync change nothing, but a sync
  // completed after the suspension shows that ACTIVE is what the account is now, so the wait ends,
  // the warning goes and the terminals are told.
  test('the warning ends when the sync brings what another desk has made of the account since', async () => {
    const { notice, hasSynced, enqueueResync } = await suspendAna();
    await vi.advanceTimersByTimeAsync(20_000);
    const warning = notice('El torniquete aún no sabe de la suspensión de Ana Ruiz');
    await expect.element(warning).toBeVisible();
    await vi.advanceTimersByTimeAsync(20_000);
    expect(enqueueResync).not.toHaveBeenCalled();
    hasSynced();
    await vi.advanceTimersByTimeAsync(20_000);
    await expect.element(warning).not.toBeInTheDocument();
    expect(enqueueResync).toHaveBeenCalledExactlyOnceWith(['ana']);
  });

  // The replica still says ACTIVE, which is what the reactivation waits for, so the first call
  // goes out at once. The late SUSPENDED row must not cause another one; the ACTIVE row after it
  // does, which makes two and leaves the terminals with the final status.
  test('a reactivation takes the place of the suspension, also when both come one after the other', async () => {
    const { press, enqueueResync, comes } = await suspendAna();
    const warn = vi.spyOn(toast, 'warning');
    await press('reactivate');
    // The account still looks as it should in the end.
    await vi.waitFor(() => expect(enqueueResync).toHaveBeenCalledTimes(1));
    await vi.advanceTimersByTimeAsync(60_000);
    expect(warn).not.toHaveBeenCalled();
    await comes('SUSPENDED');
    await vi.advanceTimersByTimeAsync(1000);
    expect(enqueueResync).toHaveBeenCalledTimes(1);
    await comes('ACTIVE');
    await vi.waitFor(() => expect(enqueueResync).toHaveBeenCalledTimes(2));
  });

  test('the next user is told nothing, and the turnstile still follows', async () => {
    const { enqueueResync, comes } = await suspendAna();
    const warn = vi.spyOn(toast, 'warning');
    // Signs the user out while the wait goes on. The warning belongs to whoever suspended the
    // member, but the terminals have to follow no matter who sits at the desk.
    useAuthStore.setState({ user: null, isAuthenticated: false });
    await vi.advanceTimersByTimeAsync(60_000);
    expect(warn).not.toHaveBeenCalled();
    await comes('SUSPENDED');
    await vi.waitFor(() => expect(enqueueResync).toHaveBeenCalledExactlyOnceWith(['ana']));
  });
});

// The server's answer is held back until `answer` is called, so the second press falls into the
// first one's wait. Both resolve to true from a single request. Once that has finished, a further
// press is a new attendance and sends again.
test('an attendance is taken once, however often it is pressed while the server is slow', async () => {
  let answer!: (result: ResultEnvelope<MemberRecord, null>) => void;
  const checkIn = vi
    .spyOn(membersWritesService, 'checkIn')
    .mockReturnValue(new Promise((resolve) => void (answer = resolve)));
  const { notice, isDone, press } = await act('attendance');
  const isDoneAgain = press();
  answer(okResult(ana));
  expect([await isDone, await isDoneAgain]).toEqual([true, true]);
  await expect.element(notice('Asistencia registrada para Ana Ruiz')).toBeVisible();
  expect(checkIn).toHaveBeenCalledOnce();
  await press();
  expect(checkIn).toHaveBeenCalledTimes(2);
});
