/** One purchase order in full, and all that can be done with it. */
import { MessagesSquare } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { Alert } from '@/common/ui/feedback/alert';
import { RegistrarPagoDialog } from '../payment/register-payment-dialog';
import { RecibirPedidoDialog } from '../public/receive-order-dialog';
import { autorDelEvento } from '../records/order-event-texts';
import type { ArchivoDelPedido, EventoDelPedido } from '../records/order-rows';
import { fechaCorta, pedidoParaEnvio, type PurchaseOrderView, soloSiCoincide } from '../records/order-view';
import { EstadoManualDialog } from './actions/manual-status-dialog';
import { CancelarPedidoDialog, RechazarPedidoDialog } from './actions/reason-dialog';
import { ReasignarPedidoDialog } from './actions/reassign-order-dialog';
import { CambiarEnvioDialog } from './actions/shipping-cost-dialog';
import { ComposerDelPedido } from './log/message-composer';
import { BitacoraDelPedido } from './log/order-log';
import { OrderCharges } from './order-charges';
import { OrderDelivery } from './order-delivery';
import { OrderLines } from './order-lines';
import { OrderNotices } from './order-notices';
import { OrderSheetHeader } from './order-sheet-header';
import { useOrderRights } from './use-order-rights';

interface CuerpoDeLaHojaProps {
  pedido: PurchaseOrderView;
  /** Oldest first. */
  eventos: readonly EventoDelPedido[];
  archivos: readonly ArchivoDelPedido[];
  /**
   * The sheet still draws the order it has and puts a warning above it, so pedido must hold an
   * earlier version when this is true.
   */
  lecturaFallida: boolean;
  /** The log or the files can't be read. */
  bitacoraFallida: boolean;
}

/**
 * One value for all of these, so two of them can't be open together. The change of status isn't
 * here because it keeps its own state.
 */
type OpenDialog = 'rechazar' | 'cancelar' | 'reasignar' | 'pago' | 'recibir' | 'envio';

/**
 * Holds the state that the sections share and places every dialog at the end. Header, notices,
 * charges and delivery call back with what they want opened, and this component sets it, so a
 * dialog can be reached from more than one section: reassigning, for example, from both the header
 * and the notices.
 */
export function CuerpoDeLaHoja(props: CuerpoDeLaHojaProps) {
  const { pedido, eventos, archivos, lecturaFallida, bitacoraFallida } = props;
  const rights = useOrderRights();
  // The dates of request and arrival are written in the gym's time zone, whatever the zone of the
  // device.
  const zone = useGymTimeZone();
  // Lives here because OrderNotices switches it and OrderLines filters by it.
  const [onlyChanged, setOnlyChanged] = useState(false);
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  // Carries the status to set and doubles as the open flag: the dialog exists while this isn't
  // null.
  const [newStatus, setNewStatus] = useState<'PREPARING' | 'SHIPPED' | null>(null);
  // A Map keeps the last entry for a repeated key, so with events oldest first the latest of each
  // kind wins: of two APPROVED events, the second remains. Another order of the list would give
  // stale approvals and adjustments without any error.
  const lastEvents = useMemo(() => new Map(eventos.map((event) => [event.kind, event])), [eventos]);

  const created = lastEvents.get('CREATED');
  // The author of the CREATED event stands in when the order names nobody. If the log has no such
  // event either, this is null and the header leaves the requester out.
  const requester = pedido.requestedByName ?? (created ? autorDelEvento(created) : null);
  // Decides whether the shipping dialog is mounted at all, from the order and the name of the open
  // dialog.
  const orderWithShipping = pedidoParaEnvio(pedido, dialog);
  // Makes a dialog controlled by the shared state: opening puts its name there, replacing any
  // other, and closing sets null.
  const propsOf = (name: OpenDialog) => ({
    open: dialog === name,
    onOpenChange: (open: boolean) => setDialog(open ? name : null),
  });
  // The dialogs to reject and cancel stay mounted and follow their open prop, while those to
  // reassign and set a status mount on demand and so start with fresh state each time. Paying and
  // receiving have no open prop: they get their order through soloSiCoincide, by dialog name. The
  // message composer shows only to those who manage, once the order has a sentAt. If the log can't
  // be read, an alert replaces it, but the composer stays.
  return (
    <>
      <OrderSheetHeader
        pedido={pedido}
        requester={requester}
        requestedOn={fechaCorta(pedido.requestedAt, zone)}
        manages={rights.manages}
        onReassign={() => setDialog('reasignar')}
        onSetStatus={setNewStatus}
      />
      <div className="flex min-h-0 flex-1 max-lg:flex-col max-lg:overflow-y-auto">
        <div className="flex min-w-0 flex-col gap-3 p-4 lg:flex-1 lg:overflow-y-auto">
          {lecturaFallida && (
            <Alert kind="warning" role="status">
              No se pudo leer lo último de este pedido; ves la versión anterior mientras se reintenta.
            </Alert>
          )}
          <OrderNotices
            pedido={pedido}
            lastEvents={lastEvents}
            rights={rights}
            onlyChanged={onlyChanged}
            onToggleOnlyChanged={() => setOnlyChanged(!onlyChanged)}
            onOpen={setDialog}
          />
          <OrderLines pedido={pedido} onlyChanged={onlyChanged} />
        </div>
        <div className="flex flex-col gap-4 border-line p-4 max-lg:border-t lg:w-88 lg:overflow-y-auto lg:border-l">
          <OrderCharges pedido={pedido} approval={lastEvents.get('APPROVED')} rights={rights} onOpen={setDialog} />
          <OrderDelivery
            pedido={pedido}
            receivedOn={fechaCorta(pedido.receivedAt, zone)}
            manages={rights.manages}
            onCancel={() => setDialog('cancelar')}
          />
          <section aria-label="Bitácora y conversación" className="flex flex-col gap-3">
            <h3 className="flex items-center gap-2 font-semibold">
              <MessagesSquare aria-hidden className="size-4 text-secondary" />
              Bitácora y conversación
            </h3>
            {bitacoraFallida ? (
              <Alert kind="danger">
                No se pudo leer la bitácora. Se reintenta en cuanto llegue el siguiente cambio.
              </Alert>
            ) : (
              <BitacoraDelPedido
                orderId={pedido.id}
                eventos={eventos}
                archivos={archivos}
                conReferencias={rights.seesExpenses}
              />
            )}
            {rights.manages && pedido.sentAt && (
              <ComposerDelPedido
                orderId={pedido.id}
                conPortal={pedido.conPortal}
                proveedor={pedido.supplierName || 'El proveedor'}
              />
            )}
          </section>
        </div>
      </div>

      <RechazarPedidoDialog pedido={pedido} {...propsOf('rechazar')} />
      <CancelarPedidoDialog pedido={pedido} {...propsOf('cancelar')} />
      {dialog === 'reasignar' && <ReasignarPedidoDialog pedido={pedido} {...propsOf('reasignar')} />}
      {newStatus && <EstadoManualDialog pedido={pedido} estado={newStatus} onOpenChange={() => setNewStatus(null)} />}
      {orderWithShipping && <CambiarEnvioDialog pedido={orderWithShipping} {...propsOf('envio')} />}
      <RegistrarPagoDialog
        pedido={soloSiCoincide(pedido, dialog, 'pago')}
        onOpenChange={propsOf('pago').onOpenChange}
      />
      <RecibirPedidoDialog
        pedido={soloSiCoincide(pedido, dialog, 'recibir')}
        onOpenChange={propsOf('recibir').onOpenChange}
      />
    </>
  );
}
