/** A locker or a class place is taken when its line enters the cart; a line that leaves unpaid gives it back. */
import { pathOf } from '@/common/rest/api-client';
import { classEnrollmentsService } from '@/common/server/class-enrollments-service';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { errorMessageOr, failedResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { CartItem } from './public/cart-item';
import { lockersLostMeanwhile } from './public/lost-lockers';

const lockers = createApiClient('/lockers');

export interface Reservation {
  /** Of the queries that show it. */
  keys: readonly string[];
  /** How the cashier learns that it could not be given back. */
  failureText: (message: string) => string;
  free: (reason: string) => Promise<ResultEnvelope<unknown, null>>;
}

const LOCKER_FAILURE = 'Error al liberar casillero';

/** A release also ends the locker's rental, which by now may be another member's, or its repair. */
async function freeLocker(line: CartItem, lockerId: string): Promise<ResultEnvelope<unknown, null>> {
  try {
    if ((await lockersLostMeanwhile([line])).length > 0) return okResult(null);
  } catch (error) {
    return failedResult(errorMessageOr(error, LOCKER_FAILURE));
  }
  return restCall(lockers, 'post', pathOf(lockerId, '/release'), {}, LOCKER_FAILURE);
}

/** Null for a line that holds nothing. */
export function reservationOf(line: CartItem): Reservation | null {
  const { itemType, lockerData, classEnrollmentData } = line;
  // A line that renews a rental holds nothing.
  const lockerId = itemType === 'LOCKER_RENTAL' && !lockerData?.rentalId && lockerData?.lockerId;
  if (lockerId)
    return {
      keys: ['lockers'],
      failureText: (message) => `${LOCKER_FAILURE}: ${message}`,
      free: () => freeLocker(line, lockerId),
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
