/** The maintenance orders of the branch, with what is done by hand and the invoice for several of them. */
import { useMemo } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { messageForUser } from '@/common/async/action-error';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { QueryDataTable } from '@/common/data-table/query-data-table';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import {
  type MaintenanceOrderView,
  ocultarCostosDeOrden,
  useMaintenanceOrders,
  useOrdersTable,
} from '../../public/orders';
import { useAdvanceOrder } from '../records/order-changes';
import { textoDeCancelacion } from '../records/order-texts';
import { BatchInvoiceDialog } from './batch-invoice-dialog';
import { CompleteOrderDialog } from './complete-order-dialog';
import { canBeInvoiced, type ManualStep, orderColumns } from './order-columns';
import { OpenOrderUrgencyContext, useOpenOrderUrgencies } from './order-urgency';

interface MaintenanceOrdersTableProps {
  onOpenOrder?: (orderId: string) => void;
}

/**
 * Shared by every render until the urgencies arrive. A new Map each time would be a new context
 * value, and would render the consumers again for nothing.
 */
const NO_URGENCIES = new Map();

/**
 * Joins the table to its three dialogs. A row's step reaches onStep, which opens the dialog for
 * completing or cancelling or starts the work at once; a confirmed selection reaches invoice.
 * Without onOpenOrder the rows and columns offer no way to open an order.
 */
export function MaintenanceOrdersTable({ onOpenOrder }: MaintenanceOrdersTableProps) {
  const { hasAccess: mayUpdate } = usePermissionGuard({ access: 'resources.maintenance.orders.update' });
  const showsCosts = useFigure('resources.maintenance.orders.costs') === 'show';
  const { data: orders = [] } = useMaintenanceOrders();
  const urgencies = useOpenOrderUrgencies();
  const advancing = useAdvanceOrder();
  // Completing keeps only the id, so its order is looked up again at each render. Cancelling and
  // invoicing keep the records as they were when the dialog opened.
  const completing = useDialogFor<string>();
  const cancelling = useDialogFor<MaintenanceOrderView>();
  const invoicing = useDialogFor<MaintenanceOrderView[]>();
  // Applied to orders on their way into the completion and invoice dialogs, so that a viewer
  // without access to the costs doesn't get them there either.
  const shown = (order: MaintenanceOrderView) => (showsCosts ? order : ocultarCostosDeOrden(order));

  // Handles its own failure with a toast and never rejects because of the mutation, which is why
  // the callers can drop the promise with void.
  async function advance(id: string, status: 'IN_PROGRESS' | 'CANCELLED', done: string) {
    try {
      await advancing.mutateAsync({ id, status });
      toast.success(done);
    } catch (error) {
      toast.error(messageForUser(error, 'No se pudo actualizar'));
    }
  }

  // A dependency of the columns below, so its identity has to last between renders; a plain
  // function would rebuild the columns every time.
  const onStep = useStableCallback((step: ManualStep, order: MaintenanceOrderView) => {
    if (step === 'complete') completing.show(order.id);
    else if (step === 'cancel') cancelling.show(order);
    else void advance(order.id, 'IN_PROGRESS', 'Orden actualizada');
  });
  const onOpen = useStableCallback((orderId: string) => onOpenOrder?.(orderId));
  const zone = useGymTimeZone();
  // Only whether a handler exists matters to the columns. Depending on onOpenOrder itself would
  // rebuild them whenever the parent passes a new arrow function.
  const opens = onOpenOrder !== undefined;
  const columns = useMemo(
    () => orderColumns({ mayUpdate, zone, onStep, ...(opens && { onOpen }) }),
    [mayUpdate, zone, onStep, opens, onOpen],
  );

  // Takes the selection as a map from order id to chosen. The records follow the order of the
  // loaded list, and an id that is no longer in it is dropped: with o1 and o9 chosen but only o1
  // loaded, the invoice is for o1 alone. If none is left, no dialog opens.
  function invoice(chosen: Readonly<Record<string, boolean>>) {
    const records = orders.filter(({ id }) => chosen[id]).map(shown);
    if (records.length > 0) invoicing.show(records);
  }

  // As it is now: another desk may close it while the dialog is open.
  const completed = orders.find(({ id }) => id === completing.subject);
  // The record from the moment of the click is enough here, since the dialog needs only the id and
  // the names for its text.
  const cancelled = cancelling.subject;
  return (
    <OpenOrderUrgencyContext value={urgencies.data ?? NO_URGENCIES}>
      <QueryDataTable
        queryHook={useOrdersTable}
        columns={columns}
        columnPicker={{ storageKey: 'nubo.columnas.ordenes-de-mantenimiento' }}
        firstStep="Las órdenes se solicitan desde «Equipos», con «Solicitar mantenimiento»."
        onOpenRow={onOpenOrder && (({ id }) => onOpenOrder(id))}
        enableSelection={mayUpdate}
        enableMultiRowSelection
        enableRowSelection={({ original }) => canBeInvoiced(original)}
        onConfirmRowSelection={invoice}
        confirmSelectionLabel={(count) => `Una factura para ${count} ${count === 1 ? 'orden' : 'órdenes'}`}
        hideConfirmWhenEmpty
      />
      {completed && <CompleteOrderDialog key={completing.key} order={shown(completed)} {...completing.dialog} />}
      {invoicing.subject && <BatchInvoiceDialog key={invoicing.key} orders={invoicing.subject} {...invoicing.dialog} />}
      {cancelled && (
        <ConfirmDialog
          {...cancelling.dialog}
          title="Cancelar orden"
          description={textoDeCancelacion(
            cancelled.equipmentName,
            cancelled.providerName
              ? { name: cancelled.providerName, conPortal: cancelled.providerUserId !== null }
              : null,
          )}
          cancelLabel="Volver"
          actionLabel="Cancelar orden"
          variant="danger"
          onConfirm={() => void advance(cancelled.id, 'CANCELLED', 'Orden cancelada')}
        />
      )}
    </OpenOrderUrgencyContext>
  );
}
