/** Deliveries that the front desk takes in when they come. */
import { Package } from 'lucide-react';
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { FigureMode } from '@/common/access/effective-access';
import { formatMoney } from '@/common/money/money-display';
import { ChipDeUrgencia } from '@/common/orders/urgency-chip';
import { ROUTES } from '@/common/routing/routes';
import { puedeHacerAccion } from '@/common/rules/purchase-orders/order-actions';
import { wasDeclined } from '@/common/rules/purchase-orders/order-states';
import { compareTexts } from '@/common/text/collation';
import { countOf, formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { PageLink } from '@/common/ui/controls/page-link';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { EstadoDelPedido } from '@/features/stock/purchase-orders/public/order-status-chip';
import {
  estadoDelCobro,
  fechaDeEntrega,
  type PurchaseOrderView,
  usePedido,
  usePedidos,
} from '@/features/stock/purchase-orders/public/orders';
import { usePuedeRecibirPedido } from '@/features/stock/purchase-orders/public/receive-access';
import { RecibirPedidoDialog } from '@/features/stock/purchase-orders/public/receive-order-dialog';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';

/**
 * The states in which goods may still come. The wide string type lets includes accept a status of
 * a narrower type.
 */
const UNDER_WAY: readonly string[] = ['REQUESTED', 'PREPARING', 'SHIPPED'];

type Order = Pick<PurchaseOrderView, 'status' | 'sentAt' | 'declinedAt' | 'expectedDeliveryDate'>;

/**
 * An order must have been sent to its supplier, not stand as declined, and be under way. Whether
 * it was declined is left to the shared rule, because a declined date may remain on an order that
 * is being prepared or shipped after all. The shared action rule has the last word, so no row
 * offers a receipt which that rule refuses.
 */
const isToReceive = (order: Order): boolean =>
  Boolean(order.sentAt) &&
  !wasDeclined(order) &&
  UNDER_WAY.includes(order.status) &&
  puedeHacerAccion('receive', order).ok;

/** Those on their way first, then by the promised day. */
function compareOrdersToReceive(one: Order, other: Order): number {
  // With only the first one shipped this is 0 - 1 = -1, which puts it ahead; two shipped orders
  // give 0 and go on to the dates.
  const shipped = Number(other.status === 'SHIPPED') - Number(one.status === 'SHIPPED');
  if (shipped !== 0) return shipped;
  // Dates compare as text, and '2026-03-13' sorts before '9999', so orders without a promised day
  // come last. Two of those tie and keep the order in which they were read.
  return compareTexts(one.expectedDeliveryDate ?? '9999', other.expectedDeliveryDate ?? '9999');
}

/** Renders nothing for those who may not receive orders, and while none is to come. */
export const OrdersToReceiveCard = () => usePuedeRecibirPedido('reception.receive_order') && <OrdersToReceive />;

/**
 * Split from the exported card so that the orders are not read for someone without the right to
 * receive them.
 */
function OrdersToReceive() {
  // The mode goes into the read as well as the rows, so the amounts are fetched and shown under
  // the same rule.
  const mode = useFigure('reception.orders_amounts');
  const read = usePedidos(mode, { group: 'open' });
  // While loading, or after a failure without data, the list is empty and the card stays away; the
  // failure notice is rendered apart from it.
  const orders = (read.data ?? []).filter(isToReceive).toSorted(compareOrdersToReceive);
  // Holds the whole order as it was when pressed, not just its id, so the dialog still has
  // something to show once the order has left the list.
  const [selected, setSelected] = useState<PurchaseOrderView | null>(null);
  // The dialog stands outside the list's condition: receiving the last order removes the card, and
  // must not take the open dialog with it.
  return (
    <>
      {read.error && <ReadFailure what="los pedidos por recibir" read={read} />}
      {orders.length > 0 && (
        <Card>
          <CardHeader>
            <CardTitle>Pedidos por recibir ({orders.length})</CardTitle>
            <CardDescription>
              Lo que se le pidió a los proveedores para esta sucursal. Al recibirlo entra el stock y se crean los lotes.
            </CardDescription>
          </CardHeader>
          <CardContent className="py-2">
            <ReceptionList label="Pedidos por recibir">
              {orders.map((order) => (
                <OrderRow key={order.id} order={order} mode={mode} onReceive={() => setSelected(order)} />
              ))}
            </ReceptionList>
          </CardContent>
        </Card>
      )}
      {selected && <ReceiveSelected selected={selected} mode={mode} onClose={() => setSelected(null)} />}
    </>
  );
}

interface ReceiveSelectedProps {
  selected: PurchaseOrderView;
  mode: FigureMode;
  onClose: () => void;
}

function ReceiveSelected({ selected, mode, onClose }: ReceiveSelectedProps) {
  // A received order leaves the list before the answer to its receipt may be there.
  const { pedido } = usePedido(selected.id, mode);
  // The order read by its id wins over the pressed copy, which fills in while there is none. The
  // dialog is mounted only while open, so a change of its open state can simply mean closing.
  return <RecibirPedidoDialog pedido={pedido ?? selected} onOpenChange={onClose} />;
}

interface OrderRowProps {
  order: PurchaseOrderView;
  mode: FigureMode;
  onReceive: () => void;
}

/**
 * One order with its contents, state, amount and receive button. The button's label includes the
 * folio, since the visible word is the same in each row.
 */
function OrderRow({ order, mode, onReceive }: OrderRowProps) {
  // Opening an order in the inventory is a separate right from receiving it; without it the folio
  // is plain text instead of a link.
  const { hasAccess: mayOpenOrder } = usePermissionGuard({ access: 'resources.inventory.orders' });
  const { id, folioLabel, totales, expectedDeliveryDate, urgencia, conPortal } = order;
  const delivery = fechaDeEntrega(expectedDeliveryDate);
  // Two products with 12 confirmed pieces read '2 productos · 12 piezas', and the delivery day is
  // added when there is one.
  const contents = `${countOf(totales.renglones, 'producto', 'productos')} · ${formatCount(totales.piezasConfirmadas)} piezas`;
  // The urgency chip is left out only when a day is shown and the order is on time; a late order
  // or one without a day keeps it. The amount column disappears altogether in 'hide' mode. In the
  // other modes, an order that came without its costs gets a mask in place of the sum.
  return (
    <ReceptionRow
      lead={<Package aria-hidden />}
      title={
        <>
          {mayOpenOrder ? (
            <PageLink href={`${ROUTES.INVENTORY.LIST}?tab=pedidos&pedido=${id}`} className="hover:underline">
              {folioLabel}
            </PageLink>
          ) : (
            folioLabel
          )}{' '}
          · {order.supplierName || 'Proveedor'}
        </>
      }
      details={
        <>
          <EstadoDelPedido pedido={order} conSubestado={false} />
          <span>{delivery ? `${contents} · entrega ${delivery}` : contents}</span>
          {/* The text before it names the day: on time, the chip would only say it again. */}
          {!(delivery && urgencia.motivo === 'a-tiempo') && (
            <ChipDeUrgencia urgencia={urgencia} tipo="pedido" sinPortal={!conPortal} />
          )}
        </>
      }
      end={
        <>
          {mode !== 'hide' && (
            <div className="text-right max-md:hidden">
              <p className="font-medium tabular-nums">
                {order.conCostos ? formatMoney(order.aPagar) : <MaskedFigure figure="reception.orders_amounts" />}
              </p>
              <p className="text-xs text-secondary">{estadoDelCobro(order).estado}</p>
            </div>
          )}
          <Button variant="neutral" size="small" aria-label={`Recibir ${folioLabel}`} onClick={onReceive}>
            Recibir
          </Button>
        </>
      }
    />
  );
}
