/** The specialist form: its values, its checks, and what is sent of it. */
import { minutesOfTime } from '@/common/days/clock-times';
import type { AppointmentConfig } from '@/common/rules/appointments/booking-rules';
import type { WeekdayKey } from '@/common/rules/appointments/working-hours';
import type { Specialist, SpecialistService } from '../public/specialists';
import type { ServiceBody, SpecialistProfileBody } from '../specialists-service';

/**
 * The id is there before the server knows the service: it identifies the draft in the list and is
 * sent along when the service is created.
 */
export interface ServiceDraft extends ServiceBody {
  id: string;
}

export interface DayScheduleRow {
  day: string;
  key: WeekdayKey;
  /**
   * A day that is off keeps its times here, but they are neither checked nor sent.
   */
  active: boolean;
  /** "HH:MM", as all of them; empty while a field is. */
  start: string;
  end: string;
  hasBreak: boolean;
  breakStart: string;
  breakEnd: string;
}

export type StatusChoice = 'activo' | 'inactivo' | 'pendiente';

export interface SpecialistFormState {
  specialtyType: string;
  license: string;
  /**
   * Null while none is given, which passes the check as 0 would.
   */
  experience: number | null;
  education: string;
  bio: string;
  workEmail: string;
  workPhone: string;
  certifications: string[];
  services: ServiceDraft[];
  days: DayScheduleRow[];
  /** Days and minutes, as the selects have them. */
  advanceBooking: string;
  bufferTime: string;
  sendReminders: boolean;
  allowCancellations: boolean;
  /**
   * Kept while cancellations are not allowed, but then neither checked nor sent.
   */
  cancellationPolicy: { amount: number; unit: 'hours' | 'days' };
  /**
   * Only `activo` is sent as ACTIVE. The other two both become INACTIVE, so `pendiente` comes back
   * as `inactivo`.
   */
  status: StatusChoice;
}

/**
 * The order is that of the rows, and so of the `time_` error keys. `active` and `end` are the
 * defaults for a new specialist; a stored one takes only the key and the name from here.
 */
const WEEK: readonly [key: WeekdayKey, day: string, active: boolean, end: string][] = [
  ['monday', 'Lunes', true, '17:00'],
  ['tuesday', 'Martes', true, '17:00'],
  ['wednesday', 'Miércoles', false, '17:00'],
  ['thursday', 'Jueves', true, '17:00'],
  ['friday', 'Viernes', true, '15:00'],
  ['saturday', 'Sábado', false, '14:00'],
  ['sunday', 'Domingo', false, '14:00'],
];

const service = (name: string, description: string, duration: number, price: number): ServiceDraft => ({
  id: crypto.randomUUID(),
  name,
  description,
  duration,
  price,
  status: 'ACTIVE',
});

export const addedService = () => service('Nuevo Servicio', 'Descripción del servicio', 30, 0);

/**
 * A function rather than a constant, so that each form gets arrays of its own and services with
 * fresh ids.
 */
export const newSpecialist = (): SpecialistFormState => ({
  specialtyType: '',
  license: '',
  experience: null,
  education: '',
  bio: '',
  workEmail: '',
  workPhone: '',
  certifications: [],
  services: [
    service('Consulta General', 'Consulta estándar de 45 minutos', 45, 500),
    service('Consulta de Seguimiento', 'Consulta de control de 30 minutos', 30, 350),
  ],
  days: WEEK.map(([key, day, active, end]) => {
    const isWeekend = key === 'saturday' || key === 'sunday';
    // The weekend's default end is 14:00, so a break from 13:00 to 14:00 would touch it and be
    // refused as soon as it was switched on. From 12:00 to 13:00 leaves an hour after it.
    const [breakStart, breakEnd] = isWeekend ? ['12:00', '13:00'] : ['13:00', '14:00'];
    return { key, day, active, start: '09:00', end, hasBreak: false, breakStart, breakEnd } as DayScheduleRow;
  }),
  advanceBooking: '7',
  bufferTime: '0',
  sendReminders: true,
  allowCancellations: true,
  cancellationPolicy: { amount: 24, unit: 'hours' },
  status: 'activo',
});

/**
 * An advance booking of 0 would not pass the form's check, so `||` turns it into 7, while a buffer
 * of 0 is valid and `??` keeps it. Without a stored policy the key is left out, so that the
 * default of 24 hours beneath it survives the spread.
 */
const bookingRulesOf = (config: AppointmentConfig): Partial<SpecialistFormState> => ({
  advanceBooking: String(config.advanceBooking || 7),
  bufferTime: String(config.bufferTime ?? 0),
  sendReminders: config.sendReminders ?? true,
  allowCancellations: config.allowCancellations ?? true,
  ...(config.cancellationPolicy && { cancellationPolicy: config.cancellationPolicy }),
});

const draftOf = ({ id, name, description, duration, price, status }: SpecialistService): ServiceDraft => ({
  id,
  name,
  description: description ?? '',
  duration,
  price,
  status,
});

/**
 * Lays the stored values over a new form, so what is missing falls back to its defaults; the
 * booking rules must be spread after `newSpecialist()` for that. The services are the exception:
 * they are exactly those passed in, and an empty list stays empty.
 */
export function formOfSpecialist(stored: Specialist, services: readonly SpecialistService[]): SpecialistFormState {
  return {
    ...newSpecialist(),
    specialtyType: stored.specialtyType || stored.specialty,
    license: stored.license ?? '',
    experience: stored.experience,
    education: stored.education ?? '',
    bio: stored.bio ?? '',
    workEmail: stored.workEmail ?? '',
    workPhone: stored.workPhone ?? '',
    certifications: stored.certifications ?? [],
    services: services.map(draftOf),
    days: WEEK.map(([key, day]) => {
      // A day without stored hours is off, with 09:00 to 17:00 ready for when it is switched on. A
      // break counts only when both of its ends are stored.
      const hours = stored.workingHours[key];
      return {
        key,
        day,
        active: hours !== undefined,
        start: hours?.start ?? '09:00',
        end: hours?.end ?? '17:00',
        hasBreak: Boolean(hours?.breakStart && hours.breakEnd),
        breakStart: hours?.breakStart ?? '13:00',
        breakEnd: hours?.breakEnd ?? '14:00',
      };
    }),
    ...(stored.appointmentConfig && bookingRulesOf(stored.appointmentConfig)),
    status: stored.status === 'ACTIVE' ? 'activo' : 'inactivo',
  };
}

/** By key, in the order in which they are listed: a field's name, "service_0_price", "time_0" for Monday. */
export type FormErrors = Readonly<Record<string, string>>;

/** A time that is missing is before none. */
const isBefore = (first: string, second: string) => minutesOfTime(first) < minutesOfTime(second);

/**
 * Returns the first fault, or false. With a break, start and end are not compared directly: start
 * ≤ break start < break end ≤ end already puts them in order. For a day from 09:00 to 17:00, a
 * break from 09:00 to 10:00 passes the first checks and fails the last, because no work is left
 * before it.
 */
function dayFault({ start, end, hasBreak, breakStart, breakEnd }: DayScheduleRow): string | false {
  if (!hasBreak) return !isBefore(start, end) && 'La hora de fin debe ser mayor a la hora de inicio';
  if (!isBefore(breakStart, breakEnd)) return 'La hora de fin del descanso debe ser mayor a la hora de inicio';
  const startsWithin = minutesOfTime(start) <= minutesOfTime(breakStart);
  // Negated `<=` instead of `>`: a comparison with a missing time is false, and this way it counts
  // as a fault instead of slipping through.
  if (!startsWithin || !(minutesOfTime(breakEnd) <= minutesOfTime(end)))
    return 'El horario de descanso debe estar dentro del horario laboral';
  return (breakStart === start || breakEnd === end) && 'El descanso debe dejar tiempo antes y después para trabajar';
}

/** `isIdentityValid`: the identity section marks its own fields. */
export function validateSpecialistForm(form: SpecialistFormState, isIdentityValid: boolean): FormErrors {
  const errors: Record<string, string> = {};
  // A second refusal under the same key replaces the message but keeps the key's place, so the
  // order of the calls is the order in which the errors are listed.
  const refuse = (isWrong: boolean, key: string, message: string) => {
    if (isWrong) errors[key] = message;
  };
  const { services, days } = form;
  refuse(!isIdentityValid, 'identity', 'Revisa los campos de identidad marcados');
  refuse(!form.specialtyType, 'specialty', 'La especialidad es requerida');
  refuse(!form.license.trim(), 'license', 'La cédula/licencia es requerida');
  refuse((form.experience ?? 0) < 0, 'experience', 'Los años de experiencia no pueden ser negativos');
  services.forEach(({ name, duration, price }, index) => {
    refuse(!name.trim(), `service_${index}_name`, 'El nombre del servicio es requerido');
    refuse(duration <= 0, `service_${index}_duration`, 'La duración debe ser mayor a 0');
    refuse(price < 0, `service_${index}_price`, 'El precio no puede ser negativo');
  });
  // Has to come after the loop over the services. The underscore keeps the key `services` itself
  // from counting. With no services there can be no such error, so the two messages for `services`
  // never compete.
  const hasServiceError = Object.keys(errors).some((key) => key.startsWith('service_'));
  refuse(services.length === 0, 'services', 'Debe configurar al menos un servicio');
  refuse(hasServiceError, 'services', 'Algunos servicios tienen errores. Por favor revísalos.');
  refuse(!days.some(({ active }) => active), 'workingHours', 'Debe seleccionar al menos un día de trabajo');
  // The index counts all seven days, days off included, to match the rows on screen.
  days.forEach((row, index) => {
    const fault = row.active && dayFault(row);
    if (fault) errors[`time_${index}`] = `${row.day}: ${fault}`;
  });
  refuse(
    form.allowCancellations && form.cancellationPolicy.amount <= 0,
    'cancellation',
    'La cantidad de anticipación debe ser mayor a 0',
  );
  // Written as a negation so that text which isn't a number, and so gives NaN, is refused too.
  refuse(!(Number(form.advanceBooking) > 0), 'advanceBooking', 'La reserva anticipada debe ser mayor a 0');
  return errors;
}

/**
 * Drops the id, which travels separately from the fields.
 */
export const serviceBodyOf = ({ id: _, ...body }: ServiceDraft): ServiceBody => body;

/** Of the services that can be booked; while none can, of all. */
function durationsOf(services: readonly ServiceDraft[]): number[] {
  const active = services.filter(({ status }) => status === 'ACTIVE');
  const durations = (active.length > 0 ? active : services).map(({ duration }) => duration);
  // Each duration once, ascending: 45, 30, 45 gives 30, 45. Without the comparator the numbers
  // would be sorted as text, with 120 before 30.
  return [...new Set(durations)].sort((a, b) => a - b);
}

/**
 * The saver compares two results of this function field by field as JSON to find what changed.
 * Keys and days must therefore keep a stable order, or an untouched field would be sent as a
 * change.
 */
export function profileBodyOf(form: SpecialistFormState): SpecialistProfileBody {
  // The shortest duration becomes the slot, which needs at least one service; the form's check
  // sees to that before a save. With an empty list `slotDuration` is undefined.
  const durations = durationsOf(form.services);
  const { allowCancellations, cancellationPolicy } = form;
  return {
    specialty: form.specialtyType,
    specialtyType: form.specialtyType,
    license: form.license,
    experience: form.experience,
    education: form.education,
    bio: form.bio,
    workEmail: form.workEmail || null,
    workPhone: form.workPhone || null,
    certifications: form.certifications,
    workingHours: Object.fromEntries(
      form.days
        .filter(({ active }) => active)
        .map(({ key, start, end, hasBreak, breakStart, breakEnd }) => [
          key,
          { start, end, ...(hasBreak && { breakStart, breakEnd }) },
        ]),
    ),
    slotDuration: durations[0]!,
    allowedDurations: durations,
    appointmentConfig: {
      advanceBooking: Number(form.advanceBooking),
      bufferTime: Number(form.bufferTime),
      sendReminders: form.sendReminders,
      allowCancellations,
      ...(allowCancellations && { cancellationPolicy }),
    },
    status: form.status === 'activo' ? 'ACTIVE' : 'INACTIVE',
  };
}
