/** Appointments with specialists: who comes when, and what became of it. */
import { DAY_MINUTES, minutesOfTime, timeOfMinutes } from '@/common/days/clock-times';
import {
  isOpenAppointment,
  OPEN_APPOINTMENT_STATUSES,
  TAKES_TIME,
} from '@/common/rules/appointments/appointment-states';
import { type AppointmentConfig, bufferOf } from '@/common/rules/appointments/booking-rules';
import { type AppointmentStatus } from '@main/powersync/tables/enums';
import { members } from '@main/powersync/tables/members.tables';
import { appointments, specialists, specialistServices } from '@main/powersync/tables/schedule.tables';
import { Refusal } from '../../core/errors';
import { fieldsOf, readFields, requireColumns, requireNoNegative, requireOnly } from '../../core/fields';
import { changeRow, checkReferences, createRow, deleteRow, findOwn, recordOf, requireOwn } from '../../core/resources';
import { route, type Call, type Route } from '../../core/routes';
import type { Row, RowOf } from '../../core/rows';

/**
 * The table's row type leaves `status` wider than the rules need; narrowing it lets it index
 * STATUS_TEXTS and be compared with the steps' lists.
 */
type Appointment = RowOf<typeof appointments> & { status: AppointmentStatus };

/**
 * What a later change may touch. Branch, specialist, client and member are accepted at creation
 * alone, and `status` and `endTime` are in neither list: the steps below set the one,
 * requireFreeTime works out the other.
 */
const CHANGEABLE =
  'date startTime duration serviceId serviceName servicePrice reason notes isFirstAppointment sendReminder';
const newFields = fieldsOf(appointments, `id branchId specialistId userId memberId ${CHANGEABLE}`);
const changedFields = fieldsOf(appointments, CHANGEABLE);

/**
 * These words complete the sentence "La cita ya está …" in the refusals, so they agree with the
 * feminine "cita".
 */
const STATUS_TEXTS: Record<AppointmentStatus, string> = {
  pending: 'pendiente',
  confirmed: 'confirmada',
  completed: 'completada',
  cancelled: 'cancelada',
  'no-show': 'marcada como no presentado',
};

/** Refuses a time that another appointment takes, and returns the end of this one. */
function requireFreeTime({ store }: Call, row: Row, specialist: RowOf<typeof specialists>): string {
  // Both are in minutes, so 10:00 for 45 minutes becomes 600 and 45.
  const [start, duration] = [minutesOfTime(String(row.start_time)), Number(row.duration)];
  if (duration <= 0) throw new Refusal(400, ['duration must not be less than 1']);
  // A specialist without a configuration yields the text 'null', which parses to null, so bufferOf
  // has to cope with null.
  const buffer = bufferOf(JSON.parse(specialist.appointment_config ?? 'null') as AppointmentConfig | null);
  // The appointment's own id is left out, or moving it by a few minutes would collide with the
  // time it is giving up.
  const sameDay = store.all<{ start_time: string; duration: number }>(
    `SELECT start_time, duration FROM "APPOINTMENTS" a
     WHERE specialist_id = ? AND date = ? AND id <> ? AND deleted_at IS NULL
       AND ${TAKES_TIME}`,
    specialist.id,
    row.date!,
    row.id!,
  );
  // Two appointments clash unless one starts at or after the other's end plus the pause. With
  // 10:00 for 45 minutes and a pause of 15, another at 10:45 clashes, since 645 < 600 + 45 + 15 =
  // 660. One at 11:00 is free, since 660 < 660 is false.
  const isTaken = sameDay.some((other) => {
    const otherStart = minutesOfTime(other.start_time);
    return start < otherStart + other.duration + buffer && otherStart < start + duration + buffer;
  });
  if (isTaken)
    throw new Refusal(409, `El horario de las ${String(row.start_time).slice(0, 5)} ya está ocupado. Elige otro.`, {
      code: 'APPOINTMENT_TIME_TAKEN',
    });
  // The end wraps past midnight: 23:30 for 45 minutes is 1455, which leaves 15 and so gives 00:15.
  return timeOfMinutes((start + duration) % DAY_MINUTES);
}

/**
 * An appointment without a service passes. A service that doesn't exist, was deleted or belongs to
 * another specialist gets the same refusal.
 */
function requireOffered({ store }: Call, { service_id }: Row, specialist: RowOf<typeof specialists>) {
  if (!service_id) return;
  const service = store.find(specialistServices, String(service_id));
  if (service?.specialist_id !== specialist.id || service.deleted_at)
    throw new Refusal(400, 'El especialista ya no ofrece ese servicio.');
}

/**
 * The shape of the body is checked first, then whether the id is already known, and after that
 * whatever depends on other records. The free time comes last because it needs the specialist's
 * pause.
 */
function create(call: Call) {
  const row = readFields(call.body, newFields);
  requireColumns(row, newFields);
  requireNoNegative(row, 'service_price');
  const known = findOwn(call, appointments, String(row.id));
  // A request sent again gets the stored appointment, even if the specialist has since left or the
  // service is gone.
  if (known) return recordOf(appointments, known);
  checkReferences(call, appointments, row);
  // An unknown member gives undefined here, which differs from the user's id and is refused as
  // well.
  if (row.member_id && call.store.find(members, String(row.member_id))?.user_id !== row.user_id)
    throw new Refusal(400, ['memberId must be the member record of userId']);
  const specialist = requireOwn(call, specialists, String(row.specialist_id)) as RowOf<typeof specialists>;
  if (specialist.status !== 'ACTIVE') throw new Refusal(409, 'Ese especialista ya no da citas.');
  requireOffered(call, row, specialist);
  return createRow(call, appointments, { ...row, end_time: requireFreeTime(call, row, specialist) }).record;
}

function change(call: Call) {
  const changes = readFields(call.body, changedFields);
  requireNoNegative(changes, 'service_price');
  const current = requireOwn(call, appointments, call.params.id!) as Appointment;
  // An empty body counts as only noted, because `every` is true for an empty list.
  const isOnlyNoted = Object.keys(changes).every((column) => column === 'reason' || column === 'notes');
  if (!isOpenAppointment(current) && !isOnlyNoted)
    throw new Refusal(409, `La cita ya está ${STATUS_TEXTS[current.status]}: solo se pueden cambiar sus notas.`);
  const specialist = call.store.find(specialists, current.specialist_id!)!;
  // Keeping the same service is allowed even after the specialist stopped offering it. When the
  // body doesn't mention the service, the call is made too, but returns at once for lack of a
  // `service_id`.
  if (changes.service_id !== current.service_id) requireOffered(call, changes, specialist);
  const isMoved = ['date', 'start_time', 'duration'].some((column) => column in changes);
  // The check gets the merged row, since a change of the duration alone still needs the stored
  // date, start and id. If nothing moved this is false, and the spread below then adds no
  // `end_time`.
  const end_time = isMoved && requireFreeTime(call, { ...current, ...changes }, specialist);
  return changeRow(call, appointments, current.id, { ...changes, ...(end_time && { end_time }) });
}

/**
 * A step is one named change of status, offered as a POST route of its own.
 */
interface Step {
  to: AppointmentStatus;
  /**
   * The statuses the step may start from. `to` needn't be among them, as a repeated step is
   * answered before this list is read.
   */
  from: readonly AppointmentStatus[];
  /** The only property of the body. */
  takes?: 'reason' | 'notes';
  /**
   * Further columns to write along with the status.
   */
  columns?: (call: Call) => Row;
}

/** Repeating a step that was already taken changes nothing: the first answer may have been lost. */
const step = (name: string, { to, from, takes, columns }: Step): Route =>
  route(`POST /appointments/:id/${name}`, 'appointments:update', (call) => {
    requireOnly(call.body, ...(takes ? [takes] : []));
    // A missing text is fine, but null is refused, as it is neither undefined nor a string.
    const text = takes && call.body[takes];
    if (text !== undefined && typeof text !== 'string') throw new Refusal(400, [`${takes} must be a string`]);
    const current = requireOwn(call, appointments, call.params.id!) as Appointment;
    // This comes before the check of `from`, and before `columns`, so a repeated cancel keeps the
    // first reason, time and person.
    if (current.status === to) return recordOf(appointments, current);
    // The first text is for completing an appointment that is still pending; the other names the
    // final status it already has.
    if (!from.includes(current.status))
      throw new Refusal(
        409,
        isOpenAppointment(current)
          ? 'La cita todavía no está confirmada.'
          : `La cita ya está ${STATUS_TEXTS[current.status]}.`,
      );
    return changeRow(call, appointments, current.id, { status: to, ...columns?.(call) });
  });

export default [
  route('POST /appointments', 'appointments:create', create),
  route('PATCH /appointments/:id', 'appointments:update', change),
  route('DELETE /appointments/:id', 'appointments:delete', (call) => deleteRow(call, appointments, call.params.id!)),
  step('confirm', { to: 'confirmed', from: ['pending'] }),
  step('complete', {
    to: 'completed',
    from: ['confirmed'],
    takes: 'notes',
    // Without notes in the body the column is left out, so earlier notes stay as they are.
    columns: ({ body }): Row => (typeof body.notes === 'string' ? { notes: body.notes } : {}),
  }),
  step('no-show', { to: 'no-show', from: OPEN_APPOINTMENT_STATUSES }),
  step('cancel', {
    to: 'cancelled',
    from: OPEN_APPOINTMENT_STATUSES,
    takes: 'reason',
    // A cancellation without a reason stores null. Time and person come from the server's clock
    // and session, not from the body.
    columns: ({ body, clock, session }) => ({
      cancellation_reason: typeof body.reason === 'string' ? body.reason : null,
      cancelled_at: clock.iso(),
      cancelled_by: session.userId,
    }),
  }),
];
