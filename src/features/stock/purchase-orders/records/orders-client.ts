/** Purchase orders on the server, which alone changes them: each change comes back to the replica by sync. */
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { isChanged } from '@/common/replica/synced-outcome';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import type { PrioridadDeOrden } from '@/common/rules/orders/priority';
import type { ParteDelPago } from '@/common/rules/purchase-orders/order-payments';
import { getConCodigo, restConCodigo } from '@/common/server/rest-calls';
import type { PurchaseOrderChannel } from '@main/powersync/tables/enums';
import { purchaseOrders } from '@main/powersync/tables/purchases.tables';

export type TipoDeAdjunto = 'PHOTO' | 'INVOICE' | 'SHIPPING' | 'PAYMENT_RECEIPT';

/** A stored file, as the body that records it names it. */
export interface AdjuntoSubido {
  r2Key: string;
  mimeType: string;
  kind?: TipoDeAdjunto;
}

export interface CreatePurchaseOrderRequest {
  /** Made by the desk: the server answers a repeated one with the order it already made. */
  id: string;
  supplierId: string;
  branchId: string;
  priority: PrioridadDeOrden;
  channel: PurchaseOrderChannel;
  notes?: string;
  shippingCost?: Pesos;
  lines: { productId: string; qty: number }[];
}

/** What is read of the created order. */
export interface PedidoCreado {
  id: string;
  folioLabel: string;
  status: string;
  channel?: PurchaseOrderChannel | null;
  priority?: PrioridadDeOrden | null;
  notes?: string | null;
  shippingCost?: Pesos | null;
  branch?: { id: string; name: string } | null;
  lines: { productId?: string | null; productName?: string; qtyRequested: number }[];
}

export interface PurchaseOrderPaymentRequest {
  /** Made by the desk: the server records a repeated one once. */
  expenseId: string;
  method: 'TRANSFER' | 'CASH' | 'CARD' | 'CHECK' | 'PENDING';
  amount: Pesos;
  /** Whose drawer pays. */
  sessionId?: string;
  reference?: string;
  receipt?: Omit<AdjuntoSubido, 'kind'>;
  part?: ParteDelPago;
}

export interface ReceivePurchaseOrderRequest {
  lines: { lineId: string; qtyReceived: number; unitCostReceived?: Pesos; expiryDate?: DayString }[];
  updateCatalogCost?: true;
  invoiceNumber?: string;
  shippingCost?: Pesos;
  payment?: PurchaseOrderPaymentRequest;
}

/** What is owed of an order, for those who may not see its money in the replica. */
export interface PurchaseOrderCobro {
  aPagar: Pesos;
  productos: Pesos;
  envio: Pesos;
  registrado: { productos: Pesos; envio: Pesos; sinParte: Pesos };
  /** The ceiling for all payments together. */
  limite: Pesos;
  resumen: { pagado: Pesos; pendiente: Pesos; falta: Pesos };
  faltanPrecios: boolean;
}

export interface EstadoManual {
  status: 'PREPARING' | 'SHIPPED';
  expectedDeliveryDate?: DayString;
  carrier?: string;
  trackingNumber?: string;
  note?: string;
}

const ORDERS = '/purchase-orders';

/** The answer may be empty: the order changes. */
const post =
  <Body>(action: string, failure: string) =>
  (id: string, body: Body, key?: IdempotencyKey) =>
    restConCodigo('post', ORDERS + pathOf(id, action), body, failure, key, isChanged(purchaseOrders, id));

/** For an answer that the desk reads. */
const ask =
  <Body, Answer>(action: string, failure: string) =>
  (id: string, body: Body, key?: IdempotencyKey) =>
    restConCodigo<Answer>('post', ORDERS + pathOf(id, action), body, failure, key);

const act = (action: string, failure: string) => {
  const send = post(action, failure);
  return (id: string, key?: IdempotencyKey) => send(id, {}, key);
};

const comment = post<{ body?: string; files?: readonly AdjuntoSubido[] }>('/comments', 'No se pudo enviar el mensaje');

export const pedidosRemoteService = {
  crear: (order: CreatePurchaseOrderRequest, key?: IdempotencyKey) =>
    restConCodigo<PedidoCreado>('post', ORDERS, order, 'No se pudo crear el pedido', key),
  aprobar: act('/approve', 'No se pudo aprobar el pedido'),
  rechazar: post<{ reason?: string }>('/reject', 'No se pudo rechazar el pedido'),
  cancelar: post<{ reason?: string }>('/cancel', 'No se pudo cancelar el pedido'),
  reasignar: post<{ supplierId: string; note?: string }>('/reassign', 'No se pudo reasignar el pedido'),
  estadoManual: post<EstadoManual>('/manual-status', 'No se pudo cambiar el estado'),
  prioridad: post<{ priority: PrioridadDeOrden }>('/priority', 'No se pudo cambiar la prioridad'),
  cambiarEnvio: post<{ shippingCost: Pesos }>('/shipping', 'No se pudo cambiar el envío'),
  aceptarNuevoTotal: act('/accept-total', 'No se pudo aceptar el nuevo total'),
  enterado: act('/review-changes', 'No se pudo marcar como revisado'),
  recibir: post<ReceivePurchaseOrderRequest>('/receive', 'No se pudo recibir el pedido'),
  pagar: ask<PurchaseOrderPaymentRequest, { payments?: { falta?: Pesos } } | null>(
    '/payments',
    'No se pudo registrar el pago',
  ),
  comentar(id: string, text: string, files: readonly AdjuntoSubido[], key?: IdempotencyKey) {
    const body = text.trim();
    return comment(id, { ...(body && { body }), ...(files.length > 0 && { files }) }, key);
  },
  urlDeSubida: ask<{ mimeType: string }, { uploadUrl: string; r2Key: string }>(
    '/attachments/upload-url',
    'No se pudo preparar la subida del archivo',
  ),
  cobro: (id: string) =>
    getConCodigo<PurchaseOrderCobro>(
      ORDERS + pathOf(id, '/cobro'),
      undefined,
      'No se pudo consultar lo que falta pagar',
    ),
  urlDeDescarga: (id: string, attachmentId: string) =>
    getConCodigo<{ url: string }>(
      `${ORDERS}${pathOf(id, '/attachments')}${pathOf(attachmentId, '/download-url')}`,
      undefined,
      'No se pudo abrir el archivo',
    ),
};
