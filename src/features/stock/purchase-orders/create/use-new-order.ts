/** What the user has entered of a new order. Nothing of it is stored. */
import { useState } from 'react';
import type { PrioridadDeOrden } from '@/common/rules/orders/priority';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import type { PurchaseOrderChannel } from '@main/powersync/tables/enums';
import type { RenglonDelPedidoNuevo } from './order-lines';

/**
 * Holds the whole form of a new order in one state object and hands out the functions that change
 * it. Each change builds on the current state inside the setter, so several in a row don't
 * overwrite one another. changeQuantity and removeLine go through changeLines, which replaces the
 * lines with what the given function returns.
 */
type Lines = readonly RenglonDelPedidoNuevo[];

export interface NewOrder {
  supplierId: string;
  branchId: string;
  /** Null follows the supplier. */
  channel: PurchaseOrderChannel | null;
  /**
   * changeSupplier leaves this and the branch as they are, even when it empties the order.
   */
  priority: PrioridadDeOrden;
  note: string;
  hasShipping: boolean;
  shippingText: string;
  lines: Lines;
  tab: 'catalogo' | 'pedido';
  /** How often the order was begun anew. */
  restarts: number;
}

export function useNewOrder(start: Pick<NewOrder, 'supplierId' | 'branchId' | 'lines'>) {
  // Read on the first render only; a different start later on changes nothing. With lines to begin
  // with, the order tab is the one shown.
  const [order, setOrder] = useState<NewOrder>(() => ({
    ...start,
    channel: null,
    priority: 'NORMAL',
    note: '',
    hasShipping: false,
    shippingText: '',
    tab: start.lines.length > 0 ? 'pedido' : 'catalogo',
    restarts: 0,
  }));

  const change = useStableCallback((changes: Partial<NewOrder>) => setOrder((current) => ({ ...current, ...changes })));
  const changeLines = useStableCallback((next: (lines: Lines) => Lines) =>
    setOrder((current) => ({ ...current, lines: next(current.lines) })),
  );
  // Stores the text as typed, without checking it. An unknown product id leaves the lines as they
  // were.
  const changeQuantity = useStableCallback((productId: string, cantidad: string) =>
    changeLines((lines) => lines.map((line) => (line.productId === productId ? { ...line, cantidad } : line))),
  );
  const removeLine = useStableCallback((productId: string) =>
    changeLines((lines) => lines.filter((line) => line.productId !== productId)),
  );

  /** Shipping and channel are each supplier's own. */
  const changeSupplier = (supplierId: string, keepsOrder: boolean) =>
    setOrder((current) => ({
      ...current,
      supplierId,
      channel: null,
      ...(current.supplierId && { hasShipping: false, shippingText: '' }),
      ...(!keepsOrder && { lines: [], note: '', tab: 'catalogo' as const, restarts: current.restarts + 1 }),
    }));

  return { order, change, changeLines, changeQuantity, removeLine, changeSupplier };
}
