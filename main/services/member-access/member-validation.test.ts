/*
 * Runs the validation through its bridge channel against a branch with simulated doors, then
 * checks the summary, the members' rows and the outbox. The cases set up a difference between row
 * and door, or disturb a door while it is being read. Most of them guard one rule: a member's
 * number is cleared only when every door of the branch was read and the search agrees.
 */
import { expect, test, vi } from 'vitest';
import { membership, openBranch } from './testing/branch-with-doors';

/**
 * Testigo is in step with the doors in each test, so he adds one to the validated members and
 * keeps the lists from being empty by accident.
 */
async function openValidation() {
  const branch = await openBranch();
  branch.addMember('Testigo', { number: '1900' });
  const validate = () => branch.ask('db:access-control:validate-members-sync');
  return { ...branch, validate };
}

test('corrects statuses, queues who is missing from a door or due, and resets who is on none', async () => {
  const { addMember, employ, doors, validate, row, queued } = await openValidation();
  addMember('ConHuella', { number: '1001' });
  doors[1].state.fingerprints['1001'] = { 1: 'AAAA' };
  addMember('EnUna', { number: '1002' });
  delete doors[0].state.persons['1002'];
  addMember('EnNinguna', { number: '1003', held: null });
  addMember('SinNumero', { access_control_status: 'REGISTERED' });
  addMember('Nueva');
  addMember('Empleada', { number: '1004', ...membership('EXPIRED', null) });
  employ('Empleada');
  addMember('DelNorte', { number: '1005', held: null, preferred_branch_id: 'norte' });

  // DelNorte's branch has no terminal, so seven count, Testigo included. ConHuella, EnUna,
  // Empleada and Testigo are validated. EnNinguna, SinNumero and Nueva are on no door. Updated are
  // ConHuella, EnNinguna and SinNumero: Nueva had nothing to reset.
  expect(await validate()).toEqual({
    success: true,
    data: { totalMembers: 7, validated: 4, notFoundInDevice: 3, updated: 3, errors: 0 },
  });
  expect(['ConHuella', 'EnNinguna', 'SinNumero', 'DelNorte'].map(row)).toMatchObject([
    { access_control_status: 'ACTIVE' },
    { access_control_status: 'NOT_SYNCED', device_employee_no: null },
    { access_control_status: 'NOT_SYNCED' },
    { device_employee_no: '1005' },
  ]);
  expect((await queued()).toSorted()).toEqual(['Empleada', 'EnUna']);
});

test.each([
  ['is off', { on: false }, '«Lateral» no responde'],
  ['has an empty list', { persons: {} }, '«Lateral» devolvió una lista vacía teniendo 2 socio(s) dados de alta'],
])('concludes no absence while a door %s', async (_, state, note) => {
  const { addMember, doors, validate, row, queued } = await openValidation();
  addMember('Ana', { number: '1001', held: null });
  doors[1].set(state);
  const message = `${note}. 1 socio(s) de esas sucursales no se validaron y no se les tocó nada.`;
  // Testigo is found on the door that answers. Ana is on neither list, but one list is missing, so
  // she counts as an error and not as absent.
  expect(await validate()).toMatchObject({ data: { validated: 1, errors: 1, message } });
  expect([row('Ana').device_employee_no, await queued()]).toEqual(['1001', []]);

  // Now the other door's answer holds no list either, which leaves nothing to compare with.
  doors[0].next({ match: 'Search', answer: { status: 200, body: {} } });
  expect(await validate()).toMatchObject({
    data: {
      message: `No se validó ningún socio: no se pudo leer la lista de «Entrada»; ${note}. Vuelve a intentarlo en unos segundos.`,
    },
  });
});

test.each(['the search finds him', 'the search fails', 'a sync renumbers him'])(
  'leaves a member who is in no list when %s',
  async (what) => {
    const { addMember, change, doors, validate, row } = await openValidation();
    addMember('Ana', { number: '1001', held: null });
    // After the first door's list was read.
    doors[1].next({
      match: 'Search',
      // Runs while the second door is being asked, so the first list, already read, still lacks
      // Ana. Each case then gives the later check a different reason to hold back.
      before() {
        if (what === 'the search finds him') doors[0].putPerson('1001', 'Ana Nunez');
        if (what === 'the search fails') doors[0].next({ match: 'Search', answer: { status: 400, body: {} } });
        if (what === 'a sync renumbers him') change('Ana', { device_employee_no: '1002' });
      },
    });
    expect(await validate()).toMatchObject({ data: { notFoundInDevice: 0, updated: 0 } });
    expect(row('Ana').access_control_status).toBe('REGISTERED');
  },
);

test('a replica that cannot be read is a failure, not a summary of zeros', async () => {
  const { context, validate } = await openValidation();
  // The rejection has to travel through the validation up to the bridge, which turns it into an
  // error code.
  vi.spyOn(context.replica, 'getAll').mockRejectedValue(new Error('closed'));
  expect(await validate()).toMatchObject({ error: { code: 'VALIDATION_ERROR' } });
});
