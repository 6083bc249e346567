/** The steps that both tables of payments offer for a row: approve at once; cancel and delete after a question. */
import type { ReactNode } from 'react';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import type { FigureKey } from '@/common/access/access-tree';
import { messageForUser } from '@/common/async/action-error';
import { payPeriodLabel } from '@/common/rules/payroll/payment-texts';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { CorrectionDays } from '../public/correction-days';
import {
  type PayrollPaymentRow,
  useCancelEmployeePayment,
  useDeleteEmployeePayment,
  useMarkEmployeePaymentPaid,
} from '../public/payroll-payments';
import { useUnpaidWages } from '../public/unpaid-wages';

/**
 * Waits for the request and turns its outcome into a toast. The rejection is caught here, so
 * callers may drop the returned promise with `void` and leave no unhandled rejection behind.
 */
async function report(step: Promise<unknown>, done: string, failed: string): Promise<void> {
  try {
    await step;
    toast.success(done);
  } catch (error) {
    // With '' as the fallback text, an error that yields no message ends up as undefined here, and
    // the toast shows its title alone instead of an empty second line.
    toast.error(failed, { description: messageForUser(error, '') || undefined });
  }
}

/**
 * Without its payment, a wage from the drawer corrects no earlier day, and its own days get no correction: the new payment
 * has to make up for both.
 */
function LostCorrections({ payment, figure }: { payment: PayrollPaymentRow; figure: FigureKey }) {
  const { payout, employeeId } = payment;
  // A hook can't be skipped, so a payment without a payout hands over that empty value in place of
  // the employee's id.
  const { data, error, refetch } = useUnpaidWages(payout && employeeId);
  // Comes before the check for an empty list: a failed read leaves no data, and would otherwise
  // look like a payment that has no corrections to lose.
  if (error)
    return (
      <Alert kind="warning" action={<RetryButton onClick={() => void refetch()} />}>
        No se pudo leer si este pago tiene correcciones pendientes.
      </Alert>
    );
  // While the read is under way the list is empty and nothing is drawn, so the warning may appear
  // a moment after the dialog has opened.
  const corrections = payout && data ? data.correctionsOf(payout.id) : [];
  if (corrections.length === 0) return null;
  return (
    <Alert kind="warning" title="Se cancelan también sus correcciones de días ya pagados">
      <CorrectionDays
        corrections={corrections}
        money={(amount) => <SensitiveValue figure={figure}>{amount}</SensitiveValue>}
      />
      . Revisa que el pago nuevo las incluya.
    </Alert>
  );
}

/** The table's callbacks, and the dialogs to render beside it. */
export function usePaymentSteps(figure: FigureKey) {
  const approving = useMarkEmployeePaymentPaid();
  const cancelling = useCancelEmployeePayment();
  const deleting = useDeleteEmployeePayment();
  const cancellation = useDialogFor<PayrollPaymentRow>();
  const deletion = useDialogFor<PayrollPaymentRow>();

  const onApprove = useStableCallback(
    ({ id }: PayrollPaymentRow) =>
      void report(approving.mutateAsync({ id }), 'Pago marcado como pagado', 'Error al aprobar el pago'),
  );
  // What both dialogs say about their payment; without a subject it is null and draws nothing. A
  // missing name is filtered out, so the line is then the period alone, with no loose separator. A
  // payment already cancelled gets no warning about corrections.
  const about = (payment: PayrollPaymentRow | null): ReactNode =>
    payment && (
      <>
        <p className="font-medium">
          {[payment.employeeName, payPeriodLabel(payment.periodStart, payment.periodEnd)].filter(Boolean).join(' · ')}
        </p>
        {payment.status !== 'CANCELLED' && <LostCorrections payment={payment} figure={figure} />}
      </>
    );

  const dialogs = (
    <>
      <ConfirmDialog
        {...cancellation.dialog}
        title="Cancelar Pago"
        description={
          <>
            El pago quedará como CANCELADO. Esta acción <b className="text-warning">no se puede revertir</b>: para
            pagarle al empleado habrá que registrar un pago nuevo.
          </>
        }
        cancelLabel="Volver"
        actionLabel="Cancelar Pago"
        variant="danger"
        onConfirm={() => {
          // A confirmation that arrives once the dialog is no longer open is dropped, so that a
          // second click can't send the request again. Beyond this check the subject is taken to
          // be set, which the `!` below relies on.
          if (!cancellation.dialog.open) return;
          void report(cancelling.mutateAsync(cancellation.subject!.id), 'Pago cancelado', 'Error al cancelar el pago');
        }}
      >
        {about(cancellation.subject)}
      </ConfirmDialog>
      <ConfirmDialog
        {...deletion.dialog}
        title="Eliminar Pago"
        description={
          <>
            ¿Estás seguro de que deseas eliminar este pago? Esta acción{' '}
            <b className="text-danger">no se puede deshacer</b> y el registro será eliminado permanentemente de la base
            de datos.
          </>
        }
        actionLabel="Eliminar Pago"
        variant="danger"
        onConfirm={() => {
          // The same guard as for cancelling: without it a late second click would ask for the
          // deletion of a row that may already be gone.
          if (!deletion.dialog.open) return;
          void report(
            deleting.mutateAsync(deletion.subject!.id),
            'Pago eliminado exitosamente',
            'Error al eliminar el pago',
          );
        }}
      >
        {about(deletion.subject)}
      </ConfirmDialog>
    </>
  );
  // onCancel and onDelete only open their dialog with the row; the request leaves from its
  // onConfirm. The caller must therefore render `dialogs`, or those two would do nothing visible.
  return { onApprove, onCancel: cancellation.show, onDelete: deletion.show, dialogs };
}
