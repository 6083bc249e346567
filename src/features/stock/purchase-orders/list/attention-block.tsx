/** The orders that wait for somebody at the gym, whatever the list below shows. */
import { BellRing, ChevronRight } from 'lucide-react';
import { formatMoney } from '@/common/money/money-display';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import type { PurchaseOrderView } from '../records/order-view';
import { MotivosDelPedido } from './order-reasons';

/**
 * Lists the given orders in a card, each as one wide button with folio, supplier, amount to pay
 * and the badges of its reasons. It filters nothing itself: the caller picks the orders, and the
 * count in the heading is simply their number. A click passes the order's id to onOpen.
 */
interface AttentionBlockProps {
  /** Those with a reason. */
  orders: readonly PurchaseOrderView[];
  onOpen: (orderId: string) => void;
}

/**
 * An empty list still draws the card, with a 0 in its badge, so the caller decides whether to show
 * it. The list has a fixed maximum height and scrolls beyond it. A missing supplier name is
 * replaced by a text, while a missing branch is left out together with its separator.
 */
export const AttentionBlock = ({ orders, onOpen }: AttentionBlockProps) => (
  <Card aria-label="Requieren tu atención" className="gap-1 p-3">
    <h2 className="flex items-center gap-2 px-1 font-semibold">
      <BellRing aria-hidden className="size-4 text-warning" />
      Requieren tu atención
      <Badge color="orange">{orders.length}</Badge>
    </h2>
    <ul className="grid max-h-40 grid-cols-1 gap-x-3 overflow-y-auto xl:grid-cols-2">
      {orders.map((order) => (
        <li key={order.id} className="min-w-0">
          <button
            type="button"
            onClick={() => onOpen(order.id)}
            className="flex w-full items-center gap-3 rounded-control px-2 py-1.5 text-left hover:bg-hovered"
          >
            <span className="min-w-0 flex-1">
              <span className="block truncate font-medium">
                {order.folioLabel} · {order.supplierName || 'Proveedor eliminado'}
              </span>
              <span className="block truncate text-sm text-secondary tabular-nums">
                {formatMoney(order.aPagar)}
                {order.branchName && ` · ${order.branchName}`}
              </span>
            </span>
            <MotivosDelPedido pedido={order} />
            <ChevronRight aria-hidden className="size-4 shrink-0 text-secondary" />
          </button>
        </li>
      ))}
    </ul>
  </Card>
);
