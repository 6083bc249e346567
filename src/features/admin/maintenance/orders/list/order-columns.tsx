/** The columns of the table of maintenance orders. */
import { Ban, CircleCheck, Eye, Play } from 'lucide-react';
import { type RowActionGroups, RowActionsMenu } from '@/common/data-table/row-actions-menu';
import type { DataTableColumn } from '@/common/data-table/table-columns';
import { formatDay } from '@/common/days/date-texts';
import { isOpenOrder } from '@/common/rules/orders/maintenance-orders';
import { optionsOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Checkbox } from '@/common/ui/fields/checkbox';
import { CellText } from '@/common/ui/lists/table';
import { TIPOS_DE_ORDEN } from '../../equipment/equipment-labels';
import type { MaintenanceOrderView } from '../../public/orders';
import { esperaRevisionSinGasto, subestadoDeOrden } from '../records/order-states';
import { ChipDeSubestado, MaintenanceOrderStatusBadge, ORDER_STATUS_OPTIONS } from './order-chips';
import { OrderAttentionCell } from './order-urgency';
import { SplitActionButton } from './split-action-button';

/** By hand, for a technician who doesn't use the portal. */
export type ManualStep = 'start' | 'complete' | 'cancel';

interface RowOptions {
  mayUpdate: boolean;
  /**
   * Without it the table offers no way into an order: the name is plain text, the row of an open
   * order has only its menu, and a closed one has no button.
   */
  onOpen?: (orderId: string) => void;
  /**
   * The menu only reports the step and its order. Carrying it out, with whatever dialog it needs,
   * is left to the owner of the table.
   */
  onStep: (step: ManualStep, order: MaintenanceOrderView) => void;
}

interface OrderColumnOptions extends RowOptions {
  /** The gym's. */
  zone: string;
}

/** Open, or finished by the technician and not paid yet. */
export const canBeInvoiced = (order: MaintenanceOrderView): boolean =>
  isOpenOrder(order) || esperaRevisionSinGasto(order);

/**
 * Heads the menu of manual steps, to tell the user when these are meant to be used.
 */
const HEADING = 'Si el técnico no usa el portal';

/**
 * Builds one set of manual steps and shows it in one of two shapes: a plain menu, or a button that
 * opens the order with the steps beside it. It is meant for open orders, since completing and
 * cancelling are offered without looking at the status.
 */
function ManualMenu({ order, onOpen, onStep }: Omit<RowOptions, 'mayUpdate'> & { order: MaintenanceOrderView }) {
  const groups: RowActionGroups<ManualStep> = [
    [
      order.status === 'REQUESTED' && { action: 'start', label: 'Marcar en proceso', Icon: Play },
      { action: 'complete', label: 'Completar', Icon: CircleCheck },
    ],
    [{ action: 'cancel', label: 'Cancelar orden', Icon: Ban, isDestructive: true }],
  ];
  const menu = { heading: HEADING, groups, onAction: (step: ManualStep) => onStep(step, order) };
  if (!onOpen) return <RowActionsMenu label="Acciones de la orden" {...menu} />;
  return (
    <SplitActionButton
      label="Ver"
      icon={<Eye aria-hidden />}
      onClick={() => onOpen(order.id)}
      menuLabel="Más acciones de la orden"
      {...menu}
    />
  );
}

/**
 * The action for a row without manual steps: an order that is closed, or a viewer who may not
 * update. It renders nothing when orders can't be opened.
 */
function OpenButton({ order, mayUpdate, onOpen }: Omit<RowOptions, 'onStep'> & { order: MaintenanceOrderView }) {
  if (!onOpen) return null;
  // Finished work that awaits review changes the wording to «Revisar». The button stands out only
  // if the viewer may also update; others still read «Revisar», in the neutral look.
  const isToReview = subestadoDeOrden(order) === 'por-revisar';
  return (
    <Button
      variant={isToReview && mayUpdate ? 'primary' : 'neutral'}
      size="small"
      icon={<Eye aria-hidden />}
      aria-label={isToReview ? 'Revisar la orden' : 'Ver la orden'}
      onClick={() => onOpen(order.id)}
    >
      {isToReview ? 'Revisar' : 'Ver'}
    </Button>
  );
}

/**
 * The options travel whole to the components of the last column, while the other cells take only
 * what they need. Calling this again builds new columns, so a caller should keep the result while
 * the options stay the same.
 */
export function orderColumns(options: OrderColumnOptions): DataTableColumn<MaintenanceOrderView>[] {
  const { mayUpdate, onOpen, zone } = options;
  return [
    {
      id: 'select',
      enableSorting: false,
      meta: { width: '2.5rem', className: 'pr-0' },
      // Has three states: checked when the whole page is selected, indeterminate when only part of
      // it is, and unchecked otherwise. It acts on the current page and leaves the other pages as
      // they are.
      header: ({ table }) => (
        <Checkbox
          aria-label="Seleccionar las órdenes de esta página que se pueden facturar juntas"
          checked={table.getIsAllPageRowsSelected() || (table.getIsSomePageRowsSelected() && 'indeterminate')}
          onCheckedChange={(isChecked) => table.toggleAllPageRowsSelected(isChecked)}
        />
      ),
      // Which rows can be selected is decided by the table and not in this column. A row that
      // can't be selected keeps a disabled box whose label gives the reason.
      cell: ({ row }) => (
        <Checkbox
          aria-label={
            row.getCanSelect()
              ? `Seleccionar orden de ${row.original.equipmentName ?? 'equipo'}`
              : 'Esta orden ya está cerrada'
          }
          disabled={!row.getCanSelect()}
          checked={row.getIsSelected()}
          onCheckedChange={(isChecked) => row.toggleSelected(isChecked)}
        />
      ),
    },
    {
      accessorKey: 'equipmentName',
      header: 'Equipo',
      enableSorting: true,
      enableHiding: false,
      meta: { minWidth: '8rem' },
      cell: ({ row: { original: order } }) => {
        // An order can outlive the name of its machine, so a null name gets a text of its own and
        // the cell stays clickable.
        const name = order.equipmentName ?? 'Equipo eliminado';
        return (
          <>
            {onOpen ? (
              <Button text size="small" className="max-w-full px-0" onClick={() => onOpen(order.id)}>
                <span className="truncate">{name}</span>
              </Button>
            ) : (
              <CellText>{name}</CellText>
            )}
            {/* A narrow window has no column for it. */}
            <span className="block truncate text-xs text-secondary xl:hidden" title={order.problemComment ?? undefined}>
              {order.problemComment}
            </span>
          </>
        );
      },
    },
    {
      accessorKey: 'type',
      header: 'Tipo',
      enableSorting: true,
      meta: {
        filterVariant: 'select',
        filterOptions: optionsOf(TIPOS_DE_ORDEN),
      },
      // A type without a label is shown by its raw code, so the cell isn't left empty.
      cell: ({ row }) => TIPOS_DE_ORDEN[row.original.type] ?? row.original.type,
    },
    {
      accessorKey: 'status',
      header: 'Estado',
      enableSorting: true,
      meta: { filterVariant: 'select', filterOptions: ORDER_STATUS_OPTIONS, className: 'py-1' },
      // The badge gives the broad status and the chip the finer one. An order whose technician has
      // no user is treated as one without a portal.
      cell: ({ row: { original: order } }) => (
        <span className="flex flex-wrap gap-1">
          <MaintenanceOrderStatusBadge status={order.status} />
          <ChipDeSubestado order={order} conPortal={order.providerUserId !== null} />
        </span>
      ),
    },
    {
      id: 'attention',
      header: 'Atención',
      enableSorting: false,
      meta: { className: 'py-1' },
      // Passes just the id and the priority. The urgency comes from OpenOrderUrgencyContext, so
      // the table has to be rendered inside its provider; outside it only the priority is shown.
      cell: ({ row }) => <OrderAttentionCell orderId={row.original.id} prioridad={row.original.priority} />,
    },
    {
      accessorKey: 'problemComment',
      header: 'Problema',
      enableSorting: true,
      meta: { width: '30%', minWidth: '7rem', yields: true, className: 'text-secondary' },
      cell: ({ row }) => (
        <span className="line-clamp-2 whitespace-normal" title={row.original.problemComment ?? undefined}>
          {row.original.problemComment || 'Sin comentario'}
        </span>
      ),
    },
    {
      accessorKey: 'providerName',
      header: 'Proveedor',
      enableSorting: true,
      meta: { minWidth: '7rem', yields: true },
      // Three cases: the name if there is one, a dash when a provider is set but its name is not
      // at hand, and «Sin asignar» when the order has no provider.
      cell: ({ row: { original: order } }) => (
        <CellText>{order.providerName ?? (order.providerId ? '—' : 'Sin asignar')}</CellText>
      ),
    },
    {
      accessorKey: 'requestedAt',
      header: 'Solicitado',
      enableSorting: true,
      meta: { yields: true },
      // The instant is turned into a day in the gym's zone. In the browser's zone, a request made
      // near midnight could show the day before or after.
      cell: ({ row }) => formatDay(row.original.requestedAt, zone),
    },
    {
      id: 'actions',
      header: 'Acciones',
      enableSorting: false,
      enableHiding: false,
      // The manual steps need both the right to update and an open order. Every other row falls
      // back to the button that only opens it.
      cell: ({ row: { original: order } }) =>
        mayUpdate && isOpenOrder(order) ? (
          <ManualMenu order={order} {...options} />
        ) : (
          <OpenButton order={order} {...options} />
        ),
    },
  ];
}
