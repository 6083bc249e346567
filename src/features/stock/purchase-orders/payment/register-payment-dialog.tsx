/** Registers one payment to the supplier of an order. Repeated after a lost answer, it is still registered once. */
import { useQueryClient } from '@tanstack/react-query';
import { Wallet } from 'lucide-react';
import { useState } from 'react';
import { z } from 'zod';
import { ActionError } from '@/common/async/action-error';
import { type Pesos, roundMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { refreshUnwatched } from '@/common/query-keys';
import { pagadoPorParte } from '@/common/rules/purchase-orders/paid-by-part';
import { ErrorDelServidor } from '@/common/server/server-error';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { FORM_DIALOG_CLASS, FormDialog, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { Dialog, DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { idDePagoDelPedido, olvidarIdDePago, renovarIdDePago } from '../records/attempt-ids';
import { ORDER_KEYS } from '../records/order-keys';
import type { PurchaseOrderView } from '../records/order-view';
import { useRegistrarPagoDelPedido } from '../records/use-order-changes';
import { FormularioDePagoDelPedido } from './payment-form';
import {
  armarPagoDelPedido,
  type ContextoDePago,
  contextoDePago,
  mensajeDeErrorDePago,
  pagoVacio,
} from './payment-rules';
import { useCobroDelPedido } from './use-cobro';
import { useFormaDePagoDelPedido } from './use-payment-form';

interface RegistrarPagoDialogProps {
  /** Null closes the dialog. */
  pedido: PurchaseOrderView | null;
  onOpenChange: (open: boolean) => void;
}

/**
 * Chooses where the figures come from: the order itself if it has its costs, the server if not. A
 * null order unmounts everything, so each opening starts with a fresh payment. The key does the
 * same when another order takes the place of this one, so an amount typed for one can't be sent
 * for the other.
 */
export function RegistrarPagoDialog({ pedido, onOpenChange }: RegistrarPagoDialogProps) {
  if (!pedido) return null;
  const close = () => onOpenChange(false);
  if (!pedido.conCostos) return <RegistrarPagoConCobro key={pedido.id} pedido={pedido} onClose={close} />;
  const { id, branchId, aPagar, productos, envio, pagos, approvedTotal, resumen, totales } = pedido;
  // No limite here: that field is for the server's figures, and this order brings its
  // approvedTotal instead.
  const contexto: ContextoDePago = {
    id,
    branchId,
    aPagar,
    productos,
    envio,
    registrado: pagadoPorParte(pagos),
    approvedTotal,
    resumen,
    faltanPrecios: totales.renglonesSinPrecio > 0,
  };
  return <RegistrarPagoForm key={id} pedido={pedido} contexto={contexto} onClose={close} />;
}

/**
 * Shared by both hosts. The order names the dialog and its supplier; the money is passed
 * separately as contexto.
 */
interface HostProps {
  pedido: PurchaseOrderView;
  onClose: () => void;
}

const supplierOf = ({ supplierName }: PurchaseOrderView) => supplierName || 'Proveedor';

/** Asks the server first: this viewer's replica doesn't hold the order's money. */
function RegistrarPagoConCobro({ pedido, onClose }: HostProps) {
  // Data is looked at before the error, so once there are figures the form stays mounted, with
  // what was typed, even if a later refetch fails. New figures reach it through contexto.
  const { data: cobro, error, isFetching, refetch } = useCobroDelPedido(pedido.id);
  if (cobro) return <RegistrarPagoForm pedido={pedido} contexto={contextoDePago(pedido, cobro)} onClose={onClose} />;

  // While a retry is under way this is false again, and the dialog goes back to its waiting state.
  const hasFailed = error !== null && !isFetching;
  return (
    <Dialog open onOpenChange={(open) => open || onClose()}>
      <DialogContent className={FORM_DIALOG_CLASS} data-testid="registrar-pago">
        <FormDialogHeader
          title={`Registrar pago · ${pedido.folioLabel}`}
          description={`${supplierOf(pedido)} · ${hasFailed ? 'no se pudo consultar lo que falta pagar.' : 'consultando lo que falta pagar…'}`}
        />
        {hasFailed && (
          <Alert kind="danger" className="mx-6 mb-4">
            {error.message}
          </Alert>
        )}
        <DialogFooter hint={!hasFailed && 'Consultando lo que falta pagar…'}>
          <DialogCancel />
          {hasFailed ? (
            <Button onClick={() => void refetch()}>Reintentar</Button>
          ) : (
            <Button isLoading>Registrar pago</Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Retrying here is harmless because the next press sends the same attempt id, which the server
 * recognises. Capturing the payment elsewhere would give it another id.
 */
const UNANSWERED =
  'No hubo respuesta del servidor: puede que el pago sí se haya registrado. Revisa los pagos del pedido antes de ' +
  'capturarlo otra vez; reintentar desde aquí no lo duplica.';

/**
 * What is left to owe comes first, even for a pending payment. With nothing left, a pending
 * payment still has to be paid, so the order isn't called paid.
 */
function outcomeOf(isPending: boolean, owed: Pesos): string {
  if (owed > 0) return `Falta ${formatMoney(owed)}.`;
  return isPending ? 'Ya está registrado todo lo que se debe; falta que se pague.' : 'El pedido queda pagado.';
}

function RegistrarPagoForm({ pedido, contexto, onClose }: HostProps & { contexto: ContextoDePago }) {
  const { id, pagos } = pedido;
  const userId = useAuthStore((state) => state.user?.id);
  // Taken once per mount and sent as expenseId. It has to stay the same from one press to the next
  // until renovarIdDePago replaces it, or a retry after a lost answer would register a second
  // payment.
  const [attempt, setAttempt] = useState(() => idDePagoDelPedido(userId, id, pagos));
  const { resumen } = contexto;
  // Filled in once with what is owed. Later changes of resumen alter the checks and the header,
  // but don't overwrite the amount being edited.
  const [pago, setPago] = useState(() => pagoVacio(resumen.falta));
  // The fields call this hook too. Here it gives the reason that blocks sending, and the checked
  // part and drawer session that go into the request.
  const { motivo, importe, parte, caja } = useFormaDePagoDelPedido(contexto, pago);
  const registering = useRegistrarPagoDelPedido();
  const cache = useQueryClient();
  // The fields are in `pago`; the form only guards the submit.
  const form = useZodForm(z.object({}), {}, { alsoEdited: pago });

  // Builds the request, which may upload a receipt, then registers it. The id is forgotten after a
  // success; after a server error it is kept or renewed, depending on the code.
  async function send() {
    try {
      // The checked part replaces the chosen one, so a part that the amount has outgrown isn't
      // sent.
      const body = await armarPagoDelPedido(id, { ...pago, parte }, attempt.id, caja.sessionId);
      const answer = await registering.mutateAsync({ id, pago: body });
      // Must wait for the answer. Forgotten before it, the id would be lost just when a retry
      // needs it.
      olvidarIdDePago(userId, id);
      // The server's figure wins, since it can include payments not seen here. Without one, the
      // amount just sent is subtracted: 1050 - 500 = 550.
      const owed = answer?.payments?.falta ?? roundMoney(resumen.falta - (importe ?? 0));
      const isPending = pago.forma === 'PENDING';
      toast.success(isPending ? 'Pago registrado como pendiente' : 'Pago registrado', {
        description: outcomeOf(isPending, owed),
      });
    } catch (error) {
      // Other errors, such as an incomplete payment, pass through unchanged and leave the attempt
      // id as it is.
      if (!(error instanceof ErrorDelServidor)) throw error;
      // Somebody may have paid since the amounts were read.
      void refreshUnwatched(cache, ORDER_KEYS.COBRO(id));
      // Gives nothing when the id must be kept, as after a lost answer. When the code says that
      // the payment already exists, it gives a new attempt with yaQuedo set, which also shows the
      // success notice.
      const renewed = renovarIdDePago(userId, id, error.code, pagos);
      if (renewed) setAttempt(renewed);
      // With its new id one more press would pay the same again, so the next payment starts from the choice of its means.
      if (renewed?.yaQuedo) setPago((current) => ({ ...current, forma: null }));
      // Thrown so that the submit counts as failed and the dialog stays open with the text. An
      // uncertain outcome gets its own warning, because the payment may exist.
      throw new ActionError(
        error.incierto ? UNANSWERED : mensajeDeErrorDePago(error.code, error.message, error.detalle),
      );
    }
  }

  // Pending money is named apart from what is paid, and left out when there is none.
  const pending = resumen.pendiente > 0 ? `, pendiente ${formatMoney(resumen.pendiente)}` : '';
  return (
    <FormDialog
      form={form}
      open
      onOpenChange={(open) => open || onClose()}
      title={`Registrar pago · ${pedido.folioLabel}`}
      description={`${supplierOf(pedido)} · se debe ${formatMoney(contexto.aPagar)}, pagado ${formatMoney(resumen.pagado)}${pending}.`}
      submitLabel="Registrar pago"
      submitIcon={<Wallet aria-hidden />}
      // The payment may arrive by sync before its answer does.
      disabledReason={!form.isBusy && (registering.reason ?? motivo)}
      onSubmit={send}
    >
      <div className="col-span-full flex flex-col gap-3 pb-4" data-testid="registrar-pago">
        {attempt.yaQuedo && (
          <Alert kind="success">El pago que se quedó sin respuesta sí se registró: ya cuenta en lo pagado.</Alert>
        )}
        <FormularioDePagoDelPedido pedido={contexto} pago={pago} onCambio={setPago} disabled={form.isBusy} />
      </div>
    </FormDialog>
  );
}
