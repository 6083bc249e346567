/** Purchase orders for screens, live from the replica. */
import { useMemo } from 'react';
import type { FigureMode } from '@/common/access/effective-access';
import { combineReads, mapRead, type Read } from '@/common/async/read';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useTodayDateString } from '@/common/clock/use-today';
import { MINUTE_MS } from '@/common/days/time-zones';
import { groupBy } from '@/common/group-by';
import { useRecord, useRows } from '@/common/replica/use-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import type { SqlRow } from '@main/bridge/types/db.types';
import { ORDER_KEYS } from './order-keys';
import {
  type ArchivoDelPedido,
  BRANCHES_SQL,
  CATALOGUE_SQL,
  DETAIL_QUERIES,
  type EventoDelPedido,
  leerFilaDeEvento,
  leerFilaDePago,
  leerFilaDePedido,
  leerFilaDeRenglon,
  leerRenglonesJuntos,
  leerProductoDelCatalogo,
  listQueries,
  type OrderGroup,
  type ProductoDelCatalogo,
  type SucursalParaPedido,
} from './order-rows';
import {
  aplicarModoDeCifras,
  armarVistaDelPedido,
  ocultarImporteDelEvento,
  type PurchaseOrderView,
} from './order-view';

const readOneLine = (row: SqlRow) => [leerFilaDeRenglon(row)];

interface OrderListOptions {
  /** Both without it. The lines of closed orders have no ids or codes. */
  group?: OrderGroup;
  enabled?: boolean;
}

/** The session's branch, newest first; without a branch every order of the replica. */
export function usePedidos(mode: FigureMode, { group, enabled }: OrderListOptions = {}): Read<PurchaseOrderView[]> {
  const { branchId } = useGymContext();
  const minute = useClockTick(MINUTE_MS);
  // Time changes nothing about a closed order, so the long list isn't put together again every minute.
  const now = group === 'closed' ? 0 : minute;
  const today = useTodayDateString();
  const params = branchId ? [branchId] : [];
  const { orders, lines, payments } = listQueries(Boolean(branchId), group);
  const pedidos = useRows(ORDER_KEYS.LIST(branchId, group), orders, params, { transform: leerFilaDePedido, enabled });
  const renglones = useRows(ORDER_KEYS.LINES(branchId, group), lines, params, {
    transform: group === 'closed' ? leerRenglonesJuntos : readOneLine,
    enabled,
  });
  const pagos = useRows(ORDER_KEYS.PAYMENTS(branchId, group), payments, params, { transform: leerFilaDePago, enabled });
  const rows = useMemo(() => combineReads({ pedidos, renglones, pagos }), [pedidos, renglones, pagos]);

  return useMemo(
    () =>
      mapRead(rows, (all) => {
        const linesOf = groupBy(all.renglones.flat(), ({ orderId }) => orderId);
        const paymentsOf = groupBy(all.pagos, ({ purchaseOrderId }) => purchaseOrderId);
        return all.pedidos.map((pedido) => {
          const parts = { pedido, renglones: linesOf.get(pedido.id) ?? [], pagos: paymentsOf.get(pedido.id) ?? [] };
          return armarVistaDelPedido(aplicarModoDeCifras(mode, parts), now, today);
        });
      }),
    [rows, mode, now, today],
  );
}

export interface PedidoCompleto {
  /** Null while it isn't in the replica: a new order takes a moment to arrive. */
  pedido: PurchaseOrderView | null;
  eventos: EventoDelPedido[];
  archivos: ArchivoDelPedido[];
  isLoading: boolean;
  /** The order, its lines or its payments can't be read. */
  lecturaFallida: boolean;
  /** Its log or its files can't be read. */
  bitacoraFallida: boolean;
}

/** One order with its log and files; none for a null id. */
export function usePedido(id: string | null, mode: FigureMode): PedidoCompleto {
  const now = useClockTick(MINUTE_MS);
  const today = useTodayDateString();
  const enabled = id !== null;
  const key = id ?? '';
  const order = useRecord(ORDER_KEYS.DETAIL(key), DETAIL_QUERIES.order, [key], {
    transform: leerFilaDePedido,
    enabled,
  });
  const lines = useRows(ORDER_KEYS.DETAIL(key, 'lines'), DETAIL_QUERIES.lines, [key], {
    transform: leerFilaDeRenglon,
    enabled,
  });
  const payments = useRows(ORDER_KEYS.DETAIL(key, 'payments'), DETAIL_QUERIES.payments, [key], {
    transform: leerFilaDePago,
    enabled,
  });
  const events = useRows(ORDER_KEYS.DETAIL(key, 'events'), DETAIL_QUERIES.events, [key], {
    transform: leerFilaDeEvento,
    enabled,
  });
  const files = useRows<ArchivoDelPedido>(ORDER_KEYS.DETAIL(key, 'attachments'), DETAIL_QUERIES.attachments, [key], {
    enabled,
  });

  const pedido = useMemo(() => {
    // Without its lines an order would show as one without products.
    if (!order.data || !lines.data || !payments.data) return null;
    const parts = { pedido: order.data, renglones: lines.data, pagos: payments.data };
    return armarVistaDelPedido(aplicarModoDeCifras(mode, parts), now, today);
  }, [order.data, lines.data, payments.data, mode, now, today]);
  const eventos = useMemo(
    () => (mode === 'show' ? events.data : events.data?.map(ocultarImporteDelEvento)) ?? [],
    [events.data, mode],
  );

  return {
    pedido,
    eventos,
    archivos: files.data ?? [],
    isLoading: order.isLoading || (Boolean(order.data) && (lines.isLoading || payments.isLoading)),
    lecturaFallida: Boolean(order.error || lines.error || payments.error),
    bitacoraFallida: Boolean(events.error || files.error),
  };
}

/** Active products that have stock, by name. */
export const useCatalogoParaPedido = (enabled = true): Read<ProductoDelCatalogo[]> =>
  useRows(ORDER_KEYS.CATALOGUE, CATALOGUE_SQL, [], { transform: leerProductoDelCatalogo, enabled });

export const useSucursalesParaPedido = (enabled = true): Read<SucursalParaPedido[]> =>
  useRows<SucursalParaPedido>(ORDER_KEYS.BRANCHES, BRANCHES_SQL, [], { enabled });
