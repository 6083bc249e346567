/*
 * Posts terminal events into a simulated door desk and checks what comes out at the far end:
 * window events, door commands, rows in the access log, repairs and audit lines. Most tests set up
 * rows in an in-memory replica, send an event from a chosen address and compare the results. The
 * sending address matters throughout, because a post from an active terminal may open that
 * terminal's door, while one from elsewhere is limited in what it can cause. Door commands and
 * some writes finish after the post is handled, so their results are polled. Time moves with the
 * desk's clock, which the tests advance by hand where a limit depends on it.
 */
import { describe, expect, it, vi } from 'vitest';
import type { SqlRow } from '@main/bridge/types/db.types';
import { createTestContext } from '../access/testing/test-context';
import type { AccessControlDevice } from '../terminals/terminal-registry';
import { createEventConsumer } from './event-consumer';
import { ANA, NOW, openDoorDesk } from './testing/door-desk';

/**
 * Plays a sender that is not an active terminal, whatever address the body of its post names.
 */
const STRANGER = '192.168.1.77';

async function withTerminal() {
  const desk = await openDoorDesk();
  const terminal = await desk.addTerminal({ branchId: 'b1' }, { sendsPictures: true });
  return { ...desk, terminal, address: terminal.device.ipAddress };
}

describe("a terminal's post", () => {
  // Three posts with three outcomes: the heartbeat and the unknown number 4040 reach the window
  // only as raw events, while Ana's entry also gives a member event, a door opening and a row.
  it('opens its door, logs the entry and reaches the window', async () => {
    const { terminal, address, pushed, doorResults, entries, signals, memberAccess } = await withTerminal();
    terminal.putPerson(ANA, 'Ana Soto');
    await terminal.sendHeartbeat();
    await terminal.present('4040');
    await terminal.present(ANA);

    // Polled because the door command is not awaited by whoever gives it; its result is broadcast
    // later.
    await expect.poll(doorResults).toMatchObject([{ deviceId: terminal.device.id, success: true }]);
    expect(terminal.doorOpenings).toEqual([1]);
    await expect
      .poll(entries)
      .toMatchObject([
        { user_id: 'u1', branch_id: 'b1', entry_time: NOW, access_type: 'MEMBERSHIP', verified_by: null },
      ]);
    expect(pushed('access-control:member-accessed').map(({ event }) => event)).toEqual([
      {
        memberId: 'm1',
        memberName: 'Ana Soto',
        memberNumber: 'QRO-1',
        accessTime: NOW,
        verifyMode: 'unknown',
        deviceId: terminal.device.id,
        deviceName: terminal.state.name,
        accessGranted: true,
        hasAlerts: false,
        alerts: {
          pendingPayments: [],
          unseenDebts: [],
          pendingLoans: [],
          estadoMembresia: 'active',
          membershipExpiresAt: '2026-04-09',
        },
      },
    ]);
    expect(pushed('access-control:raw-event')).toMatchObject([
      { deviceIp: address, subEventType: null },
      { employeeNo: '4040', subEventType: 9 },
      { employeeNo: ANA, subEventType: 38, timeSource: 'device' },
    ]);
    // Three posts came from this address, but the heartbeat alone counts here.
    expect(signals.consultar(address)?.latidos).toBe(1);
    expect(memberAccess.resolveStaffAccess).not.toHaveBeenCalled();
  });

  // The address in the body may say which terminal an event is about, but the door follows the
  // address the post came from. The stranger's post is therefore logged under the first terminal
  // and its branch, yet opens nothing.
  it('commands only the door of the active terminal that really sent it', async () => {
    const { terminal, address, addTerminal, post, doorResults, entries, audited, clock } = await withTerminal();
    const side = await addTerminal({ branchId: 'b2' });
    const retired = await addTerminal({ isActive: false });

    expect(await post(STRANGER, { ipAddress: address })).toMatchObject({ deviceId: terminal.device.id });
    expect(await entries()).toMatchObject([{ branch_id: 'b1' }]);
    // A retired terminal counts as an unknown address too, so Ana's second event would otherwise
    // fall within the same minute as the stranger's.
    await clock.advance(60_000);
    expect(await post(retired.device.ipAddress)).toMatchObject({ deviceId: 'unknown' });
    // Both of these open the side terminal's own door, although one body names the first terminal
    // and the other an address that was given to none of them.
    await post(side.device.ipAddress, { ipAddress: address });
    expect(await post(side.device.ipAddress, { ipAddress: '192.0.0.64' })).toMatchObject({ deviceId: side.device.id });

    await expect.poll(doorResults).toMatchObject([{ deviceId: side.device.id }, { deviceId: side.device.id }]);
    expect(audited(/ISAPI_OPEN_DOOR_START/)).toHaveLength(2);
    // The first terminal was named twice and the retired one posted itself, and neither door
    // moved.
    expect([terminal, side, retired].map(({ doorOpenings }) => doorOpenings.length)).toEqual([0, 2, 0]);
  });

  // The number alone fits three members. Sorting by whether the preferred branch equals the
  // terminal's puts m2 first; m1 compares as false, and m0, without a branch, as NULL, which
  // SQLite sorts last in descending order.
  it('is about the member of its own branch when two branches gave out the same number', async () => {
    const { memory, putAna, addTerminal, post } = await withTerminal();
    const north = await addTerminal({ branchId: 'b2' });
    putAna({ preferred_branch_id: 'b1' });
    memory.put('members', { id: 'm2', device_employee_no: ANA, preferred_branch_id: 'b2' });
    memory.put('members', { id: 'm0', device_employee_no: ANA });
    expect(await post(north.device.ipAddress)).toMatchObject({ memberId: 'm2' });
  });

  // The flag is either true or absent. A member without a preferred branch is not treated as
  // belonging to another one.
  it('tells whether the member is of the branch of the terminal', async () => {
    const { putAna, addTerminal, post } = await withTerminal();
    const north = await addTerminal({ branchId: 'b2' });
    for (const [branch, isOfOtherBranch] of [
      ['b1', true],
      ['b2', undefined],
      [null, undefined],
    ] as const) {
      putAna({ preferred_branch_id: branch });
      expect((await post(north.device.ipAddress, { minor: 9 })).isOfOtherBranch).toBe(isOfOtherBranch);
    }
  });

  it('tells the window of a door that does not answer', async () => {
    const { terminal, address, post, doorResults, clock } = await withTerminal();
    terminal.set({ on: false });
    await post(address);
    await expect.poll(doorResults).toMatchObject([{ success: false, errorCode: 'DEVICE_OFFLINE' }]);
    // A door command is retried once, so there is a single pause of one second between the two
    // attempts before the failure is reported.
    expect(clock.slept).toEqual([1000]);
  });

  it('reaches the window only raw while there is no replica', async () => {
    const { terminal, context, pushed, audited } = await withTerminal();
    context.replica.isInitialized = () => false;
    await terminal.present(ANA);
    // No member event will come to wait for, so the audit line shows when the post has been dealt
    // with.
    await expect.poll(() => audited(/POWERSYNC_NOT_READY/)).toHaveLength(1);
    expect([pushed('access-control:raw-event').length, pushed('access-control:member-accessed').length]).toEqual([
      1, 0,
    ]);
  });
});

describe('posts from unknown addresses', () => {
  async function withStranger() {
    const desk = await withTerminal();
    // Counts posts whose handling is over, whether or not the window was shown them. It relies on
    // a forged post leaving exactly one line that matches; a second matching line would break the
    // wait in `forge`.
    const dealtWith = () => desk.audited(/^ACCESS_EVENT_(NOT_SHOWN|TIMING)/).length;
    return {
      ...desk,
      // Waits for the post to be dealt with before returning, so that a series of forged posts is
      // handled in order and the limits are used up predictably. The window can't serve as the
      // signal, since many of these events are withheld from it.
      async forge(ipAddress: string, minor: number, employeeNoString = ANA) {
        const before = dealtWith();
        const AccessControllerEvent = { majorEventType: 5, subEventType: minor, employeeNoString };
        await desk.network.postFrom(STRANGER, { ipAddress, AccessControllerEvent });
        await expect.poll(dealtWith).toBe(before + 1);
      },
    };
  }

  // Refusals from unknown addresses share one allowance, even when the body names a different
  // terminal. Posts from the real terminal don't draw on it, and both of its refusals are shown.
  it('open the alert once a minute, whatever terminal they name, and keep no terminal from opening it', async () => {
    const { address, forge, post, pushed, clock } = await withStranger();
    const shown = () => pushed('access-control:member-accessed').map(({ event }) => event.accessGranted);

    // A clean entry doesn't take the place of a refusal.
    for (const minor of [38, 8, 8, 38]) await forge(address, minor);
    await forge(STRANGER, 8);
    expect(shown()).toEqual([true, false]);
    await post(address, { minor: 8 });
    await post(address, { minor: 8 });
    expect(shown()).toEqual([true, false, false, false]);

    // At 59 seconds the refusal is still held back, and one second later, at a full minute, the
    // next is shown.
    await clock.advance(59_000);
    await forge(STRANGER, 8);
    expect(shown()).toHaveLength(4);
    await clock.advance(1000);
    await forge(STRANGER, 8);
    expect(shown()).toHaveLength(5);
  });

  // Two limits work together on clean entries from unknown addresses: a person is shown once a
  // minute, and there is also a bound on how many different people are shown.
  it('show the staff who pass within a minute, each once, but not as many as somebody may make up', async () => {
    const { forge, memory, pushed, clock } = await withStranger();
    const staff = Array.from({ length: 30 }, (_, index) => `${2000 + index}`);
    // One value serves as member id, user id and employee number, so the ids in the window can be
    // compared directly with the numbers posted.
    for (const id of staff) {
      memory.put('members', { id, user_id: id, device_employee_no: id, membership_status: 'ACTIVE' });
      memory.put('EMPLOYEES', { id, user_id: id, is_active: 1, position: 'COACH' });
    }
    const shown = () => pushed('access-control:member-accessed').map(({ event }) => event.memberId);

    const [first, second, third, ...others] = staff as [string, string, string];
    // Fifteen posts, but three people: the twelve repeats of the first and the second visit of the
    // second add nothing.
    for (const id of [...Array<string>(12).fill(first), second, third, second]) await forge(STRANGER, 38, id);
    expect(shown()).toEqual([first, second, third]);
    // A refusal still gets through after all these entries, because clean entries don't use up its
    // allowance.
    await forge(STRANGER, 8);
    expect(shown()).toEqual([first, second, third, 'm1']);

    await clock.advance(60_000);
    await forge(STRANGER, 38, first);
    expect(shown().at(-1)).toBe(first);
    for (const id of others) await forge(STRANGER, 38, id);
    // Five events were shown before this loop of 27 new people, so fewer than 20 in total means
    // that at most 14 of them got through.
    expect(shown().length).toBeLessThan(20);
  });

  // The limit is on repairs, not on processing: all 30 refusals are processed, but they cause
  // between one and nine repairs.
  it('keep the terminals busy with a few repairs only, and a terminal still gets its own', async () => {
    const { address, network, post, audited, memberAccess } = await withTerminal();
    const AccessControllerEvent = { majorEventType: 5, subEventType: 8, employeeNoString: ANA };
    const forged = Array.from({ length: 30 }, () => network.postFrom(STRANGER, { AccessControllerEvent }));
    await Promise.all(forged);
    await expect.poll(() => audited(/^ACCESS_EVENT_PROCESSED/)).toHaveLength(30);
    const repairs = memberAccess.repararCredencialAhora.mock.calls.length;
    expect(repairs).toBeGreaterThan(0);
    expect(repairs).toBeLessThan(10);
    await post(address, { minor: 8 });
    // Exactly one more, since the terminal's own refusal isn't charged to what the strangers have
    // used up.
    expect(memberAccess.repararCredencialAhora).toHaveBeenCalledTimes(repairs + 1);
  });

  // Drives the consumer directly with a minimal registry and processor, so that only its own limit
  // is at work. Any address other than the stranger's counts as an active terminal.
  it('can not fill the access log, and a terminal is heard all the same', async () => {
    const processed: (string | undefined)[] = [];
    const consume = createEventConsumer(createTestContext().context, {
      registry: { findActiveByIp: async (address) => (address === STRANGER ? null : ({} as AccessControlDevice)) },
      signals: { registrar() {} },
      processor: {
        async processAccessEvent({ socketIp }) {
          processed.push(socketIp);
          return null;
        },
      },
    });
    // The posts are started together and collected with `allSettled`, because the consumer rejects
    // those beyond its limit and `Promise.all` would fail on the first of them.
    const flood = Array.from({ length: 10_000 }, () => consume({ event: {}, socketIp: STRANGER, receivedAt: 0 }));
    expect((await Promise.allSettled(flood)).at(-1)).toMatchObject({ status: 'rejected' });
    await consume({ event: {}, socketIp: '192.168.1.201', receivedAt: 0 });
    expect(processed.length).toBeLessThan(3000);
    // The terminal's post comes after the flood has been turned away and is still processed, so
    // the limit for unknown addresses doesn't hold it up.
    expect(processed.at(-1)).toBe('192.168.1.201');
  });
});

describe("the desk's own decision", () => {
  // The columns are the change to Ana's row, the desk's reason for denial, the state shown for her
  // membership, and the reason of the repair, if one is due. The day of the test is 2026-03-09: a
  // membership that expires on it still counts, even when stored as midnight UTC, while one of the
  // 8th has expired. Status and dates are judged apart, so an EXPIRED status with valid dates is
  // denied but still shown as active.
  it.each<[SqlRow, string | undefined, string, string?]>([
    [{ membership_expiration_date: '2026-03-09T00:00:00Z' }, undefined, 'expiring-soon'],
    [{ membership_expiration_date: '2026-03-08' }, 'MEMBERSHIP_EXPIRED', 'expired'],
    [{ membership_expiration_date: null }, 'MEMBERSHIP_EXPIRED', 'inactive'],
    [{ membership_expiration_date: '2026-13-45' }, 'INVALID_MEMBERSHIP_DATA', 'inactive'],
    [{ membership_coverage_start_date: '2026-03-10' }, 'MEMBERSHIP_NOT_STARTED', 'not-started'],
    [{ membership_status: 'EXPIRED' }, 'MEMBERSHIP_INACTIVE', 'active'],
    [{ membership_status: 'FROZEN' }, 'MEMBERSHIP_INACTIVE', 'inactive', 'el terminal dejó pasar a un socio FROZEN'],
  ])('of %j is %s, and never overrules the terminal', async (member, denialReason, estadoMembresia, repair) => {
    const { address, putAna, post, entries, doorResults, memberAccess } = await withTerminal();
    putAna(member);
    const event = await post(address);
    // The terminal has already let the person in. The desk's doubt appears beside that as a
    // reason, and the entry is logged and the door commanded all the same.
    expect([event.accessGranted, event.denialReason]).toEqual([true, denialReason]);
    expect(event.alerts.estadoMembresia).toBe(estadoMembresia);
    expect(memberAccess.repararCredencialAhora.mock.calls).toEqual(repair ? [['m1', repair]] : []);
    expect(await entries()).toHaveLength(1);
    await expect.poll(doorResults).toHaveLength(1);
  });

  // A refusal calls for a repair only when the desk thinks the member should have passed. An
  // ACTIVE member refused by the terminal points to a credential gone wrong there; for an EXPIRED
  // one the refusal agrees with the desk.
  it.each([
    [8, 'ACTIVE', 'su credencial está fuera de vigencia en el terminal'],
    [200, 'ACTIVE', 'el terminal rechazó una credencial vigente'],
    [8, 'EXPIRED', null],
  ])('after the refusal %s of a member who is %s repairs with: %s', async (minor, membership_status, repair) => {
    const { address, putAna, post, entries, audited, memberAccess } = await withTerminal();
    putAna({ membership_status });
    const event = await post(address, { minor });
    expect(event).toMatchObject({ accessGranted: false, denialReason: 'TERMINAL_DENIED', hasAlerts: true });
    expect(memberAccess.repararCredencialAhora.mock.calls).toEqual(repair ? [['m1', repair]] : []);
    // After a refusal there is neither a row in the log nor any command to the terminal.
    expect([await entries(), audited(/^ISAPI_/)]).toEqual([[], []]);
  });

  // Employment carries the decision here: the membership is EXPIRED, yet there is no denial while
  // the staff access runs to today, the 9th. The old `last_synced_at` is what makes the credential
  // due for renewal.
  it("lets staff in by their employment, with last night's open shift, and renews an aging credential", async () => {
    const { address, putAna, post, entries, memory, memberAccess } = await withTerminal();
    putAna({ membership_status: 'EXPIRED', last_synced_at: '2025-05-01 10:00:00Z' });
    const employment = { startDate: '2025-05-01', coverageStartDate: '2025-05-01' };
    memberAccess.resolveStaffAccess.mockResolvedValue({ ...employment, expirationDate: '2026-03-09' });
    memory.put('EMPLOYEES', { id: 'e1', user_id: 'u1', is_active: 1, position: 'COACH' });
    const shift = (id: string, work_date: string, clock_out: string | null) =>
      memory.put('employee_attendance', {
        id,
        employee_id: 'e1',
        work_date,
        clock_in: `${work_date}T20:00:00Z`,
        clock_out,
      });
    // Yesterday's shift has no clock-out, so it is preferred to today's finished one; otherwise
    // the person couldn't be offered the exit from last night.
    shift('open', '2026-03-08', null);
    shift('today', '2026-03-09', NOW);

    const event = await post(address);
    expect(event.denialReason).toBeUndefined();
    expect(event.employeeInfo?.todayAttendance).toMatchObject({ attendanceId: 'open', hasCheckedOut: false });
    expect(await entries()).toMatchObject([{ access_type: 'EMPLOYEE' }]);
    expect(memberAccess.queueStaffAccessRenewal.mock.calls).toEqual([['m1', 'checkin_credential_aging']]);

    // Writes the same shift again, now closed, so today's is the one reported. With staff access
    // ended on the 8th, the decision falls back to the membership and is a denial.
    shift('open', '2026-03-08', '2026-03-09T02:00:00Z');
    memberAccess.resolveStaffAccess.mockResolvedValue({ ...employment, expirationDate: '2026-03-08' });
    expect(await post(address)).toMatchObject({
      denialReason: 'MEMBERSHIP_INACTIVE',
      employeeInfo: { todayAttendance: { attendanceId: 'today', hasCheckedOut: true } },
    });
  });

  // A finished shift normally stays on show as checked out. 2026-03-09 is a Monday, so the Tuesday
  // shift starting at 00:00 belongs to the coming midnight, and the result must be null for a new
  // entry to be offered.
  it('offers the entry for a shift that begins at midnight, although the last one was closed that morning', async () => {
    const { address, post, memory } = await withTerminal();
    memory.put('EMPLOYEES', { id: 'e1', user_id: 'u1', is_active: 1, position: 'COACH' });
    const times = { clock_in: '2026-03-09T05:40:00Z', clock_out: '2026-03-09T14:00:00Z' };
    memory.put('employee_attendance', { employee_id: 'e1', work_date: '2026-03-09', ...times });
    const attendance = async () => (await post(address)).employeeInfo?.todayAttendance;
    expect(await attendance()).toMatchObject({ hasCheckedOut: true });

    const shift = { start_time: '00:00:00', end_time: '08:00:00', is_active: 1 };
    memory.put('employee_schedules', { employee_id: 'e1', day_of_week: 'TUESDAY', ...shift });
    expect(await attendance()).toBeNull();
  });
});

describe('alerts', () => {
  // Of the four sales only the first is owed: the others are cancelled, paid off or somebody
  // else's. The returned loan is left out as well, and a loan without an item name gets a
  // substitute text.
  it('list what is owed and lent, without cancelled sales, and survive a read that fails', async () => {
    const { post, memory, context, clock } = await openDoorDesk();
    const sale = { user_id: 'u1', total: 500, remaining_amount: 150, status: 'COMPLETED', created_at: NOW };
    memory.put(
      'sales',
      { ...sale, id: 'owed', notes: 'Anual' },
      { ...sale, status: 'CANCELLED' },
      { ...sale, remaining_amount: 0 },
      { ...sale, user_id: 'u2' },
    );
    // The payment of 0 is dropped and the others come in order of time, 09:00 before 18:00.
    // Compared as plain text, the 18:00 one would come first, because a space sorts before "T".
    memory.put(
      'sale_payments',
      { sale_id: 'owed', amount: 0, payment_date_time: '2026-03-01T08:00:00.000Z' },
      { sale_id: 'owed', amount: 50, payment_date_time: '2026-03-01 18:00:00Z' },
      { sale_id: 'owed', amount: 300, payment_date_time: '2026-03-01T09:00:00.000Z' },
    );
    memory.put('member_loans', { id: 'l1', user_id: 'u1', status: 'ACTIVE' }, { user_id: 'u1', status: 'RETURNED' });
    const pendingLoans = [{ loanId: 'l1', itemName: 'Item desconocido' }];
    const payments = [{ amount: 300 }, { amount: 50 }];
    expect(await post(STRANGER)).toMatchObject({
      hasAlerts: true,
      alerts: { pendingPayments: [{ saleId: 'owed', description: 'Anual', payments }], pendingLoans },
    });

    // Both posts carry alerts and come from an unknown address, so without this minute the second
    // would fall under the limit on what the window is shown.
    await clock.advance(60_000);
    // Only the first `getAll` fails. The payments come back empty while the loans are still
    // listed, so one failed read must not take the other alerts with it.
    vi.spyOn(context.replica, 'getAll').mockRejectedValueOnce(new Error('disk I/O error'));
    expect((await post(STRANGER)).alerts).toMatchObject({ pendingPayments: [], pendingLoans });
  });
});

describe('a sale without its amounts', () => {
  // Has neither a total nor a remaining amount, so whether it is owed can only be read from its
  // statuses.
  const debt = { id: 'debt', user_id: 'u1', status: 'COMPLETED', payment_status: 'partial', created_at: NOW };

  it.each<[string, object, string[]]>([
    ['with a balance is a debt', {}, ['debt']],
    ['left to be paid later is one too', { status: 'PENDING', payment_status: 'pending' }, ['debt']],
    ['that is paid is none', { payment_status: 'paid' }, []],
    [
      'that was cancelled is none, though it still says "pending"',
      { status: 'CANCELLED', payment_status: 'pending' },
      [],
    ],
    ['of somebody else is none of theirs', { user_id: 'u2' }, []],
  ])('%s', async (_, changes, ids) => {
    const { post, memory } = await openDoorDesk();
    memory.put('sales_public', { ...debt, ...changes });
    const { alerts, hasAlerts } = await post(STRANGER);
    expect([alerts.unseenDebts.map(({ saleId }) => saleId), hasAlerts]).toEqual([ids, ids.length > 0]);
  });

  // The same sale id appears in both tables. The row with amounts takes precedence: with 150
  // remaining it is listed as a pending payment only, and with 0 remaining it hides the other row,
  // although that one still says "partial".
  it('counts once for whoever also has the whole sale, and not at all once that is paid here', async () => {
    const { post, memory } = await openDoorDesk();
    memory.put('sales_public', debt);
    memory.put('sales', { ...debt, total: 500, remaining_amount: 150 });
    expect((await post(STRANGER)).alerts).toMatchObject({ pendingPayments: [{ saleId: 'debt' }], unseenDebts: [] });
    memory.put('sales', { ...debt, total: 500, remaining_amount: 0 });
    expect((await post(STRANGER)).alerts).toMatchObject({ pendingPayments: [], unseenDebts: [] });
  });
});

describe('the access log', () => {
  // The stored entry is at 05:00:00.5. The posts at 05:01:00 and 04:59:01 are each 59.5 seconds
  // away and are skipped. The one at 04:59:00.500 is exactly 60 seconds away and is kept, because
  // the bounds of the search are exclusive. The last, 04:38:00, is far outside and is kept
  // although it arrives late.
  it('counts entries less than a minute apart as one, in whatever form and order they come', async () => {
    const { address, post, memory, entries } = await withTerminal();
    memory.put('GYM_ACCESS_LOGS', { user_id: 'u1', entry_time: '2026-03-10 05:00:00.5Z' });
    for (const time of ['05:01:00', '04:59:01', '04:59:00.500', '04:38:00'])
      await post(address, { dateTime: `2026-03-10T${time}Z` });
    // Cuts off the date and the character after it, which is a space in the stored row and a "T"
    // in the new ones.
    const times = (await entries()).map(({ entry_time }) => String(entry_time).slice(11));
    expect(times).toEqual(['04:38:00.000Z', '04:59:00.500Z', '05:00:00.5Z']);
  });

  it('writes one row for two posts of a person at the same moment', async () => {
    const { address, post, context, entries, audited } = await withTerminal();
    const { execute } = context.replica;
    // Holds back the write until both posts have been processed, so that the second has its chance
    // to search while the first row is still missing. This also requires that processing doesn't
    // wait for the row; if it did, the second audit line would never come and the wait would time
    // out.
    context.replica.execute = async (sql, params) => {
      await vi.waitFor(() => expect(audited(/ACCESS_EVENT_PROCESSED/)).toHaveLength(2), 10_000);
      return execute(sql, params);
    };
    await Promise.all([post(address), post(address)]);
    await expect.poll(() => audited(/LOG_(RECORDED|DUPLICATE_SKIPPED)/)).toHaveLength(2);
    expect(await entries()).toHaveLength(1);
  });

  // The rows go down the order of choices. Terminals that agree on a branch decide it, and one
  // without a branch doesn't spoil the agreement. When they disagree, the member's preferred
  // branch b9 is taken. With neither, the only branch of the gym is used, and with two branches
  // nothing is logged.
  it.each([
    { terminals: ['b1', 'b1', null], preferred: 'b9', branches: 2, logged: ['b1'] },
    { terminals: ['b1', 'b2'], preferred: 'b9', branches: 2, logged: ['b9'] },
    { terminals: [], preferred: null, branches: 1, logged: ['only-0'] },
    { terminals: [], preferred: null, branches: 2, logged: [] },
  ])("places an unknown terminal's entry: %j", async ({ terminals, preferred, branches, logged }) => {
    const { addTerminal, putAna, memory, post, entries } = await openDoorDesk();
    for (const branchId of terminals) await addTerminal({ branchId });
    for (let index = 0; index < branches; index++) memory.put('BRANCHES', { id: `only-${index}`, is_active: 1 });
    putAna({ preferred_branch_id: preferred });
    await post(STRANGER);
    expect((await entries()).map(({ branch_id }) => branch_id)).toEqual(logged);
  });
});
