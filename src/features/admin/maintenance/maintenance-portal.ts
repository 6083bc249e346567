/**
 * The steps of an order that the server must confirm, because the technician sees them in the portal or because they
 * pay. A failure is thrown as an `ErrorDelPortal`, with the server's own code.
 */
import { type QueryClient, useQueries } from '@tanstack/react-query';
import type { Read } from '@/common/async/read';
import type { Pesos } from '@/common/money/cents';
import { refreshUnwatched } from '@/common/query-keys';
import { isChanged, isNow } from '@/common/replica/synced-outcome';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import type { PrioridadDeOrden } from '@/common/rules/orders/priority';
import { getConCodigo, restConCodigo } from '@/common/server/rest-calls';
import { datosOError, ErrorDelServidor } from '@/common/server/server-error';
import { type ServerActionOptions, useServerAction } from '@/common/server/use-server-action';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { maintenanceOrders } from '@main/powersync/tables/maintenance.tables';
import { maintenanceQueryKeys } from './maintenance-queries';
import type { ParDeCostos } from './public/maintenance-costs';

/**
 * Sends an order's steps to the server and gives components a hook for each. The API object
 * settles the path, the body and the failure text of each call, and several calls add a check
 * against the replicated orders table. `usePortalAction` turns failures into this error class and
 * sets how the idempotency key is handled, which the two payment hooks override. What an order
 * costs is read apart, with one query for each order and nothing cached.
 */
export class ErrorDelPortal extends ErrorDelServidor {
  override readonly name = 'ErrorDelPortal';
}

export interface ConfirmacionDeOrden {
  payment: 'CASH' | 'PENDING' | 'NONE';
  cost?: Pesos;
  /** For cash. */
  sessionId?: string;
  /** Drawn once for each opening of the dialog, so that a repetition names the same expense. Not with NONE. */
  expenseId?: string;
  notes?: string;
}

/**
 * One payment for several orders, with a single amount for them all. Unlike a confirmation it
 * can't be 'NONE', so the expense's id is required.
 */
export interface FacturaDeOrdenes {
  orderIds: string[];
  amount: Pesos;
  payment: 'CASH' | 'PENDING';
  sessionId?: string;
  expenseId: string;
  notes?: string;
}

export interface FotoSubida {
  r2Key: string;
  mimeType: string;
}

/**
 * Left as unknown because the amounts are not taken at their word: `amountIn` makes each one a
 * finite number or null.
 */
interface CobroDelServidor {
  agreedCost?: unknown;
  reportedAmount?: unknown;
}

/**
 * For steps on a single order. The batch invoice and the upload address have fixed paths, and
 * their order ids travel in the body.
 */
const orderPath = (id: string, step: string) => `/maintenance-orders${pathOf(id, `/${step}`)}`;

export const maintenancePortalApi = {
  confirmar: (id: string, body: ConfirmacionDeOrden, key?: IdempotencyKey) =>
    restConCodigo(
      'post',
      orderPath(id, 'confirm'),
      body,
      'No se pudo confirmar la orden',
      key,
      isChanged(maintenanceOrders, id),
    ),
  cobro: (id: string) =>
    getConCodigo<CobroDelServidor | null>(orderPath(id, 'cobro'), undefined, 'No se pudo consultar lo que se paga'),
  // Spans many orders, so unlike the steps on one order it passes no check against a replicated
  // row. The answer tells closed orders from confirmed ones by id.
  facturar: (body: FacturaDeOrdenes, key?: IdempotencyKey) =>
    restConCodigo<{ cerradas: string[]; confirmadas: string[] }>(
      'post',
      '/maintenance-orders/close-batch',
      body,
      'No se pudo registrar la factura',
      key,
    ),
  // The wanted value is known beforehand, so `isNow` is given the priority itself. Confirming,
  // reopening, answering a hold and commenting pass `isChanged`, which gets just the table and the
  // id.
  cambiarPrioridad: (id: string, priority: PrioridadDeOrden, key?: IdempotencyKey) =>
    restConCodigo(
      'post',
      orderPath(id, 'priority'),
      { priority },
      'No se pudo cambiar la prioridad',
      key,
      isNow(maintenanceOrders, id, { priority }),
    ),
  reabrir: (id: string, reason: string, key?: IdempotencyKey) =>
    restConCodigo(
      'post',
      orderPath(id, 'reopen'),
      { reason },
      'No se pudo reabrir la orden',
      key,
      isChanged(maintenanceOrders, id),
    ),
  // A blank note is left out of the body instead of being sent empty: "  ok " sends "ok", while "
  // " sends the decision alone.
  responderEspera: (id: string, decision: 'APPROVED' | 'REJECTED', note: string, key?: IdempotencyKey) =>
    restConCodigo(
      'post',
      orderPath(id, 'hold-response'),
      { decision, ...(note.trim() && { note: note.trim() }) },
      'No se pudo enviar la respuesta',
      key,
      isChanged(maintenanceOrders, id),
    ),
  // Photos go as keys of files already stored, so their uploads come before this call. Blank text
  // and an empty list are each left out of the body.
  comentar: (id: string, text: string, fotos: readonly FotoSubida[], key?: IdempotencyKey) =>
    restConCodigo(
      'post',
      orderPath(id, 'comments'),
      { ...(text.trim() && { body: text.trim() }), ...(fotos.length > 0 && { fotos }) },
      'No se pudo enviar el mensaje',
      key,
      isChanged(maintenanceOrders, id),
    ),
  /** The order may not have reached the server yet. */
  urlDeSubida: (orderId: string, mimeType: string) =>
    restConCodigo<{ uploadUrl: string; r2Key: string } | null>(
      'post',
      '/maintenance-orders/attachments/upload-url',
      { orderId, mimeType },
      'No se pudo preparar la subida de la foto',
    ),
};

/**
 * Callers can't pass `send`, `failure` or `toError` among the options. The key's handling can be
 * replaced, because the options are spread after the default 'kept'.
 */
export function usePortalAction<Input, Data>(
  send: (input: Input, key: IdempotencyKey) => Promise<ResultEnvelope<Data>>,
  failure: string,
  options: Omit<ServerActionOptions<Input, Data>, 'send' | 'failure' | 'toError'>,
) {
  return useServerAction({
    send,
    failure,
    // Keeps the message and hands over the original error as the details of the new one, so that
    // callers can tell portal failures by their class.
    toError: (error) => new ErrorDelPortal(error.message, error),
    key: 'kept',
    ...options,
  });
}

/**
 * Names the order that an action is about. The batch invoice goes without it, having no single
 * `id` in its input.
 */
const ofOrder = { targetOf: ({ id }: { id: string }) => id };

// A payment carries the id of its expense. With it the server tells a repetition from a new one, also when the user has
// changed something in between, which a kept key would refuse.
const paying = {
  key: 'fresh',
  // A payment changes what is owed, so the amounts read earlier are refreshed. `void` makes the
  // callback return nothing, so the action has no promise to wait for.
  invalidate: (cache: QueryClient) => void refreshUnwatched(cache, maintenanceQueryKeys.COBROS),
  mayHaveHappened: 'el pago sí se haya registrado',
} as const;

/**
 * The id is split off for the path, and the rest goes as the body, without it.
 */
export const useConfirmarOrden = () =>
  usePortalAction(
    ({ id, ...body }: { id: string } & ConfirmacionDeOrden, key) => maintenancePortalApi.confirmar(id, body, key),
    'No se pudo confirmar la orden',
    { ...ofOrder, ...paying },
  );

/**
 * `facturar` already takes the input and then the key, so it is passed as it is.
 */
export const useFacturarOrdenes = () =>
  usePortalAction(maintenancePortalApi.facturar, 'No se pudo registrar la factura', paying);

export const useReabrirOrden = () =>
  usePortalAction(
    ({ id, reason }: { id: string; reason: string }, key) => maintenancePortalApi.reabrir(id, reason, key),
    'No se pudo reabrir la orden',
    { ...ofOrder, mayHaveHappened: 'la orden sí se haya reabierto' },
  );

export const useCambiarPrioridadDeMantenimiento = () =>
  usePortalAction(
    ({ id, priority }: { id: string; priority: PrioridadDeOrden }, key) =>
      maintenancePortalApi.cambiarPrioridad(id, priority, key),
    'No se pudo cambiar la prioridad',
    { ...ofOrder, mayHaveHappened: 'la prioridad sí haya cambiado' },
  );

export const useResponderEspera = () =>
  usePortalAction(
    ({ id, decision, note }: { id: string; decision: 'APPROVED' | 'REJECTED'; note: string }, key) =>
      maintenancePortalApi.responderEspera(id, decision, note, key),
    'No se pudo enviar la respuesta',
    { ...ofOrder, mayHaveHappened: 'la respuesta sí se haya enviado' },
  );

export const useComentarOrden = () =>
  usePortalAction(
    ({ id, body, fotos }: { id: string; body: string; fotos: readonly FotoSubida[] }, key) =>
      maintenancePortalApi.comentar(id, body, fotos, key),
    'No se pudo enviar el mensaje',
    { ...ofOrder, mayHaveHappened: 'el mensaje sí se haya enviado' },
  );

/**
 * `Number` turns null and an empty text into 0, which would show a missing cost as free, so these
 * are set to NaN first and end as null. "350.50" gives 350.5, "abc" gives null, and a true 0 stays
 * 0.
 */
const amountIn = (value: unknown): Pesos | null => {
  const amount = value === null || value === undefined || value === '' ? NaN : Number(value);
  return Number.isFinite(amount) ? amount : null;
};

/**
 * What each order costs, for whoever pays it without holding the grant that brings the costs down. Never kept: the
 * technician may report another amount at any moment.
 */
export function useOrdersCobro(orderIds: readonly string[], enabled = true): Read<ParDeCostos>[] {
  // The results come in the order of `orderIds`, and each order fails or loads by itself. 'always'
  // sends the request even when the library believes the device is offline, where it would
  // otherwise pause; with no retries, a failure shows at once.
  return useQueries({
    queries: orderIds.map((orderId) => ({
      queryKey: maintenanceQueryKeys.COBRO(orderId),
      queryFn: async (): Promise<ParDeCostos> => {
        const failure = 'No se pudo consultar lo que se paga';
        const cobro = datosOError(await maintenancePortalApi.cobro(orderId), failure);
        // An empty answer counts as a failure. An answer without amounts doesn't: it gives null
        // for each.
        if (!cobro) throw new ErrorDelPortal(failure);
        return { acordado: amountIn(cobro.agreedCost), reportado: amountIn(cobro.reportedAmount) };
      },
      enabled,
      staleTime: 0,
      gcTime: 0,
      retry: false,
      refetchOnWindowFocus: false,
      networkMode: 'always' as const,
    })),
  });
}
