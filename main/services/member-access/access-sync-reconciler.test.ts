/*
 * Plays sales, refunds, staff changes and outages through a simulated branch and checks what its
 * terminals hold afterwards. Every test gets a fresh branch from openBranch, directly or through a
 * helper, puts rows and door states in place, and then runs a sync or a sweep. Windows are
 * compared as "first day..last day" strings, one per door, with undefined for a person the door
 * doesn't know. A door that is switched off leaves work in the queue, so the order of switching,
 * sweeping and restarting is what many tests are about. Counts of Modify calls show that a right
 * window isn't written again, and the clock is moved by hand to get past the spacing of the scans.
 */
import { describe, expect, test, vi } from 'vitest';
import { DAY_MS, MINUTE_MS } from '@/common/days/time-zones';
import type { SqlRow } from '@main/bridge/types/db.types';
import { callsTo, JUNE, membership, openBranch, SENTINEL, soldDays, windowOn } from './testing/branch-with-doors';

/**
 * Both ends count: 16 days in June and 14 in July make 30. The days of these tests start from 15
 * June 2026, which is today for the branch.
 */
const SOLD = '2026-06-15..2026-07-14';
/**
 * Ended well before today, so a window that reaches into June or later must come from somewhere
 * else. A member added with a number but without "held" still stands on the doors with JUNE,
 * whatever these columns say.
 */
const EXPIRED = membership('EXPIRED', '2026-04-01..2026-04-30');

describe('a sale', () => {
  test("reaches a door that was off, after a restart, and then gives way to the server's period", async () => {
    const { addMember, doors, sync, restart, putSale, putPeriod, change, windows } = await openBranch();
    addMember('Ana', EXPIRED);
    putSale('sale');
    doors[1].set({ on: false });
    await sync('Ana', soldDays('sale', SOLD));
    expect(windows('1001')).toEqual([SOLD, undefined]);

    // From here sweep and queued belong to the restarted program. The member's own row is expired,
    // so the second door can get the sold days only from what was kept before the restart.
    const { sweep, queued } = restart();
    await sweep();
    doors[1].set({ on: true });
    await sweep();
    expect(windows('1001')).toEqual([SOLD, SOLD]);
    // Both doors are right now, so the next sweep must add no Modify call. The entry stays queued
    // all the same, because the server has no period for the sale yet.
    const writes = callsTo(doors[0], 'Modify');
    await sweep();
    expect([callsTo(doors[0], 'Modify'), await queued()]).toEqual([writes, ['Ana']]);

    // One day longer than the sold days, so that the windows show which source they were written
    // from. Once the server's period has reached the doors, the entry leaves the queue.
    const confirmed = '2026-06-15..2026-07-15';
    putPeriod('Ana', 'sale', 'ACTIVE', '2026-07-15');
    change('Ana', membership('ACTIVE', confirmed));
    await sweep();
    expect([windows('1001'), await queued()]).toEqual([[confirmed, confirmed], []]);
  });

  test('keeps the days of an earlier one that is still on its way, also when a colleague made it', async () => {
    const { addMember, sync, memory, windows } = await openBranch();
    addMember('Ana', EXPIRED);
    memory.put('sales_public', { id: 'first', status: 'COMPLETED' });
    await sync('Ana', soldDays('first', SOLD));
    // The second sale begins on the day after the first ends, so both join into one window from 15
    // June to 13 August. Had it replaced the first, the member would stand before a closed door
    // until 15 July.
    await sync('Ana', soldDays('second', '2026-07-15..2026-08-13'));
    expect(windows('1001')[0]).toBe('2026-06-15..2026-08-13');
  });

  // The sold days end on 30 July, after the member's own window, so the result tells whether the
  // sale still counted. It does while it is completed and has no period. A void sale, or one whose
  // period has come, leaves the member's own row to decide.
  test.each([
    ['is on its way', 'COMPLETED', false, '2026-06-01..2026-07-30'],
    ['is void', 'CANCELLED', false, JUNE],
    ['has got its period', 'COMPLETED', true, JUNE],
  ])('that %s, and a sync by hand before the next sweep', async (_, saleStatus, hasPeriod, days) => {
    const { addMember, sync, putSale, putPeriod, windows } = await openBranch();
    addMember('Ana', { number: '1001' });
    await sync('Ana', soldDays('sale', '2026-06-01..2026-07-30'));
    putSale('sale', saleStatus);
    if (hasPeriod) putPeriod('Ana', 'sale', 'ACTIVE', '2026-06-30');
    // This sync names no days, so it has to work out by itself what the earlier sale is still
    // worth.
    await sync('Ana');
    expect(windows('1001')).toEqual([days, days]);
  });

  test('opens no door to a suspended account, whenever that was suspended, and does once it is active again', async () => {
    const { addMember, ask, sync, sweep, putSale, change, windows } = await openBranch();
    // The account's status is a column apart from membership_status. EXPIRED is spread last here
    // and leaves the suspension standing.
    addMember('Ana', { number: '1001', held: '2026-04-01..2026-04-30', status: 'SUSPENDED', ...EXPIRED });
    putSale('sale');
    const follow = async (status: string) => {
      change('Ana', { status });
      await ask('db:access-control:enqueue-resync', ['Ana']);
      await sweep();
      return windows('1001')[0];
    };
    await sync('Ana', soldDays('sale', SOLD));
    expect(windows('1001')).toEqual([SENTINEL, SENTINEL]);
    // The awaits in the array run from left to right, so this is one sequence on the same member.
    // The sold days come back after each suspension, which means that the pause must not use up or
    // drop the queued sale.
    expect([await follow('ACTIVE'), await follow('SUSPENDED'), await follow('ACTIVE')]).toEqual([SOLD, SENTINEL, SOLD]);
  });

  test('that is void opens no door', async () => {
    const { addMember, doors, sync, sweep, putSale, windows } = await openBranch();
    addMember('Ana', EXPIRED);
    doors[1].set({ on: false });
    await sync('Ana', soldDays('sale', SOLD));
    // The sale becomes void between the first attempt and the return of the second door. The sweep
    // must therefore look at the sale again before it writes, and not trust the days it was queued
    // with.
    putSale('sale', 'CANCELLED');
    doors[1].set({ on: true });
    await sweep();
    expect(windows('1001')[1]).toBeUndefined();
  });

  test('that no door takes spares the other sales the wait, and lets them go first next time', async () => {
    const { addMember, doors, sync, sweep, putSale, savedEntries } = await openBranch();
    for (const door of doors) door.set({ on: false });
    for (const id of ['Ana', 'Beto', 'Caro']) {
      addMember(id, EXPIRED);
      putSale(id);
      await sync(id, soldDays(id, SOLD));
    }
    await sweep();
    // Ana was queued first and found no door, so her entry goes behind the others. Beto and Caro
    // keep the code from their own sync, which shows that this sweep didn't spend the wait for
    // dead doors on them as well.
    expect(savedEntries().map(({ memberId, lastCode }) => `${memberId} ${lastCode}`)).toEqual([
      'Beto SALE_NOT_SYNCED',
      'Caro SALE_NOT_SYNCED',
      'Ana PROVISIONAL_PARCIAL',
    ]);
  });
});

describe('a cancelled sale', () => {
  // The given columns are spread last and win over EXPIRED. The doors hold JUNE at first, and the
  // cancelled period runs until today unless a test passes another last day.
  async function refund(columns: object = {}, lastDay = '2026-06-15') {
    const branch = await openBranch();
    branch.addMember('Ana', { number: '1001', ...EXPIRED, ...columns });
    branch.putPeriod('Ana', 'sale', 'CANCELLED', lastDay);
    return { ...branch, resync: () => branch.ask('db:access-control:enqueue-resync', ['Ana']) };
  }

  test('ends the window on every door, without an add, a delete or a reason', async () => {
    const { doors, resync, sync, sweep, row, windows, queued } = await refund();
    // A sync by hand is refused and changes nothing on the doors. Ending the window is left to the
    // queue.
    expect(await sync('Ana')).toMatchObject({ error: { code: 'MEMBERSHIP_NOT_ACTIVE' } });
    expect(windows('1001')).toEqual([JUNE, JUNE]);
    const before = row('Ana');

    doors[1].set({ on: false });
    expect(await resync()).toMatchObject({ data: { enqueued: 1 } });
    await sweep();
    expect([windows('1001'), await queued()]).toEqual([[SENTINEL, JUNE], ['Ana']]);

    doors[1].set({ on: true });
    // Takes the person off the first door, to show that closing a window changes a person who is
    // there but adds nobody: that door stays at undefined while the second gets SENTINEL. The
    // member's row must come out unchanged too.
    delete doors[0].state.persons['1001'];
    await sweep();
    expect([windows('1001'), await queued(), row('Ana')]).toEqual([[undefined, SENTINEL], [], before]);
  });

  test('on another computer is found by the scan, once', async () => {
    const { sweep, clock, doors, windows } = await refund();
    await sweep();
    expect(windows('1001')).toEqual([SENTINEL, SENTINEL]);
    // The drift scan runs again after 30 minutes, so 31 are enough for a second look. It finds the
    // window already ended, and the count stays at one Modify.
    await clock.advance(31 * MINUTE_MS);
    await sweep();
    expect(callsTo(doors[0], 'Modify')).toBe(1);
  });

  test('ends the window also when its days had been taken before', async () => {
    const { memory, resync, sweep, windows } = await refund(membership('EXPIRED', null), '2026-06-10');
    // The cancelled period ends on 10 June, which alone would look like one that had run out by
    // itself. Adding back the 20 days that were taken gives 30 June, after today, so the doors may
    // still be open because of it and must be closed.
    const taken = { days: -20, previous_expiration_date: '2026-06-30', created_at: '2026-06-15 17:00:00Z' };
    memory.put('membership_adjustments', { id: 'sanction', member_id: 'Ana', ...taken });
    await resync();
    await sweep();
    expect(windows('1001')).toEqual([SENTINEL, SENTINEL]);
  });

  test('leaves the earlier period of a member who is still active', async () => {
    const earlier = '2026-05-20..2026-06-19';
    const { resync, sweep, windows } = await refund(membership('ACTIVE', earlier));
    await resync();
    await sweep();
    expect(windows('1001')).toEqual([earlier, earlier]);
  });

  test.each(['the period would have ended', 'another member has the number', 'he has paid again'])(
    'cuts nobody when %s',
    async (what) => {
      // 14 June is yesterday, so that period would have been over anyway and the doors' window
      // must have another source. For the other two cases undefined brings in the default, 15
      // June, and something else has to hold the cut back.
      const branch = await refund({}, what === 'the period would have ended' ? '2026-06-14' : undefined);
      // Both members have number 1001, so shutting it out would hit Beto as well.
      if (what === 'another member has the number') branch.addMember('Beto', { number: '1001' });
      if (what === 'he has paid again') {
        branch.putSale('again');
        await branch.sync('Ana', soldDays('again', JUNE));
      }
      await branch.resync();
      await branch.sweep();
      expect(branch.windows('1001')).toEqual([JUNE, JUNE]);
    },
  );
});

describe('days taken from a member, who is now expired since five days ago', () => {
  // In UTC the second moment is already 16 June, but at the gym, six hours behind, it is 19:00 on
  // the 15th. A day taken from the UTC text would be one too late. The first moment lies an hour
  // before the payment that shorten sets.
  const [BEFORE_PAYMENT, NOW] = ['2026-06-01 17:00:00Z', '2026-06-16 01:00:00.27Z'];
  const sanction = (days: number) => ({ days: -days, created_at: NOW });
  // Days are taken in two ways: by a negative adjustment, or by reverting a positive one. For the
  // second the moment of the reversal counts, since this grant was made before the last payment
  // and must still close the door.
  const undoneGrant = (days: number) => ({ days, created_at: BEFORE_PAYMENT, reverted_at: NOW });

  async function shorten(adjustments: SqlRow[]) {
    const branch = await openBranch();
    const lapsed = membership('EXPIRED', '2026-06-01..2026-06-10');
    branch.addMember('Ana', { number: '1001', ...lapsed, last_payment_date: '2026-06-01T18:00:00.000Z' });
    for (const [at, row] of adjustments.entries())
      branch.memory.put('membership_adjustments', { id: `adjustment-${at}`, member_id: 'Ana', ...row });
    return branch;
  }

  // The membership ended on 10 June. Five days taken put its old end at 15 June, today, so the
  // doors close, and 3 + 2 from two adjustments do the same. Four reach just 14 June: the member
  // would be out by now anyway, and the doors keep JUNE.
  test.each<[string, SqlRow[], string]>([
    ['a sanction', [sanction(5)], SENTINEL],
    ['an undone grant', [undoneGrant(20)], SENTINEL],
    ['two that only together reach today', [sanction(3), undoneGrant(2)], SENTINEL],
    // The doors' window then has another source, such as a sale on a computer without internet.
    ['days that would have passed by now', [sanction(4)], JUNE],
    ['a sanction before his last payment', [{ ...sanction(20), created_at: BEFORE_PAYMENT }], JUNE],
    ['an undone sanction', [{ ...sanction(20), reverted_at: NOW }], JUNE],
    ['a grant that stands', [{ days: 20, created_at: NOW }], JUNE],
  ])('the re-sync after %s', async (_, adjustments, days) => {
    const { ask, sweep, windows } = await shorten(adjustments);
    await ask('db:access-control:enqueue-resync', ['Ana']);
    await sweep();
    expect(windows('1001')).toEqual([days, days]);
  });

  test('are found by the scan when another computer took them, and open the door again when they come back', async () => {
    const { ask, change, sweep, windows, queued } = await shorten([sanction(20)]);
    // Nothing was enqueued before this sweep, so the scan itself has to notice the lost days.
    await sweep();
    expect([windows('1001'), await queued()]).toEqual([[SENTINEL, SENTINEL], []]);
    change('Ana', membership('ACTIVE', JUNE));
    await ask('db:access-control:enqueue-resync', ['Ana']);
    await sweep();
    expect(windows('1001')).toEqual([JUNE, JUNE]);
  });
});

describe('former staff', () => {
  async function dismiss(columns: object) {
    const branch = await openBranch();
    branch.addMember('Ana', { number: '1001', ...columns });
    branch.employ('Ana', { is_active: 0 });
    branch.doors[1].set({ on: false });
    await branch.sweep();
    return branch;
  }

  test('lose the door that was off too', async () => {
    const { doors, sweep, row, windows, queued } = await dismiss(EXPIRED);
    // The number stays in the row as long as a door still holds the person, because it is the key
    // for removing them there. It is cleared when the last door is done.
    expect([windows('1001'), row('Ana').device_employee_no, await queued()]).toEqual([
      [undefined, JUNE],
      '1001',
      ['Ana'],
    ]);
    doors[1].set({ on: true });
    await sweep();
    expect([windows('1001'), row('Ana').device_employee_no, await queued()]).toEqual([
      [undefined, undefined],
      null,
      [],
    ]);
  });

  test('lose the door of another computer too, which no longer finds their number', async () => {
    const { addMember, clock, doors, employ, openDesk, row, windows } = await openBranch();
    const desks = [openDesk(doors[0]), openDesk(doors[1])];
    addMember('Ana', { number: '1001', held: '2026-01-10..2027-06-15', ...membership('EXPIRED', null) });
    employ('Ana');
    // Both desks sweep while Ana is still employed. For the second desk this is the last look at
    // her number: by its next sweep she is dismissed, and the first desk has already cleared the
    // row.
    for (const desk of desks) await desk.sweep();
    employ('Ana', { is_active: 0 });
    await desks[0]!.sweep();
    expect([windows('1001')[0], row('Ana').device_employee_no]).toEqual([undefined, null]);
    await clock.advance(31 * MINUTE_MS);
    for (const desk of desks.toReversed()) await desk.sweep();
    expect(doors[1].wouldAdmit('1001')).toBe(false);
  });

  test('who are hired again meanwhile get both doors back', async () => {
    const { doors, sweep, employ, windows } = await dismiss(EXPIRED);
    employ('Ana');
    doors[1].set({ on: true });
    await sweep();
    expect(windows('1001')).toEqual(['2026-01-10..2027-06-15', '2026-01-10..2027-06-15']);
  });

  test('who paid ahead get that window once, and a door that failed again after ten minutes', async () => {
    const july = '2026-07-01..2026-07-31';
    const { doors, sweep, clock, windows } = await dismiss(membership('ACTIVE', july));
    doors[1].set({ on: true });
    await sweep();
    // The second door is on again but still has JUNE. A door that has failed isn't tried at the
    // very next sweep, and gets its window once ten minutes have passed.
    expect(windows('1001')).toEqual([july, JUNE]);
    for (let round = 0; round < 2; round++) {
      await clock.advance(10 * MINUTE_MS);
      await sweep();
    }
    // Four sweeps have run by now and the first door saw two Modify calls, so waiting for the
    // other door doesn't rewrite it each time.
    expect([windows('1001'), callsTo(doors[0], 'Modify')]).toEqual([[july, july], 2]);
  });
});

test.each(['FROZEN', 'SUSPENDED'])(
  'former staff whose own membership is %s are refused, and keep their finger',
  async (status) => {
    const { addMember, employ, change, doors, sweep, clock, windows, queued } = await openBranch();
    addMember('Ana', { number: '1001', held: '2026-01-10..2027-06-15', ...EXPIRED });
    employ('Ana');
    // A removal would take the fingerprint along, and a later add couldn't bring it back. Its
    // presence at the end shows that the doors were paused with SENTINEL and not cleared.
    for (const door of doors) door.state.fingerprints['1001'] = { 1: 'AAAA' };
    doors[1].set({ on: false });
    await sweep();

    // Dismissed while one door is off: the withdrawal waits, and finds a membership that was paid and paused since.
    employ('Ana', { is_active: 0 });
    change('Ana', membership(status, JUNE));
    await sweep();
    doors[1].set({ on: true });
    await clock.advance(10 * MINUTE_MS);
    await sweep();
    expect([windows('1001'), await queued()]).toEqual([[SENTINEL, SENTINEL], []]);
    expect(doors.map(({ state }) => state.fingerprints['1001'])).toEqual([{ 1: 'AAAA' }, { 1: 'AAAA' }]);

    const writes = callsTo(doors[0], 'Modify');
    await sweep();
    expect(callsTo(doors[0], 'Modify')).toBe(writes);
  },
);

describe('staff', () => {
  // The window of staff without a last day, which ends a year from today.
  const YEAR = '2026-01-10..2027-06-15';
  const ENDED = { end_date: '2026-06-14' };

  // The fourth value is what the doors hold, the fifth what the scan must leave. A window ending
  // on 2027-01-31 stays, although one written today would end later: the year moves on daily, and
  // following it would mean endless rewriting. For staff who also pay, the staff window and the
  // member window are both right. An end date in another notation counts as none.
  test.each<[string, SqlRow, SqlRow, held: string, expected: string]>([
    ['whose last day has passed', EXPIRED, ENDED, YEAR, '2026-01-10..2026-06-14'],
    ['who leave later', EXPIRED, { end_date: '2026-07-31' }, YEAR, '2026-01-10..2026-07-31'],
    ['who began earlier', EXPIRED, {}, '2026-06-20..2027-06-15', YEAR],
    ['who stay after all', EXPIRED, {}, '2026-01-10..2026-06-14', YEAR],
    ['written some months ago', EXPIRED, {}, '2026-01-10..2027-01-31', '2026-01-10..2027-01-31'],
    ['whose last day has passed, but who pay', membership('ACTIVE', JUNE), ENDED, YEAR, JUNE],
    [
      'who left and have paid ahead',
      membership('ACTIVE', '2026-07-01..2026-07-31'),
      ENDED,
      YEAR,
      '2026-07-01..2026-07-31',
    ],
    ['who pay as well', membership('ACTIVE', JUNE), {}, YEAR, YEAR],
    ['who pay as well, written as members', membership('ACTIVE', JUNE), {}, JUNE, JUNE],
    ['whose last day is no date', EXPIRED, { end_date: '31/06/2026' }, YEAR, YEAR],
  ])('%s: the scan leaves them the right window, and writes it once', async (_, member, employment, held, expected) => {
    const { addMember, employ, doors, sweep, clock, restart, windows } = await openBranch();
    addMember('Ana', { number: '1001', held, ...member });
    employ('Ana', employment);
    await sweep();
    expect(windows('1001')).toEqual([expected, expected]);
    await clock.advance(31 * MINUTE_MS);
    await sweep();
    // A restart forgets when the scans last ran, so they all start at once. Even so the total must
    // be one write, or none where the doors were right from the beginning.
    await restart().sweep();
    expect(callsTo(doors[0], 'Modify')).toBe(held === expected ? 0 : 1);
  });

  test('are followed at the next sweep when their dates change, or when they are activated again', async () => {
    const { addMember, employ, sweep, windows } = await openBranch();
    addMember('Ana', { number: '1001', held: YEAR, ...EXPIRED });
    employ('Ana');
    // The clock stands still between these sweeps. The scan for changed staff has a spacing of 0
    // and runs each time, whereas the drift scan would wait 30 minutes.
    await sweep();
    employ('Ana', ENDED);
    await sweep();
    expect(windows('1001')).toEqual(['2026-01-10..2026-06-14', '2026-01-10..2026-06-14']);
    employ('Ana');
    await sweep();
    expect(windows('1001')).toEqual([YEAR, YEAR]);
  });

  test('who are moved pass at the new branch alone, and keep their finger at the old one', async () => {
    const { addMember, addDoor, employ, change, doors, sweep, windows } = await openBranch();
    const norte = await addDoor('norte');
    addMember('Ana', { number: '1001', held: YEAR, ...EXPIRED });
    employ('Ana');
    addMember('Beto', { number: '1002', held: null, preferred_branch_id: 'norte', ...EXPIRED });
    employ('Beto');
    // At this branch 1002 is someone else, while Beto has the same number at his own branch.
    // Shutting former staff out of the old doors must not touch this person.
    doors[0].putPerson('1002', 'Otra Persona');
    doors[0].state.fingerprints['1001'] = { 1: 'AAAA' };
    await sweep();
    change('Ana', { preferred_branch_id: 'norte' });
    await sweep();
    expect([...windows('1001'), windowOn(norte, '1001')]).toEqual([SENTINEL, SENTINEL, YEAR]);
    expect(doors[0].state.fingerprints['1001']).toEqual({ 1: 'AAAA' });
    expect(windows('1002')[0]).not.toBe(SENTINEL);
  });

  test.each([
    ['who still have their number', '1001'],
    ['whose number another computer has cleared', null],
  ])('%s, moved and dismissed while this computer was off, lose the old branch', async (_, number) => {
    const { addMember, change, clock, employ, restart, sweep, windows } = await openBranch();
    addMember('Ana', { number: '1001', held: YEAR, ...EXPIRED });
    employ('Ana');
    // This sweep has to come before the move. In the second case the row has lost number 1001
    // afterwards, and just what this computer noted here can still lead to the person on the old
    // doors.
    await sweep();
    change('Ana', { preferred_branch_id: 'norte', device_employee_no: number });
    employ('Ana', { is_active: 0 });
    const monday = restart();
    await monday.sweep();
    await clock.advance(60_000);
    await monday.sweep();
    expect(windows('1001')).toEqual([SENTINEL, SENTINEL]);
  });

  test.each([
    ['their former door is off', EXPIRED, false],
    ['they have a membership', {}, true],
  ])('who are moved and dismissed while %s are shut out there afterwards', async (_, paid, isOn) => {
    const { addMember, addDoor, employ, change, row, doors, sweep, restart, windows } = await openBranch();
    await addDoor('norte');
    addMember('Ana', { number: '1001', held: YEAR, ...paid });
    employ('Ana');
    await sweep();
    doors[1].set({ on: isOn });
    change('Ana', { preferred_branch_id: 'norte' });
    await sweep();
    employ('Ana', { is_active: 0 });
    await sweep();
    // The former door still admits her for now, either because it is off or because her own
    // membership holds the closing back. It must not be forgotten in the meantime.
    expect(windows('1001')[1]).toBe(YEAR);

    change('Ana', EXPIRED);
    const afterRestart = restart();
    await afterRestart.sweep();
    // The number is cleared although a former door is still to be closed. The closing below must
    // work without it, and must not write it back.
    expect(row('Ana').device_employee_no).toBeNull();
    doors[1].set({ on: true });
    await afterRestart.sweep();
    expect(windows('1001')).toEqual([SENTINEL, SENTINEL]);
    expect(row('Ana').device_employee_no).toBeNull();
  });

  test('whose last day has passed keep what they have just paid', async () => {
    const { addMember, employ, sync, sweep, clock, putSale, windows } = await openBranch();
    addMember('Ana', { number: '1001', ...EXPIRED });
    employ('Ana', ENDED);
    putSale('sale');
    await sync('Ana', soldDays('sale', SOLD));
    // Without sold days the sync could fall back on the employment, which ended on 14 June. The
    // sale must win here, and again in both sweeps.
    await sync('Ana');
    await sweep();
    await clock.advance(31 * MINUTE_MS);
    await sweep();
    expect(windows('1001')).toEqual([SOLD, SOLD]);
  });
});

describe('the scan for windows that differ', () => {
  test('rewrites, pauses and removes, and leaves alone who is right or cannot be told', async () => {
    const { addMember, addDoor, employ, doors, sweep, windows, audit } = await openBranch();
    addMember('Renovada', { number: '1001', held: '2026-05-01..2026-05-31' });
    addMember('Congelada', { number: '1002', membership_status: 'FROZEN' });
    addMember('Cancelada', { number: '1003', membership_status: 'CANCELLED' });
    addMember('AlDia', { number: '1004' });
    // The same moment, written with the gym's offset. Comparing the texts would take this for a
    // difference.
    doors[0].state.persons['1004']!.Valid.endTime += '-06:00';
    addMember('Vencida', { number: '1005', ...EXPIRED });
    addMember('Empleada', { number: '1006', held: '2026-01-10..2027-06-15' });
    employ('Empleada');
    // Shares number 1004 with AlDia, who is paid up. Removing it for the cancelled member would
    // lock the other one out.
    addMember('Compartida', { number: '1004', held: null, membership_status: 'CANCELLED' });
    addMember('SinFecha', { number: '1007', membership_expiration_date: '30/06/2026' });
    addMember('YaFuera', { number: '1008', held: null, membership_status: 'CANCELLED' });
    addMember('YaPausada', { number: '1009', held: SENTINEL, membership_status: 'SUSPENDED' });
    const other = await addDoor('norte');
    // At the other branch these numbers belong to other people, so finding them there says nothing
    // about YaFuera and YaPausada.
    for (const number of ['1008', '1009']) other.putPerson(number, 'Otra Persona');
    (await addDoor('norte')).set({ on: false });

    await sweep();
    expect(['1001', '1002', '1003'].map((number) => windows(number)[1])).toEqual([JUNE, SENTINEL, undefined]);
    const scan = audit.find(({ action }) => action === 'ACCESS_CONTROL_VALIDITY_DRIFT_SCAN');
    // Six members are counted as differing, but just the three checked above are queued. A
    // difference alone isn't enough for a write.
    expect(scan?.details).toMatchObject({ divergentes: 6, encolados: 3 });
  });

  test('compares a number that two branches gave out with the member of the door', async () => {
    const { addMember, sweep, windows } = await openBranch();
    addMember('Ana', { number: '1001', held: '2026-05-01..2026-05-31' });
    addMember('Beto', { number: '1001', held: null, preferred_branch_id: 'norte' });
    await sweep();
    expect(windows('1001')).toEqual([JUNE, JUNE]);
  });

  test('does not let members who moved to another branch use up the limit', async () => {
    const { addMember, sweep, windows } = await openBranch();
    // Exactly 50 members, as many as one scan queues. If those who moved counted, Ana would be the
    // 51st and wait for the next scan.
    for (let number = 1001; number <= 1050; number++)
      addMember(`Socio${number}`, { number: String(number), held: SENTINEL, preferred_branch_id: 'norte' });
    addMember('Ana', { number: '1051', held: SENTINEL });
    await sweep();
    expect(windows('1051')).toEqual([JUNE, JUNE]);
  });

  test('queues 50 members, first those whose window ends in 2000, and the others half an hour later', async () => {
    const { addMember, sweep, clock, windows } = await openBranch();
    const numbers = Array.from({ length: 52 }, (_, index) => String(1001 + index));
    for (const number of numbers)
      addMember(`Socio${number}`, { number, held: number === '1052' ? '2000-01-01..2000-01-01' : SENTINEL });
    const stale = () => numbers.filter((number) => windows(number)[0] !== JUNE);
    await sweep();
    await sweep();
    // Number 1052 was added last but goes first, followed by 1001 to 1049, which makes 50. The
    // second sweep comes too early for another scan and queues nobody more.
    expect(stale()).toEqual(['1050', '1051']);
    // Exactly the spacing is enough, since a scan is skipped only while less time than that has
    // passed.
    await clock.advance(30 * MINUTE_MS);
    await sweep();
    expect(stale()).toEqual([]);
  });
});

describe('a computer without the latest changes of other desks', () => {
  test('still writes what was changed here and what is sold here, but to no door that has it already', async () => {
    const { addMember, ask, change, context, doors, sync, restart, putSale, windows } = await openBranch();
    const july = '2026-06-01..2026-07-31';
    addMember('Ana', { number: '1001' });
    addMember('Beto', { number: '1002', ...EXPIRED });
    change('Ana', membership('ACTIVE', july));
    await ask('db:access-control:enqueue-resync', ['Ana']);
    // From here the drift scan is skipped and the queue alone is worked off.
    context.replica.isCurrent = () => false;
    doors[1].set({ on: false });
    putSale('sale');
    await sync('Beto', soldDays('sale', SOLD));
    await restart().sweep();
    expect([windows('1001')[0], windows('1002')[0]]).toEqual([july, SOLD]);

    // Another desk suspends both.
    doors[0].putPerson('1001', 'Ana Nunez', ...SENTINEL.split('..'));
    doors[0].putPerson('1002', 'Beto Nunez', ...SENTINEL.split('..'));
    const restarted = restart();
    await restarted.sweep();
    doors[1].set({ on: true });
    await restarted.sweep();
    // The first door had already taken both windows, so what another desk wrote there since is
    // left alone. The second never got Beto's sale and takes it now, while Ana's change waits
    // until the data are current again.
    expect([windows('1001'), windows('1002')]).toEqual([
      [SENTINEL, JUNE],
      [SENTINEL, SOLD],
    ]);

    context.replica.isCurrent = () => true;
    await restarted.sweep();
    expect(windows('1001')).toEqual([july, july]);
  });

  // Staff scans go on for less than two sweep intervals, 120 s, after the data were last current.
  // After 60 s the dismissal is still carried out and the person is gone; after ten minutes the
  // door keeps its window.
  test.each([
    ['just before', 60_000, undefined],
    ['long before', 10 * MINUTE_MS, '2026-01-10..2027-06-15'],
  ])('an employee who was dismissed %s the line went down', async (_, later, expected) => {
    const { addMember, clock, context, employ, sweep, windows } = await openBranch();
    addMember('Ana', { number: '1001', ...EXPIRED });
    employ('Ana');
    await sweep();
    employ('Ana', { is_active: 0 });
    context.replica.isCurrent = () => false;
    clock.set(clock.now() + later);
    await sweep();
    expect(windows('1001')[0]).toBe(expected);
  });

  // null and undefined differ here: null means no sale at all, undefined a sale for which the
  // server has no period yet. Just that last one outweighs the refusal on the terminal, because no
  // other desk can know of it.
  test.each([
    ['without a sale', null, SENTINEL],
    ['after a sale that the server has', 'ACTIVE', SENTINEL],
    ['but not after a sale that is still on its way', undefined, '2026-06-15..2026-07-14'],
  ])('takes the terminal for right about a member whom it refuses, %s', async (_, periodStatus, expected) => {
    const { access, addMember, context, doors, putPeriod, putSale, sync, sweep, windows } = await openBranch();
    addMember('Ana', { number: '1001' });
    if (periodStatus !== null) {
      putSale('sale');
      await sync('Ana', soldDays('sale', SOLD));
    }
    if (periodStatus) putPeriod('Ana', 'sale', periodStatus, '2026-07-14');
    context.replica.isCurrent = () => false;
    // By another desk.
    for (const door of doors) door.putPerson('1001', 'Ana Nunez', ...SENTINEL.split('..'));
    await access.repararCredencialAhora('Ana', 'fuera de vigencia');
    await sweep();
    expect(windows('1001')[0]).toBe(expected);
  });
});

describe('the queue', () => {
  test('keeps what is enqueued during a sweep: new, just dropped, or being handled', async () => {
    const { addMember, access, doors, sweep, savedEntries } = await openBranch();
    addMember('Ana', { number: '1001' });
    addMember('Beto', { number: '1002' });
    await access.outbox.enqueueMany(['Ana', 'Beto']);
    // Uses up the first Modify, the one for Ana, so that the enqueues below happen during the
    // second, when Ana is done and Beto is being handled.
    doors[0].next({ match: 'Modify' });
    doors[0].next({
      match: 'Modify',
      before: () => Promise.all(['Ana', 'Beto', 'Caro'].map((id) => access.enqueue(id))),
    });
    await sweep();
    // Beto keeps his place although his own handling was under way. Ana had just been dropped and
    // comes in anew, followed by Caro.
    expect(savedEntries().map(({ memberId }) => memberId)).toEqual(['Beto', 'Ana', 'Caro']);
  });

  test('gives an entry up only when it is more than 30 days old', async () => {
    const { addMember, access, clock, sweep, ask } = await openBranch();
    addMember('Ana', EXPIRED);
    const queuedAt = clock.now();
    await access.enqueue('Ana');
    clock.set(queuedAt + 30 * DAY_MS);
    await sweep();
    const oldestEnqueuedAt = new Date(queuedAt).toISOString();
    expect(await ask('db:access-control:get-resync-status')).toMatchObject({ data: { pending: 1, oldestEnqueuedAt } });
    // One millisecond past 30 days. At exactly 30 days, above, the entry was still pending with
    // its original time.
    clock.set(queuedAt + 30 * DAY_MS + 1);
    await sweep();
    expect(await ask('db:access-control:get-resync-status')).toMatchObject({ data: { pending: 0 } });
  });

  test('is swept 45 s after the start, every minute, and 8 s after the last enqueue, until it is stopped', async () => {
    const { access, clock, context } = await openBranch();
    const began = clock.now();
    const sweeps: number[] = [];
    // push returns the new length, so the negation is always false: each sweep notes its second
    // and ends before it touches a door.
    vi.spyOn(context.replica, 'isInitialized').mockImplementation(() => !sweeps.push((clock.now() - began) / 1000));
    access.reconciler.start();
    await access.enqueue('Ana');
    await clock.advance(5000);
    await access.enqueue('Beto');
    await clock.advance(120_000);
    await access.enqueue('Caro');
    access.reconciler.stop();
    await clock.advance(120_000);
    // The enqueue at 5 s replaces the timer of the first, so one sweep comes at 13 s and none at 8
    // s. 45 is the first sweep after the start, 60 and 120 the interval. Caro's would be due at
    // 133 s, but stop at 125 s cancels it along with the rest.
    expect(sweeps).toEqual([13, 45, 60, 120]);
  });
});
