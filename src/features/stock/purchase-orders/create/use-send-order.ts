/** Sends a new order once, however often its answer is lost, and tells what became of it. */
import { type ComponentProps, useRef, useState } from 'react';
import { useReplicaQuery } from '@/common/replica/use-replica-query';
import { ETIQUETAS_DE_ESTADO_DE_PEDIDO } from '@/common/rules/purchase-orders/order-states';
import { ErrorDelServidor } from '@/common/server/server-error';
import { useAuthStore } from '@/common/session/session';
import { purchaseOrderFolio } from '@/common/text/folios';
import { toast } from '@/common/ui/feedback/toast';
import { errorMessageOr } from '@main/bridge/envelope';
import type { PurchaseOrderChannel } from '@main/powersync/tables/enums';
import { coincideConLoEnviado, idDeCreacion, idDeCreacionGuardado, olvidarIdDeCreacion } from '../records/attempt-ids';
import { ORDER_KEYS } from '../records/order-keys';
import type { CreatePurchaseOrderRequest, PedidoCreado } from '../records/orders-client';
import { useCrearPedido } from '../records/use-order-changes';
import type { ChosenSupplier } from './order-lines';
import type { WhatsAppPanel } from './whatsapp-panel';

const UNCERTAIN =
  'No hubo respuesta del servidor: puede que el pedido sí se haya creado. Revisa la pestaña Pedidos antes de capturarlo otra vez; reintentar desde aquí no lo duplica.';

/** Where the order is built. */
export interface OrderPlace {
  isShown: () => boolean;
  /** While it is locked, the user can't close it. */
  lock: (isLocked: boolean) => void;
  close: () => void;
  /** Tells the caller about the order: at once, or when the dialog closes. */
  report: (order: PedidoCreado, when: 'now' | 'on-closing') => void;
}

/** What the answer doesn't bring back for the message to the supplier. */
interface Sent {
  order: Omit<CreatePurchaseOrderRequest, 'id' | 'supplierId'>;
  messageOf: (created: PedidoCreado) => string;
}

interface Failure {
  text: string;
  isUncertain: boolean;
}

const EARLIER_ORDER_SQL = 'SELECT id, folio, status FROM purchase_orders WHERE id = ? AND deleted_at IS NULL LIMIT 1';

/** The order that an attempt without an answer made after all, once the sync brings it. */
function useEarlierOrder(userId: string | undefined, supplierId: string | undefined) {
  const id = supplierId === undefined ? null : idDeCreacionGuardado(userId, supplierId);
  const { data } = useReplicaQuery<{ folio: number; status: string }>(
    ORDER_KEYS.PENDING(id ?? ''),
    EARLIER_ORDER_SQL,
    [id],
    { enabled: id !== null },
  );
  const order = id === null ? undefined : data?.data[0];
  if (!order) return null;
  const labels: Partial<Record<string, string>> = ETIQUETAS_DE_ESTADO_DE_PEDIDO;
  return { folio: purchaseOrderFolio(order.folio), state: (labels[order.status] ?? order.status).toLowerCase() };
}

const needsMessage = ({ status, channel }: PedidoCreado, sentChannel: PurchaseOrderChannel) =>
  status !== 'PENDING_APPROVAL' && (channel ?? sentChannel) === 'WHATSAPP';

export function useSendOrder(supplier: ChosenSupplier | null, place: OrderPlace) {
  const userId = useAuthStore((state) => state.user?.id);
  const creation = useCrearPedido();
  const earlier = useEarlierOrder(userId, supplier?.id);
  const [failure, setFailure] = useState<Failure | null>(null);
  const [isSending, setIsSending] = useState(false);
  const isBusy = useRef(false);
  const [byWhatsApp, setByWhatsApp] = useState<ComponentProps<typeof WhatsAppPanel> | null>(null);

  async function send({ order, messageOf }: Sent) {
    if (!supplier || isBusy.current) return;
    isBusy.current = true;
    setIsSending(true);
    setFailure(null);
    place.lock(true);
    // What was made is made: this is another order.
    if (earlier) olvidarIdDeCreacion(userId, supplier.id);
    const mayBeMade = idDeCreacionGuardado(userId, supplier.id) !== null;
    const request = { ...order, id: idDeCreacion(userId, supplier.id), supplierId: supplier.id };
    const outcome = await creation.mutateAsync(request).then(
      (created) => () => tellSuccess(created),
      (error: unknown) => () => tellFailure(error),
    );
    isBusy.current = false;
    setIsSending(false);
    place.lock(false);
    outcome();

    function tellSuccess(created: PedidoCreado) {
      olvidarIdDeCreacion(userId, supplier!.id);
      const { folioLabel, status } = created;
      const isForWhatsApp = needsMessage(created, request.channel);
      if (!place.isShown()) {
        place.report(created, 'now');
        toast.success(`Pedido ${folioLabel} creado para ${supplier!.name}`, {
          description: isForWhatsApp ? 'Mándaselo por WhatsApp desde su hoja, en Inventario → Pedidos.' : undefined,
        });
        return;
      }
      if (!coincideConLoEnviado(request, created))
        toast.warning(`El pedido ${folioLabel} ya se había creado en un intento anterior`, {
          description: 'Quedó con lo que llevaba entonces, no con tus cambios: revísalo en su hoja.',
        });
      if (isForWhatsApp) {
        place.report(created, 'on-closing');
        setByWhatsApp({ folio: folioLabel, supplier: supplier!, message: messageOf(created) });
        return;
      }
      place.report(created, 'now');
      if (status === 'PENDING_APPROVAL')
        toast.success(`Pedido ${folioLabel}: quedó «Por aprobar»`, {
          description: 'Le llega al proveedor cuando lo apruebe alguien con permiso de gastos.',
        });
      else
        toast.success(`Pedido ${folioLabel} enviado a ${supplier!.name}`, {
          description: 'Le llega a su portal y por correo.',
        });
      place.close();
    }

    function tellFailure(error: unknown) {
      const incierto = error instanceof ErrorDelServidor && error.incierto;
      // A refusal may come before the server looks for the order of an earlier attempt, as when the session has ended.
      if (!incierto && !mayBeMade) olvidarIdDeCreacion(userId, supplier!.id);
      const text = incierto ? UNCERTAIN : errorMessageOr(error, '') || 'No se pudo crear el pedido';
      if (place.isShown()) setFailure({ text, isUncertain: incierto });
      else toast.error(text);
    }
  }

  return {
    send,
    isSending,
    /** While sending it may be the very order whose answer is on its way. */
    earlier: isSending ? null : earlier,
    /** Once the earlier order has arrived, it is no longer uncertain, and sending again makes another one. */
    failure: failure && !(failure.isUncertain && earlier) ? failure.text : null,
    clearFailure: () => setFailure(null),
    byWhatsApp,
  };
}
