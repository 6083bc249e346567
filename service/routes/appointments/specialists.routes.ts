/** Specialists and the services that members book with them. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { IS_OPEN_APPOINTMENT } from '@/common/rules/appointments/appointment-states';
import { WEEKDAY_KEYS } from '@/common/rules/appointments/working-hours';
import { INSTRUCTOR_ROLES } from '@/common/rules/people/staff-roles';
import { appointments, specialists, specialistServices } from '@main/powersync/tables/schedule.tables';
import { users } from '@main/powersync/tables/users.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readBody, readFields, requireColumns, requireNoNegative } from '../../core/fields';
import { changeRow, checkReferences, createRow, deleteRow, findOwn, recordOf } from '../../core/resources';
import type { Right } from '../../core/rights';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';
import { giveDefaultRole } from '../roles/default-role';
import { requireFreeEmail } from '../users/change-person';

/**
 * Shared by creation and change. `userId` is added for creation alone, so a profile can't be
 * passed on to another person.
 */
const PROFILE =
  'specialty specialtyType license experience education bio workEmail workPhone certifications workingHours ' +
  'slotDuration allowedDurations appointmentConfig status';
const profileFields = fieldsOf(specialists, PROFILE);
const newSpecialistFields = fieldsOf(specialists, `id userId ${PROFILE}`);
/** `name` arrives as `firstName`. */
const personFields = fieldsOf(users, 'lastName email phone birthDate gender address');
/**
 * Serves twice: it reads `name` apart from the other personal fields, and it lists the columns a
 * new account can't do without.
 */
const newPersonFields = fieldsOf(users, 'id name lastName email');

/**
 * Both hours and minutes need two digits, because the times are compared as text: '09:00' sorts
 * before '17:00', but '9:00' would sort after it.
 */
const time = z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/);
/**
 * A missing end of the break falls back to that end of the day. From 09:00 to 17:00, a break of
 * 13:00 to 14:00 passes and one starting at 08:30 is refused; with no break at all the test
 * becomes start < end, which already holds.
 */
const dayHours = z
  .strictObject({ start: time, end: time, breakStart: time.optional(), breakEnd: time.optional() })
  .refine(({ start, end }) => start < end, 'end must be later than start')
  .refine(
    ({ start, end, breakStart = start, breakEnd = end }) =>
      start <= breakStart && breakStart < breakEnd && breakEnd <= end,
    'the break must lie within the day',
  );
/**
 * Whole and above zero. The amount of the cancellation policy uses it too, where the unit is hours
 * or days.
 */
const minutes = z.number().int().positive();
/** The columns that hold a structure of their own. */
const structures = z.object({
  certifications: z.array(z.string()).nullish(),
  workingHours: z.partialRecord(z.enum(WEEKDAY_KEYS), dayHours).optional(),
  slotDuration: minutes.optional(),
  allowedDurations: z.array(minutes).optional(),
  appointmentConfig: z
    .strictObject({
      advanceBooking: z.number().int().min(0),
      bufferTime: z.number().int().min(0),
      sendReminders: z.boolean(),
      allowCancellations: z.boolean(),
      cancellationPolicy: z.strictObject({ amount: minutes, unit: z.enum(['hours', 'days']) }).optional(),
    })
    .nullish(),
});

/**
 * The row comes from readFields; readBody is there to refuse malformed structures, and its result
 * isn't used.
 */
function readProfile(body: Record<string, unknown>, fields: typeof profileFields): Row {
  const row = readFields(body, fields);
  readBody(body, structures);
  requireNoNegative(row, 'experience');
  return row;
}

/** Of a record that was deleted while people were booked: they still come, and their hours are taken. */
function takeOverAppointments({ store, session }: Call, id: string, userId: string): void {
  // Looks at deleted records of the same person in the same gym. Appointments that are cancelled
  // or otherwise closed stay with the old record, as history.
  const left = store.all<{ id: string }>(
    `SELECT a.id FROM "APPOINTMENTS" a JOIN "SPECIALISTS" s ON s.id = a.specialist_id
     WHERE s.user_id = ? AND s.gym_id = ? AND s.deleted_at IS NOT NULL
       AND ${IS_OPEN_APPOINTMENT} AND a.deleted_at IS NULL`,
    userId,
    session.gymId,
  );
  for (const appointment of left) store.update(appointments, appointment.id, { specialist_id: id });
}

/**
 * One body describes both a person and their profile. It is split, the account is found or
 * created, and the role, the record and the old appointments follow in that order. A refusal on
 * the way undoes the earlier writes.
 */
function createSpecialist(call: Call) {
  const { store, session } = call;
  const { firstName, ...rest } = call.body;
  const isPersonal = (property: string) => personFields.has(property);
  // What isn't a personal field goes to the profile half, so an unknown property ends up in
  // readProfile rather than being dropped unnoticed.
  const split = (own: boolean) =>
    Object.fromEntries(Object.entries(rest).filter(([property]) => isPersonal(property) === own));
  const specialist = readProfile(split(false), newSpecialistFields);
  const person = { ...readFields(split(true), personFields), ...readFields({ name: firstName }, newPersonFields) };

  // This has to come before the account is created: a repeated request would otherwise find its
  // own email taken.
  const known = findOwn(call, specialists, String(specialist.id));
  if (known) return recordOf(specialists, known);
  // Without a `userId` a new account is made. With one, the personal fields are read but not
  // written, so the existing account keeps its name and email.
  if (!specialist.user_id) {
    const id = randomUUID();
    requireColumns({ id, ...person }, newPersonFields);
    requireFreeEmail(call, String(person.email));
    createRow(call, users, { id, ...person, branch_id: session.branchId, password_hash: '' });
    // Must be set before the check below, which counts `user_id` among the required columns.
    specialist.user_id = id;
  }
  requireColumns(specialist, newSpecialistFields);
  checkReferences(call, specialists, specialist);
  // Deleted records don't count, so somebody who left can be registered again.
  const other = store.get('SELECT 1 FROM "SPECIALISTS" WHERE user_id = ? AND deleted_at IS NULL', specialist.user_id);
  if (other) throw new Refusal(409, 'Esta persona ya es especialista de este gimnasio.', { code: 'DUPLICATE_ENTRY' });
  // Giving the role may be refused to a caller who lacks the rights of that role, and then no
  // specialist is created either.
  giveDefaultRole(call, String(specialist.user_id), INSTRUCTOR_ROLES);
  const { record } = createRow(call, specialists, { branch_id: session.branchId, ...specialist });
  // Comes after the record exists, because the appointments will refer to its id.
  takeOverAppointments(call, String(specialist.id), String(specialist.user_id));
  return record;
}

/** A new specialist comes with services. */
const MANAGE_SERVICES: Right = ['classes.appointments.specialists.new', 'classes.appointments.specialists.edit'];

const SERVICE = 'name description duration price status';
const serviceFields = fieldsOf(specialistServices, SERVICE);
/**
 * The specialist is named at creation alone; a service can't be moved to another one later.
 */
const newServiceFields = fieldsOf(specialistServices, `id specialistId ${SERVICE}`);

function readService(body: Record<string, unknown>, fields: typeof serviceFields): Row {
  const row = readFields(body, fields);
  requireNoNegative(row, 'price');
  // A change that doesn't mention the duration passes. Null counts as 0 here and is refused.
  if ('duration' in row && Number(row.duration) <= 0) throw new Refusal(400, ['duration must not be less than 1']);
  return row;
}

export default [
  route('POST /specialists', 'classes.appointments.specialists.new', createSpecialist),
  route('PATCH /specialists/:id', 'classes.appointments.specialists.edit', (call) =>
    changeRow(call, specialists, call.params.id!, readProfile(call.body, profileFields)),
  ),
  route('POST /specialists/:id/deactivate', 'classes.appointments.specialists.edit', (call) =>
    changeRow(call, specialists, call.params.id!, { status: 'INACTIVE' }),
  ),
  // The appointments that were booked stay, for when the person is registered again.
  route('DELETE /specialists/:id', 'classes.appointments.specialists.delete', (call) =>
    deleteRow(call, specialists, call.params.id!),
  ),

  route('POST /specialist-services', MANAGE_SERVICES, (call) => {
    const row = readService(call.body, newServiceFields);
    requireColumns(row, newServiceFields);
    // The branch is taken from the session, as the body has no field for it.
    return createRow(call, specialistServices, { branch_id: call.session.branchId, ...row }).record;
  }),
  route('PATCH /specialist-services/:id', 'classes.appointments.specialists.edit', (call) =>
    changeRow(call, specialistServices, call.params.id!, readService(call.body, serviceFields)),
  ),
  route('DELETE /specialist-services/:id', 'classes.appointments.specialists.edit', (call) =>
    deleteRow(call, specialistServices, call.params.id!),
  ),
];
