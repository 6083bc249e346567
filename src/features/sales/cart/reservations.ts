/** What a line holds on the server from the moment it enters the cart, and how a line that leaves unpaid gives it back. */
import { pathOf } from '@/common/rest/api-client';
import { classEnrollmentsService } from '@/common/server/class-enrollments-service';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { errorMessageOr, failedResult, okResult, type ResultEnvelope } from '@main/bridge/envelope';
import { type CartItem, holdsPlace } from './public/cart-item';
import { lockersLostMeanwhile } from './public/lost-lockers';
import { reservationsOnSales } from './public/sold-reservations';

const lockers = createApiClient('/lockers');

interface Reservation {
  /** How the cashier learns that it could not be given back. */
  failureText: (message: string) => string;
  /** For a line that the cart refused: what failed, and what became of the reservation. */
  refused: { text: string; freed: string; held: string };
  free: (reason: string) => Promise<ResultEnvelope<unknown, null>>;
}

const LOCKER_FAILURE = 'Error al liberar casillero';
const PLACE_FAILURE = 'Error al cancelar inscripción';

/** A release also ends the locker's rental, which by now may be another member's, or its repair. */
async function freeLocker(lockerId: string): Promise<ResultEnvelope<unknown, null>> {
  try {
    if ((await lockersLostMeanwhile([lockerId])).length > 0) return okResult(null);
  } catch (error) {
    return failedResult(errorMessageOr(error, LOCKER_FAILURE));
  }
  return restCall(lockers, 'post', pathOf(lockerId, '/release'), {}, LOCKER_FAILURE);
}

/** A cart that came back after its sale may hold a place that was paid. */
async function freePlace(enrollmentId: string, reason: string): Promise<ResultEnvelope<unknown, null>> {
  try {
    if ((await reservationsOnSales([enrollmentId])).length > 0) return okResult(null);
  } catch (error) {
    return failedResult(errorMessageOr(error, PLACE_FAILURE));
  }
  return classEnrollmentsService.cancel(enrollmentId, reason);
}

/** Null for a line that holds nothing. An appointment stays booked without its line. */
export function reservationOf(line: CartItem): Reservation | null {
  const { itemType, lockerData, classEnrollmentData } = line;
  // A line that renews a rental holds nothing.
  const lockerId = itemType === 'LOCKER_RENTAL' && !lockerData?.rentalId && lockerData?.lockerId;
  if (lockerId)
    return {
      failureText: (message) => `${LOCKER_FAILURE}: ${message}`,
      refused: {
        text: 'Error al agregar el casillero al carrito',
        freed: 'El casillero quedó libre otra vez. Vuelve a intentarlo.',
        held: 'El casillero sigue apartado: ábrelo y libéralo.',
      },
      free: () => freeLocker(lockerId),
    };
  const enrollmentId = itemType === 'CLASS_ENROLLMENT' && holdsPlace(line) && classEnrollmentData?.enrollmentId;
  if (enrollmentId)
    return {
      failureText: () => PLACE_FAILURE,
      refused: {
        text: 'Error al agregar inscripción al carrito',
        freed: 'El lugar quedó libre otra vez. Vuelve a intentarlo.',
        held: 'El lugar sigue apartado: cancela la inscripción en la lista.',
      },
      free: (reason) => freePlace(enrollmentId, reason),
    };
  return null;
}

/** The text of a failure; null once the line holds nothing any more. */
export async function giveBack(line: CartItem, reason: string): Promise<string | null> {
  const reservation = reservationOf(line);
  if (!reservation) return null;
  const answer = await reservation.free(reason);
  return answer.success ? null : reservation.failureText(answer.error.message);
}
