/** Why an order needs somebody's attention. */
import { TONOS_DE_ORDEN } from '@/common/orders/order-tones';
import { etiquetaDeMotivo, type PurchaseOrderAlertReason } from '@/common/rules/purchase-orders/order-actions';
import { Badge } from '@/common/ui/display/badge';
import type { PurchaseOrderView } from '../records/order-view';

/**
 * Draws a badge for each reason of an order: the reason picks a tone here, and the tone picks the
 * colour. The Record type turns a reason without a tone into a compile error.
 */
const TONOS_DE_MOTIVO: Record<PurchaseOrderAlertReason, keyof typeof TONOS_DE_ORDEN> = {
  POR_APROBAR: 'brand',
  NO_LO_PUEDE_SURTIR: 'warning',
  AJUSTE_SIN_REVISAR: 'info',
  SUBIO_EL_TOTAL: 'warning',
  PAGADO_DE_MAS: 'warning',
};

/**
 * The reason is the React key, so motivos must not repeat one.
 */
export const MotivosDelPedido = ({ pedido }: { pedido: Pick<PurchaseOrderView, 'motivos' | 'totales'> }) => (
  <span className="inline-flex flex-wrap gap-1">
    {pedido.motivos.map((motivo) => (
      <Badge key={motivo} color={TONOS_DE_ORDEN[TONOS_DE_MOTIVO[motivo]]}>
        {etiquetaDeMotivo(motivo, pedido.totales)}
      </Badge>
    ))}
  </span>
);
