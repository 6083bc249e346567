/** What can be done with an appointment now: its next states, and the way to the point of sale. */
import { CalendarX, Check, CheckCheck, CreditCard, UserX } from 'lucide-react';
import { useEffect, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { isOpenAppointment } from '@/common/rules/appointments/appointment-states';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { UNREAD_MS } from '@/common/ui/held-enter';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { PaidNotice, useReservationSale } from '@/features/classes/payments/public/reservation-sale';
import { cancelWithLine } from '@/features/sales/cart/public/change-cart';
import { useIsOwedAgain } from '@/features/sales/cart/public/sold-reservations';
import type { Appointment } from '../public/appointment-reads';
import {
  useCancelAppointment,
  useCompleteAppointment,
  useConfirmAppointment,
  useMarkAppointmentNoShow,
} from '../use-appointments';
import { useChargeAppointment } from './use-charge-appointment';

/** Tells the outcome; false when it failed, or answered false and has told why. */
async function report(change: Promise<unknown>, success: string, failure: string): Promise<boolean> {
  // Awaiting inside the try turns a rejected change into a toast and false, so callers can branch
  // on the result without a try of their own.
  try {
    // Only a strict false counts as a silent refusal. An answer of undefined or an empty object is
    // still a success and gets its toast.
    if ((await change) === false) return false;
    toast.success(success);
    return true;
  } catch (error) {
    // The message of the error is preferred, such as the server's reason for a refusal; the
    // general text stands in when it is empty.
    toast.error((error as Error).message || failure);
    return false;
  }
}

/**
 * The status decides which buttons exist, and the buttons don't change it themselves: they send a
 * change, and the new status arrives later through the appointment prop. The readStatus logic
 * covers the time between the two.
 */
export function AppointmentActions({ appointment }: { appointment: Appointment }) {
  const { id, status, servicePrice } = appointment;
  const confirm = useConfirmAppointment();
  const complete = useCompleteAppointment();
  const noShow = useMarkAppointmentNoShow();
  const cancel = useCancelAppointment();
  const charge = useChargeAppointment();
  const noSaleReason = useNoSaleReason();
  const isOwedAgain = useIsOwedAgain(id);
  const sale = useReservationSale(id);
  // Charging has its own flag, while the four changes bring their isPending along. isBusy joins
  // them, so one running action disables the other buttons.
  const [isCharging, setCharging] = useState(false);
  const [isCancelling, setCancelling] = useState(false);

  // The other buttons move up to where the confirmation was clicked. Null when the server has answered, until the new status comes.
  const [readStatus, setReadStatus] = useState<typeof status | null>(status);
  // Lets readStatus catch up once a status has stood for UNREAD_MS. After a confirmation it goes
  // from pending to null, and to confirmed UNREAD_MS after that status arrives, as each change
  // restarts the timer. readStatus must be a dependency: after a refused confirmation the status
  // stays pending, and only the step to null starts the timer that frees the buttons again.
  useEffect(() => {
    const timer = setTimeout(() => setReadStatus(status), UNREAD_MS);
    return () => clearTimeout(timer);
  }, [status, readStatus]);

  const isPending = status === 'pending';
  // True from the answer to a confirmation until the resulting status has been on screen long
  // enough, and after a change of status made elsewhere.
  const isUnread = readStatus !== status;
  // While still pending and unread, the buttons are really disabled, so a second click can't
  // confirm twice. Once the status has changed, an unread one sets only aria-disabled, which
  // leaves the buttons within reach of Tab.
  const isBusy =
    (isPending && isUnread) || isCharging || [confirm, complete, noShow, cancel].some((action) => action.isPending);
  // A price of null or 0 means that there is nothing to charge, so no charge button is offered.
  const isPriced = servicePrice !== null && servicePrice > 0;
  // What is on a sale is paid there. The reason why the button is disabled has a tooltip of its own.
  const losesCharge = isPriced && !sale.data?.isOnSale && !confirm.blocked;
  // Spread first into the buttons, so that a button can replace single entries after it. The
  // charge and completion buttons do so with disabledReason.
  const shared = {
    className: 'w-full',
    disabled: isBusy,
    // Not for the keyboard: whoever goes on to another button means it.
    'aria-disabled': isUnread,
    disabledReason: confirm.blocked && confirm.reason,
  };
  // For the buttons beside the main one. Confirming takes this look when charging is also offered,
  // and completing takes it until the appointment is confirmed.
  const secondary = { ...shared, variant: 'neutral', outline: true } as const;
  // A function because two places need the button under different labels: confirming with payment,
  // and charging an attended appointment again. A reason against selling goes before the shared
  // one.
  const chargeButton = (label: string) => (
    <Button
      {...shared}
      disabledReason={noSaleReason || shared.disabledReason}
      icon={<CreditCard aria-hidden />}
      isLoading={isCharging}
      onClick={async () => {
        setCharging(true);
        await charge(appointment);
        setCharging(false);
      }}
    >
      {label}
    </Button>
  );

  // Built once and placed in both returns below, so an open question isn't dropped when the status
  // closes the appointment in the meantime.
  const cancelDialog = (
    <ConfirmDialog
      open={isCancelling}
      onOpenChange={(open) => cancel.isPending || setCancelling(open)}
      title="Cancelar Cita"
      description="¿Estás seguro de que deseas cancelar esta cita? Esta acción no se puede deshacer."
      cancelLabel="Volver"
      actionLabel={cancel.isPending ? 'Cancelando...' : 'Cancelar Cita'}
      variant="danger"
      isLoading={cancel.isPending}
      disabledReason={sale.isLoading && 'Revisando si ya se pagó…'}
      onConfirm={async (event) => {
        // The dialog is closed by hand further down, and only after a success; a failed
        // cancellation leaves it open to be tried again.
        event.preventDefault();
        // Together with the guard in onOpenChange, this keeps a running cancellation from being
        // sent twice or hidden.
        if (cancel.isPending) return;
        // The request is passed as a function, not started here, so that cancelWithLine can deal
        // with the cart line and the cancellation together.
        const done = cancelWithLine(id, () => cancel.mutateAsync({ id }));
        if (await report(done, 'Cita cancelada exitosamente', 'Error al cancelar la cita')) setCancelling(false);
      }}
    >
      <PaidNotice read={sale} />
    </ConfirmDialog>
  );

  // A closed appointment offers one action at most: charging again when it was attended, has a
  // price and is owed again. Otherwise a sentence says that nothing can be done.
  if (!isOpenAppointment(appointment))
    return (
      <>
        {status === 'completed' && isPriced && isOwedAgain ? (
          <PermissionGuard access="classes.appointments.detail.manage">
            {chargeButton('Cobrar de nuevo')}
          </PermissionGuard>
        ) : (
          <p className="text-secondary">No hay acciones disponibles para esta cita</p>
        )}
        {cancelDialog}
      </>
    );
  // With tabIndex -1 the group can receive focus by script without being a stop for Tab. When the
  // confirm button disappears, focus can rest here, where Enter presses nothing.
  return (
    <div tabIndex={-1} className="flex flex-col gap-2 outline-none">
      <PermissionGuard access="classes.appointments.detail.manage">
        {isPending && isPriced && chargeButton('Confirmar y cobrar')}
        {/* Alone in its place, it leaves the focus to the group: on the next button a second Enter would complete the appointment. */}
        <div className="contents">
          {isPending && (
            <Button
              {...(isPriced ? secondary : shared)}
              icon={<Check aria-hidden />}
              isLoading={confirm.isPending}
              title={losesCharge ? 'Confirma sin cobrar: después ya no se puede cobrar aquí.' : undefined}
              onClick={async () => {
                // The step to null follows success and failure alike, since report never rejects
                // for a failed change. It must come after the answer: earlier, the timer could run
                // out before the server replies.
                await report(confirm.mutateAsync({ id }), 'Cita confirmada', 'No se pudo confirmar la cita');
                setReadStatus(null);
              }}
            >
              Confirmar cita
            </Button>
          )}
        </div>
        <Button
          {...(isPending ? secondary : shared)}
          disabledReason={isPending ? 'Confirma la cita antes de darla por atendida' : shared.disabledReason}
          icon={<CheckCheck aria-hidden />}
          isLoading={complete.isPending}
          onClick={() =>
            report(complete.mutateAsync({ id }), 'Cita completada exitosamente', 'Error al completar la cita')
          }
        >
          Marcar Completada
        </Button>
        <Button
          {...secondary}
          icon={<UserX aria-hidden />}
          isLoading={noShow.isPending}
          onClick={() =>
            report(noShow.mutateAsync({ id }), 'Cita marcada como no presentado', 'Error al marcar como no presentado')
          }
        >
          No Presentado
        </Button>
      </PermissionGuard>
      <PermissionGuard access="classes.appointments.detail.cancel">
        <Button
          {...shared}
          variant="danger"
          outline
          icon={<CalendarX aria-hidden />}
          onClick={() => setCancelling(true)}
        >
          Cancelar Cita
        </Button>
      </PermissionGuard>
      {cancelDialog}
    </div>
  );
}
