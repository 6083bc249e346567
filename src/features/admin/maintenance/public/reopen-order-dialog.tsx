/** Sends finished work back to the technician. */
import { useReabrirOrden } from '../maintenance-portal';
import { reviewedReason, tellIfReviewed } from '../orders/review/already-reviewed';
import { MessageDialog } from '../orders/review/message-dialog';
import { type MaintenanceOrderView, useMaintenanceOrder } from './orders';

/**
 * Asks what is missing and sends that reason with the order's id through the reopening mutation.
 * While the dialog is open it reads the order live, and reviewedReason judges that copy to block
 * sending; the order from the props stands in until the read has data.
 */
interface ReopenOrderDialogProps {
  order: MaintenanceOrderView;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function ReopenOrderDialog({ order, open, onOpenChange }: ReopenOrderDialogProps) {
  const reopening = useReabrirOrden();
  // Another desk may pay it while the reason is written.
  const current = useMaintenanceOrder(open ? order.id : null).data ?? order;
  return (
    <MessageDialog
      open={open}
      onOpenChange={onOpenChange}
      title="Reabrir la orden"
      description="Vuelve a «en proceso» y el técnico ve por qué."
      label="¿Qué falta?"
      placeholder="La banda sigue patinando a velocidad alta"
      submitLabel="Reabrir"
      missing="Escribe qué falta para reabrirla."
      blocked={open && reviewedReason(current)}
      send={async (reason) => {
        try {
          return await reopening.mutateAsync({ id: order.id, reason });
        } catch (error) {
          // This comes before closing: if it throws, the dialog stays open and the error goes on
          // to MessageDialog. Otherwise the dialog closes and false takes the place of the
          // mutation's result.
          tellIfReviewed(error);
          onOpenChange(false);
          return false;
        }
      }}
      success="Orden reabierta: el técnico lo verá en su portal"
    />
  );
}
