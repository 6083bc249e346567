/** The side panel of one maintenance order, from the request to the review. */
import { useEffect, useMemo, useRef, useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { FigureKey } from '@/common/access/access-tree';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDay } from '@/common/days/date-texts';
import { formatMoneyIfAny, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { PrioridadDeLaOrden } from '@/common/orders/priority-chip';
import { isOpenOrder } from '@/common/rules/orders/maintenance-orders';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { SheetContent, SheetDescription, SheetHeader, SheetTitle } from '@/common/ui/overlays/sheet';
import { TIPOS_DE_ORDEN } from '../../equipment/equipment-labels';
import { useCambiarPrioridadDeMantenimiento } from '../../maintenance-portal';
import { ConfirmOrderDialog } from '../../public/confirm-order-dialog';
import {
  type MaintenanceEventView,
  type MaintenanceOrderView,
  ocultarCostosDeOrden,
  ocultarMontoDeEvento,
  type OrderPhoto,
  useMaintenanceOrder,
  useOrderAttachments,
  useOrderEvents,
} from '../../public/orders';
import { ReopenOrderDialog } from '../../public/reopen-order-dialog';
import { ChipDeSubestado, MaintenanceOrderStatusBadge } from '../list/order-chips';
import { FotosDeOrden } from '../photos/stored-photos';
import { diaDeVisita, esperaRespuestaDelGimnasio, subestadoDeOrden } from '../records/order-states';
import { marcarVisto } from '../records/order-visits';
import { HoldResponseDialog } from '../review/hold-response-dialog';
import { RedactorDeMensaje } from './message-composer';
import { BitacoraDeOrden } from './order-log';
import { AssignmentPanel, HoldPanel, ReviewPanel } from './order-panels';
import { UnpaidWorkNotice } from './unpaid-work-notice';

interface OrderDetailSheetProps {
  /** Null: closed. */
  orderId: string | null;
  onOpenChange: (open: boolean) => void;
  /** What decides whether the order's money shows where the sheet was opened. */
  cifraDeCostos: FigureKey;
}

/**
 * The caller owns which order is open; this component just reports the wish to close. The key
 * gives each order its own `OpenSheet`, so that typed text, an open dialog or a half-made choice
 * does not pass from one order to the next.
 */
export function OrderDetailSheet({ orderId, onOpenChange, cifraDeCostos }: OrderDetailSheetProps) {
  // Shown until the panel has faded out.
  const [shownId, setShownId] = useState(orderId);
  // Setting state during the render makes React start over before it shows anything, and the
  // comparison keeps that from looping. Going from 'o1' to null leaves 'o1' in place, so the
  // content does not vanish while the panel closes.
  if (orderId !== null && orderId !== shownId) setShownId(orderId);
  return (
    <GuardedDialog open={orderId !== null} onOpenChange={onOpenChange}>
      <SheetContent data-testid="hoja-de-orden" className="w-[620px]">
        {shownId !== null && <OpenSheet key={shownId} orderId={shownId} cifraDeCostos={cifraDeCostos} />}
      </SheetContent>
    </GuardedDialog>
  );
}

/**
 * Reads the order, its events and its photos, hides the amounts if needed, and hands the result to
 * `SheetOfOrder`. Until there is an order to show, it gives the reason instead.
 */
function OpenSheet({ orderId, cifraDeCostos }: { orderId: string; cifraDeCostos: FigureKey }) {
  // Any answer other than 'show' hides the amounts, so a figure that is masked and one that is
  // switched off are treated alike.
  const isMasked = useFigure(cifraDeCostos) !== 'show';
  const read = useMaintenanceOrder(orderId);
  const events = useOrderEvents(orderId);
  const photos = useOrderAttachments(orderId);
  // A failed read leaves the last version in view, and with it what was typed in the sheet.
  const [lastRead, setLastRead] = useState(read.data);
  // Remembers the newest version during the render; the comparison ends the repetition once both
  // are the same object.
  if (read.data && read.data !== lastRead) setLastRead(read.data);
  // The old version stands in just while there is an error. Without one, missing data means that
  // the order is loading or not to be found, and showing the old version would then hide that.
  const stored = read.data ?? (read.error ? lastRead : null);
  // The amounts are removed here, before anything below gets the order, so the panels and dialogs
  // work from the masked version and need no check of their own. The memo keeps the same object
  // from one render to the next.
  const order = useMemo(() => stored && (isMasked ? ocultarCostosDeOrden(stored) : stored), [stored, isMasked]);
  const log = useMemo(() => (isMasked ? events.data?.map(ocultarMontoDeEvento) : events.data), [events.data, isMasked]);

  const userId = useAuthStore((state) => state.user?.id);
  const eventCount = events.data?.length;
  // `eventCount` is not used inside; it is a dependency so that the visit is marked again when the
  // log has loaded and whenever an event is added while the sheet is open. Without it, a message
  // read here would still count as new.
  useEffect(() => marcarVisto(userId, orderId), [userId, orderId, eventCount]);

  // The order goes before the error: with an earlier version at hand the sheet stays usable and
  // shows a warning, and the texts below are for when there is nothing to show.
  if (order)
    return (
      <SheetOfOrder
        order={order}
        events={log ?? []}
        photos={photos.data ?? []}
        hasReadFailed={read.error !== null}
        hasLogFailed={events.error !== null || photos.error !== null}
      />
    );
  // The error is tested first, since a failed read also has no data and would otherwise be
  // reported as an order that does not exist.
  const state = read.error
    ? 'No se pudo leer la orden. Se reintenta en cuanto llegue el siguiente cambio.'
    : read.isLoading
      ? 'Cargando la orden…'
      : 'No encontramos esta orden en la sucursal actual.';
  return (
    <SheetHeader className="border-0">
      <SheetTitle>Orden</SheetTitle>
      <SheetDescription role="status">{state}</SheetDescription>
    </SheetHeader>
  );
}

interface SheetOfOrderProps {
  order: MaintenanceOrderView;
  /** Oldest first. */
  events: readonly MaintenanceEventView[];
  /**
   * Holds the photos of the request and those of the events together; the ones without an
   * `eventId` belong to the request.
   */
  photos: readonly OrderPhoto[];
  hasReadFailed: boolean;
  /**
   * True if either the events or the photos could not be read. The log then gives way to an error,
   * while the rest of the sheet stays.
   */
  hasLogFailed: boolean;
}

/**
 * The name decides whether the order counts as assigned, here as in the panels below, and the user
 * id whether the technician has a portal: 'Proveedor: Arturo · con portal'.
 */
const providerText = ({ providerName, providerUserId }: MaintenanceOrderView) =>
  providerName
    ? `Proveedor: ${providerName} · ${providerUserId ? 'con portal' : 'sin portal (se le avisa por WhatsApp)'}`
    : 'Sin proveedor asignado';

/**
 * Lays out an order that has been read, and holds what the user has begun: an open dialog, an
 * answer to a request, a change of technician. The order's state and the user's permissions decide
 * which panels show.
 */
function SheetOfOrder({ order, events, photos, hasReadFailed, hasLogFailed }: SheetOfOrderProps) {
  // Editing maintenance covers assigning, priority, answers and messages. Confirming is also open
  // to those who may create or update expenses, and reopening to those who may create them, but
  // not to those who may just update them.
  const mayEdit = usePermissionGuard({ module: 'maintenance', permissionLevel: 'update' }).hasAccess;
  const registers = usePermissionGuard({ module: 'expenses', permissionLevel: 'create' }).hasAccess;
  const pays = usePermissionGuard({ module: 'expenses', permissionLevel: 'update' }).hasAccess;
  const changingPriority = useCambiarPrioridadDeMantenimiento();
  // One value for both dialogs, so that they can never be open together.
  const [dialog, setDialog] = useState<'confirm' | 'reopen' | null>(null);
  // Set by the buttons of the hold panel and passed to the dialog that sends the answer; null when
  // no answer is being given.
  const [decision, setDecision] = useState<'APPROVED' | 'REJECTED' | null>(null);
  /** The technician whom the user is about to replace. */
  const [replacedId, setReplacedId] = useState<string | null>(null);

  const scroller = useRef<HTMLDivElement>(null);
  /** How many events there were when a message was sent from here, until it shows. */
  const sentAfter = useRef<number | null>(null);
  // A sent message comes into the log later, by way of the events, so the scrolling waits for the
  // list to grow. Sent with 20 events in view, it does nothing at 20 and scrolls to the end at 21.
  useEffect(() => {
    if (sentAfter.current === null || events.length <= sentAfter.current) return;
    // Cleared before scrolling, so that later events from others do not pull the user away from
    // what they are reading.
    sentAfter.current = null;
    scroller.current?.scrollTo({ top: scroller.current.scrollHeight });
  }, [events.length]);

  const zone = useGymTimeZone();
  const state = subestadoDeOrden(order);
  const isOpen = isOpenOrder(order);
  const conPortal = order.providerUserId !== null;
  const mayAssign = isOpen && mayEdit;
  // What is kept is the id of the technician to be replaced and not a flag. That way the change
  // ends by itself as soon as the order has another technician, whether the assignment was made
  // here or elsewhere.
  const isReplacing = replacedId !== null;
  // It is done, here or at another desk.
  if (isReplacing && (!isOpen || replacedId !== order.providerId)) setReplacedId(null);
  // The events run from oldest to newest, so the search from the end gives the latest of its kind,
  // or undefined if there is none.
  const lastOf = (kind: string) => events.findLast((event) => event.kind === kind);
  // False for a closed order, in which case no visit is rendered.
  const visit = isOpen && diaDeVisita(order.scheduledFor);
  // The photos of the request go under its description; the others are shown in the log beside
  // their event.
  const requestPhotos = photos.filter(({ eventId }) => !eventId).map(({ r2Key }) => r2Key);
  // Binds a dialog to the shared state: opening puts its name there, and closing sets null.
  const dialogProps = (name: 'confirm' | 'reopen') => ({
    open: dialog === name,
    onOpenChange: (open: boolean) => setDialog(open ? name : null),
  });
  // The choice of technician has two places: under the provider's name when one is being replaced,
  // and in the scrolling part when the order has none. The three dialogs stay mounted at the end
  // and are opened through their props.
  return (
    <>
      <SheetHeader>
        <SheetTitle>{order.equipmentName ?? 'Equipo eliminado'}</SheetTitle>
        <SheetDescription>
          {`${TIPOS_DE_ORDEN[order.type] ?? order.type} · solicitada el ${formatDay(order.requestedAt, zone)}${order.equipmentLocation ? ` · ${order.equipmentLocation}` : ''}`}
        </SheetDescription>
        <div className="flex flex-wrap items-center gap-1.5">
          <MaintenanceOrderStatusBadge status={order.status} />
          <ChipDeSubestado order={order} conPortal={conPortal} />
          <PrioridadDeLaOrden
            orderId={order.id}
            prioridad={order.priority}
            editable={mayEdit && isOpen}
            onCambiar={(priority) => changingPriority.mutateAsync({ id: order.id, priority })}
          />
        </div>
        <p className="flex flex-wrap items-baseline gap-x-0.5 text-sm">
          {providerText(order)}
          {mayAssign && order.providerName && (
            <Button
              text
              size="small"
              className="-my-1.5 px-1.5"
              aria-label="Cambiar de proveedor"
              aria-expanded={isReplacing}
              onClick={() => setReplacedId(isReplacing ? null : order.providerId)}
            >
              Cambiar
            </Button>
          )}
        </p>
        {mayAssign && order.providerName && isReplacing && (
          <div className="mt-1 -mr-10">
            <AssignmentPanel order={order} onCancel={() => setReplacedId(null)} />
          </div>
        )}
      </SheetHeader>

      <div ref={scroller} className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-4">
        {hasReadFailed && (
          <Alert kind="warning">
            No se pudo leer lo último de esta orden; ves la versión anterior mientras se reintenta.
          </Alert>
        )}
        {state === 'por-revisar' && (
          <ReviewPanel
            order={order}
            mayConfirm={mayEdit || registers || pays}
            mayReopen={mayEdit || registers}
            onConfirm={() => setDialog('confirm')}
            onReopen={() => setDialog('reopen')}
          />
        )}
        {state === 'terminada' && order.expenseId && <UnpaidWorkNotice expenseId={order.expenseId} />}
        {state === 'en-espera' && esperaRespuestaDelGimnasio(events) && (
          <HoldPanel order={order} request={lastOf('ON_HOLD')} mayEdit={mayEdit} onAnswer={setDecision} />
        )}
        {mayAssign && !order.providerName && (
          <AssignmentPanel order={order} declined={state === 'sin-proveedor' ? lastOf('DECLINED') : undefined} />
        )}
        <Section title="Qué pasa">
          <p className="wrap-anywhere whitespace-pre-wrap">{order.problemComment || 'Sin comentario.'}</p>
          <FotosDeOrden r2Keys={requestPhotos} />
          {visit && <p className="text-secondary">Visita: {visit}</p>}
        </Section>
        <Costs order={order} />
        <Section title="Bitácora y conversación">
          {hasLogFailed ? (
            <Alert kind="danger">No se pudo leer la bitácora. Se reintenta en cuanto llegue el siguiente cambio.</Alert>
          ) : (
            <BitacoraDeOrden eventos={events} fotos={photos} />
          )}
        </Section>
      </div>

      {mayEdit && order.providerName && (
        <footer className="flex flex-col gap-2 border-t border-line p-4">
          <RedactorDeMensaje orderId={order.id} onSend={() => (sentAfter.current = events.length)} />
          {!conPortal && (
            <p className="text-sm text-secondary">
              {order.providerName} no tiene portal: tus mensajes quedan en la bitácora, pero no le llegan.
            </p>
          )}
        </footer>
      )}

      <ConfirmOrderDialog order={order} {...dialogProps('confirm')} />
      <ReopenOrderDialog order={order} {...dialogProps('reopen')} />
      <HoldResponseDialog order={order} decision={decision} onOpenChange={() => setDecision(null)} />
    </>
  );
}

/**
 * The title serves twice: as the visible heading and as the name of the region for screen readers.
 */
const Section = ({ title, children }: { title: string; children: React.ReactNode }) => (
  <section aria-label={title} className="flex flex-col gap-2">
    <h3 className="text-sm font-medium text-secondary">{title}</h3>
    {children}
  </section>
);

/**
 * Shows the agreed and the reported amount side by side. With visible costs and neither amount
 * known it renders nothing, but one known amount is enough for both cards.
 */
function Costs({ order }: { order: MaintenanceOrderView }) {
  // Hidden costs give both cards with the mask, also when an amount is missing, so the sheet does
  // not reveal whether there is one.
  const isHidden = !order.costosVisibles;
  if (!isHidden && order.costo === null && order.reportado === null) return null;
  const card = (label: string, amount: MaybeMasked | null, note?: string | null) => (
    <div className="flex flex-col gap-0.5 rounded-control bg-recessed px-3 py-2">
      <span className="text-sm text-secondary">{label}</span>
      <b className="font-display text-lg font-semibold tabular-nums">{formatMoneyIfAny(amount)}</b>
      {note && <span className="text-sm wrap-anywhere text-secondary">«{note}»</span>}
    </div>
  );
  // Once the order has been reviewed, the same `costo` is no longer what was agreed but the final
  // cost, and its label changes accordingly.
  return (
    <section aria-label="Costos" className="grid grid-cols-2 gap-2">
      {card(order.reviewedAt ? 'Costo final' : 'Acordado', isHidden ? MASKED_AMOUNT : order.costo)}
      {card('Reportó el técnico', isHidden ? MASKED_AMOUNT : order.reportado, order.reportedNote)}
    </section>
  );
}
