/** The steps that both tables of payments offer for a row: approve at once; cancel and delete after a question. */
import type { ReactNode } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { payPeriodLabel } from '@/common/rules/payroll/payment-texts';
import { toast } from '@/common/ui/feedback/toast';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import {
  type PayrollPaymentRow,
  useCancelEmployeePayment,
  useDeleteEmployeePayment,
  useMarkEmployeePaymentPaid,
} from '../public/payroll-payments';

async function report(step: Promise<unknown>, done: string, failed: string): Promise<void> {
  try {
    await step;
    toast.success(done);
  } catch (error) {
    toast.error(failed, { description: messageForUser(error, '') || undefined });
  }
}

/** The table's callbacks, and the dialogs to render beside it. */
export function usePaymentSteps() {
  const approving = useMarkEmployeePaymentPaid();
  const cancelling = useCancelEmployeePayment();
  const deleting = useDeleteEmployeePayment();
  const cancellation = useDialogFor<PayrollPaymentRow>();
  const deletion = useDialogFor<PayrollPaymentRow>();

  const onApprove = useStableCallback(
    ({ id }: PayrollPaymentRow) =>
      void report(approving.mutateAsync({ id }), 'Pago marcado como pagado', 'Error al aprobar el pago'),
  );
  const whose = (payment: PayrollPaymentRow | null): ReactNode =>
    payment && (
      <p className="font-medium">
        {[payment.employeeName, payPeriodLabel(payment.periodStart, payment.periodEnd)].filter(Boolean).join(' · ')}
      </p>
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
          if (!cancellation.dialog.open) return;
          void report(cancelling.mutateAsync(cancellation.subject!.id), 'Pago cancelado', 'Error al cancelar el pago');
        }}
      >
        {whose(cancellation.subject)}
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
          if (!deletion.dialog.open) return;
          void report(
            deleting.mutateAsync(deletion.subject!.id),
            'Pago eliminado exitosamente',
            'Error al eliminar el pago',
          );
        }}
      >
        {whose(deletion.subject)}
      </ConfirmDialog>
    </>
  );
  return { onApprove, onCancel: cancellation.show, onDelete: deletion.show, dialogs };
}
