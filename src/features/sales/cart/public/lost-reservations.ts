/**
 * What another desk changed while lines waited to be paid, in a cart or in a sale on credit: class places that were taken
 * back, appointments that were cancelled, lockers that were rented or are being repaired, and whatever was charged already.
 */
import { readRows } from '@/common/replica/read-rows';
import type { CartItem } from './cart-item';
import { lockersLostMeanwhile } from './lost-lockers';
import { reservationsOnSales } from './sold-reservations';

/** What a line has reserved; at most one of them. */
export interface ReservedLine {
  name: string;
  lockerId?: string | null | undefined;
  enrollmentId?: string | null | undefined;
  appointmentId?: string | null | undefined;
}

export const reservedLineOf = ({ name, lockerData, classEnrollmentData, appointmentData }: CartItem): ReservedLine => ({
  name,
  // A line that renews a rental waits for no locker.
  lockerId: lockerData?.rentalId ? null : lockerData?.lockerId,
  enrollmentId: classEnrollmentData?.enrollmentId,
  appointmentId: appointmentData?.appointmentId,
});

type Lines = readonly ReservedLine[];

/** Those of the ids that are on other sales than this one. */
type FindCharged = (ids: readonly string[], ownSaleId: string) => Promise<string[]>;

/** The first of the lines that the statement finds by its id. */
async function firstFound(
  lines: Lines,
  id: 'enrollmentId' | 'appointmentId',
  sqlOf: (placeholders: string) => string,
): Promise<ReservedLine | undefined> {
  const ids = lines.flatMap((line) => line[id] ?? []);
  if (ids.length === 0) return undefined;
  const found = await readRows<{ id: string }>(sqlOf(ids.map(() => '?').join(', ')), ids);
  return lines.find((line) => found.some((row) => row.id === line[id]));
}

async function lostPlace(lines: Lines): Promise<string | null> {
  const line = await firstFound(
    lines,
    'enrollmentId',
    (ids) => `SELECT e.id FROM "CLASS_ENROLLMENTS" e LEFT JOIN "CLASS_SESSIONS" s ON s.id = e.session_id
      WHERE e.id IN (${ids}) AND (e.status = 'cancelled' OR s.status = 'cancelled' OR s.deleted_at IS NOT NULL)`,
  );
  return line ? `«${line.name}» ya no se puede cobrar: la inscripción o la clase se canceló.` : null;
}

async function cancelledAppointment(lines: Lines): Promise<string | null> {
  const line = await firstFound(
    lines,
    'appointmentId',
    (ids) =>
      `SELECT id FROM "APPOINTMENTS" WHERE id IN (${ids}) AND (+status = 'cancelled' OR +deleted_at IS NOT NULL)`,
  );
  return line ? `«${line.name}» ya no se puede cobrar: la cita se canceló.` : null;
}

async function lostLocker(lines: Lines, ownSaleId: string): Promise<string | null> {
  const ids = lines.flatMap(({ lockerId }) => lockerId ?? []);
  const numbers = await lockersLostMeanwhile(ids, ownSaleId === '');
  return numbers.length === 0 ? null : `El casillero ${numbers.join(', ')} ya no está disponible`;
}

async function chargedElsewhere(lines: Lines, ownSaleId: string, findCharged: FindCharged): Promise<string | null> {
  const idOf = ({ appointmentId, enrollmentId }: ReservedLine) => appointmentId ?? enrollmentId ?? '';
  const charged = await findCharged(lines.map(idOf).filter(Boolean), ownSaleId);
  const line = lines.find((one) => charged.includes(idOf(one)));
  return line ? `«${line.name}» ya está en otra venta: no la cobres dos veces.` : null;
}

/**
 * Tells the cashier what is lost, or null when nothing is known to be. What can't be checked is charged: the server reports
 * what is gone. `ownSaleId`: that of lines which are already on a sale. `findCharged`: which other sales count beside one that
 * the server has settled; whoever asks about that can ask again, so a failed check rejects.
 */
export async function lostReservation(lines: Lines, ownSaleId = '', findCharged?: FindCharged): Promise<string | null> {
  for (const check of [lostPlace, lostLocker, cancelledAppointment, chargedElsewhere]) {
    const text = await check(lines, ownSaleId, findCharged ?? reservationsOnSales).catch((error: unknown) => {
      if (findCharged) throw error;
      console.error('No se pudo comprobar lo reservado:', error);
      return null;
    });
    if (text) return text;
  }
  return null;
}
