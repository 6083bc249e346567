/**
 * What changed at another desk while its lines waited in the cart: class places that were taken back, lockers that were
 * rented or are being repaired, and whatever was charged already.
 */
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import { readRows } from '@/common/replica/read-rows';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { lockersLostMeanwhile } from '@/features/sales/cart/public/lost-lockers';
import { reservationsOnSales } from '@/features/sales/cart/public/sold-reservations';
import { lineCreatedAt } from '@/features/sales/cart/public/visible-lines';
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

/** A second period is sold by adding the line again, which is then newer than the sale. */
async function renewedMeanwhileRefusal(
  items: readonly CartItem[],
  userId: string | undefined,
): Promise<ChargeRefusal | null> {
  const line = items.find(({ itemType }) => itemType === 'MEMBERSHIP');
  if (!line || !userId) return null;
  const sales = await readRows<{ created_at: string }>(
    `SELECT s.created_at FROM sales s JOIN sale_details d ON d.sale_id = s.id
     WHERE s.user_id = ? AND +s.status <> 'CANCELLED' AND +s.deleted_at IS NULL AND +d.item_type = 'MEMBERSHIP'`,
    [userId],
  ).catch((error) => {
    console.error('No se pudieron comprobar las renovaciones:', error);
    return [];
  });
  if (!sales.some((sale) => (leerMarcaDeTiempo(sale.created_at) ?? 0) > lineCreatedAt(line))) return null;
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
  (await renewedMeanwhileRefusal(items, userId));
