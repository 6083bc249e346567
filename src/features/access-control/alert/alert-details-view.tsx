/** The access alert's second view: each balance and each loan, with its action. */
import { ArrowLeft } from 'lucide-react';
import { MemberAvatar } from '@/common/people/member-avatar';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { DialogFooter, DialogTitle } from '@/common/ui/overlays/dialog';
import type { AccessEvent } from '@main/bridge/types/door.types';
import { isStaffPass } from '../events/staff-passes';
import { AlertBody, AlertSection, TotalPending } from './alert-parts';
import { PendingLoanCard, PendingPaymentCard, UnseenDebtCard } from './pending-cards';
import type { AccessAlertActions } from './use-access-alert-actions';

/**
 * The view keeps no state of its own: balances and loans come from the event, while payments and
 * returns made from the alert are read through actions.
 */
interface AlertDetailsViewProps {
  event: AccessEvent;
  /**
   * Supplies the payment and return dialogs together with what has been settled locally. The cards
   * combine both sources: a sale with an amount above 0 in paidBySale is marked as paid from here,
   * and a loan in resolvedLoanIds as resolved, although the event still lists them.
   */
  actions: AccessAlertActions;
  /**
   * Separate from the payment permission held in actions, so someone may be able to return loans
   * without being able to record payments, or the reverse.
   */
  canReturnLoans: boolean;
  /**
   * Both the arrow in the header and 'Volver' call this, whereas 'Cerrar' goes through
   * actions.hide.
   */
  onBack: () => void;
}

/**
 * Each section is drawn only when it has entries. When both are empty, a sentence takes their
 * place, and for a staff pass flagged lacksDebts it says that the pending items did not come with
 * the card, so that an empty list is not read as owing nothing.
 */
export function AlertDetailsView({ event, actions, canReturnLoans, onBack }: AlertDetailsViewProps) {
  // These lists stay as they were in the event, so a sale paid from the alert keeps its card and
  // its place in the section count.
  const { pendingPayments, unseenDebts, pendingLoans } = event.alerts;
  // Both kinds of debt share one section and one count: 2 pending payments and 1 unseen debt give
  // 'Pagos Pendientes (3)'. Only the pending payments get a pay action.
  const debts = pendingPayments.length + unseenDebts.length;
  // A payment needs a session: while sessionId is null the pay button stays disabled, whether the
  // session is still loading, failed to load or does not exist.
  const { canRecordPayments, sessionId, isLoadingSession, sessionError } = actions;
  // Gates the messages about the session, which would be noise to someone who cannot record
  // payments or when only unseen debts are listed. The 'Ir a Cortes' button also waits for loading
  // to end, so it does not flash while the session is still being read, and it needs goToDaySales
  // to be provided.
  const canPay = canRecordPayments && pendingPayments.length > 0;
  return (
    <>
      <header className="flex items-center gap-2 px-4 pt-4 pr-14 pb-3">
        <Button variant="neutral" text size="small" aria-label="Volver a la alerta" onClick={onBack}>
          <ArrowLeft aria-hidden />
        </Button>
        <DialogTitle>Detalles de Alertas</DialogTitle>
      </header>
      <AlertBody>
        <div className="flex items-center gap-3">
          <MemberAvatar foto={event.profilePictureUrl} nombre={event.memberName} className="size-10 text-base" />
          <div className="min-w-0">
            <p className="truncate font-medium">{event.memberName}</p>
            {event.memberNumber && <p className="text-sm text-secondary">Miembro #{event.memberNumber}</p>}
          </div>
        </div>
        {debts > 0 && (
          <AlertSection title={`Pagos Pendientes (${debts})`}>
            {pendingPayments.map((payment) => (
              <PendingPaymentCard
                key={payment.saleId}
                payment={payment}
                effectiveRemaining={actions.getEffectiveRemaining(payment)}
                hasLocalPayment={(actions.paidBySale[payment.saleId] ?? 0) > 0}
                canPay={canRecordPayments}
                payEnabled={sessionId !== null}
                onPay={(sale) => void actions.openPaymentDialog(sale)}
              />
            ))}
            {unseenDebts.map((debt) => (
              <UnseenDebtCard key={debt.saleId} debt={debt} />
            ))}
            <TotalPending alerts={event.alerts} actions={actions} />
            {canPay && sessionError && (
              <Alert kind="danger" title="No se pudo leer el corte de caja">
                {sessionError.message}
              </Alert>
            )}
            {canPay && !isLoadingSession && sessionId === null && actions.goToDaySales && (
              <Button variant="neutral" className="self-end" onClick={actions.goToDaySales}>
                Ir a Cortes
              </Button>
            )}
          </AlertSection>
        )}
        {pendingLoans.length > 0 && (
          <AlertSection title={`Préstamos Pendientes (${pendingLoans.length})`}>
            {pendingLoans.map((loan) => (
              <PendingLoanCard
                key={loan.loanId}
                loan={loan}
                isResolved={actions.resolvedLoanIds.has(loan.loanId)}
                canReturn={canReturnLoans}
                onReturn={actions.openReturnDialog}
              />
            ))}
          </AlertSection>
        )}
        {debts + pendingLoans.length === 0 && (
          <p className="text-secondary">
            {isStaffPass(event) && event.lacksDebts
              ? 'Esta tarjeta volvió sin sus pagos ni préstamos pendientes. Revísalos en Ventas del Corte y en Préstamos.'
              : 'No tiene pagos ni préstamos pendientes.'}
          </p>
        )}
      </AlertBody>
      <DialogFooter>
        <Button variant="neutral" onClick={onBack}>
          Volver
        </Button>
        <Button variant="neutral" onClick={actions.hide}>
          Cerrar
        </Button>
      </DialogFooter>
    </>
  );
}
