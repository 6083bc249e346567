/** Terminals that held people before the gym used this program, each under its own numbers. */
import { describe, expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import type { SqlRow } from '@main/bridge/types/db.types';
import type { FingerprintUpload } from '@main/bridge/types/fingerprint.types';
import { holderOf } from '../../../service/devices/terminal/person-routes';
import type { SimulatedTerminal } from '../../../service/devices/terminal/simulated-terminal';
import { findMemberByEmployeeNo } from '../door/access-member';
import { createTerminalSignals } from '../door/terminal-signals';
import { createFingerprintUpload } from '../fingerprint/fingerprint-upload';
import { type Branch, callsTo, JUNE, membership, openBranch } from './testing/branch-with-doors';

/**
 * Over for months on the 15 June of these tests, so nobody with it may pass a door.
 */
const EXPIRED = membership('EXPIRED', '2026-03-01..2026-03-31');

/** The finger "id" on a door: whether it opens, and whose entry the desk takes it for. */
async function pass({ access, context }: Branch, door: SimulatedTerminal & Branch['doors'][number], id: string) {
  // The number under which the finger is stored goes two ways: to the desk's search for the member
  // and to the door's own decision. The two can disagree: "opens as nobody" is a door that admits
  // somebody whom the desk can't name.
  const number = holderOf(door.state, id);
  if (number === undefined) return 'no finger';
  const member = await findMemberByEmployeeNo(context.replica, access, number, door.device);
  return `${door.wouldAdmit(number) ? 'opens' : 'refused'} as ${member?.id ?? 'nobody'}`;
}

/**
 * The finger hangs on the number, not on the name. The default name has no accents, while
 * `addMember` stores "Núñez", so a match by name has to bridge that difference.
 */
function enrol(door: SimulatedTerminal, number: number, id: string, name = `${id} Nunez`): void {
  door.putPerson(String(number), name);
  door.state.fingerprints[number] = { 1: id };
}

test('after an import, everybody passes as themselves at both doors, and only who has paid', async () => {
  const branch = await openBranch();
  const { addMember, doors, clock, sweep } = branch;
  // The variable allows a run with a larger import than the usual 60.
  const count = Number(process.env.IMPORTED ?? 60);
  const ids = Array.from({ length: count }, (_, index) => `Socio${index}`);
  // Indexes 0, 5, 10 and so on: 12 of 60.
  const isExpired = (index: number) => index % 5 === 0;
  for (const [index, id] of ids.entries()) {
    addMember(id, isExpired(index) ? EXPIRED : {});
    enrol(doors[0], 1001 + index, id);
    // The second door has the same people under shuffled numbers: with 60, index 0 gets 1004 and
    // index 1 gets 1011. Each number is given once because 7 and 60 share no factor; a count
    // divisible by 7 would put several people on one number.
    enrol(doors[1], 1001 + ((index * 7 + 3) % count), id);
  }
  // Number 1061 with a count of 60, the first one after the import. No member has this name.
  enrol(doors[1], 1001 + count, 'Extraño', 'Un Extrano');
  addMember('Nueva');
  // She is written before the first sweep, so her number is chosen while nobody of the import has
  // been recognised yet.
  await branch.sync('Nueva');

  // The number of sweeps grows with the import: for 60 people the limit is 8.8, which makes nine
  // rounds.
  for (let scan = 0; scan < 4 + (count / 50) * 4; scan++) {
    await sweep();
    await clock.advance(31 * MINUTE_MS);
  }
  for (const door of doors)
    for (const [index, id] of ids.entries())
      expect(await pass(branch, door, id)).toBe(`${isExpired(index) ? 'refused' : 'opens'} as ${id}`);
  // The stranger keeps the way in that the terminal gave, but is not taken for a member.
  expect(await pass(branch, doors[1], 'Extraño')).toBe('opens as nobody');
  // Nothing may be left waiting once everybody has been written.
  expect(await branch.queued()).toEqual([]);
});

test('a second terminal from elsewhere gives nobody there the name of a member, and its members get in by a new finger', async () => {
  const branch = await openBranch();
  const { addMember, doors, clock, sweep, row } = branch;
  const [first, second] = doors;
  addMember('Ana', { number: '1001' });
  // `held` gives her the window of March on the doors as well, so that the terminal and her
  // membership agree that she is expired.
  addMember('Vencida', { number: '1002', ...EXPIRED, held: '2026-03-01..2026-03-31' });
  first.state.fingerprints['1001'] = { 1: 'Ana' };
  // `addMember` has put both members on both doors. Enrolling under the same numbers puts Luis and
  // Eva in their place at the second one, so 1001 and 1002 mean different people from door to
  // door.
  for (const [number, name] of [
    [1001, 'Luis Mora'],
    [1002, 'Eva Mora'],
  ] as const)
    enrol(second, number, name, name);
  for (let scan = 0; scan < 2; scan++) {
    await sweep();
    await clock.advance(31 * MINUTE_MS);
  }
  expect(await pass(branch, second, 'Luis Mora')).toBe('opens as nobody');
  expect(await pass(branch, second, 'Eva Mora')).toBe('opens as nobody');
  expect(await pass(branch, first, 'Ana')).toBe('opens as Ana');
  // Her number is read from the row and not written as 1001, because Luis has that one at the
  // second door. Whatever it is now, both doors must admit it, so that a new finger will work
  // there.
  for (const door of doors) expect(door.wouldAdmit(String(row('Ana').device_employee_no))).toBe(true);
});

// `held` is what both doors have, and the result is about the finger of number 7. A name counts
// for more than a number: in the case of the relative, 7 is held as "Ana Ruiz", the member with
// number 7 is now called Ana Ruiz Mora, and b is called Ana Ruiz, so the finger passes as b. Where
// two people fit equally well, it must pass as nobody.
test.each<[string, { held: [number, string][]; members: Record<string, SqlRow & { name: string }> }, string]>([
  ['one entry', { held: [[7, 'ANA RUIZ']], members: { a: { name: 'Ana Ruiz' } } }, 'opens as a'],
  ['another name', { held: [[7, 'Ana Ruiz']], members: { a: { name: 'Ana Rivas' } } }, 'opens as nobody'],
  [
    'two entries',
    {
      held: [
        [7, 'Ana Ruiz'],
        [8, 'Ana Ruiz'],
      ],
      members: { a: { name: 'Ana Ruiz' } },
    },
    'opens as nobody',
  ],
  [
    'two members',
    { held: [[7, 'Ana Ruiz']], members: { a: { name: 'Ana Ruiz' }, b: { name: 'Ana Ruiz' } } },
    'opens as nobody',
  ],
  [
    'a corrected name',
    { held: [[7, 'Ana Ruis']], members: { a: { name: 'Ana Ruiz Mora', device_employee_no: '7' } } },
    'opens as a',
  ],
  [
    'a corrected name that is now a relative',
    {
      held: [
        [7, 'Ana Ruiz'],
        [8, 'Ana Ruiz Mora'],
      ],
      members: {
        a: { name: 'Ana Ruiz Mora', device_employee_no: '7' },
        b: { name: 'Ana Ruiz', device_employee_no: '8' },
      },
    },
    'opens as b',
  ],
  [
    'the name of a relative who has a new number since, while the member is there too',
    {
      held: [
        [7, 'Ana Ruiz'],
        [8, 'Ana Ruiz Mora'],
        [9, 'Ana Ruiz'],
      ],
      members: {
        a: { name: 'Ana Ruiz Mora', device_employee_no: '7' },
        b: { name: 'Ana Ruiz', device_employee_no: '9' },
      },
    },
    'opens as nobody',
  ],
  [
    'a namesake with an entry of her own',
    {
      held: [
        [7, 'Ana Ruiz'],
        [8, 'Ana Ruiz'],
      ],
      members: {
        a: { name: 'Ana Ruiz Mora', device_employee_no: '7' },
        b: { name: 'Ana Ruiz', device_employee_no: '8' },
      },
    },
    'opens as a',
  ],
  ['an expired member', { held: [[7, 'Ana Ruiz']], members: { a: { name: 'Ana Ruiz', ...EXPIRED } } }, 'refused as a'],
  [
    'a frozen member',
    { held: [[7, 'Ana Ruiz']], members: { a: { name: 'Ana Ruiz', membership_status: 'FROZEN' } } },
    'refused as a',
  ],
])('the finger of number 7, with %s', async (_, { held, members }, expected) => {
  const branch = await openBranch();
  const { addMember, memory, doors, clock, sweep } = branch;
  for (const [id, { name, ...columns }] of Object.entries(members)) {
    // This names the user after the id, so the name of the case has to be put afterwards.
    addMember(id, columns);
    // The first word is the name and the rest the surname: "Ana Ruiz Mora" becomes "Ana" and "Ruiz
    // Mora".
    const [first, ...rest] = name.split(' ');
    memory.put('USERS', { id: `user-${id}`, name: first!, last_name: rest.join(' ') });
  }
  // Each number gets a finger of its own, called after it, so the result shows whose entry was
  // recognised.
  for (const door of doors) for (const [number, name] of held) enrol(door, number, `finger ${number}`, name);
  for (let scan = 0; scan < 3; scan++) {
    await sweep();
    await clock.advance(31 * MINUTE_MS);
  }
  for (const door of doors) expect(await pass(branch, door, 'finger 7')).toBe(expected);
});

// All four have no window that ends, so the terminal alone would admit them. What decides is
// whether the program knows that a way in has ended: by dates, by a refund or by the state of the
// account. The owner has none of these and must stay admitted.
test.each<[string, SqlRow, isAdmitted: boolean]>([
  ['whose membership is over', EXPIRED, false],
  ['who has never had a membership here, as the owner', membership('PENDING', null), true],
  ['who got the money back', { ...membership('EXPIRED', null), id: 'Refunded' }, false],
  ['whose account is suspended', { ...membership('PENDING', null), status: 'SUSPENDED' }, false],
])('an entry without a limit, of somebody %s', async (_, { id = 'Ana', ...columns }, isAdmitted) => {
  const { addMember, doors, putPeriod, sweep } = await openBranch();
  addMember(String(id), columns);
  // The period belongs to the user of "Refunded", so it has an effect in that case alone; in the
  // others the member is called Ana.
  putPeriod('Refunded', 'sale', 'CANCELLED', '2026-06-30');
  // With `enable` off the entry has no limit and its days of 2020 don't count. If they did, the
  // owner would be refused for the wrong reason.
  for (const door of doors) door.putPerson('7', `${id} Nunez`, '2020-01-01', '2020-01-01').Valid.enable = false;
  await sweep();
  for (const door of doors) expect(door.wouldAdmit('7')).toBe(isAdmitted);
});

// Two members end up with the name Ana Núñez, one active with number 1001 and one expired without
// a number. Entry 7 has that name too, and closing it as the expired one's would shut out whoever
// uses the face.
test("a member who enters by a face that the terminals came with isn't taken for an expired namesake", async () => {
  const { addMember, doors, memory, sweep } = await openBranch();
  addMember('Ana', { number: '1001' });
  addMember('Tocaya', EXPIRED);
  // Replaces the user that `addMember` has just put, which makes her a namesake.
  memory.put('USERS', { id: 'user-Tocaya', name: 'Ana', last_name: 'Núñez' });
  for (const door of doors) {
    door.putPerson('7', 'Ana Nunez');
    // The face marks the entry as one that somebody uses, though it has no finger.
    door.set({ faces: ['7'] });
  }
  await sweep();
  for (const door of doors) expect(door.wouldAdmit('7')).toBe(true);
});

test('somebody who was expired at the import and has just paid at another desk is not shut out of a full terminal', async () => {
  const branch = await openBranch();
  // The membership known here ended on 31 March 2025, while the doors already have a window from
  // 14 June 2026. That begins after the last known day and within the last seven days, so it is
  // taken for a sale still on its way and isn't overwritten.
  branch.addMember('Ana', membership('EXPIRED', '2025-03-01..2025-03-31'));
  for (const door of branch.doors) {
    enrol(door, 7, 'Ana');
    door.putPerson('7', 'Ana Nunez', '2026-06-14', '2026-07-13');
    // The one place is taken by entry 7, so she can't be given a second entry under a new number.
    // Losing this one would leave her outside.
    door.set({ maxPersons: 1 });
  }
  await branch.sweep();
  expect(await pass(branch, branch.doors[0], 'Ana')).toBe('opens as Ana');
});

test('expired members, found while one door was off, are refused there too, and share no number', async () => {
  const branch = await openBranch();
  const { addMember, doors, clock, sweep, row } = branch;
  for (const id of ['Ana', 'Beto', 'Caro']) addMember(id, EXPIRED);
  // Number 7 is Ana at the first door and Caro at the second, while Beto has 8 at both. A number
  // learnt from the first door must not be applied blindly to the other.
  for (const [number, id] of [
    [7, 'Ana'],
    [8, 'Beto'],
  ] as const)
    enrol(doors[0], number, id);
  for (const [number, id] of [
    [7, 'Caro'],
    [8, 'Beto'],
  ] as const)
    enrol(doors[1], number, id);
  doors[1].set({ on: false });
  // The first sweep sees only the first door, and the next two see both. What was concluded about
  // 7 without the second door must not carry over to Caro.
  for (const on of [false, true, true]) {
    doors[1].set({ on });
    await sweep();
    await clock.advance(31 * MINUTE_MS);
  }
  expect(await pass(branch, doors[0], 'Ana')).toBe('refused as Ana');
  expect(await pass(branch, doors[1], 'Caro')).toBe('refused as Caro');
  for (const door of doors) expect(await pass(branch, door, 'Beto')).toBe('refused as Beto');
  // With one number for both, a window written for one of them would also open the door to the
  // other.
  expect(row('Caro').device_employee_no).not.toBe(row('Ana').device_employee_no);

  const signals = createTerminalSignals(branch.context, branch);
  // An upload for Ana has to reach her own entry. If it went to 7 at the second door, Caro's
  // finger there would be affected.
  await createFingerprintUpload(branch.context, { ...branch, signals, memberAccess: branch.access })('Ana', 'Index', 1);
  expect(await pass(branch, doors[1], 'Caro')).toBe('refused as Caro');
});

test('a full terminal still gets the windows of those whom it holds under former numbers', async () => {
  const branch = await openBranch();
  const { addMember, doors, sync, windows } = branch;
  addMember('Ana', { number: '1001' });
  // `addMember` had put her on both doors. Taking 1001 away here leaves 1200 as her one entry at
  // this door.
  delete doors[1].state.persons['1001'];
  enrol(doors[1], 1200, 'Ana');
  // From now on no entry for 1001 can be added here, so the sync can only succeed by way of the
  // entry that exists.
  doors[1].set({ full: true });
  expect(await sync('Ana')).toMatchObject({ data: { summary: { failedCount: 0 } } });
  // Index 1 is the second door. The entry was made without these days, so they must come from the
  // sync.
  expect(windows('1200')[1]).toBe(JUNE);
});

// Besides her own 1002, each door has 7 with a finger and 1001 without one, all with her name. If
// 1001 has exactly the days of her membership it is taken for hers, and 7 can still be recognised.
// With other days two people may be meant, and the finger stays with nobody.
test.each([
  ['with the days of the membership, as another desk has just added it, is passed over', JUNE, 'opens as Ana'],
  ['with other days may be somebody else', '2026-01-01..2030-12-31', 'opens as nobody'],
])('a second entry without a finger, %s', async (_, days, expected) => {
  const branch = await openBranch();
  branch.addMember('Ana', { number: '1002' });
  for (const door of branch.doors) {
    enrol(door, 7, 'Ana');
    door.putPerson('1001', 'Ana Nunez', ...days.split('..'));
  }
  await branch.sweep();
  for (const door of branch.doors) expect(await pass(branch, door, 'Ana')).toBe(expected);
});

test('an employee enters by a finger that the terminals came with, until the last day of work', async () => {
  const branch = await openBranch();
  // No membership opens for her: it is over and has no dates. Whether she gets in depends on the
  // employment alone.
  branch.addMember('Ana', membership('EXPIRED', null));
  for (const door of branch.doors) enrol(door, 7, 'Ana');
  // Today is 15 June. A last day of today still counts, and yesterday's doesn't.
  for (const [lastDay, expected] of [
    [null, 'opens as Ana'],
    ['2026-06-15', 'opens as Ana'],
    ['2026-06-14', 'refused as Ana'],
  ] as const) {
    branch.employ('Ana', { end_date: lastDay });
    await branch.sweep();
    for (const door of branch.doors) expect(await pass(branch, door, 'Ana')).toBe(expected);
    // The rounds begin at 20:00, 20:31 and 21:02, all on 15 June, so only the last day of work
    // changes between them.
    await branch.clock.advance(31 * MINUTE_MS);
  }
});

test('a member whom another desk gave a new number and a new finger has no way in under the old number', async () => {
  const branch = await openBranch();
  const { addMember, change, clock, doors, sweep } = branch;
  addMember('Ana', { number: '1001' });
  for (const door of doors) door.state.fingerprints['1001'] = { 1: 'Ana' };
  await sweep();
  // Only the row changes here, as when another desk has written it; this desk isn't told.
  change('Ana', { device_employee_no: '1002' });
  // The other desk's work on the doors: a second entry with her name and a finger of its own. The
  // old entry with its finger is still there.
  for (const door of doors) enrol(door, 1002, 'Index', 'Ana Nunez');
  for (let scan = 0; scan < 2; scan++) {
    await clock.advance(31 * MINUTE_MS);
    await sweep();
  }
  // The old entry must be gone altogether and not just have its window closed.
  for (const door of doors) expect(Object.keys(door.state.persons)).toEqual(['1002']);
});

test('of two members with one number, the one whom the doors hold stays known when the other is written', async () => {
  const branch = await openBranch();
  branch.addMember('Ana', { number: '1001' });
  for (const door of branch.doors) door.state.fingerprints['1001'] = { 1: 'Ana' };
  // The number is given as a column and not as `number`, so Beto has it in his row while the doors
  // still have only Ana under it.
  branch.addMember('Beto', { device_employee_no: '1001' });
  await branch.sync('Beto');
  // Writing Beto must neither replace Ana's entry nor make the desk take her finger for his.
  for (const door of branch.doors) expect(await pass(branch, door, 'Ana')).toBe('opens as Ana');
});

test('whoever gets another name keeps the number and the finger, also at a door that was off', async () => {
  const branch = await openBranch();
  const { addMember, change, clock, doors, memory, sweep, sync } = branch;
  // The ids stay as they are, and only the names of the users change, so `pass` can go on asking
  // for the same members.
  const renamed = { Lupita: 'Guadalupe', Lila: 'Ofelia', Fer: 'Ximena' };
  const finger = (number: string, id: string) => doors.forEach((door) => (door.state.fingerprints[number] = { 1: id }));
  addMember('Lupita', { number: '1001' });
  addMember('Lila', { number: '1002', ...EXPIRED, held: '2026-03-01..2026-03-31' });
  await sweep();
  // Fer comes without a number and gets one from the sync. The next line counts on it being 1003,
  // the third in the order of `renamed`.
  addMember('Fer');
  await sync('Fer');
  Object.keys(renamed).forEach((id, index) => finger(String(1001 + index), id));

  // The second door misses the new names, Lila's payment and the syncs, and has to catch up on all
  // of it later.
  doors[1].set({ on: false });
  for (const [id, name] of Object.entries(renamed)) memory.put('USERS', { id: `user-${id}`, name, last_name: 'Núñez' });
  change('Lila', membership('ACTIVE', JUNE));
  for (const id of Object.keys(renamed)) await sync(id);
  doors[1].set({ on: true });
  // No sync follows, so the sweep has to notice by itself that Lupita is frozen.
  change('Lupita', { membership_status: 'FROZEN' });
  // Nothing in memory survives this, so what the program must still know about the former names
  // has to come from its files.
  const restarted = branch.restart();
  for (let scan = 0; scan < 2; scan++) {
    await restarted.sweep();
    await clock.advance(31 * MINUTE_MS);
  }
  for (const door of doors) {
    // A member not recognised under the new name would have been given a further number here.
    expect(Object.keys(door.state.persons)).toEqual(['1001', '1002', '1003']);
    // The services of the restarted program take the place of the first ones, while the doors and
    // the database stay the same.
    expect(await pass({ ...branch, ...restarted }, door, 'Lupita')).toBe('refused as Lupita');
    expect(await pass({ ...branch, ...restarted }, door, 'Lila')).toBe('opens as Lila');
    expect(await pass({ ...branch, ...restarted }, door, 'Fer')).toBe('opens as Fer');
  }
});

test.each([
  ['who pays at a third one', {}, 'opens as Lupita'],
  ['who is expired, and then pays at a third one', EXPIRED, 'opens as Lupita'],
  ['an employee, whom a third one takes off the doors', EXPIRED, 'no finger'],
])('a computer that never saw the former name renames somebody %s', async (_, paid, expected) => {
  const branch = await openBranch();
  const { addMember, change, doors, employ, memory, openDesk } = branch;
  // The expected result also chooses the course of the test: the employee is dismissed at the end,
  // and the others pay.
  const isStaff = expected === 'no finger';
  addMember('Lupita', { number: '1001', ...paid });
  for (const door of doors) door.state.fingerprints['1001'] = { 1: 'Lupita' };
  if (isStaff) employ('Lupita');

  // Each desk has its own folder, so neither knows which names the other has written on the
  // terminals. The members and the doors are shared.
  const desks = [openDesk(), openDesk()] as const;
  let former = 'Lupita';
  // The first one doesn't see what the second one has written.
  for (const [desk, name] of [
    [desks[0], 'Guadalupe'],
    [desks[1], 'Carmen'],
    [desks[0], 'Sofía'],
  ] as const) {
    memory.put('USERS', { id: 'user-Lupita', name, last_name: 'Núñez' });
    // The desk is told the name that was valid until now, which for the third renaming is one that
    // the other desk has written.
    await desk.ask('db:access-control:enqueue-resync', ['Lupita'], `${former} Núñez`);
    await desk.sweep();
    expect(await desk.queued()).toEqual([]);
    former = name;
  }

  // It starts with no notes at all and finds only the latest name, both in the database and on the
  // doors.
  const third = openDesk();
  if (isStaff) employ('Lupita', { is_active: 0 });
  else change('Lupita', membership('ACTIVE', JUNE));
  await third.sync('Lupita');
  await third.sweep();
  for (const door of doors) {
    expect(await pass({ ...branch, ...third }, door, 'Lupita')).toBe(expected);
    // For the member there must be one entry and no second number; for the former employee none
    // may remain.
    expect(Object.keys(door.state.persons)).toEqual(isStaff ? [] : ['1001']);
  }
});

test('whoever gets a second number from a computer without the new name stays known by the finger', async () => {
  const branch = await openBranch();
  const { addMember, ask, doors, memory, openDesk, row, sweep } = branch;
  // Changes the database alone, so a desk learns of it only when it is asked to sync again.
  const rename = (name: string) => memory.put('USERS', { id: 'user-Lupita', name, last_name: 'Núñez' });
  addMember('Lupita', { number: '1001' });
  for (const door of doors) door.state.fingerprints['1001'] = { 1: 'Lupita' };
  rename('Guadalupe');
  await ask('db:access-control:enqueue-resync', ['Lupita'], 'Lupita Núñez');
  await sweep();

  // The database is shared, so the former name is put back while the other desk works. That is how
  // a computer without the new name is imitated.
  rename('Lupita');
  await openDesk().sync('Lupita');
  rename('Guadalupe');
  // That desk found "Guadalupe" under 1001, didn't take her for Lupita and gave out the next
  // number.
  expect(row('Lupita').device_employee_no).toBe('1002');
  // The finger is still under 1001, while the row says 1002. The first desk has to remember whose
  // entry that is.
  for (const door of doors) expect(await pass(branch, door, 'Lupita')).toBe('opens as Lupita');
});

test('a name that was changed where nothing tells the terminals reaches them with the next comparison, once', async () => {
  const { addMember, clock, doors, memory, sweep } = await openBranch();
  addMember('Lupita', { number: '1001' });
  await sweep();
  memory.put('USERS', { id: 'user-Lupita', name: 'Guadalupe', last_name: 'Núñez' });
  // The first sweep writes the name, and the second must find nothing left to do, or each
  // comparison would write again.
  for (let scan = 0; scan < 2; scan++) {
    await clock.advance(31 * MINUTE_MS);
    await sweep();
  }
  for (const door of doors) {
    expect(door.state.persons['1001']!.name).toBe('Guadalupe Nunez');
    // Counts over the whole test, so a needless change by the very first sweep would show as well.
    expect(callsTo(door, 'Modify')).toBe(1);
  }
});

describe('a member whom one door holds under another number', () => {
  /** Ana is 1001 at both doors, but her finger is stored as 1200 at the second. */
  async function openWithFormerNumber() {
    const branch = await openBranch();
    const { access, addMember, context, doors, registry, clients } = branch;
    const [first, second] = doors;
    addMember('Ana', { number: '1001' });
    first.state.fingerprints['1001'] = { 1: 'Ana' };
    // Without this the second door would keep the entry that `addMember` made, and the sync below
    // would have nothing to add.
    delete second.state.persons['1001'];
    enrol(second, 1200, 'Ana');
    const signals = createTerminalSignals(context, { registry });
    const upload = createFingerprintUpload(context, { registry, clients, signals, memberAccess: access });
    // Adds 1001 at the second door again, next to 1200, where the finger is. The tests start from
    // these two entries.
    await branch.sync('Ana');
    return {
      ...branch,
      second,
      // A function, because the entries change in the course of a test.
      numbers: () => Object.keys(second.state.persons),
      passAtBoth: (finger = 'Ana') => Promise.all(doors.map((door) => pass(branch, door, finger))),
      upload: async (finger: string) =>
        ((await upload('Ana', finger, 2)) as { data: FingerprintUpload }).data.results.map(({ success }) => success),
    };
  }

  test('has one number, passes as herself, and is refused at both doors once she is frozen', async () => {
    const { change, numbers, passAtBoth, row, sync } = await openWithFormerNumber();
    // The entry 1200 has to stay: her only finger at that door is stored under it.
    expect([row('Ana').device_employee_no, numbers()]).toEqual(['1001', ['1001', '1200']]);
    expect(await passAtBoth()).toEqual(['opens as Ana', 'opens as Ana']);
    change('Ana', { membership_status: 'FROZEN' });
    await sync('Ana');
    // Closing 1001 alone wouldn't do, since at the second door her finger opens by way of 1200.
    expect(await passAtBoth()).toEqual(['refused as Ana', 'refused as Ana']);
  });

  test('keeps that finger until one is stored under her number, whenever the door goes off', async () => {
    const { clock, numbers, passAtBoth, restart, second, sweep, upload } = await openWithFormerNumber();
    second.set({ on: false });
    // The results come in the order of the doors: stored at the first, not at the second, which is
    // off.
    expect(await upload('Index')).toEqual([true, false]);
    second.set({ on: true });
    await sweep();
    // The second door never got the new finger, so the old one under 1200 must survive the sweep.
    expect(await passAtBoth()).toEqual(['opens as Ana', 'opens as Ana']);

    // It stores the finger and goes off before it can say so.
    second.next({ match: 'SetUp', before: () => second.set({ on: false }) });
    // The same answer as before, but now the finger is on the door. A failed upload therefore
    // doesn't prove that nothing was stored.
    expect(await upload('Index')).toEqual([true, false]);
    const restarted = restart();
    // The door is still off in this sweep, so the open question has to wait for the next one,
    // after the clock has advanced.
    await restarted.sweep();
    second.set({ on: true });
    await clock.advance(31 * MINUTE_MS);
    await restarted.sweep();
    // Now that "Index" is under 1001, the entry 1200 is no longer needed and must go; otherwise
    // she would keep a second way in.
    expect([numbers(), await passAtBoth('Index')]).toEqual([['1001'], ['opens as Ana', 'opens as Ana']]);
  });

  test('may register the same finger again: it stays where it is and opens', async () => {
    const { clock, passAtBoth, sweep, upload } = await openWithFormerNumber();
    // The second door has this finger under 1200 already. That must count as a success, although
    // nothing new goes under 1001.
    expect(await upload('Ana')).toEqual([true, true]);
    await sweep();
    await clock.advance(31 * MINUTE_MS);
    await sweep();
    expect(await passAtBoth()).toEqual(['opens as Ana', 'opens as Ana']);
  });
});
