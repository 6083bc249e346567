/** What may change of an appointment, and what an edit sends of it: nothing that the user left alone. */
import { centsOrNull, pesosOrNull } from '@/common/money/cents';
import type { AppointmentStatus } from '@main/powersync/tables/enums';
import type { AppointmentChanges } from '../appointments-service';
import type { Appointment } from '../public/appointment-reads';

export interface EditableSections {
  /** Day, time, and the flags for the client. */
  schedule: boolean;
  service: boolean;
  /** Reason and notes. */
  details: boolean;
}

const EVERYTHING: EditableSections = { schedule: true, service: true, details: true };
const NOTES: EditableSections = { schedule: false, service: false, details: true };
const NOTHING: EditableSections = { schedule: false, service: false, details: false };

const SECTIONS: Readonly<Record<AppointmentStatus, EditableSections>> = {
  pending: EVERYTHING,
  confirmed: EVERYTHING,
  completed: NOTES,
  cancelled: NOTES,
  'no-show': NOTES,
};

/** A newer server may send another status. */
export const editableSectionsFor = (status: string): EditableSections =>
  SECTIONS[status as AppointmentStatus] ?? NOTHING;

export interface AppointmentForm {
  date: string;
  /** Null once the choice was withdrawn. */
  startTime: string | null;
  serviceId: string | null;
  /** In cents. */
  price: number | null;
  reason: string;
  notes: string;
  isFirstAppointment: boolean;
  sendReminder: boolean;
}

export const formOf = (stored: Appointment): AppointmentForm => ({
  date: stored.date,
  startTime: stored.startTime,
  serviceId: stored.serviceId,
  price: centsOrNull(stored.servicePrice),
  reason: stored.reason ?? '',
  notes: stored.notes ?? '',
  isFirstAppointment: stored.isFirstAppointment,
  sendReminder: stored.sendReminder,
});

/** While day, time and service are as stored they hold, whatever the specialist's rules say by now. */
export const isMoved = (form: AppointmentForm, stored: Appointment): boolean =>
  form.date !== stored.date || form.startTime !== stored.startTime || form.serviceId !== stored.serviceId;

const differing = <Key extends keyof AppointmentForm & keyof AppointmentChanges>(
  keys: readonly Key[],
  form: AppointmentForm,
  before: AppointmentForm,
): AppointmentChanges =>
  Object.fromEntries(
    keys.filter((key) => form[key] !== before[key]).map((key) => [key, form[key] === '' ? null : form[key]]),
  );

/** `service` is the chosen one, if the specialist still offers it. */
export function appointmentChanges(
  form: AppointmentForm,
  stored: Appointment,
  service: { name: string; duration: number } | undefined,
): AppointmentChanges {
  const before = formOf(stored);
  const may = editableSectionsFor(stored.status);
  const duration = service?.duration ?? stored.duration;
  return {
    ...(may.schedule && isMoved(form, stored) && differing(['date', 'startTime'], form, before)),
    ...(may.schedule && isMoved(form, stored) && duration !== stored.duration && { duration }),
    ...(may.service &&
      form.serviceId !== before.serviceId && { serviceId: form.serviceId, serviceName: service?.name }),
    ...(may.service && form.price !== before.price && { servicePrice: pesosOrNull(form.price) }),
    ...(may.details && differing(['reason', 'notes'], form, before)),
    ...(may.details && may.schedule && differing(['isFirstAppointment', 'sendReminder'], form, before)),
  };
}
