/**
 * What an earlier window left in the cart. One that ended without warning, as in a power cut, lost what it stored last,
 * up to a minute of it: a cart that was charged comes back as it was at some moment before. The replica knows better,
 * and nobody must pay twice.
 */
import { useEffect, useState } from 'react';
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { readRows } from '@/common/replica/read-rows';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { clearAfterCheckout } from '@/features/sales/cart/public/change-cart';
import { lineCreatedAt, visibleLines } from '@/features/sales/cart/public/visible-lines';
import { isSilentEntry } from './pos-hand-offs';

/** The same for a line of the cart and for that line once it is sold. */
interface SoldThing {
  type: string;
  /** The id of what was sold; for a visit, a top-up or a fee, which have none, the price. */
  thing: string | Pesos;
}

interface SoldLine extends SoldThing {
  created_at: string;
}

/** A locker's sale refers to its rental. */
const SOLD_SINCE = `SELECT s.created_at, d.item_type AS type,
    COALESCE(d.metadata ->> 'lockerId', d.item_reference_id, d.unit_price) AS thing
  FROM sales s JOIN sale_details d ON d.sale_id = s.id AND d.deleted_at IS NULL
  WHERE s.cashier_user_id = ? AND s.status <> 'CANCELLED' AND s.deleted_at IS NULL AND `;

function soldThingOf(line: CartItem): SoldThing {
  const { id, itemType: type, price, membershipData, lockerData, classEnrollmentData, appointmentData } = line;
  const booked = lockerData?.lockerId ?? classEnrollmentData?.enrollmentId ?? appointmentData?.appointmentId;
  return { type, thing: membershipData?.membershipId ?? booked ?? (type === 'PRODUCT' ? id : price) };
}

interface ForgottenSales {
  /** The lines of the cart that they hold. */
  charged: CartItem[];
  /** The latest of them, in epoch milliseconds. */
  soldAt: number;
}

/**
 * The sales that the stored cart doesn't know of; null when none of them charged it. All states of one cart carry the
 * time of the checkout before it, so that a later sale came after each of them. Another desk's sale by the same cashier
 * did too, but has seldom a line in common with this cart. What else the cart held then was removed before the charge.
 */
export async function forgottenSales(): Promise<ForgottenSales | null> {
  const { items, lastCheckoutTime } = usePosCartStore.getState();
  const cashierId = useAuthStore.getState().user?.id;
  if (!cashierId) return null;
  const now = Date.now();
  // A checkout to come was made before the computer's clock was put right.
  const since = lastCheckoutTime !== null && lastCheckoutTime <= now ? lastCheckoutTime : now - DAY_MS;
  const { clause, params } = instanteDesde('s.created_at', new Date(since).toISOString());
  const rows = await readRows<SoldLine>(SOLD_SINCE + clause, [cashierId, ...params]);
  // The clause compares whole seconds.
  const sold = rows.map((line) => ({ ...line, at: leerMarcaDeTiempo(line.created_at) ?? now }));
  const later = sold.filter(({ at }) => at > since);
  if (later.length === 0) return null;
  const charged = items.filter((line) => {
    const { type, thing } = soldThingOf(line);
    // A line made since, as for a locker or a renewal, is still to be paid.
    return later.some((one) => one.type === type && one.thing === thing && !(lineCreatedAt(line) > one.at));
  });
  if (items.length > 0 && charged.length === 0) return null;
  return { charged, soldAt: Math.min(now, Math.max(...later.map(({ at }) => at))) };
}

let isFirstLook = true;

/** Only a window that has just opened can be wrong. Never rejects: a cart that can't be checked stays. */
async function forgetChargedCart(): Promise<boolean> {
  if (!isFirstLook) return false;
  // What a role preview takes out of the cart is back after it.
  isFirstLook = isPreviewActive();
  let items: CartItem[];
  let sales: ForgottenSales | null;
  do {
    ({ items } = usePosCartStore.getState());
    sales = await forgottenSales().catch((error) => {
      console.error('No se pudo comprobar el carrito restaurado:', error);
      return null;
    });
    // Another screen's line may come in meanwhile.
  } while (sales && usePosCartStore.getState().items !== items);
  if (!sales) return false;
  // An empty cart takes their time too: the next one is not theirs, whatever it shares with them.
  clearAfterCheckout(sales.charged, sales.soldAt);
  if (items.length === 0) return false;
  toast.warning('La venta del carrito ya estaba registrada', {
    description: 'El programa se cerró antes de vaciarlo. No la cobres otra vez: ya está en Ventas del Corte.',
    duration: 12_000,
  });
  return true;
}

function restoredText(items: readonly CartItem[]): string {
  const lines = (...types: CartItem['itemType'][]) => items.filter(({ itemType }) => types.includes(itemType));
  const counts: [number, string][] = [
    [lines('PRODUCT', 'SERVICE').reduce((sum, { quantity }) => sum + quantity, 0), 'producto(s)'],
    [lines('LOCKER_RENTAL').length, 'casillero(s)'],
    [lines('CLASS_ENROLLMENT').length, 'clase(s)'],
    [lines('APPOINTMENT').length, 'cita(s)'],
  ];
  return counts.flatMap(([count, name]) => (count > 0 ? `${count} ${name}` : [])).join(', ');
}

/** Tells the cashier what the cart holds. True once it is sure that none of it was charged. */
export function useRestoredCart(): boolean {
  const [isChecked, setIsChecked] = useState(!isFirstLook);
  useEffect(() => {
    const isSilent = isSilentEntry();
    const text = restoredText(visibleLines());
    void forgetChargedCart().then((wasCharged) => {
      setIsChecked(true);
      if (text && !isSilent && !wasCharged) toast.success(`Carrito restaurado: ${text}`, { duration: 4000 });
    });
  }, []);
  return isChecked;
}
