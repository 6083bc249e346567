/** All that was done to a machine, with what it cost as far as the user may see. */
import { CircleCheck, CircleX, Clock, Wrench } from 'lucide-react';
import type { FigureMode } from '@/common/access/effective-access';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatDay } from '@/common/days/date-texts';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { ROUTES } from '@/common/routing/routes';
import { PageLink } from '@/common/ui/controls/page-link';
import { DataView } from '@/common/ui/feedback/data-view';
import { ChipDeSubestado, MaintenanceOrderStatusBadge } from '../orders/list/order-chips';
import { type MaintenanceOrderView, useEquipmentOrders } from '../public/orders';
import { TIPOS_DE_ORDEN } from './equipment-labels';

/**
 * Keyed by the order's status. The type allows any string, so a lookup may find nothing and the
 * entry needs a fallback.
 */
const ICONS: Readonly<Record<string, typeof Clock>> = {
  REQUESTED: Clock,
  IN_PROGRESS: Wrench,
  COMPLETED: CircleCheck,
  CANCELLED: CircleX,
};

/**
 * Without onOpenOrder the titles are plain text and not buttons.
 */
interface EquipmentHistoryListProps {
  equipmentId: string;
  onOpenOrder?: (orderId: string) => void;
  /** What the user may see of each order's cost. */
  costos?: FigureMode;
}

/**
 * Costs are hidden unless the caller passes another mode, so a screen that forgets the prop shows
 * no amounts.
 */
export function EquipmentHistoryList({ equipmentId, onOpenOrder, costos = 'hide' }: EquipmentHistoryListProps) {
  // DataView gets the read itself and calls the function below with the orders, so the entries
  // don't deal with a read that has no data. The list keeps the order in which the read delivers
  // them.
  return (
    <DataView
      read={useEquipmentOrders(equipmentId)}
      what="los mantenimientos"
      empty={{ title: 'A este equipo todavía no se le ha registrado ningún mantenimiento.' }}
    >
      {(orders) => (
        <ul className="divide-y divide-line">
          {orders.map((order) => (
            <HistoryEntry key={order.id} order={order} onOpenOrder={onOpenOrder} costos={costos} />
          ))}
        </ul>
      )}
    </DataView>
  );
}

/**
 * Required makes costos mandatory here, so the default is decided once in the list. It would do
 * the same to onOpenOrder, which is therefore left out and picked again as optional.
 */
function HistoryEntry({
  order,
  onOpenOrder,
  costos,
}: { order: MaintenanceOrderView } & Omit<Required<EquipmentHistoryListProps>, 'equipmentId' | 'onOpenOrder'> &
  Pick<EquipmentHistoryListProps, 'onOpenOrder'>) {
  // A status without an icon of its own gets the clock.
  const Icon = ICONS[order.status] ?? Clock;
  const zone = useGymTimeZone();
  // A type that has no label is shown as it is stored, so the entry still has a title.
  const title = TIPOS_DE_ORDEN[order.type] ?? order.type;
  // The date is that of the completion, else of the cancellation, else of the request, read in the
  // gym's zone: an order requested on 1 March and completed on 4 March shows 4 March. The cost is
  // rendered unless the mode is "hide"; in "mask" the row still has its place for the amount, with
  // the masked text in it.
  return (
    <li className="flex items-start gap-3 px-4 py-3">
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-secondary" />
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-1.5">
          {onOpenOrder ? (
            <button type="button" className="font-medium hover:underline" onClick={() => onOpenOrder(order.id)}>
              {title}
            </button>
          ) : (
            <span className="font-medium">{title}</span>
          )}
          <MaintenanceOrderStatusBadge status={order.status} />
          <ChipDeSubestado order={order} />
        </p>
        {order.problemComment && <p className="wrap-anywhere">«{order.problemComment}»</p>}
        {order.resolutionNotes && <p className="wrap-anywhere text-secondary">{order.resolutionNotes}</p>}
        <p className="text-sm text-secondary">
          {formatDay(order.completedAt ?? order.cancelledAt ?? order.requestedAt, zone)}
          {order.notifiedAt && ' · avisado por WhatsApp'}
        </p>
        {order.expenseId && (
          <PageLink href={ROUTES.EXPENSES.DETAIL(order.expenseId)} className="text-sm text-accent-tone hover:underline">
            Registrado como gasto
          </PageLink>
        )}
      </div>
      {costos !== 'hide' && <CostOfOrder order={order} isMasked={costos === 'mask'} />}
    </li>
  );
}

/**
 * Shows one of three things: nothing, a note that the cost is in a joint invoice, or the amount,
 * which may be masked.
 */
function CostOfOrder({ order, isMasked }: { order: MaintenanceOrderView; isMasked: boolean }) {
  const { costo, status, expenseId } = order;
  // An order without a cost of its own but with an expense was paid together with others. With
  // neither, there is nothing to show. This comes before the masking, so the note also appears
  // when amounts are masked, as it reveals none.
  if (costo === null) return expenseId && <span className="text-sm text-secondary">En factura conjunta</span>;
  // Either side can hide the amount: the mode given by the caller, or a cost that already arrives
  // masked. A hidden amount also loses the label "Estimado", which otherwise marks the cost of an
  // order that isn't completed.
  const isHidden = isMasked || isMaskedAmount(costo);
  return (
    <div className="text-right tabular-nums">
      {!isHidden && status !== 'COMPLETED' && <p className="text-xs text-secondary">Estimado</p>}
      <p>{isHidden ? MASKED_AMOUNT_TEXT : formatMoney(costo)}</p>
    </div>
  );
}
