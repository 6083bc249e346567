/**
 * What an earlier window left in the cart. One that ended without warning, as in a power cut, lost what it stored in its
 * last seconds: the cart of a sale that was just charged comes back full. The replica knows better, and nobody must pay
 * twice.
 */
import { useEffect, useState } from 'react';
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import { leerMarcaDeTiempo } from '@/common/days/timestamps';
import type { Pesos } from '@/common/money/cents';
import { readRows } from '@/common/replica/read-rows';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { clearAfterCheckout } from '@/features/sales/cart/public/change-cart';
import { isStaleCartLine, lineCreatedAt } from '@/features/sales/cart/public/visible-lines';
import { isSilentEntry } from './pos-hand-offs';

const SECOND_MS = 1000;

interface SoldLine {
  sale_id: string;
  created_at: string;
  item_type: string;
  item_reference_id: string | null;
  quantity: number;
  unit_price: Pesos;
}

/** The same for the same goods at the same prices, in any order. */
const contentOf = (lines: readonly Omit<SoldLine, 'sale_id' | 'created_at'>[]) =>
  lines
    .map((line) => [
      line.item_type,
      line.item_type === 'PRODUCT' && line.item_reference_id,
      line.quantity,
      line.unit_price,
    ])
    .map((line) => line.join(' '))
    .toSorted()
    .join('\n');

const cartContentOf = (items: readonly CartItem[]) =>
  contentOf(
    items.map(({ id, itemType, quantity, price }) => ({
      item_type: itemType,
      item_reference_id: id,
      quantity,
      unit_price: price,
    })),
  );

interface ForgottenSale {
  lines: CartItem[];
  /** In epoch milliseconds. */
  soldAt: number;
}

/**
 * The lines of the cart that a sale holds already; null without one. Every checkout that the window remembers came after
 * its sale; a later sale of the same lines is one that it forgot.
 */
export async function forgottenSale(): Promise<ForgottenSale | null> {
  const { items, lastCheckoutTime } = usePosCartStore.getState();
  const cashierId = useAuthStore.getState().user?.id;
  if (items.length === 0 || !cashierId) return null;
  // Instants compare by the second.
  const since = lastCheckoutTime === null ? Date.now() - DAY_MS : lastCheckoutTime + SECOND_MS;
  const { clause, params } = instanteDesde('s.created_at', new Date(since).toISOString());
  const sold = await readRows<SoldLine>(
    `SELECT d.sale_id, s.created_at, d.item_type, d.item_reference_id, d.quantity, d.unit_price
     FROM sales s JOIN sale_details d ON d.sale_id = s.id AND d.deleted_at IS NULL
     WHERE s.cashier_user_id = ? AND ${clause} AND s.status <> 'CANCELLED' AND s.deleted_at IS NULL`,
    [cashierId, ...params],
  );
  for (const { sale_id, created_at } of sold) {
    const content = contentOf(sold.filter((line) => line.sale_id === sale_id));
    const soldAt = leerMarcaDeTiempo(created_at) ?? Date.now();
    // A line made since, as for a locker or a renewal, may cost the same as what was sold, and is still to be paid.
    const earlier = items.filter((line) => !(lineCreatedAt(line) > soldAt));
    // Those that were hidden by then, as a class place still to be given back, were not on it.
    const shown = earlier.filter((line) => !isStaleCartLine(line, lastCheckoutTime, soldAt));
    const lines = [earlier, shown].find((some) => some.length > 0 && cartContentOf(some) === content);
    if (lines) return { lines, soldAt };
  }
  return null;
}

let isFirstLook = true;

/** Only a window that has just opened can be wrong. Never rejects: a cart that can't be checked stays. */
async function forgetChargedCart(): Promise<boolean> {
  if (!isFirstLook) return false;
  isFirstLook = false;
  let items: CartItem[];
  let sale: ForgottenSale | null;
  do {
    ({ items } = usePosCartStore.getState());
    sale = await forgottenSale().catch((error) => {
      console.error('No se pudo comprobar el carrito restaurado:', error);
      return null;
    });
    // Another screen's line may come in meanwhile.
  } while (sale && usePosCartStore.getState().items !== items);
  if (!sale) return false;
  clearAfterCheckout(sale.lines, sale.soldAt);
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
  const [isChecked, setIsChecked] = useState(false);
  useEffect(() => {
    const isSilent = isSilentEntry();
    const text = restoredText(usePosCartStore.getState().items);
    void forgetChargedCart().then((wasCharged) => {
      setIsChecked(true);
      if (text && !isSilent && !wasCharged) toast.success(`Carrito restaurado: ${text}`, { duration: 4000 });
    });
  }, []);
  return isChecked;
}
