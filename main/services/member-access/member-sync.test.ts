/*
 * Runs whole syncs of members against a simulated branch with two terminals, and compares what the
 * doors and the member's row hold afterwards. Each test opens its own branch, adds members, and
 * sets up the doors, for example with a person already there or a scripted answer to the next
 * request. It then calls the sync, a sweep of the retry queue or a repair. The windows helper
 * gives the validity of one number on each door in order, with undefined where nobody has it. The
 * clock belongs to the branch, so tests move time forward themselves.
 */
import { describe, expect, test } from 'vitest';
import { callsTo, JUNE, membership, openBranch, SENTINEL, soldDays, windowOn } from './testing/branch-with-doors';

describe('a member without a number', () => {
  // The highest number in the replica is 1498, as the one with letters doesn't count. The first
  // door holds 1499 to 1528 and the second 1529, so 1530 is the first that is free everywhere. A
  // number checked on one door alone would collide on the other.
  test('gets one that is free in the replica and on every door, and is admitted at both', async () => {
    const { addMember, doors, sync, row } = await openBranch();
    addMember('Beto', { number: '1498' });
    addMember('Caro', { device_employee_no: 'MEM-2025-0002' });
    addMember('Ana', { access_control_reason_code: 'EVICTED' });
    for (let number = 1499; number <= 1528; number++) doors[0].putPerson(String(number), 'Otro');
    doors[1].putPerson('1529', 'Otro');

    expect(await sync('Ana')).toMatchObject({
      data: { summary: { successCount: 2, results: [{ action: 'ADD' }, {}] } },
    });
    // Both number columns get the same value, and a sync without failures clears the earlier
    // EVICTED reason.
    expect(row('Ana')).toMatchObject({
      device_employee_no: '1530',
      device_person_id: '1530',
      access_control_status: 'REGISTERED',
      access_control_reason_code: null,
      last_synced_at: expect.any(String),
    });
    for (const door of doors) {
      expect(door.state.persons['1530']).toMatchObject({ name: 'Ana Nunez', doorRight: '1' });
      expect(windowOn(door, '1530')).toBe(JUNE);
    }
  });

  test('gets the next number when the terminal could not be asked and the first is taken', async () => {
    const { addMember, doors, sync, windows } = await openBranch();
    addMember('Ana');
    doors[0].putPerson('1001', 'Otro');
    // With both searches refused, the sync can't see that 1001 is taken. It learns this from the
    // add itself, and must move on to 1002 without overwriting the person there.
    doors[0].next({ match: 'UserInfo/Search', times: 2, answer: { status: 400, body: {} } });
    await sync('Ana');
    expect(windows('1002')).toEqual([JUNE, JUNE]);
    expect(doors[0].state.persons['1001']!.name).toBe('Otro');
  });

  // A busy terminal differs from one that refuses the search: it may answer later. Adding Ana now
  // would give her a second entry beside 1200, so she is left for later with a reason on her row.
  test('is not added while the terminal is too busy to say whether it holds them', async () => {
    const { addMember, doors, sync, row } = await openBranch();
    addMember('Ana');
    doors[0].putPerson('1200', 'Ana Nunez');
    doors[0].next({ match: 'UserInfo/Search', times: 2, answer: { status: 503, body: {} } });
    await sync('Ana');
    expect(Object.keys(doors[0].state.persons)).toEqual(['1200']);
    expect(row('Ana').access_control_reason_code).not.toBeNull();
  });

  // Here the one who has the number is Ana herself. The refused add has to lead to an update of
  // 1001, and not to a second entry under 1002.
  test('is found again behind the taken number when the search by name had failed', async () => {
    const { addMember, doors, sync, windows } = await openBranch();
    addMember('Ana');
    doors[0].putPerson('1001', 'Ana Nunez');
    doors[0].next({ match: 'UserInfo/Search', times: 2, answer: { status: 400, body: {} } });
    await sync('Ana');
    expect(windows('1001')).toEqual([JUNE, JUNE]);
    expect(Object.keys(doors[0].state.persons)).toEqual(['1001']);
  });

  test('is added once when the answer to the add is lost', async () => {
    const { addMember, doors, sync } = await openBranch();
    addMember('Ana');
    // The door stores the person but its answer never arrives. What the sync does next must
    // recognise her under 1001; treating that number as taken by a stranger would add her twice.
    doors[0].next({ match: 'UserInfo/Record', loseAnswer: true });
    expect(await sync('Ana')).toMatchObject({ data: { summary: { failedCount: 0 } } });
    expect(doors.map(({ state }) => Object.keys(state.persons))).toEqual([['1001'], ['1001']]);
  });

  // Her row takes the number found on the first door, 1200, and the second door gets her under the
  // same one. The fingerprint found there makes her ACTIVE, where a member without one ends as
  // REGISTERED.
  test('takes over the person of their name, with their type and fingerprints', async () => {
    const { addMember, doors, sync, row, windows } = await openBranch();
    addMember('Ana');
    doors[0].putPerson('1200', 'ANA NUNEZ').userType = 'visitor';
    doors[0].state.fingerprints['1200'] = { 1: 'AAAA' };
    expect(await sync('Ana')).toMatchObject({ data: { summary: { results: [{ action: 'UPDATE', numOfFP: 1 }, {}] } } });
    expect([row('Ana').device_employee_no, windows('1200')]).toEqual(['1200', [JUNE, JUNE]]);
    expect(row('Ana').access_control_status).toBe('ACTIVE');
    expect(doors[0].state.persons['1200']!.userType).toBe('visitor');
  });

  test('leaves alone a namesake who is another member, on the first door and on the second', async () => {
    const { addMember, change, doors, memory, row, sync, windows } = await openBranch();
    addMember('Ana', { number: '1001', held: '2026-01-01..2026-12-31' });
    addMember('Tocaya');
    // Tocaya now has the same name as Ana, apart from the accent, so the name alone would lead to
    // 1001.
    memory.put('USERS', { id: 'user-Tocaya', name: 'Ana', last_name: 'Núñez' });
    await sync('Tocaya');
    expect(windows('1001')).toEqual(['2026-01-01..2026-12-31', '2026-01-01..2026-12-31']);
    expect(windows('1002')).toEqual([JUNE, JUNE]);

    // At another desk, which doesn't have her number yet.
    change('Tocaya', { device_employee_no: null, device_person_id: null });
    // Two people on the door now match her name. 1001 belongs to Ana's row, which leaves 1002; a
    // wrong choice would overwrite Ana's window, and none would add a third person.
    await sync('Tocaya');
    expect(row('Tocaya').device_employee_no).toBe('1002');
    expect(Object.keys(doors[0].state.persons)).toEqual(['1001', '1002']);
  });

  test('and without a branch gets that of the first terminal; counting their terminals writes nothing', async () => {
    const { addMember, ask, sync, row } = await openBranch();
    addMember('Ana', { preferred_branch_id: null });
    // Ana has no branch yet, but the count already covers the terminals that a sync would use. An
    // unknown member gives 0 instead of an error.
    expect(await ask('db:access-control:member-terminals', 'Ana')).toMatchObject({ data: 2 });
    expect(await ask('db:access-control:member-terminals', 'nadie')).toMatchObject({ data: 0 });
    expect(row('Ana').preferred_branch_id).toBeNull();
    await sync('Ana');
    expect(row('Ana')).toMatchObject({ preferred_branch_id: 'centro', access_control_status: 'REGISTERED' });
  });
});

// The employee has an expired membership, so just the employment can open the door. The member
// keeps the usual membership.
test.each(['a member', 'an employee'])(
  '%s whose name is too long for a terminal gets in, also the second time',
  async (who) => {
    const { addMember, change, doors, employ, memory, sync, row } = await openBranch();
    addMember('Ana', who === 'a member' ? {} : membership('EXPIRED', null));
    if (who === 'an employee') employ('Ana');
    memory.put('USERS', {
      id: 'user-Ana',
      name: 'María de los Ángeles',
      last_name: 'Fernández de Córdoba y Villaseñor Gómez',
    });
    await sync('Ana');
    // Without the number, the second sync can find the person only by the name that the terminal
    // holds. If that didn't match the long name of the user, a second entry would appear beside
    // 1001.
    change('Ana', { device_employee_no: null });
    await sync('Ana');
    for (const door of doors) {
      expect(Object.keys(door.state.persons)).toEqual(['1001']);
      expect(door.wouldAdmit('1001')).toBe(true);
    }
    expect(row('Ana')).toMatchObject({ device_employee_no: '1001', access_control_reason_code: null });
  },
);

describe('a member with a number', () => {
  // The door has the person under the number of the row or under another one, 1200. In both cases
  // the face counts as a credential: numOfFP is 1 although there is no fingerprint, and the status
  // stays ACTIVE instead of dropping to REGISTERED.
  test.each(['1001', '1200'])('who enters by a face under %s needs no fingerprint', async (number) => {
    const { addMember, doors, sync, row } = await openBranch();
    addMember('Ana', { number: '1001', held: null, access_control_status: 'ACTIVE' });
    for (const door of doors) {
      door.putPerson(number, 'Ana Nunez');
      door.set({ faces: [number] });
    }
    expect(await sync('Ana')).toMatchObject({ data: { summary: { results: [{ numOfFP: 1 }, { numOfFP: 1 }] } } });
    expect(row('Ana').access_control_status).toBe('ACTIVE');
    // The faces must still be under the number where they were, since a delete and a new add would
    // lose them.
    for (const { state } of doors) expect(state.faces).toEqual([number]);
  });

  // The first door still has the window of May and the second has nobody. One sync has to update
  // the one and add to the other, and keep 1005 on both.
  test('is added again under it where the terminal has lost them', async () => {
    const { addMember, doors, sync, windows } = await openBranch();
    addMember('Ana', { number: '1005', held: '2026-05-01..2026-05-31' });
    delete doors[1].state.persons['1005'];
    await sync('Ana');
    expect(windows('1005')).toEqual([JUNE, JUNE]);
  });

  test('gets a free one on every door when somebody else turns out to have theirs', async () => {
    const { addMember, doors, sync, row, windows } = await openBranch();
    addMember('Ana', { number: '1005', held: null });
    // Somebody takes 1005 on the second door just before the add arrives, after the sync has had
    // its chance to look. The member then changes to 1006 on both doors, because a row holds one
    // number for the whole branch.
    doors[1].next({ match: 'UserInfo/Record', before: () => doors[1].putPerson('1005', 'Otro') });
    await sync('Ana');
    expect([row('Ana').device_employee_no, windows('1006')]).toEqual(['1006', [JUNE, JUNE]]);
    expect(doors[1].state.persons['1005']!.name).toBe('Otro');
  });

  // A refused update doesn't mean that the person is absent. Falling back to an add would hide the
  // real reason, so no add may leave.
  test('whose update the terminal refuses is reported, not added', async () => {
    const { addMember, doors, sync, row } = await openBranch();
    addMember('Ana', { number: '1005' });
    doors[0].next({ match: 'UserInfo/Modify', answer: { status: 400, body: {} } });
    await sync('Ana');
    expect(row('Ana').access_control_reason_message).toBe('El terminal rechazó los datos del socio.');
    expect(callsTo(doors[0], 'UserInfo/Record')).toBe(0);
  });
});

describe('terminals that are off', () => {
  test('do not stop the others, and get the member when they are back', async () => {
    const { addMember, doors, sync, sweep, row, windows, queued } = await openBranch();
    addMember('Ana');
    doors[0].set({ on: false });
    // One door that took the member is enough for success. The row is REGISTERED but keeps the
    // reason of the other door, and the member waits in the queue.
    expect(await sync('Ana')).toMatchObject({ success: true, data: { summary: { successCount: 1, failedCount: 1 } } });
    expect(row('Ana')).toMatchObject({
      access_control_status: 'REGISTERED',
      access_control_reason_code: 'DEVICE_OFFLINE',
      access_control_reason_message: 'El terminal no respondió.',
    });
    // The door is still off: a failed retry must leave the member queued.
    await sweep();
    expect(await queued()).toEqual(['Ana']);

    doors[0].set({ on: true });
    // Now both doors have the window, so the queue is empty and the reason is cleared.
    await sweep();
    expect([windows('1001'), await queued(), row('Ana').access_control_reason_code]).toEqual([[JUNE, JUNE], [], null]);
  });

  test('cause no upload at each retry that fails in the same way', async () => {
    const { addMember, doors, sync, sweep, clock, row } = await openBranch();
    addMember('Ana');
    doors[0].set({ on: false });
    await sync('Ana');
    const afterFirstTry = row('Ana');
    // A minute later, any new time stamp would differ from the old one. Comparing the whole row
    // therefore also catches a write that changes nothing but updated_at.
    clock.set(clock.now() + 60_000);
    await sweep();
    expect([callsTo(doors[1], 'Modify'), row('Ana')]).toEqual([1, afterFirstTry]);
  });

  // Without a single success the result is an error and the status is ERROR, yet the lines of the
  // terminals still come along in data and the retry is queued.
  test('fail the sync when they are all, with the reasons in its lines', async () => {
    const { addMember, doors, sync, row, queued } = await openBranch();
    addMember('Ana');
    for (const door of doors) door.set({ on: false });
    const line = {
      errorCode: 'DEVICE_OFFLINE',
      errorMessage: expect.stringContaining('"Entrada" no responde en 192.168.1.201:80'),
    };
    expect(await sync('Ana')).toMatchObject({
      error: { code: 'SYNC_FAILED' },
      data: { summary: { results: [line, {}] } },
    });
    expect([row('Ana').access_control_status, await queued()]).toEqual(['ERROR', ['Ana']]);
  });
});

// These refusals come before the first request to a door. The row must stay equal column by
// column, the number included, and there is no retry, as it would meet the same facts again.
test.each([
  ['MEMBERSHIP_NOT_ACTIVE', membership('EXPIRED', '2026-05-01..2026-05-31')],
  ['MISSING_MEMBERSHIP_DATES', membership('ACTIVE', null)],
  ['NO_ACTIVE_DEVICES', { preferred_branch_id: 'norte' }],
  ['MEMBER_NOT_FOUND', { deleted_at: '2026-06-01T00:00:00Z' }],
])('%s touches no terminal, writes nothing and queues no retry', async (code, columns) => {
  const { addMember, doors, sync, row, queued } = await openBranch();
  addMember('Ana', { number: '1001', ...columns });
  const before = row('Ana');
  expect(await sync('Ana')).toMatchObject({ error: { code } });
  expect([row('Ana'), doors[0].requests, await queued()]).toEqual([before, [], []]);
});

describe('a frozen member', () => {
  const frozen = { number: '1001', membership_status: 'FROZEN' };

  // On the first door the window becomes the one that admits nobody, and the person stays with
  // their fingerprints. The second door doesn't know them: that counts as a success too, which
  // makes two, and no entry is created just to be refused.
  test('is refused where known, keeps the fingerprints, and is not added elsewhere', async () => {
    const { addMember, doors, sync, row, windows } = await openBranch();
    addMember('Ana', frozen);
    doors[0].state.fingerprints['1001'] = { 1: 'AAAA' };
    delete doors[1].state.persons['1001'];
    expect(await sync('Ana')).toMatchObject({ data: { status: 'REGISTERED', summary: { successCount: 2 } } });
    expect([windows('1001'), doors[0].state.fingerprints['1001']]).toEqual([[SENTINEL, undefined], { 1: 'AAAA' }]);
    expect(row('Ana').access_control_reason_code).toBe('MEMBERSHIP_PAUSED');

    // Now neither door has the person. There is nothing left to cut, so the sync succeeds with
    // NOT_SYNCED.
    delete doors[0].state.persons['1001'];
    expect(await sync('Ana')).toMatchObject({ success: true, data: { status: 'NOT_SYNCED' } });
  });

  // Both rows point to the same entry on the doors, so cutting Ana would shut out Beto, who is
  // active. The rule has to hold for the sync of the branch and for that of a single terminal.
  test('is not cut when another member has their number', async () => {
    const { addMember, doors, sync, ask, row, windows } = await openBranch();
    addMember('Ana', frozen);
    addMember('Beto', { number: '1001' });
    await sync('Ana');
    const alone = await ask('db:access-control:sync-member-to-device', 'Ana', doors[0].device.id);
    expect(alone).toMatchObject({ error: { code: 'EMPLOYEE_NO_SHARED' } });
    expect([windows('1001'), row('Ana').access_control_reason_code]).toEqual([[JUNE, JUNE], 'EMPLOYEE_NO_SHARED']);
  });

  test('is not cut while the sale that renews them is on its way', async () => {
    const { addMember, sync, windows } = await openBranch();
    addMember('Ana', frozen);
    const days = '2026-06-15..2026-07-14';
    await sync('Ana', soldDays('sale', days));
    // The row still says FROZEN, because the sale hasn't reached the replica. A sync without the
    // sold days must stop with an error here; a cut would take away the days just paid for.
    expect(await sync('Ana')).toMatchObject({ error: { code: 'MEMBERSHIP_NOT_ACTIVE' } });
    expect(windows('1001')).toEqual([days, days]);
  });
});

// Today is 15 June 2026. An open employment reaches a year ahead, to 15 June 2027, and one with an
// end stops there. A membership that covers today decides the window, even on its last day, while
// one that starts tomorrow doesn't count yet. An end that can't be read gives no window, and
// nobody is added.
test.each([
  ['an open employment', membership('EXPIRED', null), {}, '2026-01-10..2027-06-15'],
  ['an employment with an end', membership('FROZEN', JUNE), { end_date: '2026-08-31' }, '2026-01-10..2026-08-31'],
  ['a membership that starts tomorrow', membership('ACTIVE', '2026-06-16..2026-07-15'), {}, '2026-01-10..2027-06-15'],
  ['a membership that ends today', membership('ACTIVE', '2026-05-16..2026-06-15'), {}, '2026-05-16..2026-06-15'],
  ['an end that is no date', membership('EXPIRED', null), { end_date: '31/06/2026' }, undefined],
])('staff with %s', async (_, member, employment, days) => {
  const { addMember, employ, sync, windows } = await openBranch();
  addMember('Ana', member);
  employ('Ana', employment);
  await sync('Ana');
  expect(windows('1001')).toEqual([days, days]);
});

describe('a repair asked for by the door', () => {
  // The second call comes 20 seconds after the first and sends nothing. The third comes at 70
  // seconds, past the minute, and runs: the first door then counts two updates.
  test('runs once a minute, and is queued when a terminal fails it', async () => {
    const { addMember, access, doors, clock, queued } = await openBranch();
    addMember('Ana', { number: '1001' });
    await access.repararCredencialAhora('Ana', 'fuera de vigencia');
    await clock.advance(20_000);
    await access.repararCredencialAhora('Ana', 'fuera de vigencia');
    expect([callsTo(doors[0], 'Modify'), await queued()]).toEqual([1, []]);

    await clock.advance(50_000);
    // The repair reaches the first door and fails on this one, which is enough to put Ana in the
    // queue.
    doors[1].set({ on: false });
    await access.repararCredencialAhora('Ana', 'fuera de vigencia');
    expect([callsTo(doors[0], 'Modify'), await queued()]).toEqual([2, ['Ana']]);
  });

  // The replica still has the days from before the sale, and the repair gets no days from its
  // caller. It must use those of the pending sale when it adds the person again, and the sweep
  // after it must not bring the older ones back.
  test('writes the days of a pending sale, not the older ones of the replica', async () => {
    const { addMember, access, doors, sync, sweep, putSale, windows } = await openBranch();
    addMember('Ana', { number: '1001' });
    putSale('sale');
    const days = '2026-06-01..2026-07-30';
    await sync('Ana', soldDays('sale', days));
    delete doors[0].state.persons['1001'];
    await access.repararCredencialAhora('Ana', 'su credencial no existe en el terminal');
    await sweep();
    expect(windows('1001')).toEqual([days, days]);
  });
});
