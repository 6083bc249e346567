/** The head of an order's sheet: what it is, its state, and what can be done with it at any time. */
import { ArrowRightLeft, ChevronDown, FileSpreadsheet, MessageCircle, PackageOpen, Truck } from 'lucide-react';
import { messageForUser } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { useGymIdentity } from '@/common/gym-identity';
import { PrioridadDeLaOrden } from '@/common/orders/priority-chip';
import {
  estadosManualesSiguientes,
  etiquetaDeMotivo,
  puedeHacerAccion,
} from '@/common/rules/purchase-orders/order-actions';
import { CANALES_DE_PEDIDO } from '@/common/rules/purchase-orders/order-states';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { toast } from '@/common/ui/feedback/toast';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import { SheetDescription, SheetHeader, SheetTitle } from '@/common/ui/overlays/sheet';
import { EstadoDelPedido } from '../public/order-status-chip';
import type { PurchaseOrderView } from '../records/order-view';
import { useCambiarPrioridad } from '../records/use-order-changes';
import { pedidoParaExportar } from './export/exported-order';
import { descargarLibroDePedido, exportarPedidoXlsx } from './export/order-workbook';
import { sendByWhatsApp } from './send-by-whatsapp';

interface OrderSheetHeaderProps {
  pedido: PurchaseOrderView;
  /** Who asked for it. */
  requester: string | null;
  /** When it was asked for, written out. */
  requestedOn: string;
  manages: boolean;
  onReassign: () => void;
  /**
   * The sheet answers by opening a dialog for the chosen status; nothing is changed from the menu
   * itself.
   */
  onSetStatus: (status: 'PREPARING' | 'SHIPPED') => void;
}

/**
 * Downloading the Excel file is offered to whoever sees the sheet, in any state of the order. The
 * rest depends on rights: the priority can be edited only by those who manage and while the state
 * allows it, and MoreMenu checks its own entries.
 */
export function OrderSheetHeader(props: OrderSheetHeaderProps) {
  const { pedido, requester, requestedOn, manages } = props;
  const { folioLabel, branchName, channel, motivos, totales } = pedido;
  const { gymName } = useGymIdentity();
  const changingPriority = useCambiarPrioridad();
  // Takes the order through three steps: the view becomes an order for export, that becomes a
  // workbook, and the workbook is downloaded. The result brings the file name for the message.
  const exporting = useAction(
    () => {
      // The date goes in as the text that the header shows, already written in the gym's time
      // zone, so the file doesn't work it out again.
      const order = pedidoParaExportar(pedido, { gimnasio: gymName, fecha: requestedOn });
      return descargarLibroDePedido(exportarPedidoXlsx(order));
    },
    {
      onSuccess: ({ fileName }) => toast.success(`Se descargó «${fileName}»`),
      // The Spanish text is the fallback handed to messageForUser together with the error.
      onError: (error) => toast.error(messageForUser(error, 'No se pudo generar el archivo de Excel.')),
    },
  );
  // Brings its own separator, so without a requester the whole piece disappears from the
  // description and no loose dot is left.
  const askedBy = requester ? ` · pidió ${requester}` : '';
  // In the description, a channel other than WHATSAPP is labelled as the portal, a missing one
  // included. The badges repeat the order's open reasons, while the notices in the body explain
  // them and offer the steps.
  return (
    <SheetHeader>
      <div className="flex items-start gap-3">
        <div className="flex min-w-0 flex-1 flex-col gap-1">
          <SheetTitle>Pedido {folioLabel}</SheetTitle>
          <SheetDescription>
            {`${pedido.supplierName || 'El proveedor'} · para ${branchName || 'la sucursal'}${askedBy} el ${requestedOn} · ${CANALES_DE_PEDIDO[channel === 'WHATSAPP' ? channel : 'PORTAL']}`}
          </SheetDescription>
        </div>
        <Button
          variant="neutral"
          size="small"
          icon={<FileSpreadsheet aria-hidden />}
          onClick={() => exporting.mutate(undefined)}
        >
          Descargar Excel
        </Button>
        <MoreMenu {...props} gymName={gymName} />
      </div>
      <div className="flex flex-wrap items-center gap-1.5">
        <EstadoDelPedido pedido={pedido} conSubestado={false} tinted />
        {motivos
          // The status has said that one.
          .filter((motivo) => motivo !== 'POR_APROBAR')
          .map((motivo) => (
            <Badge key={motivo} color="orange">
              {etiquetaDeMotivo(motivo, totales)}
            </Badge>
          ))}
        <PrioridadDeLaOrden
          orderId={pedido.id}
          prioridad={pedido.priority}
          editable={manages && puedeHacerAccion('priority', pedido).ok}
          onCambiar={(prioridad) => changingPriority.mutateAsync({ id: pedido.id, prioridad })}
          deQue="del pedido"
        />
      </div>
    </SheetHeader>
  );
}

/**
 * Picked from the header's props, so the header can spread its own into the menu and a change of
 * type reaches both.
 */
type MoreMenuProps = Pick<OrderSheetHeaderProps, 'pedido' | 'manages' | 'onReassign' | 'onSetStatus'> & {
  gymName: string | null | undefined;
};

/**
 * Offers up to three things: sending by WhatsApp, moving the status by hand and changing the
 * supplier. The useAction call has to stay above the early return, because hooks must run in the
 * same order on every render.
 */
function MoreMenu({ pedido, manages, onReassign, onSetStatus, gymName }: MoreMenuProps) {
  const { status, channel, sentAt } = pedido;
  // Needs an order that has been sent and isn't cancelled. Unlike the other two entries, it
  // doesn't ask for manages.
  const goesByWhatsApp = channel === 'WHATSAPP' && sentAt !== null && status !== 'CANCELLED';
  // An empty list stands both for somebody who may not change the status and for a status with
  // nothing after it, so the length is all that the menu has to check.
  const nextStates = manages && puedeHacerAccion('manual-status', pedido).ok ? estadosManualesSiguientes(status) : [];
  // Takes no argument and shows a message only on failure.
  const sending = useAction<void, void>(() => sendByWhatsApp(pedido, gymName), {
    onError: (error) => toast.error(messageForUser(error, 'No se pudo preparar el mensaje')),
  });
  const reassigns = manages && puedeHacerAccion('reassign', pedido).ok;
  // Without entries there is no button, instead of a menu that opens empty. A new entry needs its
  // condition here too, or it would be missing whenever it is the only one.
  if (!goesByWhatsApp && nextStates.length === 0 && !reassigns) return null;

  // The separator appears only when something stands above the change of supplier. Choosing a
  // status calls onSetStatus with it, and the icon and text depend on whether it is SHIPPED; the
  // other case is read as in preparation.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="neutral" size="small" className="gap-1.5" />}>
        Más
        <ChevronDown aria-hidden />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {goesByWhatsApp && (
          <DropdownMenuItem onClick={() => sending.mutate()}>
            <MessageCircle aria-hidden />
            Enviar por WhatsApp
          </DropdownMenuItem>
        )}
        {nextStates.length > 0 && (
          <DropdownMenuGroup>
            <DropdownMenuLabel>Estado (lo mueves tú)</DropdownMenuLabel>
            {nextStates.map((next) => (
              <DropdownMenuItem key={next} onClick={() => onSetStatus(next)}>
                {next === 'SHIPPED' ? <Truck aria-hidden /> : <PackageOpen aria-hidden />}
                {next === 'SHIPPED' ? 'Marcar «En camino»' : 'Marcar «En preparación»'}
              </DropdownMenuItem>
            ))}
          </DropdownMenuGroup>
        )}
        {reassigns && (
          <>
            {(goesByWhatsApp || nextStates.length > 0) && <DropdownMenuSeparator />}
            <DropdownMenuItem onClick={onReassign}>
              <ArrowRightLeft aria-hidden />
              Cambiar de proveedor
            </DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
