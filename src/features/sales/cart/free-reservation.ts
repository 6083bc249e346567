/** A locker or a class place is taken when its line enters the cart; a line that leaves unpaid gives it back. */
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { classEnrollmentsService } from '@/features/classes/sessions/public/class-enrollments-service';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { CartItem } from './public/cart-item';

const lockers = createApiClient('/lockers');

export interface Reservation {
  /** Of the queries that show it. */
  keys: readonly string[];
  /** How the cashier learns that it could not be given back. */
  failureText: (message: string) => string;
  free: (reason: string) => Promise<ResultEnvelope<unknown, null>>;
}

/** Null for a line that holds nothing. */
export function reservationOf({ itemType, lockerData, classEnrollmentData }: CartItem): Reservation | null {
  const lockerId = itemType === 'LOCKER_RENTAL' && lockerData?.lockerId;
  if (lockerId)
    return {
      keys: ['lockers'],
      failureText: (message) => `Error al liberar casillero: ${message}`,
      free: () => restCall(lockers, 'post', pathOf(lockerId, '/release'), {}, 'Error al liberar casillero'),
    };
  const enrollmentId = itemType === 'CLASS_ENROLLMENT' && classEnrollmentData?.enrollmentId;
  if (enrollmentId)
    return {
      keys: ['class-enrollments', 'class-sessions'],
      failureText: () => 'Error al cancelar inscripción',
      free: (reason) => classEnrollmentsService.cancel(enrollmentId, reason),
    };
  return null;
}
