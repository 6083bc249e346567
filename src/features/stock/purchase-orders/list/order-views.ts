/** Which orders the list shows: by state, and by what was typed into its search. */
import { ESTADOS_EN_CAMINO } from '@/common/rules/purchase-orders/order-states';
import { matchesSearch } from '@/common/text/search';
import type { PurchaseOrderView } from '../records/order-view';

/**
 * Defines the views of the order list, counts the orders in each and finds those that match both a
 * view and a search. The view type, the tests by state and the counts all build on the values
 * listed here.
 */
export const VISTAS_DE_PEDIDOS = [
  { valor: 'abiertos', texto: 'Abiertos' },
  { valor: 'recibidos', texto: 'Recibidos' },
  { valor: 'cancelados', texto: 'Cancelados' },
  { valor: 'todos', texto: 'Todos' },
] as const;

export type VistaDePedidos = (typeof VISTAS_DE_PEDIDOS)[number]['valor'];

/**
 * Typed by view, so a new view doesn't compile until it has its test.
 */
const IS_IN_VIEW: Record<VistaDePedidos, (status: string) => boolean> = {
  abiertos: (status) => ESTADOS_EN_CAMINO.some((open) => open === status),
  recibidos: (status) => status === 'RECEIVED',
  cancelados: (status) => status === 'CANCELLED',
  todos: () => true,
};

const filtrarPorVista = ({ status }: Pick<PurchaseOrderView, 'status'>, vista: VistaDePedidos): boolean =>
  IS_IN_VIEW[vista](status);

export function contarPorVista(orders: readonly Pick<PurchaseOrderView, 'status'>[]): Record<VistaDePedidos, number> {
  const counts = { abiertos: 0, recibidos: 0, cancelados: 0, todos: orders.length };
  for (const order of orders) {
    const view = (['abiertos', 'recibidos', 'cancelados'] as const).find((one) => filtrarPorVista(order, one));
    if (view) counts[view]++;
  }
  return counts;
}

type SearchedFields = Pick<PurchaseOrderView, 'status' | 'folioLabel' | 'supplierName'> & {
  renglones: readonly { productName?: string | null }[];
};

/** By folio, supplier and one of the products, in the order given. */
export function buscarPedidos<Order extends SearchedFields>(
  orders: readonly Order[],
  vista: VistaDePedidos,
  search: string,
): Order[] {
  // The leading null tests folio and supplier without a product, so an order without lines can be
  // found too. Products are tested one at a time, so two of them never meet a search together.
  const isFound = ({ folioLabel, supplierName, renglones }: Order) =>
    [null, ...renglones].some((line) => matchesSearch([folioLabel, supplierName, line?.productName], search));
  return orders.filter((order) => filtrarPorVista(order, vista) && isFound(order));
}
