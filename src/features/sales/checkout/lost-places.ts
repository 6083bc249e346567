/** What changed at another desk while its lines waited in the cart: what they reserve, its price, the member's plan. */
import { type Pesos, toCents } from '@/common/money/cents';
import { readRow, readRows } from '@/common/replica/read-rows';
import { placeholders } from '@/common/text/sql-lists';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { changePrice } from '@/features/sales/cart/public/change-cart';
import { lostReservation, reservedLineOf } from '@/features/sales/cart/public/lost-reservations';
import { isRenewedMeanwhile } from '@/features/sales/cart/public/membership-sales';
import { type ChargeRefusal, needsMember } from './charge-guards';

const WITHOUT_IT = 'Quita esa línea del carrito para cobrar lo demás.';

/** An appointment that costs something else by now takes its new price, which the cashier sees before anybody pays. */
async function changedAppointmentRefusal(items: readonly CartItem[]): Promise<ChargeRefusal | null> {
  const ids = items.flatMap(({ appointmentData }) => appointmentData?.appointmentId ?? []);
  if (ids.length === 0) return null;
  const booked = await readRows<{ id: string; price: Pesos | null }>(
    `SELECT id, service_price AS price FROM "APPOINTMENTS" WHERE id IN (${placeholders(ids)})`,
    ids,
  ).catch((error) => {
    console.error('No se pudieron comprobar las citas:', error);
    return [];
  });
  for (const line of items) {
    const appointment = booked.find(({ id }) => id === line.appointmentData?.appointmentId);
    if (!appointment) continue;
    const { price } = appointment;
    if (!price)
      return { text: `«${line.name}» ya no se puede cobrar: la cita ya no tiene precio.`, description: WITHOUT_IT };
    if (toCents(price) === toCents(line.price)) continue;
    changePrice(line, price);
    return {
      text: `«${line.name}» cambió de precio: ahora cuesta ${cartMoney(price)}.`,
      hasNewTotal: true,
    };
  }
  return null;
}

/** A cart may keep its client for days. */
async function deletedMemberRefusal(
  items: readonly CartItem[],
  client: SelectedPerson | null,
): Promise<ChargeRefusal | null> {
  if (!client?.memberId || !needsMember(items)) return null;
  const sql = 'SELECT id FROM members WHERE id = ? AND deleted_at IS NOT NULL';
  const deleted = await readRow(sql, [client.memberId]).catch((error) => {
    console.error('No se pudo comprobar al socio:', error);
    return null;
  });
  return deleted && { text: `${client.name} ya no es socio.`, description: 'Elige a otro para cobrar la membresía.' };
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

/** Null when nothing stands in the way. */
export async function lostReservationRefusal(
  items: readonly CartItem[],
  client: SelectedPerson | null = null,
): Promise<ChargeRefusal | null> {
  const lost = await lostReservation(items.map(reservedLineOf));
  if (lost) return { text: lost, description: WITHOUT_IT };
  // No new price is told for what is paid.
  return (
    (await changedAppointmentRefusal(items)) ??
    (await deletedMemberRefusal(items, client)) ??
    (await renewedMeanwhileRefusal(items, client?.userId))
  );
}
