/**
 * A window that ends without warning, as in a power cut, loses what it stored in its last seconds: the cart of a sale that
 * was just charged comes back full. The replica knows better, and nobody must pay twice.
 */
import { instanteDesde } from '@/common/days/instant-clauses';
import { DAY_MS } from '@/common/days/time-zones';
import type { Pesos } from '@/common/money/cents';
import { readRows } from '@/common/replica/read-rows';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import { usePosCartStore } from './public/cart-store';

const SECOND_MS = 1000;

interface SoldLine {
  sale_id: string;
  item_type: string;
  item_reference_id: string | null;
  quantity: number;
  unit_price: Pesos;
}

/** The same for the same goods at the same prices, in any order. */
const contentOf = (lines: readonly Omit<SoldLine, 'sale_id'>[]) =>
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

/** Every checkout that the window remembers came after its sale; a later sale of the same lines is one that it forgot. */
export async function isCartCharged(): Promise<boolean> {
  const { items, lastCheckoutTime } = usePosCartStore.getState();
  const cashierId = useAuthStore.getState().user?.id;
  if (items.length === 0 || !cashierId) return false;
  // Instants compare by the second.
  const since = lastCheckoutTime === null ? Date.now() - DAY_MS : lastCheckoutTime + SECOND_MS;
  const { clause, params } = instanteDesde('s.created_at', new Date(since).toISOString());
  const sold = await readRows<SoldLine>(
    `SELECT d.sale_id, d.item_type, d.item_reference_id, d.quantity, d.unit_price
     FROM sales s JOIN sale_details d ON d.sale_id = s.id AND d.deleted_at IS NULL
     WHERE s.cashier_user_id = ? AND ${clause} AND s.status <> 'CANCELLED' AND s.deleted_at IS NULL`,
    [cashierId, ...params],
  );
  const inCart = contentOf(
    items.map(({ id, itemType, quantity, price }) => ({
      item_type: itemType,
      item_reference_id: id,
      quantity,
      unit_price: price,
    })),
  );
  const sales = new Set(sold.map(({ sale_id }) => sale_id));
  return [...sales].some((id) => contentOf(sold.filter(({ sale_id }) => sale_id === id)) === inCart);
}

let isFirstLook = true;

/** Only a window that has just opened can be wrong. Never rejects: a cart that can't be checked stays. */
export async function forgetChargedCart(): Promise<boolean> {
  if (!isFirstLook) return false;
  isFirstLook = false;
  const { items } = usePosCartStore.getState();
  const wasCharged = await isCartCharged().catch((error) => {
    console.error('No se pudo comprobar el carrito restaurado:', error);
    return false;
  });
  if (!wasCharged || usePosCartStore.getState().items !== items) return false;
  usePosCartStore.getState().clearAfterCheckout();
  toast.warning('La venta del carrito ya estaba registrada', {
    description: 'El programa se cerró antes de vaciarlo. No la cobres otra vez: ya está en Ventas del Corte.',
    duration: 12_000,
  });
  return true;
}
