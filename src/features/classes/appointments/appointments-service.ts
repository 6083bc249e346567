/** Appointments through the REST API, which alone changes them. */
import { isNow } from '@/common/replica/synced-outcome';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { appointments } from '@main/powersync/tables/schedule.tables';

/**
 * Sends the creation, changes, deletion and status steps of appointments to the API through one
 * client. The four status steps share act, which builds the path and hands over a check against
 * the local replica. Creation draws its idempotency key from the appointment's id, while updates
 * and status steps take an optional one from the caller.
 */
const client = createApiClient('/appointments');

interface Changeable {
  date: string;
  startTime: string;
  duration: number;
  serviceId?: string | null;
  serviceName?: string | null;
  servicePrice?: number | null;
  reason?: string | null;
  notes?: string | null;
  isFirstAppointment: boolean;
  sendReminder: boolean;
}

export interface NewAppointment extends Changeable {
  /** Drawn once for each visit of the form: the same appointment is never made twice. */
  id: string;
  branchId: string | null;
  specialistId: string;
  userId: string;
  memberId?: string;
}

/**
 * Branch, specialist, user and member are left out, so an update cannot name them.
 */
export type AppointmentChanges = Partial<Changeable>;

/**
 * Maps the last part of the path to the status expected afterwards: "confirm" posts to /confirm
 * and looks for "confirmed". A new step needs its entry here, since Step is derived from these
 * keys.
 */
const RESULTS = { confirm: 'confirmed', cancel: 'cancelled', complete: 'completed', 'no-show': 'no-show' } as const;

type Step = keyof typeof RESULTS;

/**
 * The last argument describes the replica's row once the step has taken effect.
 */
const act = (id: string, step: Step, body: object | undefined, failure: string, key?: IdempotencyKey) =>
  restCall(
    client,
    'post',
    pathOf(id, `/${step}`),
    body,
    failure,
    key,
    isNow(appointments, id, { status: RESULTS[step] }),
  );

export const appointmentsService = {
  // Repeated calls for the same id carry the same key, so the id must stay the same across
  // retries.
  create: (appointment: NewAppointment) =>
    restCall(client, 'post', '', appointment, 'Failed to create appointment', `crear:appointment:${appointment.id}`),
  update: (id: string, changes: AppointmentChanges, key?: IdempotencyKey) =>
    restCall(client, 'patch', pathOf(id), changes, 'Failed to update appointment', key),
  delete: (id: string) => restDelete(client, appointments, id, 'Failed to delete appointment'),
  confirm: (id: string, key?: IdempotencyKey) => act(id, 'confirm', undefined, 'Failed to confirm appointment', key),
  // An empty reason counts as none, and the request then goes without a body; complete treats its
  // notes alike.
  cancel: (id: string, reason?: string, key?: IdempotencyKey) =>
    act(id, 'cancel', reason ? { reason } : undefined, 'Failed to cancel appointment', key),
  complete: (id: string, notes?: string, key?: IdempotencyKey) =>
    act(id, 'complete', notes ? { notes } : undefined, 'Failed to complete appointment', key),
  markNoShow: (id: string, key?: IdempotencyKey) =>
    act(id, 'no-show', undefined, 'Failed to mark appointment as no-show', key),
};
