/*
 * Runs the routes for appointments and specialists against a test gym, calling them as staff with
 * different rights and looking into the store where the answer doesn't show enough. The gym and
 * one specialist with a service are set up once and shared, so the tests see each other's
 * bookings. Those that book with the shared specialist therefore keep to different hours of the
 * same day, while tests that change or delete a specialist add their own. The small builders
 * return a valid body, and a test overrides just the properties it is about.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { appointments, specialists } from '@main/powersync/tables/schedule.tables';
import { users } from '@main/powersync/tables/users.tables';
import { startTestGym } from '../../testing/test-gym';

/**
 * One gym serves the whole file; nothing is reset between the tests.
 */
const { store, as, withGrants } = await startTestGym();
const manager = as('manager');

/**
 * A Monday, the weekday that HOURS describes.
 */
const DAY = '2027-03-08';
const HOURS = { monday: { start: '09:00', end: '17:00', breakStart: '13:00', breakEnd: '14:00' } };

/**
 * Id and email are new on each call, since a second specialist with the same email would be
 * refused. `more` comes last, so it can replace any default.
 */
const specialistBody = (more: object = {}) => ({
  id: randomUUID(),
  firstName: 'Rosa',
  lastName: 'Mar',
  email: `${randomUUID()}@correo.example`,
  specialty: 'nutriologo',
  specialtyType: 'nutriologo',
  license: '1234',
  workEmail: null,
  workPhone: null,
  certifications: ['A'],
  workingHours: HOURS,
  slotDuration: 30,
  allowedDurations: [30, 45],
  appointmentConfig: { advanceBooking: 30, bufferTime: 15, sendReminders: true, allowCancellations: false },
  status: 'ACTIVE',
  ...more,
});

const serviceBody = (specialistId: string) => ({
  id: randomUUID(),
  specialistId,
  name: 'Consulta',
  description: '',
  duration: 45,
  price: 500,
  status: 'ACTIVE',
});

/**
 * Creates its own service as well, because an appointment may only name a service of its own
 * specialist.
 */
async function addSpecialist() {
  const { body } = await manager.call('POST /specialists', specialistBody());
  const service = serviceBody(body.id);
  expect((await manager.call('POST /specialist-services', service)).status).toBe(201);
  return { specialistId: body.id as string, serviceId: service.id };
}
/**
 * The default specialist of appointmentBody. Bookings that pass no other one share this calendar.
 */
const { specialistId, serviceId } = await addSpecialist();

/**
 * There is no `memberId`, so the check that member and user belong together doesn't come into
 * play; the manager's own account is the client.
 */
const appointmentBody = (startTime: string, more: object = {}) => ({
  id: randomUUID(),
  branchId: manager.branchId,
  specialistId,
  userId: manager.userId,
  date: DAY,
  startTime,
  duration: 45,
  serviceId,
  serviceName: 'Consulta',
  servicePrice: 500,
  isFirstAppointment: true,
  sendReminder: false,
  ...more,
});
const book = (startTime: string, more?: object) => manager.call('POST /appointments', appointmentBody(startTime, more));

test('an appointment keeps its time and the pause after it; whoever gives it up frees both', async () => {
  // Takes 10:00 to 10:45, and the specialist's pause of 15 minutes keeps the calendar closed until
  // 11:00.
  const { body: first } = await book('10:00');
  expect(first).toMatchObject({ status: 'pending', endTime: '10:45', sendReminder: false });
  // 45 minutes, and 15 of pause after either of the two.
  for (const taken of ['09:15', '10:30', '10:45'])
    expect(await book(taken)).toMatchObject({ status: 409, body: { code: 'APPOINTMENT_TIME_TAKEN' } });
  // Another specialist has a calendar of their own, so the same hour is free. The service must be
  // null, as the default one belongs to the shared specialist.
  expect((await book('10:00', { specialistId: (await addSpecialist()).specialistId, serviceId: null })).status).toBe(
    201,
  );
  // The earliest start that fits: exactly when the pause ends.
  const { body: next } = await book('11:00');

  // Its own time doesn't stand in its way.
  const moved = await manager.call(`PATCH /appointments/${first.id}`, { startTime: '09:45', notes: 'Antes' });
  // The end follows the new start, though the request didn't send it: 09:45 plus the stored 45
  // minutes.
  expect(moved.body).toMatchObject({ startTime: '09:45', endTime: '10:30', notes: 'Antes' });
  // 75 minutes would end at 11:00, and with the pause reach 11:15, past the start of the next
  // appointment.
  expect((await manager.call(`PATCH /appointments/${first.id}`, { duration: 75 })).status).toBe(409);
  await manager.call(`POST /appointments/${next.id}/cancel`, { reason: 'Viaje' });
  // The same request succeeds once the next appointment is cancelled, which shows that its hour
  // was freed.
  expect((await manager.call(`PATCH /appointments/${first.id}`, { duration: 75 })).body.endTime).toBe('11:00');
  expect(store.get('SELECT cancellation_reason, cancelled_by FROM "APPOINTMENTS" WHERE id = ?', next.id)).toEqual({
    cancellation_reason: 'Viaje',
    cancelled_by: manager.userId,
  });
});

test('a status leads only where the desk offers it, and a repeated step changes nothing', async () => {
  // 15:00 stays clear of the morning hours that the first test leaves taken.
  const { id } = (await book('15:00')).body;
  const step = async (name: string) => (await manager.call(`POST /appointments/${id}/${name}`)).status;
  // A pending appointment has to be confirmed before it can be completed.
  expect(await step('complete')).toBe(409);
  // The second confirm finds the status already reached and still answers with success.
  expect([await step('confirm'), await step('confirm'), await step('complete')]).toEqual([201, 201, 201]);
  // Once completed, no other status can be reached.
  expect([await step('cancel'), await step('no-show'), await step('confirm')]).toEqual([409, 409, 409]);
  expect((await manager.call(`PATCH /appointments/${id}`, { startTime: '16:00' })).status).toBe(409);
  // A closed appointment refuses a new time, but its notes and reason may still be corrected, even
  // to null.
  expect((await manager.call(`PATCH /appointments/${id}`, { notes: null, reason: 'Rodilla' })).status).toBe(200);
});

// Each case spoils one property of an otherwise valid body, so the 400 comes from that property.
test.each<[string, object]>([
  ['an unknown property', { endTime: '10:00' }],
  ['no duration', { duration: 0 }],
  ['a negative price', { servicePrice: -1 }],
  ["another specialist's service", { serviceId: randomUUID() }],
  ['an unknown client', { userId: randomUUID() }],
])('%s is refused', async (_case, more) => {
  // A refused booking is not stored, so all cases can use the same hour without turning into a
  // 409.
  expect((await book('08:00', more)).status).toBe(400);
});

test('a new specialist becomes staff; an account that exists is linked once', async () => {
  const { body } = await manager.call('POST /specialists', specialistBody());
  // Undefined when the user has no role.
  const roleOf = (userId: string) =>
    store.get<{ key: string }>(
      'SELECT r.key FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id WHERE ur.user_id = ?',
      userId,
    )?.key;
  expect(roleOf(body.userId)).toBe('trainer');
  expect(store.find(users, body.userId)).toMatchObject({ name: 'Rosa', last_name: 'Mar' });
  // The person already has a specialist record that isn't deleted.
  expect((await manager.call('POST /specialists', specialistBody({ userId: body.userId }))).status).toBe(409);
  // Upper case shows that the comparison of emails ignores case.
  const email = store.find(users, body.userId)!.email!.toUpperCase();
  expect((await manager.call('POST /specialists', specialistBody({ email }))).status).toBe(409);
  expect(
    (await manager.call(`PATCH /specialists/${body.id}`, { workingHours: { monday: { start: '9' } } })).status,
  ).toBe(400);

  // Whoever lacks the rights of a trainer can't make one.
  const clerk = withGrants('classes.appointments.specialists.new');
  // Kept in a variable because its email is looked up after the refusal.
  const refused = specialistBody();
  expect((await clerk.call('POST /specialists', refused)).status).toBe(403);
  // The account is written before the role is given, so this proves that the refusal undoes it.
  expect(store.get('SELECT 1 FROM "USERS" WHERE email = ?', refused.email)).toBeUndefined();
  expect((await clerk.call('POST /specialists', specialistBody({ userId: as('cashier').userId }))).status).toBe(201);
});

test('whoever is registered as a specialist again has the open appointments of before, and gives no hour twice', async () => {
  const before = await addSpecialist();
  const { user_id: userId } = store.find(specialists, before.specialistId)!;
  // Two bookings with the record that is about to be deleted; one is then cancelled, to tell open
  // ones from closed ones.
  const [open, cancelled] = [await book('10:00', before), await book('12:00', before)].map(({ body }) => body.id);
  await manager.call(`POST /appointments/${cancelled}/cancel`, {});
  await manager.call(`DELETE /specialists/${before.specialistId}`);
  const { body: again } = await manager.call('POST /specialists', specialistBody({ userId }));
  const specialistOf = (id: string) => store.find(appointments, id)!.specialist_id;
  // The open appointment moved to the new record, while the cancelled one still points to the old.
  expect([specialistOf(open), specialistOf(cancelled)]).toEqual([again.id, before.specialistId]);
  const [taken, free] = [
    await book('10:15', { specialistId: again.id, serviceId: null }),
    await book('12:00', { specialistId: again.id, serviceId: null }),
  ];
  // 10:15 collides with the appointment taken over from 10:00; 12:00 is free, since its booking
  // was cancelled.
  expect([taken.body.code, free.status]).toEqual(['APPOINTMENT_TIME_TAKEN', 201]);
});

test('no appointment is booked with a specialist who has left', async () => {
  const left = await addSpecialist();
  await manager.call(`POST /specialists/${left.specialistId}/deactivate`);
  // An inactive specialist is still found and so gives a conflict; a deleted one is no longer
  // found, hence the 404 below.
  expect((await book('10:00', left)).status).toBe(409);
  await manager.call(`DELETE /specialists/${left.specialistId}`);
  expect((await book('10:00', left)).status).toBe(404);
});
