/*
 * Runs members' removal from the terminals against simulated doors and checks both sides of it:
 * the persons left on each door and the member's row. Each test opens its own branch and shares
 * nothing with the others. Work starts from a request by hand, a sync of one member or a sweep,
 * while doors are switched off, given another password or told how to treat their next call. Two
 * rules recur: a number stays in the row while a door may still hold the member under it, and a
 * person who belongs to somebody else is left alone.
 */
import { describe, expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { terminalFailureText } from '@/common/rules/access/terminal-failure-text';
import { TERMINAL_PASSWORD } from '../../../service/devices/terminal/terminal-state';
import { type Branch, callsTo, JUNE, membership, openBranch, soldDays, windowOn } from './testing/branch-with-doors';

/**
 * What windows() gives once neither of the branch's two doors holds the number, with one entry for
 * each door.
 */
const GONE = [undefined, undefined];

describe('a removal by hand', () => {
  // The number is what a later attempt deletes by. Cleared after a partial removal, it would leave
  // the member on the remaining door with nothing to find them by.
  test('keeps the number until every door has taken the delete', async () => {
    const { addMember, doors, ask, row, windows } = await openBranch();
    const remove = () => ask('db:access-control:remove-member-from-devices', 'Ana');
    const failureText = async () => {
      const answer = await remove();
      return answer.success ? null : terminalFailureText(answer);
    };
    addMember('Ana', { number: '1001' });
    // With no door reachable the text says that none confirmed the removal. With both reachable
    // under a wrong password it names the credentials instead, so the two causes stay distinct.
    for (const door of doors) door.set({ on: false });
    expect(await failureText()).toMatch(/^Ningún terminal confirmó la baja/);
    for (const door of doors) door.set({ on: true, password: 'otra' });
    expect(await failureText()).toMatch(/^Credenciales inválidas/);

    // One door of two is enough for the answer to be a success, yet the row keeps 1001 because the
    // second door still holds it.
    doors[0].set({ password: TERMINAL_PASSWORD });
    expect(await remove()).toMatchObject({ success: true, data: { summary: { successCount: 1, totalDevices: 2 } } });
    expect(row('Ana').device_employee_no).toBe('1001');

    doors[1].set({ password: TERMINAL_PASSWORD });
    // The second door's answer to the delete gets lost, and the first door was emptied by the
    // previous attempt. Both still count, which gives a successCount of 2, so repeating a removal
    // does no harm.
    doors[1].next({ match: 'UserInfo/Delete', loseAnswer: true });
    expect(await remove()).toMatchObject({ data: { summary: { successCount: 2 } } });
    expect(windows('1001')).toEqual(GONE);
    expect(row('Ana')).toMatchObject({
      device_employee_no: null,
      device_person_id: null,
      access_control_status: 'NOT_SYNCED',
    });
    // With the number cleared there is nothing left to delete by. Eviction takes this same code to
    // mean that the member no longer qualifies, not that it failed.
    expect(await remove()).toMatchObject({ error: { code: 'NOT_REGISTERED' } });
  });
});

describe('a cancelled member', () => {
  const cancelled = { number: '1007', membership_status: 'CANCELLED' };

  // The two rows differ in the name that the other branch's door holds under 1007. Capitals and
  // accents don't keep it from matching; a different name leaves that person in place, and the row
  // keeps its number with a reason code.
  test.each([
    [
      'his own name',
      'ANA NÚÑEZ',
      false,
      { access_control_reason_code: 'MEMBERSHIP_CANCELLED', device_employee_no: null },
    ],
    [
      'another name',
      'Otra Persona',
      true,
      { access_control_reason_code: 'EMPLOYEE_NO_UNVERIFIED', device_employee_no: '1007' },
    ],
  ])('whose number is on a door of another branch with %s', async (_, name, staysThere, columns) => {
    const { addMember, addDoor, sync, row, windows } = await openBranch();
    addMember('Ana', cancelled);
    const other = await addDoor('norte');
    other.putPerson('1007', name);
    await sync('Ana');
    // The member's own two doors are emptied in both cases; the name decides about the other
    // branch's door alone.
    expect([windows('1007'), '1007' in other.state.persons]).toEqual([GONE, staysThere]);
    expect(row('Ana')).toMatchObject(columns);
  });

  test('whose account was deleted is known by the number alone, but only at the doors of their branch', async () => {
    const { memory, addMember, addDoor, sync, windows } = await openBranch();
    addMember('Ana', cancelled);
    // With both names null there is nothing to compare a door's person with. At the member's own
    // branch the number then suffices; elsewhere it could be anybody's, so that person stays.
    memory.put('USERS', { id: 'user-Ana', name: null, last_name: null });
    const other = await addDoor('norte');
    other.putPerson('1007', 'Otra Persona');
    await sync('Ana');
    expect([windows('1007'), '1007' in other.state.persons]).toEqual([GONE, true]);
  });

  test('stays queued for a door of their own branch, but not for one of another', async () => {
    const { addMember, addDoor, doors, access, sweep, row, queued } = await openBranch();
    addMember('Ana', cancelled);
    // One door of the member's branch and one of another branch are off. The first keeps the
    // member in the queue, and the status stays as it was.
    for (const door of [doors[1], await addDoor('norte')]) door.set({ on: false });
    await access.enqueue('Ana');
    await sweep();
    expect([await queued(), row('Ana').access_control_status]).toEqual([['Ana'], 'REGISTERED']);

    // The other branch's door is still off, but the queue empties. The row goes to INACTIVE and
    // keeps 1007, since that door may still hold it.
    doors[1].set({ on: true });
    await sweep();
    expect(await queued()).toEqual([]);
    expect(row('Ana')).toMatchObject({ access_control_status: 'INACTIVE', device_employee_no: '1007' });
  });

  test('is not deleted when another member has their number, or when they pay just before the delete', async () => {
    const { addMember, doors, access, sync, change, windows } = await openBranch();
    addMember('Ana', cancelled);
    // Beto has the number in his row but is on no door, so the row alone is enough to stop the
    // delete.
    addMember('Beto', { number: '1007', held: null });
    expect(await sync('Ana')).toMatchObject({ data: { errorCode: 'EMPLOYEE_NO_SHARED' } });

    change('Beto', { device_employee_no: null });
    const { saleId, membershipOverride: vigenciaProvisional } = soldDays('sale', JUNE);
    // The sale is queued while the first door is being searched, when the sync has already begun
    // for a cancelled member. It has to be noticed before the delete goes out, or somebody who has
    // just paid would be shut out.
    doors[0].next({ match: 'Search', before: () => access.outbox.enqueue('Ana', { saleId, vigenciaProvisional }) });
    expect(await sync('Ana')).toMatchObject({ success: false });
    expect(windows('1007')).toEqual([JUNE, JUNE]);
  });
});

describe("a number that is another member's on the terminals", () => {
  /** Two desks without internet gave out 1001, and Ana has since moved to Beto's branch. */
  async function share(columns: object = {}) {
    // Beto is on the doors under 1001, while Ana has that number in her row alone. The extra
    // columns come last, so a test can override her defaults.
    const branch = await openBranch();
    branch.addMember('Beto', { number: '1001' });
    branch.addMember('Ana', { number: '1001', held: null, ...columns });
    const names = (number: string) => branch.doors.map(({ state }) => state.persons[number]?.name);
    return { ...branch, names };
  }
  const BETO = ['Beto Nunez', 'Beto Nunez'];

  test('is not overwritten, and she gets one of her own', async () => {
    const { sync, row, names } = await share();
    await sync('Ana');
    expect([names('1001'), names('1002')]).toEqual([BETO, ['Ana Nunez', 'Ana Nunez']]);
    expect(row('Ana')).toMatchObject({ device_employee_no: '1002', access_control_reason_code: null });
  });

  test('is not deleted by a removal by hand', async () => {
    const { ask, row, names } = await share();
    // Her row loses the number although no door was changed: what the doors hold under 1001 was
    // never hers.
    await ask('db:access-control:remove-member-from-devices', 'Ana');
    expect([names('1001'), row('Ana').device_employee_no]).toEqual([BETO, null]);
  });

  test.each(['dismissal', 'eviction'])('is not deleted by her %s', async (cause) => {
    // Days that ended on 31 January 2025 make her both a former employee without a current
    // membership and a candidate for eviction.
    const { doors, employ, sweep, row, names } = await share(membership('EXPIRED', '2025-01-01..2025-01-31'));
    // For the eviction a limit of 1 makes the first door full, as Beto alone occupies it.
    if (cause === 'dismissal') employ('Ana', { is_active: 0 });
    else doors[0].set({ maxPersons: 1 });
    await sweep();
    expect([names('1001'), row('Ana').device_employee_no]).toEqual([BETO, null]);
  });

  // The reverse case: the person on the doors is Ana, and the member who shares her number belongs
  // to another branch. The shared number must not protect her own entry.
  test("does not keep her own person on her branch's doors", async () => {
    const { addMember, ask, windows } = await openBranch();
    addMember('Ana', { number: '1001' });
    addMember('Beto', { number: '1001', held: null, preferred_branch_id: 'norte' });
    await ask('db:access-control:remove-member-from-devices', 'Ana');
    expect(windows('1001')).toEqual(GONE);
  });
});

describe('a full terminal', () => {
  const expired = (number: string, lastDay: string) => ({ number, ...membership('EXPIRED', `2025-01-01..${lastDay}`) });

  // Sets each limit to the present count, so the next new person needs a place. Call it after the
  // persons are in; anybody added later would not be counted.
  function fill({ doors }: Branch) {
    for (const door of doors) door.set({ maxPersons: Object.keys(door.state.persons).length });
  }

  test('gives up the member who expired first, and never staff, a frozen member or one who is queued', async () => {
    const branch = await openBranch();
    const { addMember, employ, access, doors, sync, row } = branch;
    // The first three expired in February 2025, before Antigua in November, so by date alone they
    // would go first. Employment, the frozen state and the queue each spare one of them.
    addMember('Empleada', expired('1001', '2025-02-01'));
    employ('Empleada');
    addMember('Congelada', { ...expired('1002', '2025-02-01'), membership_status: 'FROZEN' });
    addMember('Encolada', expired('1003', '2025-02-01'));
    await access.enqueue('Encolada');
    addMember('Reciente', expired('1004', '2026-01-05'));
    addMember('Antigua', expired('1005', '2025-11-03'));
    addMember('Ana');
    fill(branch);

    expect(await sync('Ana')).toMatchObject({ data: { summary: { successCount: 2 } } });
    // Of 1001 to 1005 only 1005 is gone, and Ana takes 1006. Reciente expired too, but later than
    // Antigua.
    for (const { state } of doors) expect(Object.keys(state.persons)).toEqual(['1001', '1002', '1003', '1004', '1006']);
    expect(row('Antigua')).toMatchObject({
      device_employee_no: null,
      access_control_status: 'INACTIVE',
      access_control_reason_code: 'EVICTED',
      access_control_reason_message: expect.stringContaining('venció el 03/11/2025'),
    });
  });

  test('gives up those whom it came with, whoever has their number elsewhere, and nobody who may come back', async () => {
    const branch = await openBranch();
    const { addMember, doors, employ, sweep, sync, row } = branch;
    const ended = ['2025-01-01', '2025-02-01'] as const;
    // Number 3 is Beto's in his row, while the doors hold Vencida under it. Vencida must be
    // evicted without Beto losing his place.
    addMember('Beto', { number: '3', held: null });
    for (const [index, id] of ['Antigua', 'Otra', 'Vencida', 'Congelada', 'Empleada', 'Reciente'].entries()) {
      // The number is dropped from the columns, so these members are known to the doors but have
      // none in their rows. The last days run from 1 February 2025 upwards, which fixes the order
      // of eviction.
      const { number: _, ...columns } = expired('', id === 'Reciente' ? '2026-05-01' : `2025-02-0${index + 1}`);
      addMember(id, id === 'Congelada' ? { ...columns, membership_status: 'FROZEN' } : columns);
      for (const door of doors) door.putPerson(String(index + 1), `${id} Nunez`, ...ended);
    }
    employ('Empleada');
    // The sweep comes before the doors are filled, so that the holders of 1 to 6 are recognised
    // and Beto gets onto the doors under another number.
    await sweep();
    const names = () => doors.map(({ state }) => Object.values(state.persons).map(({ name }) => name.split(' ')[0]));
    const stay = ['Congelada', 'Empleada', 'Reciente', 'Beto'];

    for (const id of ['Ana', 'Caro', 'Dora']) {
      addMember(id);
      fill(branch);
      expect(await sync(id)).toMatchObject({ data: { summary: { successCount: 2 } } });
    }
    // Seven persons before and seven after: three expired members made way for three new ones.
    // Integer-like keys are listed in ascending order, so the names follow the numbers.
    expect(names()).toEqual([
      [...stay, 'Ana', 'Caro', 'Dora'],
      [...stay, 'Ana', 'Caro', 'Dora'],
    ]);
    expect(row('Vencida')).toMatchObject({ access_control_status: 'INACTIVE', access_control_reason_code: 'EVICTED' });
    expect(row('Beto').device_employee_no).toBeTruthy();
  });

  test('gives up a member whom another computer has taken off its own terminals', async () => {
    const { addMember, clock, doors, openDesk, row } = await openBranch();
    addMember('Antigua', { ...expired('1001', '2025-06-15'), held: '2025-01-01..2025-06-15' });
    // Both desks share the member's row, but each has one door. The first eviction clears the
    // number, so the second desk has to find the member by what it noted about its own door.
    const desks = [openDesk(doors[0]), openDesk(doors[1])] as const;
    for (const [index, desk] of desks.entries()) {
      doors[index]!.set({ maxPersons: 1 });
      await desk.sweep();
      expect([doors[index]!.state.persons, row('Antigua').device_employee_no]).toEqual([{}, null]);
      await clock.advance(31 * MINUTE_MS);
    }
  });

  test("says so when nobody expired before the gym's retention", async () => {
    const branch = await openBranch();
    const { addMember, memory, sync, row } = branch;
    // An expiry on 15 June 2025 isn't more than 365 days back here, so nobody qualifies and the
    // sync reports a full terminal.
    memory.put('GYM_CONFIGURATIONS', { gym_id: 'gym', terminal_retention_days: 365 });
    addMember('Antigua', expired('1001', '2025-06-15'));
    addMember('Ana');
    fill(branch);
    const errorMessage =
      'El terminal "Entrada" está lleno (1 de 1 personas) y no hay socios vencidos hace más de 365 días que se puedan sacar para hacerle sitio.';
    expect(await sync('Ana')).toMatchObject({ data: { summary: { results: [{ errorMessage }, {}] } } });
    expect(row('Ana')).toMatchObject({ access_control_status: 'ERROR', access_control_reason_code: 'DEVICE_FULL' });
  });

  test('evicts nobody while another door of the branch is off', async () => {
    const branch = await openBranch();
    branch.addMember('Antigua', expired('1001', '2025-06-15'));
    branch.addMember('Ana');
    fill(branch);
    // Eviction demands every door of the branch. With one off, not even the reachable door is sent
    // a delete, so the member isn't left half removed.
    branch.doors[1].set({ on: false });
    await branch.sync('Ana');
    expect(callsTo(branch.doors[0], 'Delete')).toBe(0);
  });

  test('sends no further delete for a member who is queued meanwhile, and keeps their number', async () => {
    const branch = await openBranch();
    const { addMember, doors, access, sweep, row } = branch;
    addMember('Antigua', expired('1001', '2025-06-15'));
    fill(branch);
    // The member is queued as the first delete arrives. The check before the next delete calls it
    // off, so the second door keeps the window and the row keeps the number.
    doors[0].next({ match: 'Delete', before: () => access.enqueue('Antigua') });
    await sweep();
    expect([windowOn(doors[1], '1001'), row('Antigua').device_employee_no]).toEqual([JUNE, '1001']);
  });

  test('is brought from 90 % down to 85 % by the sweep, which records the new count', async () => {
    const { addMember, doors, sweep, registry } = await openBranch();
    // 36 persons of 40 are 90 %, and 34 are 85 %, so two members go. They leave the second door as
    // well, whose count also falls to 34 though it is far from full.
    for (let number = 1001; number <= 1036; number++)
      addMember(`Socio${number}`, expired(String(number), '2025-06-15'));
    doors[0].set({ maxPersons: 40 });
    await sweep();
    expect(await registry.list()).toMatchObject([
      { maxPersons: 40, currentPersons: 34 },
      { maxPersons: 1500, currentPersons: 34 },
    ]);
  });

  test('tells the window how full it is, or why it cannot', async () => {
    const { addMember, doors, ask } = await openBranch();
    addMember('Ana', { number: '1001' });
    doors[1].set({ password: 'otra' });
    const ids = [...doors.map(({ device }) => device.id), 'nada'];
    expect(await Promise.all(ids.map((id) => ask('db:access-control:read-capacity', id)))).toMatchObject([
      { data: { maxPersons: 1500, currentPersons: 1 } },
      { error: { code: 'INVALID_CREDENTIALS' } },
      { error: { code: 'DEVICE_NOT_FOUND', message: 'no existe el terminal nada' } },
    ]);
  });

  test('stops evicting after three failures in a row', async () => {
    const { addMember, doors, sweep } = await openBranch();
    for (let number = 1001; number <= 1040; number++)
      addMember(`Socio${number}`, expired(String(number), '2025-06-15'));
    doors[0].set({ maxPersons: 40 });
    // The refusal is repeated far more often than needed, so the count of 3 comes from the
    // eviction giving up. Getting from 40 down to 34 would have taken six members.
    doors[0].next({ match: 'Delete', times: 99, answer: { status: 400, body: {} } });
    await sweep();
    expect(callsTo(doors[0], 'Delete')).toBe(3);
  });
});
