/**
 * What changed at another desk while its lines waited in the cart: class places that were taken back, lockers that were
 * rented or are being repaired, appointments that were cancelled or cost something else, and whatever was charged already.
 */
import { type Pesos, toCents } from '@/common/money/cents';
import { readRows } from '@/common/replica/read-rows';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { changePrice } from '@/features/sales/cart/public/change-cart';
import { lockersLostMeanwhile } from '@/features/sales/cart/public/lost-lockers';
import { isRenewedMeanwhile } from '@/features/sales/cart/public/membership-sales';
import { reservationsOnSales } from '@/features/sales/cart/public/sold-reservations';
import type { ChargeRefusal } from './charge-guards';

async function lostPlaceRefusal(items: readonly CartItem[]): Promise<ChargeRefusal | null> {
  const ids = items.flatMap(({ classEnrollmentData }) => classEnrollmentData?.enrollmentId ?? []);
  if (ids.length === 0) return null;
  const lost = await readRows<{ id: string }>(
    `SELECT e.id FROM "CLASS_ENROLLMENTS" e LEFT JOIN "CLASS_SESSIONS" s ON s.id = e.session_id
     WHERE e.id IN (${ids.map(() => '?').join(', ')})
       AND (e.status = 'cancelled' OR s.status = 'cancelled' OR s.deleted_at IS NOT NULL)`,
    ids,
  ).catch((error) => {
    console.error('No se pudieron comprobar los lugares de las clases:', error);
    return [];
  });
  const line = items.find(({ classEnrollmentData }) => lost.some(({ id }) => id === classEnrollmentData?.enrollmentId));
  if (!line) return null;
  return {
    text: `«${line.name}» ya no se puede cobrar: la inscripción o la clase se canceló.`,
    description: 'Quita esa línea del carrito para cobrar lo demás.',
  };
}

/** An appointment that costs something else by now takes its new price, which the cashier sees before anybody pays. */
async function changedAppointmentRefusal(items: readonly CartItem[]): Promise<ChargeRefusal | null> {
  const ids = items.flatMap(({ appointmentData }) => appointmentData?.appointmentId ?? []);
  if (ids.length === 0) return null;
  const booked = await readRows<{ id: string; price: Pesos | null; isCancelled: 0 | 1 }>(
    `SELECT id, service_price AS price, status = 'cancelled' OR deleted_at IS NOT NULL AS isCancelled
     FROM "APPOINTMENTS" WHERE id IN (${ids.map(() => '?').join(', ')})`,
    ids,
  ).catch((error) => {
    console.error('No se pudieron comprobar las citas:', error);
    return [];
  });
  for (const line of items) {
    const appointment = booked.find(({ id }) => id === line.appointmentData?.appointmentId);
    if (!appointment) continue;
    const { isCancelled, price } = appointment;
    if (isCancelled || !price)
      return {
        text: `«${line.name}» ya no se puede cobrar: la cita ${isCancelled ? 'se canceló' : 'ya no tiene precio'}.`,
        description: 'Quita esa línea del carrito para cobrar lo demás.',
      };
    if (toCents(price) === toCents(line.price)) continue;
    changePrice(line, price);
    return {
      text: `«${line.name}» cambió de precio: ahora cuesta ${cartMoney(price)}.`,
      hasNewTotal: true,
    };
  }
  return null;
}

async function lostLockerRefusal(items: readonly CartItem[]): Promise<ChargeRefusal | null> {
  const rented = await lockersLostMeanwhile(items).catch((error) => {
    console.error('No se pudieron comprobar los casilleros:', error);
    return [];
  });
  if (rented.length === 0) return null;
  return {
    text: `El casillero ${rented.join(', ')} ya no está disponible`,
    description: 'Quita esa línea del carrito para cobrar lo demás.',
  };
}

const reservationIdOf = ({ appointmentData, classEnrollmentData }: CartItem) =>
  appointmentData?.appointmentId ?? classEnrollmentData?.enrollmentId ?? '';

async function chargedElsewhereRefusal(items: readonly CartItem[]): Promise<ChargeRefusal | null> {
  const ids = items.map(reservationIdOf).filter(Boolean);
  const charged = await reservationsOnSales(ids).catch((error): string[] => {
    console.error('No se pudieron comprobar las citas y las clases:', error);
    return [];
  });
  const line = items.find((item) => charged.includes(reservationIdOf(item)));
  if (!line) return null;
  return {
    text: `«${line.name}» ya está en otra venta: no la cobres dos veces.`,
    description: 'Quita esa línea del carrito para cobrar lo demás.',
  };
}

/** A second period is sold by adding the line again, which then knows of the first. */
async function renewedMeanwhileRefusal(
  items: readonly CartItem[],
  userId: string | undefined,
): Promise<ChargeRefusal | null> {
  const lines = userId ? items.filter(({ itemType }) => itemType === 'MEMBERSHIP') : [];
  const renewed = await Promise.all(lines.map((line) => isRenewedMeanwhile(line, userId!))).catch(
    (error): boolean[] => {
      console.error('No se pudieron comprobar las renovaciones:', error);
      return [];
    },
  );
  if (!renewed.includes(true)) return null;
  return {
    text: 'A este socio le acaban de cobrar una membresía en otra venta.',
    description: 'Si además quiere otro periodo, quita la membresía del carrito y agrégala de nuevo.',
  };
}

/** Null when nothing is known to be lost. What can't be checked is charged: the server reports what is gone. */
export const lostReservationRefusal = async (
  items: readonly CartItem[],
  userId?: string,
): Promise<ChargeRefusal | null> =>
  (await lostPlaceRefusal(items)) ??
  (await lostLockerRefusal(items)) ??
  (await chargedElsewhereRefusal(items)) ??
  // No new price is told for what is paid.
  (await changedAppointmentRefusal(items)) ??
  (await renewedMeanwhileRefusal(items, userId));
