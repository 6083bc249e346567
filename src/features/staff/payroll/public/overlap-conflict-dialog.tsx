/** Asks before a payment is registered for days that already have one. */
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { SensitiveValue } from '@/common/access-guards/sensitive-value';
import type { AccessKey, FigureKey } from '@/common/access/access-tree';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';

/** Whether the user may register a payment on top of one that covers the period. */
export const useCanApproveOverlap = (access?: AccessKey): boolean =>
  usePermissionGuard({ access, module: 'payroll', permissionLevel: 'update', accion: 'aprobarPagoDeNomina' }).hasAccess;

interface OverlapConflictDialogProps {
  /** The server's refusal. The dialog is open while there is one. */
  message: string | null;
  /** Of the payment that was refused. */
  netAmount: Pesos;
  /** Guards the amount, where the program computed it and the user didn't type it. */
  figure?: FigureKey;
  isPending: boolean;
  approveAccess?: AccessKey;
  onClose: () => void;
  /** Sends the same payment with `allowOverlap`. The caller then clears the message. */
  onConfirm: () => void;
}

export function OverlapConflictDialog(props: OverlapConflictDialogProps) {
  const { message, netAmount, figure, isPending, approveAccess, onClose, onConfirm } = props;
  const canApprove = useCanApproveOverlap(approveAccess);
  // What it said stays while it fades out.
  const [shown, setShown] = useState({ message, netAmount });
  if (message !== null && (shown.message !== message || shown.netAmount !== netAmount))
    setShown({ message, netAmount });
  const net = formatMoney(shown.netAmount);
  return (
    <ConfirmDialog
      open={message !== null}
      onOpenChange={(open) => !open && !isPending && onClose()}
      title="Ya existe un pago para este periodo"
      description={shown.message}
      cancelLabel={canApprove ? 'Cancelar' : 'Entendido'}
      actionLabel={canApprove ? (isPending ? 'Registrando...' : 'Registrar pago corrector') : null}
      isLoading={isPending}
      onConfirm={(event) => {
        event.preventDefault();
        if (message !== null && !isPending) onConfirm();
      }}
    >
      {canApprove ? (
        <>
          <p>
            Registrar este pago de <b>{figure ? <SensitiveValue figure={figure}>{net}</SensitiveValue> : net}</b> NO
            reemplaza al anterior: se suma a lo ya pagado en ese periodo. Continúa sólo si es un pago corrector, es
            decir una diferencia o un ajuste que quedó pendiente.
          </p>
          <p>Si fue una captura repetida, cancela y revisa el historial de pagos del empleado.</p>
        </>
      ) : (
        <p>
          Ajusta el periodo para que empiece después del último pago, o revisa el historial de pagos del empleado.
          Registrar un pago corrector sobre un periodo ya cubierto lo decide quien puede aprobar pagos de nómina.
        </p>
      )}
    </ConfirmDialog>
  );
}
