/** The states of a purchase order, what they are called, and the fixed limits of an order. */
import type { PurchaseOrderChannel, PurchaseOrderStatus } from '@main/powersync/tables/enums';
import type { PurchaseOrder } from '@main/powersync/tables/row-types';
import type { StoredInstant } from '../../days/timestamps';

export const ETIQUETAS_DE_ESTADO_DE_PEDIDO: Record<PurchaseOrderStatus, string> = {
  PENDING_APPROVAL: 'Por aprobar',
  REQUESTED: 'Enviado',
  PREPARING: 'En preparación',
  SHIPPED: 'En camino',
  RECEIVED: 'Recibido',
  CANCELLED: 'Cancelado',
};

export type TonoDePedido = 'neutral' | 'info' | 'warning' | 'success' | 'brand';

export const TONOS_DE_ESTADO_DE_PEDIDO: Record<PurchaseOrderStatus, TonoDePedido> = {
  PENDING_APPROVAL: 'warning',
  REQUESTED: 'info',
  PREPARING: 'brand',
  SHIPPED: 'brand',
  RECEIVED: 'success',
  CANCELLED: 'neutral',
};

/** The open ones: what they ask for may still arrive. */
export const ESTADOS_EN_CAMINO = [
  'PENDING_APPROVAL',
  'REQUESTED',
  'PREPARING',
  'SHIPPED',
] as const satisfies readonly PurchaseOrderStatus[];

export const CANALES_DE_PEDIDO: Record<PurchaseOrderChannel, string> = {
  PORTAL: 'Portal y correo',
  WHATSAPP: 'WhatsApp',
};

export const MAX_RENGLONES_POR_PEDIDO = 300;
export const MAX_PIEZAS_POR_RENGLON = 100_000;
/** In pesos. */
export const MAX_ENVIO = 100_000;
export const MAX_ARCHIVOS_POR_MENSAJE = 6;

type StateFields = Pick<PurchaseOrder, 'sentAt' | 'acceptedAt' | 'declinedAt' | 'adjustedAt' | 'changesReviewedAt'> & {
  status: string;
};

/** All that the rules about actions and attention read of an order. */
export const camposDeEstado = ({
  status,
  sentAt,
  acceptedAt,
  declinedAt,
  adjustedAt,
  changesReviewedAt,
}: StateFields): StateFields => ({ status, sentAt, acceptedAt, declinedAt, adjustedAt, changesReviewedAt });

export type CamposDeEstado = StateFields;

/** The mark stays on an order that comes after all: it counts only while the order waits for the supplier. */
export const wasDeclined = ({ status, declinedAt }: { status: string; declinedAt?: StoredInstant }): boolean =>
  status === 'REQUESTED' && Boolean(declinedAt);

/** The same condition on `o`, the order's row. */
export const WAS_DECLINED_CLAUSE = "(o.status = 'REQUESTED' AND o.declined_at IS NOT NULL)";

/** How far a sent order has come with its supplier; null for every other state. */
export function subestadoDelPedido(
  order: Pick<PurchaseOrder, 'declinedAt' | 'channel' | 'seenAt'> & { status: string },
): string | null {
  if (order.status !== 'REQUESTED') return null;
  if (wasDeclined(order)) return 'No lo puede surtir';
  if (order.channel === 'WHATSAPP') return 'Por WhatsApp';
  return order.seenAt ? 'Visto' : 'Sin ver';
}
