/** Sends finished work back to the technician. */
import { useReabrirOrden } from '../maintenance-portal';
import { MessageDialog } from '../orders/review/message-dialog';

interface ReopenOrderDialogProps {
  order: { id: string };
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

export function ReopenOrderDialog({ order, ...dialog }: ReopenOrderDialogProps) {
  const reopening = useReabrirOrden();
  return (
    <MessageDialog
      {...dialog}
      title="Reabrir la orden"
      description="Vuelve a «en proceso» y el técnico ve por qué."
      label="¿Qué falta?"
      placeholder="La banda sigue patinando a velocidad alta"
      submitLabel="Reabrir"
      missing="Escribe qué falta para reabrirla."
      send={(reason) => reopening.mutateAsync({ id: order.id, reason })}
      success="Orden reabierta: el técnico lo verá en su portal"
    />
  );
}
