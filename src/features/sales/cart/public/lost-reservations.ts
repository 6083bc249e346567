/**
 * What another desk changed while lines waited to be paid, in a cart or in a sale on credit: class places that were taken
 * back, appointments that were cancelled, lockers that were rented or are being repaired, and whatever was charged already.
 */
import { compareInstants } from '@/common/days/timestamps';
import { readRows } from '@/common/replica/read-rows';
import { placeholders } from '@/common/text/sql-lists';
import type { CartItem } from './cart-item';
import { lockersLostMeanwhile } from './lost-lockers';
import { reservationsOnSales, reservationsSoldBefore } from './sold-reservations';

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

/** The sale that the lines are on. */
interface OwnSale {
  id: string;
  /** Since when the server has it. */
  settledAt?: string;
}

/** The first of the lines that the statement finds by its id, with the moment at which it was lost. */
async function firstFound(
  lines: Lines,
  sale: OwnSale | undefined,
  id: 'enrollmentId' | 'appointmentId',
  sqlOf: (placeholders: string) => string,
): Promise<ReservedLine | undefined> {
  const ids = lines.flatMap((line) => line[id] ?? []);
  if (ids.length === 0) return undefined;
  const found = await readRows<{ id: string; lostAt: string | null }>(sqlOf(placeholders(ids)), ids);
  // What was cancelled after the server had the sale was the buyer's, and whoever cancelled it read that it was paid.
  const lost = found.filter(({ lostAt }) => !sale?.settledAt || compareInstants(lostAt, sale.settledAt) <= 0);
  return lines.find((line) => lost.some((row) => row.id === line[id]));
}

async function lostPlace(lines: Lines, sale?: OwnSale): Promise<string | null> {
  const line = await firstFound(
    lines,
    sale,
    'enrollmentId',
    (ids) => `SELECT e.id, iif(e.status = 'cancelled', e.updated_at, s.updated_at) AS lostAt
      FROM "CLASS_ENROLLMENTS" e LEFT JOIN "CLASS_SESSIONS" s ON s.id = e.session_id
      WHERE e.id IN (${ids}) AND (e.status = 'cancelled' OR s.status = 'cancelled' OR s.deleted_at IS NOT NULL)`,
  );
  return line ? `«${line.name}» ya no se puede cobrar: la inscripción o la clase se canceló.` : null;
}

async function cancelledAppointment(lines: Lines, sale?: OwnSale): Promise<string | null> {
  const line = await firstFound(
    lines,
    sale,
    'appointmentId',
    (ids) =>
      `SELECT id, COALESCE(cancelled_at, deleted_at, updated_at) AS lostAt FROM "APPOINTMENTS"
       WHERE id IN (${ids}) AND (+status = 'cancelled' OR +deleted_at IS NOT NULL)`,
  );
  return line ? `«${line.name}» ya no se puede cobrar: la cita se canceló.` : null;
}

async function lostLocker(lines: Lines, sale?: OwnSale): Promise<string | null> {
  const ids = lines.flatMap(({ lockerId }) => lockerId ?? []);
  const numbers = await lockersLostMeanwhile(ids, !sale);
  return numbers.length === 0 ? null : `El casillero ${numbers.join(', ')} ya no está disponible`;
}

async function chargedElsewhere(lines: Lines, sale?: OwnSale): Promise<string | null> {
  const idOf = ({ appointmentId, enrollmentId }: ReservedLine) => appointmentId ?? enrollmentId ?? '';
  const findCharged = sale?.settledAt ? reservationsSoldBefore : reservationsOnSales;
  const charged = await findCharged(lines.map(idOf).filter(Boolean), sale?.id ?? '');
  const line = lines.find((one) => charged.includes(idOf(one)));
  return line ? `«${line.name}» ya está en otra venta: no la cobres dos veces.` : null;
}

/**
 * Tells the cashier what is lost, or null when nothing is known to be. What can't be checked is charged: the server reports
 * what is gone. Whoever asks about a sale that the server has settled can ask again, so a failed check then rejects.
 */
export async function lostReservation(lines: Lines, sale?: OwnSale): Promise<string | null> {
  for (const check of [lostPlace, lostLocker, cancelledAppointment, chargedElsewhere]) {
    const text = await check(lines, sale).catch((error: unknown) => {
      if (sale?.settledAt) throw error;
      console.error('No se pudo comprobar lo reservado:', error);
      return null;
    });
    if (text) return text;
  }
  return null;
}
