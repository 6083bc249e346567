/** The table of purchase orders. */
import { type KeyboardEvent, memo, useDeferredValue } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatMoney } from '@/common/money/money-display';
import { InsigniaDePrioridad } from '@/common/orders/priority-badge';
import { ChipDeUrgencia } from '@/common/orders/urgency-chip';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { CellText, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { EstadoDelPedido } from '../public/order-status-chip';
import { estadoDelCobro, fechaCorta, fechaDeEntrega, type PurchaseOrderView } from '../records/order-view';
import { MotivosDelPedido } from './order-reasons';

/**
 * Draws the orders as a table in which a whole row opens its order, by mouse or keyboard.
 * OrdersTable reads the time zone once and passes it to each row, and draws a long list in two
 * steps. OrderRow works out the amounts and texts of a single order. The titles here serve as keys
 * and also decide the alignment and hiding of the headers, so they must match the cells of the row
 * in order.
 */
const COLUMNS = ['Pedido', 'Proveedor', 'Estado', 'Atención', 'Total', 'Pagado', 'Entrega'];
/**
 * Compared with the titles above by their text, so renaming a column means changing it here too.
 */
const AMOUNTS = ['Total', 'Pagado'];

/** Enough for the tallest window; the others are drawn right after them. */
const FIRST_ROWS = 30;

/**
 * onOpen should stay the same function between renders, since a new one makes every memoized row
 * draw again.
 */
interface OrdersTableProps {
  orders: readonly PurchaseOrderView[];
  onOpen: (orderId: string) => void;
}

export function OrdersTable({ orders, onOpen }: OrdersTableProps) {
  const zone = useGymTimeZone();
  // With 200 orders the first render draws 30 and a deferred one follows with all 200; with 10 the
  // slice simply ends at 10. When the list grows later, the added rows wait for the deferred
  // render in the same way.
  const drawn = useDeferredValue(orders.length, FIRST_ROWS);
  return (
    <Table aria-label="Pedidos">
      <TableHeader>
        <tr>
          {COLUMNS.map((title) => (
            <TableHead
              key={title}
              className={mergeClassNames(
                AMOUNTS.includes(title) && 'text-right',
                title === 'Pagado' && 'max-xl:hidden',
              )}
            >
              {title}
            </TableHead>
          ))}
        </tr>
      </TableHeader>
      <TableBody>
        {orders.slice(0, drawn).map((order) => (
          <OrderRow key={order.id} order={order} zone={zone} onOpen={onOpen} />
        ))}
      </TableBody>
    </Table>
  );
}

/**
 * A received order shows the day it arrived and a cancelled one a dash, whatever date was
 * expected. The others show the expected date, or "Sin fecha" when that gives no text.
 */
function deliveryOf({ status, receivedAt, expectedDeliveryDate }: PurchaseOrderView, zone: string): string {
  if (status === 'RECEIVED') return `Llegó ${fechaCorta(receivedAt, zone)}`;
  return status === 'CANCELLED' ? '—' : fechaDeEntrega(expectedDeliveryDate) || 'Sin fecha';
}

/**
 * The memo compares these by identity, so a row is drawn again when its order is a new object,
 * even with equal contents.
 */
interface OrderRowProps extends Pick<OrdersTableProps, 'onOpen'> {
  order: PurchaseOrderView;
  zone: string;
}

/** Memoized: opening an order or typing in the search doesn't draw every row again. */
const OrderRow = memo(function OrderRow({ order, zone, onOpen }: OrderRowProps) {
  const { folioLabel, supplierName, status, totales, conPortal } = order;
  // A cancelled order shows its order total struck through instead of the amount to pay, and never
  // what is missing. Otherwise "Falta" appears while something remains to be paid, or when the
  // order has no costs.
  const isCancelled = status === 'CANCELLED';
  const { pagado, falta, quedaPorPagar } = estadoDelCobro(order);
  const products = countOf(totales.renglones, 'producto', 'productos');
  // Shown beside the total when above 0, to tell that some lines have no price.
  const unpriced = totales.renglonesSinPrecio;

  // A table row doesn't react to keys as a button does, so Enter and Space are handled here.
  const openByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    // Without this, Space would also scroll the page.
    event.preventDefault();
    onOpen(order.id);
  };
  return (
    <TableRow
      tabIndex={0}
      aria-label={`Pedido ${folioLabel} de ${supplierName || 'proveedor'}`}
      data-testid="fila-de-pedido"
      className="cursor-default outline-none focus-visible:shadow-[inset_2px_0_0_var(--accent-tone)]"
      onClick={() => onOpen(order.id)}
      onKeyDown={openByKey}
    >
      <TableCell className="font-medium">
        <CellText note={fechaCorta(order.requestedAt, zone)}>{folioLabel}</CellText>
      </TableCell>
      <TableCell className="max-w-0 min-w-36 truncate xl:min-w-64">
        <CellText note={conPortal ? products : `${products} · sin portal`}>
          {supplierName || 'Proveedor eliminado'}
        </CellText>
      </TableCell>
      <TableCell>
        <EstadoDelPedido pedido={order} />
      </TableCell>
      <TableCell className="w-full py-1 whitespace-normal">
        <span className="flex flex-wrap gap-1">
          <InsigniaDePrioridad prioridad={order.priority} />
          <ChipDeUrgencia
            urgencia={order.urgencia}
            tipo="pedido"
            fechaPrometida={order.expectedDeliveryDate}
            sinPortal={!conPortal}
          />
          {order.motivos.length > 0 && <MotivosDelPedido pedido={order} />}
        </span>
      </TableCell>
      <TableCell className="text-right">
        {isCancelled ? (
          <s className="text-secondary">{formatMoney(totales.pedido)}</s>
        ) : (
          <span className="font-medium">{formatMoney(order.aPagar)}</span>
        )}
        {unpriced > 0 && <span className="ml-1.5 text-xs text-warning">{unpriced} sin precio</span>}
      </TableCell>
      <TableCell className="text-right max-xl:hidden">
        {formatMoney(pagado)}
        {!isCancelled && (quedaPorPagar || !order.conCostos) && (
          <span className="ml-1.5 text-xs text-secondary">Falta {formatMoney(falta)}</span>
        )}
      </TableCell>
      <TableCell className="text-secondary">{deliveryOf(order, zone)}</TableCell>
    </TableRow>
  );
});
