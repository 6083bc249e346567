/** Repairs by a computer that doesn't have the latest changes of other desks. */
import { describe, expect, test } from 'vitest';
import { membership, openBranch, SENTINEL, soldDays, windowOn } from './testing/branch-with-doors';

const MAY = '2026-05-15..2026-06-14';
const RENEWED = '2026-05-15..2026-07-14';

/** Ana renewed in time, and both terminals still hold the days from before. */
async function openOffline() {
  const branch = await openBranch();
  const { addMember, context, putPeriod } = branch;
  addMember('Ana', { number: '1001', held: MAY, ...membership('ACTIVE', RENEWED) });
  putPeriod('Ana', 'first', 'EXPIRED', '2026-06-14');
  putPeriod('Ana', 'second', 'ACTIVE', '2026-07-14');
  context.replica.isCurrent = () => false;
  return { ...branch, repair: () => branch.access.repararCredencialAhora('Ana', 'fuera de vigencia') };
}

test('a sale that the server has confirmed reaches the door that was off, at the first refusal there', async () => {
  const { access, addMember, change, context, doors, putPeriod, putSale, sweep, sync, windows } = await openBranch();
  addMember('Ana', { number: '1001', held: MAY, ...membership('EXPIRED', MAY) });
  putPeriod('Ana', 'first', 'EXPIRED', '2026-06-14');
  putSale('sale');
  doors[1].set({ on: false });
  await sync('Ana', soldDays('sale', RENEWED));
  putPeriod('Ana', 'sale', 'ACTIVE', '2026-07-14');
  change('Ana', membership('ACTIVE', RENEWED));
  await sweep();
  context.replica.isCurrent = () => false;
  doors[1].set({ on: true });
  await sweep();
  expect(windows('1001')).toEqual([RENEWED, MAY]);
  await access.repararCredencialAhora('Ana', 'fuera de vigencia');
  expect(windows('1001')).toEqual([RENEWED, RENEWED]);
});

test('a terminal that is off or fails keeps no other from being repaired', async () => {
  const { addDoor, doors, repair } = await openOffline();
  const third = await addDoor('centro');
  third.putPerson('1001', 'Ana Nunez', ...MAY.split('..'));
  doors[0].set({ on: false });
  doors[1].next({ match: 'Modify', times: 9, answer: { status: 400, body: {} } });
  await repair();
  expect([...doors, third].map((door) => windowOn(door, '1001'))).toEqual([MAY, MAY, RENEWED]);
});

test('somebody whom the terminal admits at any time keeps that', async () => {
  const { doors, repair } = await openOffline();
  doors[0].state.persons['1001']!.Valid.enable = false;
  await repair();
  expect(doors[0].state.persons['1001']!.Valid.enable).toBe(false);
});

describe('a member whose finger a terminal has under a former number', () => {
  test.each([
    ['gets in by it', MAY, [RENEWED, RENEWED]],
    ['does not when another desk has closed the present number', SENTINEL, [SENTINEL, MAY]],
  ])('%s', async (_, present, expected) => {
    const { change, context, doors, repair, row, sync } = await openOffline();
    const [door] = doors;
    context.replica.isCurrent = () => true;
    // Known at this terminal by 1001, with the finger; everywhere else by 1002.
    door.state.fingerprints['1001'] = { 1: 'AAAA' };
    change('Ana', { device_employee_no: '1002', ...membership('ACTIVE', MAY) });
    await sync('Ana');
    door.putPerson('1002', 'Ana Nunez', ...present.split('..'));
    door.putPerson('1001', 'Ana Nunez', ...MAY.split('..'));
    change('Ana', membership('ACTIVE', RENEWED));
    context.replica.isCurrent = () => false;
    expect(row('Ana').device_employee_no).toBe('1002');
    await repair();
    expect([windowOn(door, '1002'), windowOn(door, '1001')]).toEqual(expected);
  });
});
