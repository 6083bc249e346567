/** Every change of a purchase order, from screens. A failure is thrown with its reason and the server's own code. */
import type { Pesos } from '@/common/money/cents';
import type { IdempotencyKey } from '@/common/rest/api-client';
import type { PrioridadDeOrden } from '@/common/rules/orders/priority';
import { useServerAction } from '@/common/server/use-server-action';
import type { ResultEnvelope } from '@main/bridge/envelope';
import {
  type AdjuntoSubido,
  type CreatePurchaseOrderRequest,
  type EstadoManual,
  pedidosRemoteService,
  type PurchaseOrderPaymentRequest,
  type ReceivePurchaseOrderRequest,
} from './orders-client';

/**
 * The key is kept until the server has answered for certain, so that repeating a call whose answer was lost changes
 * nothing twice. The screens word the uncertain outcome themselves.
 */
function useMutacionDePedido<Input, Data>(
  send: (input: Input, key: IdempotencyKey) => Promise<ResultEnvelope<Data>>,
  failure: string,
  { targetOf, key = 'kept' }: { targetOf: (input: Input) => string; key?: 'kept' | 'fresh' },
) {
  return useServerAction({ send, key, failure, targetOf });
}

const ofId = { targetOf: (id: string) => id };
const ofOrder = { targetOf: ({ id }: { id: string }) => id };

// A creation and a payment carry an id of their own. With it the server tells a repetition from a new one, also when the
// user has changed something in between, which a kept key would refuse.
export const useCrearPedido = () =>
  useMutacionDePedido(
    (order: CreatePurchaseOrderRequest, key) => pedidosRemoteService.crear(order, key),
    'No se pudo crear el pedido',
    { ...ofOrder, key: 'fresh' },
  );

export const useRegistrarPagoDelPedido = () =>
  useMutacionDePedido(
    ({ id, pago }: { id: string; pago: PurchaseOrderPaymentRequest }, key) => pedidosRemoteService.pagar(id, pago, key),
    'No se pudo registrar el pago',
    { ...ofOrder, key: 'fresh' },
  );

export const useAprobarPedido = () =>
  useMutacionDePedido(pedidosRemoteService.aprobar, 'No se pudo aprobar el pedido', ofId);

interface Reasoned {
  id: string;
  /** Undefined for none. */
  motivo?: string;
}

export const useRechazarPedido = () =>
  useMutacionDePedido(
    ({ id, motivo }: Reasoned, key) => pedidosRemoteService.rechazar(id, { reason: motivo }, key),
    'No se pudo rechazar el pedido',
    ofOrder,
  );

export const useCancelarPedido = () =>
  useMutacionDePedido(
    ({ id, motivo }: Reasoned, key) => pedidosRemoteService.cancelar(id, { reason: motivo }, key),
    'No se pudo cancelar el pedido',
    ofOrder,
  );

export const useReasignarPedido = () =>
  useMutacionDePedido(
    ({ id, supplierId, nota }: { id: string; supplierId: string; nota?: string }, key) =>
      pedidosRemoteService.reasignar(id, { supplierId, note: nota }, key),
    'No se pudo reasignar el pedido',
    ofOrder,
  );

export const useEstadoManualDelPedido = () =>
  useMutacionDePedido(
    ({ id, estado }: { id: string; estado: EstadoManual }, key) => pedidosRemoteService.estadoManual(id, estado, key),
    'No se pudo cambiar el estado',
    ofOrder,
  );

export const useCambiarPrioridad = () =>
  useMutacionDePedido(
    ({ id, prioridad }: { id: string; prioridad: PrioridadDeOrden }, key) =>
      pedidosRemoteService.prioridad(id, { priority: prioridad }, key),
    'No se pudo cambiar la prioridad',
    ofOrder,
  );

export const useCambiarEnvio = () =>
  useMutacionDePedido(
    ({ id, envio }: { id: string; envio: Pesos }, key) =>
      pedidosRemoteService.cambiarEnvio(id, { shippingCost: envio }, key),
    'No se pudo cambiar el envío',
    ofOrder,
  );

export const useAceptarNuevoTotal = () =>
  useMutacionDePedido(pedidosRemoteService.aceptarNuevoTotal, 'No se pudo aceptar el nuevo total', ofId);

export const useMarcarCambiosRevisados = () =>
  useMutacionDePedido(pedidosRemoteService.enterado, 'No se pudo marcar como revisado', ofId);

export const useRecibirPedido = () =>
  useMutacionDePedido(
    ({ id, recepcion }: { id: string; recepcion: ReceivePurchaseOrderRequest }, key) =>
      pedidosRemoteService.recibir(id, recepcion, key),
    'No se pudo recibir el pedido',
    ofOrder,
  );

export const useComentarPedido = () =>
  useMutacionDePedido(
    ({ id, texto, archivos }: { id: string; texto: string; archivos: readonly AdjuntoSubido[] }, key) =>
      pedidosRemoteService.comentar(id, texto, archivos, key),
    'No se pudo enviar el mensaje',
    ofOrder,
  );
