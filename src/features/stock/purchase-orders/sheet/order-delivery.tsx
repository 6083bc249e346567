/** When and how an order arrives. */
import { puedeHacerAccion } from '@/common/rules/purchase-orders/order-actions';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { fechaDeEntrega, type PurchaseOrderView } from '../records/order-view';

interface OrderDeliveryProps {
  pedido: PurchaseOrderView;
  /** When it arrived, written out. */
  receivedOn: string;
  manages: boolean;
  onCancel: () => void;
}

/**
 * The status is looked at before the expected day: an order that has arrived says «Llegó» with the
 * arrival date even if a delivery day was set. The day counts only until then, and without one the
 * text says that there is no date.
 */
function deliveryText({ status, branchName, expectedDeliveryDate }: PurchaseOrderView, receivedOn: string): string {
  const day = fechaDeEntrega(expectedDeliveryDate);
  const when = status === 'RECEIVED' ? `Llegó ${receivedOn}` : day ? `Entrega ${day}` : 'Sin fecha de entrega';
  return `${when} · ${branchName ?? ''}`;
}

/**
 * Joins only the parts that exist, so a carrier without a tracking number leaves no loose
 * separator. With neither, the text depends on whether the order has already arrived. The invoice
 * number is added after whichever text was chosen.
 */
function carrierText({ status, carrier, trackingNumber, invoiceNumber }: PurchaseOrderView): string {
  const shipment = [carrier, trackingNumber].filter(Boolean).join(' · ');
  const known = shipment
    ? `Paquetería y guía: ${shipment}`
    : status === 'RECEIVED'
      ? 'Sin paquetería registrada'
      : 'Paquetería y guía: cuando lo envíe';
  return invoiceNumber ? `${known} · Factura ${invoiceNumber}` : known;
}

/**
 * Cancelling needs both manages and a state that allows it. The button only calls onCancel; the
 * sheet then opens the dialog.
 */
export function OrderDelivery({ pedido, receivedOn, manages, onCancel }: OrderDeliveryProps) {
  const { blocked } = useOnlineOnlyAction();
  return (
    <section aria-label="Entrega" className="flex flex-col items-start gap-1">
      <h3 className="font-semibold">Entrega</h3>
      <p>{deliveryText(pedido, receivedOn)}</p>
      <p className="text-sm wrap-anywhere text-secondary">{carrierText(pedido)}</p>
      {manages && puedeHacerAccion('cancel', pedido).ok && (
        <Button variant="danger" size="small" text className="-ml-2.5" disabled={blocked} onClick={onCancel}>
          Cancelar pedido
        </Button>
      )}
      {pedido.status === 'CANCELLED' && pedido.cancelReason && (
        <p className="wrap-anywhere whitespace-pre-line text-secondary">Cancelado: «{pedido.cancelReason}»</p>
      )}
    </section>
  );
}
