/*
 * Registers members as a cashier and follows them through access control, visits, suspension and
 * changes to their person, reading the stored rows where the answer does not show enough. The
 * tests share one gym and its member numbers, and the first one expects the branch's first number,
 * so it has to run before any other registration.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { memberBody, now } from '../../testing/request-bodies';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const cashier = as('cashier');
const { branchId } = cashier;

test('a member arrives with the new person and gets the next number of the branch', async () => {
  const member = {
    id: randomUUID(),
    branchId,
    newUserId: randomUUID(),
    firstName: 'Ximena',
    lastName: 'Robles',
    phone: '4425556677',
    joinDate: '2026-03-01',
    fitnessGoals: '["WEIGHT_LOSS"]',
    medicalClearance: true,
  };
  const { status, body } = await cashier.call('POST /members', member);
  expect([status, body.userId, body.fitnessGoals]).toEqual([201, member.newUserId, '["WEIGHT_LOSS"]']);
  // Another member registered earlier in this gym would have taken 00001.
  expect(body.memberNumber).toMatch(/^QRO-\d\d-00001$/);
  const read = 'SELECT name, last_name, gym_id FROM "USERS" WHERE id = ?';
  expect(store.get(read, member.newUserId)).toMatchObject({ name: 'Ximena', last_name: 'Robles' });
  // The id is new but the person is not. With the first id again the answer would be the stored
  // member and no 409.
  const second = { id: randomUUID(), userId: member.newUserId, joinDate: '2026-03-02' };
  expect((await cashier.call('POST /members', second)).status).toBe(409);
  const access = { accessControlStatus: 'ACTIVE', deviceEmployeeNo: '17' };
  const path = `PATCH /members/${member.id}/control-de-acceso`;
  expect((await cashier.call(path, access)).body.deviceEmployeeNo).toBe('17');
  // Access control is open to any staff, so it must not become a way to write medical notes.
  expect((await cashier.call(path, { healthNotes: 'x' })).status).toBe(400);

  await cashier.call('POST /gym-access-logs', {
    id: randomUUID(),
    userId: member.newUserId,
    branchId,
    entryTime: now(),
    accessType: 'MEMBERSHIP',
  });
  // Logging the entry is enough to move the member's counters; nothing here writes to the member
  // directly.
  const visits = 'SELECT total_check_ins, check_in_streak FROM members WHERE id = ?';
  expect(store.get(visits, member.id)).toEqual({ total_check_ins: 1, check_in_streak: 1 });
});

// The second check-in must neither raise totalCheckIns above 1 nor add another entry.
test('a member is suspended, reactivated and checked in once however often the button is pressed', async () => {
  const member = memberBody('Iker', 'Luna');
  await cashier.call('POST /members', member);
  const act = async (action: string, body: object = {}) =>
    (await cashier.call(`POST /members/${member.id}/${action}`, body)).body;
  expect(await act('suspend', { reason: 'Adeudo' })).toMatchObject({ status: 'SUSPENDED', user: { name: 'Iker' } });
  expect(await act('reactivate')).toMatchObject({ status: 'ACTIVE' });
  await act('check-in');
  expect(await act('check-in')).toMatchObject({ totalCheckIns: 1, user: { lastName: 'Luna' } });
  // The single entry also names the cashier, which shows that the staff member is taken from the
  // session, as the request sends none.
  const entries = 'SELECT verified_by FROM "GYM_ACCESS_LOGS" WHERE user_id = ?';
  expect(store.all(entries, member.newUserId)).toEqual([{ verified_by: cashier.userId }]);
});

// Both bodies have the same name, but it is the e-mail that decides; a capital Z does not make it
// a different one.
test('nobody is registered twice under one e-mail, however it is spelled', async () => {
  const register = (email: string) => cashier.call('POST /members', { ...memberBody('Zulema', 'Prado'), email });
  expect((await register('zulema@correo.example')).status).toBe(201);
  expect(await register('Zulema@correo.example')).toMatchObject({
    status: 409,
    body: { message: 'Ese correo ya pertenece a otra persona.' },
  });
});

test("a member's person is changed and cleared, but takes neither a role's fields nor another person's e-mail", async () => {
  const member = memberBody('Iker', 'Luna');
  await cashier.call('POST /members', member);
  const change = (body: object) => cashier.call(`PATCH /members/${member.id}/person`, body);
  // Null empties the last name, whereas fields left out of the request keep their values.
  const { body } = await change({ firstName: 'Íker', lastName: null, email: 'iker@correo.example' });
  expect(body.user).toMatchObject({ name: 'Íker', lastName: null, email: 'iker@correo.example' });
  // A blank name, the column's own property name, a field of the staff account and a word in place
  // of a date: each is refused by itself.
  for (const refused of [{ firstName: ' ' }, { name: 'Otro' }, { isActive: false }, { birthDate: 'ayer' }])
    expect((await change(refused)).status).toBe(400);
  // This address is already held by somebody else in the test gym, and the refusal is the same as
  // on registration.
  expect(await change({ email: 'direccion@animo.example' })).toMatchObject({
    status: 409,
    body: { message: 'Ese correo ya pertenece a otra persona.' },
  });
});
