/** The open orders of each supplier, so that nobody orders the same twice. */
import { useMemo } from 'react';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { ESTADOS_EN_CAMINO, wasDeclined } from '@/common/rules/purchase-orders/order-states';
import { purchaseOrderFolio } from '@/common/text/folios';
import { quotedCodes } from '@/common/text/sql-lists';
import { PEDIDOS_QUERY_KEY } from '../records/order-keys';

interface OpenOrder {
  supplierId: string;
  folio: number;
  status: string;
  declinedAt: string | null;
}

/**
 * Quoted once when the module loads and written into the SQL itself, so the branch is the one
 * value that has to be bound.
 */
const OPEN = quotedCodes(ESTADOS_EN_CAMINO);

/** By supplier: their folios, and whether one was declined. */
export function useOpenOrders(branchId: string | null, enabled: boolean): ReadonlyMap<string, string[]> {
  // The branch is in the key so that each branch keeps its own result. Without a branch, the
  // condition and its parameter go away together; dropping just one would leave the placeholder
  // and the values out of step.
  const { data } = useReplicaQuery<OpenOrder>(
    [...PEDIDOS_QUERY_KEY, 'abiertos-por-proveedor', branchId],
    `SELECT supplier_id, folio, status, declined_at FROM purchase_orders
     WHERE status IN (${OPEN}) AND +deleted_at IS NULL ${branchId ? 'AND branch_id = ?' : ''} ORDER BY folio`,
    branchId ? [branchId] : [],
    { enabled },
  );
  // The map keeps its identity while the data is the same, and is empty until the data arrives.
  return useMemo(() => {
    const folios = new Map<string, string[]>();
    for (const order of data?.data ?? []) {
      const label = purchaseOrderFolio(order.folio) + (wasDeclined(order) ? ' · no lo surte' : '');
      // Rows come sorted by folio, so appending keeps each supplier's labels in that order.
      folios.set(order.supplierId, [...(folios.get(order.supplierId) ?? []), label]);
    }
    return folios;
  }, [data]);
}
