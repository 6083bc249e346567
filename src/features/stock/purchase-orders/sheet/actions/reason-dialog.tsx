/** Asks before an order is rejected or cancelled, with room for the reason. */
import { useState } from 'react';
import { LONGEST_REASON } from '@/common/rules/orders/message-limits';
import { PAGADO_DE_UN_CORTE_CERRADO } from '@/common/rules/purchase-orders/order-actions';
import type { ServerAction } from '@/common/server/use-server-action';
import { Textarea } from '@/common/ui/fields/textarea';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { type PurchaseOrderView, tienePagos, tienePagosDelCajon } from '../../records/order-view';
import { useCancelarPedido, useRechazarPedido } from '../../records/use-order-changes';
import { reportChange } from './report-change';

interface OrderDialogProps {
  pedido: PurchaseOrderView;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * What the two dialogs below fill in. Title and description aren't used by ReasonDialog itself;
 * they pass through the rest parameter to ConfirmDialog.
 */
interface ReasonDialogProps extends OrderDialogProps {
  title: string;
  description: string;
  /** Null leaves only the way back. */
  field: { label: string; placeholder: string; actionLabel: string } | null;
  /**
   * The whole action and not just a callback, because the dialog needs its pending state and the
   * reason it may be unavailable as well as the call.
   */
  action: ServerAction<{ id: string; motivo?: string }, unknown>;
  texts: Parameters<typeof reportChange>[1];
}

/** Keep it mounted: closing it keeps the typed reason for the next opening. */
function ReasonDialog({ pedido, open, onOpenChange, field, action, texts, ...look }: ReasonDialogProps) {
  // Held outside the ConfirmDialog's children, so the text survives while the dialog is closed and
  // the field isn't shown.
  const [reason, setReason] = useState('');

  async function run() {
    // A reason of blanks is sent as undefined: '  ' trims to '', which || turns into no reason at
    // all.
    const isDone = await reportChange(action.mutateAsync({ id: pedido.id, motivo: reason.trim() || undefined }), texts);
    // After a failure the dialog stays open with the reason still typed, so the user can try
    // again. Text and dialog are cleared only once the change was made.
    if (!isDone) return;
    setReason('');
    onOpenChange(false);
  }

  // While the action runs, requests to open or close are dropped, so the dialog can't vanish
  // before its outcome is known. With a null field, the action label, the disabled reason and the
  // textarea all go together.
  return (
    <ConfirmDialog
      {...look}
      open={open}
      onOpenChange={(next) => action.isPending || onOpenChange(next)}
      cancelLabel="Volver"
      actionLabel={field && field.actionLabel}
      variant="danger"
      isLoading={action.isPending}
      disabledReason={field && action.reason}
      onConfirm={(event) => {
        // The event's default is held back because run does the closing itself, after the server's
        // answer. Its promise needs no catch here, as reportChange turns a rejected change into
        // false.
        event.preventDefault();
        void run();
      }}
    >
      {field && (
        <Textarea
          rows={3}
          maxLength={LONGEST_REASON}
          aria-label={field.label}
          placeholder={field.placeholder}
          disabled={action.isPending}
          value={reason}
          onChange={(event) => setReason(event.target.value)}
        />
      )}
    </ConfirmDialog>
  );
}

/**
 * Supplies the texts and the action for a rejection; the flow itself is ReasonDialog's. The reason
 * is optional, so the field is shown but never required.
 */
export const RechazarPedidoDialog = (props: OrderDialogProps) => {
  const { folioLabel, supplierName } = props.pedido;
  return (
    <ReasonDialog
      {...props}
      title={`Rechazar el pedido ${folioLabel}`}
      description={`No se le envía a ${supplierName || 'el proveedor'} y queda cancelado. Quien lo pidió ve el motivo en la bitácora.`}
      field={{
        label: 'Motivo del rechazo',
        placeholder: 'Motivo (opcional): pídelo partido, espera a fin de mes…',
        actionLabel: 'Rechazar pedido',
      }}
      action={useRechazarPedido()}
      texts={{
        done: `Pedido ${folioLabel} rechazado: no le llega al proveedor`,
        mayHaveHappened: 'el pedido sí se haya rechazado',
        failure: 'No se pudo rechazar el pedido',
      }}
    />
  );
};

export const CancelarPedidoDialog = (props: OrderDialogProps) => {
  const { folioLabel, supplierName, conPortal } = props.pedido;
  // Decides description and field together. With payments the text says what to do first and the
  // field is null, which leaves no way to confirm; the note on PAGADO_DE_UN_CORTE_CERRADO is added
  // only if tienePagosDelCajon holds too.
  const hasPayments = tienePagos(props.pedido);
  return (
    <ReasonDialog
      {...props}
      title={`Cancelar el pedido ${folioLabel}`}
      description={
        hasPayments
          ? `Tiene pagos registrados: cancélalos primero desde Gastos (o pídele al proveedor que te devuelva el dinero) y después cancela el pedido.${tienePagosDelCajon(props.pedido) ? ` ${PAGADO_DE_UN_CORTE_CERRADO}` : ''}`
          : `${supplierName || 'El proveedor'} lo verá cancelado${conPortal ? ' en su portal' : ''}. No se puede deshacer.`
      }
      field={
        hasPayments
          ? null
          : { label: 'Motivo de la cancelación', placeholder: 'Motivo (opcional)', actionLabel: 'Cancelar pedido' }
      }
      action={useCancelarPedido()}
      texts={{
        done: `Pedido ${folioLabel} cancelado`,
        mayHaveHappened: 'el pedido sí se haya cancelado',
        failure: 'No se pudo cancelar el pedido',
      }}
    />
  );
};
