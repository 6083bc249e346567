/** Specialists and their services through the REST API, which alone changes them. */
import { isNow } from '@/common/replica/synced-outcome';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import type { AppointmentConfig } from '@/common/rules/appointments/booking-rules';
import type { WorkingHours } from '@/common/rules/appointments/working-hours';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { specialists as specialistRows, specialistServices } from '@main/powersync/tables/schedule.tables';

/**
 * Specialists and their services are separate resources, each with its own client and base path.
 */
const specialists = createApiClient('/specialists');
const services = createApiClient('/specialist-services');

export type SpecialistStatus = 'ACTIVE' | 'INACTIVE';

export interface SpecialistProfileBody {
  specialty: string;
  specialtyType: string;
  license: string;
  /** Null clears it. */
  experience: number | null;
  education: string;
  bio: string;
  workEmail: string | null;
  workPhone: string | null;
  certifications: string[];
  workingHours: WorkingHours;
  slotDuration: number;
  allowedDurations: number[];
  appointmentConfig: AppointmentConfig;
  status: SpecialistStatus;
}

/**
 * `experience` is declared anew because a new specialist has nothing to clear: it is a number or
 * left out, not null.
 */
export interface NewSpecialistBody extends Omit<SpecialistProfileBody, 'experience'> {
  /**
   * Chosen by the caller before sending. It must stay the same when the same creation is sent
   * again, since the key of the request is made from it.
   */
  id: string;
  experience?: number;
  /** The account to link; without one the server creates the person. */
  userId?: string;
  firstName: string;
  lastName: string;
  email: string;
  phone?: string;
  birthDate?: string;
  gender?: string;
  address?: string;
}

export interface ServiceBody {
  name: string;
  description: string;
  /** Minutes. */
  duration: number;
  price: number;
  /** Members can't book an inactive one. */
  status: SpecialistStatus;
}

export interface NewServiceBody extends ServiceBody {
  id: string;
  specialistId: string;
}

export const specialistsService = {
  // An id of `a1` gives the key `crear:specialist:a1`, so repeating the call with the same body
  // repeats the key.
  create: (body: NewSpecialistBody) =>
    restCall<{ id: string } | null>(
      specialists,
      'post',
      '',
      body,
      'Failed to create specialist',
      `crear:specialist:${body.id}`,
    ),
  // Takes any part of the profile, while a service is updated with its whole body.
  update: (id: string, body: Partial<SpecialistProfileBody>) =>
    restCall(specialists, 'patch', pathOf(id), body, 'Failed to update specialist'),
  // The two undefined arguments are the body and the key, which this call doesn't have; they hold
  // the place of the last one, which looks for status INACTIVE in the specialist's row of the
  // replica.
  deactivate: (id: string) =>
    restCall(
      specialists,
      'post',
      pathOf(id, '/deactivate'),
      undefined,
      'Failed to deactivate specialist',
      undefined,
      isNow(specialistRows, id, { status: 'INACTIVE' }),
    ),
  // The caller may bring its own key; the deletion of a service takes none.
  delete: (id: string, key?: IdempotencyKey) =>
    restDelete(specialists, specialistRows, id, 'Failed to delete specialist', key),
};

export const specialistServicesService = {
  create: (body: NewServiceBody) =>
    restCall(services, 'post', '', body, 'Failed to create specialist service', `crear:specialist-service:${body.id}`),
  update: (id: string, body: ServiceBody) =>
    restCall(services, 'patch', pathOf(id), body, 'Failed to update specialist service'),
  delete: (id: string) => restDelete(services, specialistServices, id, 'Failed to delete specialist service'),
};
