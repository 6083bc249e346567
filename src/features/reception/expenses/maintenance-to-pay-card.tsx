/** Jobs that a technician has finished: reception checks the machine and pays. */
import { Wrench } from 'lucide-react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { formatMoney, isMaskedAmount } from '@/common/money/money-display';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ConfirmOrderDialog } from '@/features/admin/maintenance/public/confirm-order-dialog';
import {
  fechaHoraRelativa,
  type MaintenanceOrderView,
  useMaintenanceOrder,
  useOrdersToSettle,
} from '@/features/admin/maintenance/public/orders';
import { ReopenOrderDialog } from '@/features/admin/maintenance/public/reopen-order-dialog';
import { ReadFailure } from '../page/read-failure';
import { ReceptionList, ReceptionRow } from '../page/reception-list';
import { type AmountToShow, MASKED_MAINTENANCE_AMOUNT, maintenanceAmountToShow } from './maintenance-amount';

/**
 * One permission covers both the button in each row and the way from the review to reopening the
 * job.
 */
const REVIEW = 'reception.expenses.review_maintenance';

/** Renders nothing while no job waits. */
export function MaintenanceToPayCard() {
  const read = useOrdersToSettle();
  // Until the first answer the list counts as empty, so the card stays away while it loads. A
  // failed read shows its notice outside the card, and the card stays below it if older rows are
  // still there.
  const orders = read.data ?? [];
  // Both dialogs belong to the card and not to a row, and they are rendered outside the check on
  // the list's length. A row that disappears, even the last one, therefore does not take an open
  // dialog with it.
  const reviewing = useDialogFor<MaintenanceOrderView>();
  const reopening = useDialogFor<MaintenanceOrderView>();
  // Without this access the review dialog gets `undefined` as its callback for a job that was not
  // done well, so reopening cannot be started from here.
  const { hasAccess: mayReopen } = usePermissionGuard({ access: REVIEW });
  // Somebody else may review it meanwhile; it then leaves the list, but not the dialog.
  const current = useMaintenanceOrder(reviewing.dialog.open ? reviewing.subject!.id : null).data;
  return (
    <>
      {read.error && <ReadFailure what="el mantenimiento por pagar" read={read} />}
      {orders.length > 0 && (
        <Card>
          <CardHeader>
            <CardTitle>Mantenimiento por pagar ({orders.length})</CardTitle>
            <CardDescription>
              Trabajos que el técnico ya terminó. Revisa el equipo y págale, o deja el gasto pendiente.
            </CardDescription>
          </CardHeader>
          <CardContent className="py-2">
            <ReceptionList label="Mantenimiento por pagar">
              {orders.map((order) => (
                <OrderRow key={order.id} order={order} onReview={() => reviewing.show(order)} />
              ))}
            </ReceptionList>
          </CardContent>
        </Card>
      )}
      {reviewing.subject && (
        <ConfirmOrderDialog
          key={reviewing.key}
          {...reviewing.dialog}
          order={current ?? reviewing.subject}
          desde="recepcion"
          onNoQuedoBien={
            mayReopen
              ? () => {
                  // The review closes before the other dialog opens, so that the two are not
                  // stacked. The reopening dialog then gets the order as the row handed it over,
                  // not the fresher `current`.
                  reviewing.dialog.onOpenChange(false);
                  reopening.show(reviewing.subject!);
                }
              : undefined
          }
        />
      )}
      {reopening.subject && <ReopenOrderDialog key={reopening.key} {...reopening.dialog} order={reopening.subject} />}
    </>
  );
}

/**
 * Says what was repaired, when it was finished and what it costs. The row holds no dialog state:
 * its button only calls `onReview`, and the card decides which order is open.
 */
function OrderRow({ order, onReview }: { order: MaintenanceOrderView; onReview: () => void }) {
  // Three outcomes matter below: 'hide' leaves the amount out altogether, 'show' works it out from
  // the order, and whatever else comes back draws the masked version, so an unexpected mode does
  // not reveal a figure.
  const mode = useFigure('reception.expenses.maintenance_amounts');
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  // The fallback word also goes into the button's `aria-label`, so a job without an equipment name
  // still has a button that can be read aloud.
  const equipment = order.equipmentName ?? 'Equipo';
  const finished = `Terminó ${fechaHoraRelativa(order.completedAt, today, zone)}`;
  return (
    <ReceptionRow
      lead={<Wrench aria-hidden />}
      title={order.providerName ? `${equipment} · ${order.providerName}` : equipment}
      details={
        <span className="line-clamp-2 wrap-anywhere">
          {order.resolutionNotes ? `${finished} · «${order.resolutionNotes}»` : finished}
        </span>
      }
      end={
        <>
          {mode !== 'hide' && (
            <Amount {...(mode === 'show' ? maintenanceAmountToShow(order) : MASKED_MAINTENANCE_AMOUNT)} />
          )}
          <PermissionGuard access={REVIEW}>
            <Button variant="neutral" size="small" aria-label={`Revisar y pagar ${equipment}`} onClick={onReview}>
              Revisar y pagar
            </Button>
          </PermissionGuard>
        </>
      }
    />
  );
}

/**
 * Null is tested before the mask, because the three cases look different: null draws a dash, a
 * masked amount draws its own figure, and only a real number reaches `formatMoney`. `over` changes
 * just the colour of the caption.
 */
const Amount = ({ amount, caption, over }: AmountToShow) => (
  <div className="text-right">
    <p className="font-medium tabular-nums">
      {amount === null ? '—' : isMaskedAmount(amount) ? <MaskedFigure /> : formatMoney(amount)}
    </p>
    <p className={mergeClassNames('text-xs', over ? 'text-warning' : 'text-secondary')}>{caption}</p>
  </div>
);
