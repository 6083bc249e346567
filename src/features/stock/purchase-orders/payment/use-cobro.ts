/** What is owed of an order, from the server: for those who may pay but not see the order's costs. */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ReadError } from '@/common/async/read';
import { ORDER_KEYS } from '../records/order-keys';
import { pedidosRemoteService, type PurchaseOrderCobro } from '../records/orders-client';

async function read(orderId: string): Promise<PurchaseOrderCobro> {
  const answer = await pedidosRemoteService.cobro(orderId);
  if (answer.success) return answer.data;
  const { status, message } = answer.error;
  // Without an answer, or with an unexpected one, the text is the network's own.
  throw new ReadError(status !== undefined && status < 500 ? message : 'No se pudo consultar lo que falta pagar.');
}

/** Asked anew each time: others pay too. An answer that is still under way may be older than the last payment. */
export function useCobroDelPedido(orderId: string) {
  const [opening] = useState(() => crypto.randomUUID());
  return useQuery({
    queryKey: ORDER_KEYS.COBRO(orderId, opening),
    queryFn: () => read(orderId),
    retry: false,
    staleTime: 0,
    gcTime: 0,
  });
}
