/** The dialog that opens over any page when a door event needs reception's attention. */
import { useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import { FORM_DIALOG_CLASS } from '@/common/ui/forms/form-dialog';
import { SelfOpeningDialog } from '@/common/ui/overlays/self-opening-dialog';
import { RecordPaymentDialog } from '@/features/finance/cash-register/public/record-payment-dialog';
import type { AccessEvent } from '@main/bridge/types/door.types';
import { AlertDetailsView } from '../alert/alert-details-view';
import { AlertMainView } from '../alert/alert-main-view';
import type { AlertSlots } from '../alert/alert-slots';
import { ManualAccessDialog } from '../alert/manual-access';
import { passToRegister } from '../alert/staff-pass-rules';
import { type AccessAlertActions, useAccessAlertActions } from '../alert/use-access-alert-actions';
import { accessEventStore, useAccessEventStore } from '../events/access-event-store';
import { isStaffPass } from '../events/staff-passes';

interface AlertContentProps {
  event: AccessEvent;
  actions: AccessAlertActions;
  /**
   * Components handed in by whoever mounts the modal: the attendance panel goes to the main view,
   * the loan return dialog beside the content.
   */
  slots: AlertSlots;
  /**
   * Kept by the modal, not here, because this content is mounted anew for each event.
   */
  showsDetails: boolean;
  onShowsDetailsChange: (showsDetails: boolean) => void;
}

/**
 * Mounted with the event's sequence number as key, so the state below lives exactly as long as one
 * event. That is what lets the staff pass be worked out once and still be right for the next
 * person.
 */
function AlertContent({ event, actions, slots, showsDetails, onShowsDetailsChange }: AlertContentProps) {
  const zone = useGymTimeZone();
  // Registering it must not change it.
  const [staffPass] = useState(() => (isStaffPass(event) ? passToRegister(event, zone) : null));
  return showsDetails ? (
    <AlertDetailsView
      event={event}
      actions={actions}
      canReturnLoans={actions.canReturnLoans}
      onBack={() => onShowsDetailsChange(false)}
    />
  ) : (
    <AlertMainView
      event={event}
      staffPass={staffPass}
      actions={actions}
      AttendancePanel={slots.AttendancePanel}
      onShowDetails={() => onShowsDetailsChange(true)}
    />
  );
}

/**
 * Two lifetimes meet here. The content follows the current event and is replaced with it, while
 * the payment, manual access and loan dialogs follow the targets held in `actions` and outlast it.
 * Moving one of them into the content would close it whenever somebody else passes the door.
 */
export function AccessAlertModal({ slots }: { slots: AlertSlots }) {
  const event = useAccessEventStore((state) => state.currentEvent);
  const eventSeq = useAccessEventStore((state) => state.eventSeq);
  const isOpen = useAccessEventStore((state) => state.isAlertModalOpen);
  const userId = useAuthStore((state) => state.user?.id);
  const actions = useAccessAlertActions();
  // Holds the number of the event whose details were opened, not a yes or no. If details are open
  // for event 7 and event 8 arrives, 7 no longer equals 8 and the main view returns, with no
  // effect needed to reset it.
  const [detailedSeq, setDetailedSeq] = useState<number | null>(null);
  const showsDetails = detailedSeq === eventSeq;
  // Placed after the hooks, which must run at each render whether or not there is an event.
  if (!event) return null;

  // Handles each request to close that comes from the dialog itself. From the details it only
  // hides the alert; from the main view it closes it and marks it as dismissed.
  function dismiss() {
    // Read from the store at the moment of closing, not from a render, so an attendance
    // registration that has just begun already blocks it.
    if (!accessEventStore.getState().attendanceFlowBusy)
      return showsDetails ? actions.hide() : actions.close({ isDismissed: true });
    toast.info('Termina el registro de asistencia', {
      id: 'attendance-flow-busy',
      description: 'Usa Cancelar o el botón de la tarjeta para salir sin perder lo capturado.',
    });
  }

  // Each target decides whether its dialog is mounted, and a separate flag whether it is open.
  // Payment also needs a cash session and a signed-in user, and manual access needs the user.
  const { paymentTarget, sessionId, returnTarget, manualAccessTarget } = actions;
  // Only closing is acted on, since opening is decided by the store. The payment and manual access
  // dialogs are keyed by their target, so another sale or member starts with a fresh form. After
  // manual access is granted the alert closes only if its current event still belongs to that
  // member.
  return (
    <SelfOpeningDialog
      open={isOpen}
      news={eventSeq}
      onOpenChange={(open) => open || dismiss()}
      className={FORM_DIALOG_CLASS}
    >
      <AlertContent
        key={eventSeq}
        event={event}
        actions={actions}
        slots={slots}
        showsDetails={showsDetails}
        onShowsDetailsChange={(shows) => setDetailedSeq(shows ? eventSeq : null)}
      />
      {/* Outside the content, so that the next person at the door doesn't interrupt them. */}
      {paymentTarget && sessionId && userId && (
        <RecordPaymentDialog
          key={paymentTarget.id}
          open={actions.paymentDialogOpen}
          onOpenChange={actions.setPaymentDialogOpen}
          sale={paymentTarget}
          sessionId={sessionId}
          drawerOwner={actions.drawerOwner}
          receivedById={userId}
          onSuccess={actions.handlePaymentSuccess}
        />
      )}
      {manualAccessTarget && userId && (
        <ManualAccessDialog
          key={manualAccessTarget.memberId}
          open={actions.manualAccessOpen}
          onOpenChange={actions.setManualAccessOpen}
          memberId={manualAccessTarget.memberId}
          memberName={manualAccessTarget.memberName}
          deviceId={manualAccessTarget.deviceId}
          actorUserId={userId}
          onGranted={() => {
            // Somebody else's event may have come meanwhile.
            if (accessEventStore.getState().currentEvent?.memberId === manualAccessTarget.memberId) actions.close();
          }}
        />
      )}
      {returnTarget && (
        <slots.LoanReturnDialog
          loan={returnTarget}
          open={actions.returnDialogOpen}
          onOpenChange={actions.setReturnDialogOpen}
          onReturned={actions.handleReturned}
          onFailed={actions.handleReturnFailed}
        />
      )}
    </SelfOpeningDialog>
  );
}
