/** Cache keys of purchase orders. */
import type { QueryKey } from '@/common/query-keys';

export const PEDIDOS_QUERY_KEY: QueryKey = ['purchase-orders'];

const below = (...parts: unknown[]): QueryKey => [...PEDIDOS_QUERY_KEY, ...parts];

export const ORDER_KEYS = {
  LIST: (branchId: string | null, group?: string) => below('list', branchId, group),
  LINES: (branchId: string | null, group?: string) => below('lines', branchId, group),
  PAYMENTS: (branchId: string | null, group?: string) => below('payments', branchId, group),
  DETAIL: (id: string, part?: 'lines' | 'payments' | 'events' | 'attachments') =>
    part ? below('detail', id, part) : below('detail', id),
  CATALOGUE: below('catalogo'),
  BRANCHES: below('sucursales'),
  /** The order made with a kept creation id. */
  PENDING: (id: string) => below('pendiente', id),
  /** The server's answer to who may pay without seeing the costs. */
  COBRO: (id: string, ...opening: string[]) => below('cobro', id, ...opening),
  PRODUCTS_OF: (productIds: readonly string[]) => below('productos-del-pedido', productIds),
};
