/** Receives an order into the stock, and pays it in the same step if the user may. */
import { type MouseEvent, useEffect, useRef } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { countOf, formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { FORM_DIALOG_CLASS, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { DialogCancel, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { FormularioDePagoDelPedido } from '../payment/payment-form';
import { ArrivalStep } from '../receipt/arrival-step';
import type { LlegoDeMas } from '../receipt/receipt-lines';
import { type Receipt, useReceipt } from '../receipt/use-receipt';
import type { PurchaseOrderView } from '../records/order-view';

interface RecibirPedidoDialogProps {
  /** Null closes the dialog. */
  pedido: PurchaseOrderView | null;
  /**
   * Called with false only; to open the dialog the caller hands in an order.
   */
  onOpenChange: (open: boolean) => void;
}

/**
 * The key ties the state to one order: another order mounts the dialog anew, so nothing typed for
 * the first carries over, while a synced change of the same order keeps what was typed.
 */
export const RecibirPedidoDialog = ({ pedido, onOpenChange }: RecibirPedidoDialogProps) =>
  pedido && <ReceiveOrder key={pedido.id} pedido={pedido} onClose={() => onOpenChange(false)} />;

/**
 * Gives each step its heading: the payment step speaks of what arrived and was paid, the arrival
 * step of what the supplier confirmed.
 */
function headerOf(pedido: PurchaseOrderView, { isPaying, totals }: Receipt) {
  if (isPaying) {
    // Named only when there is any: with 50 the text reads "Llegó por $1,000.00 más $50.00 de
    // envío", with 0 it ends at the first amount.
    const shipping = totals.envio > 0 ? ` más ${formatMoney(totals.envio)} de envío` : '';
    return {
      title: `Recibir y pagar · ${pedido.folioLabel}`,
      description: `Llegó por ${formatMoney(totals.recibido)}${shipping}; pagado ${formatMoney(totals.resumen.pagado)}. Se recibe y se paga en un solo paso: o las dos cosas, o ninguna.`,
    };
  }
  // These counts come from the order and not from the receipt, so they hold still while the user
  // types other quantities.
  const { renglones, piezasConfirmadas } = pedido.totales;
  return {
    title: `Recibir pedido ${pedido.folioLabel}`,
    description: `${pedido.supplierName || 'El proveedor'} confirmó ${countOf(renglones, 'producto', 'productos')}, ${countOf(piezasConfirmadas, 'pieza', 'piezas')}. Al recibir entra el stock y se crean los lotes.`,
  };
}

/**
 * Beyond this the rest is only counted: 8 lines show five and "y 3 más", while exactly 5 show no
 * such ending.
 */
const SHOWN_LINES = 5;

const ExcessPieces = ({ lines }: { lines: readonly LlegoDeMas[] }) => (
  <ul className="flex flex-col gap-1">
    {lines.slice(0, SHOWN_LINES).map(({ nombre, llego, confirmo }, at) => (
      <li key={at}>
        {nombre}: escribiste <b className="font-semibold">{formatCount(llego)}</b>, confirmó {formatCount(confirmo)}
      </li>
    ))}
    {lines.length > SHOWN_LINES && <li>y {lines.length - SHOWN_LINES} más</li>}
  </ul>
);

/** Without a form: Enter in one of the many fields must not receive an order that isn't counted yet. */
function ReceiveOrder({ pedido, onClose }: { pedido: PurchaseOrderView; onClose: () => void }) {
  // The receipt holds what both steps work on, so swapping one step for the other doesn't discard
  // `captured`. This component adds only the focus and the question about excess.
  const receipt = useReceipt(pedido, onClose);
  const { isPaying, isBusy, hint, failure, send, context, captured, change } = receipt;
  const body = useRef<HTMLDivElement>(null);
  // Starts as the arrival step, so the first run of the effect finds no change and leaves the
  // focus to the dialog.
  const wasPaying = useRef(false);
  useEffect(() => {
    // The button that led here is gone; the keyboard goes on from the top of what is new, or from its first field.
    if (wasPaying.current !== isPaying && !body.current?.contains(document.activeElement)) body.current?.focus();
    // Written after the comparison; set any earlier, it would hide each change of step.
    wasPaying.current = isPaying;
  }, [isPaying]);

  // Remembers which way the user was leaving while the question is open, so that a yes goes on to
  // the payment or to sending as first intended.
  const { subject: next, show: ask, dialog: question } = useDialogFor<'send' | 'pay'>();
  // Everything but "pay" sends, so call it only once a way has been chosen.
  const goOn = (to: typeof next) => (to === 'pay' ? receipt.goToPayment() : void send());
  // Both ways out of the arrival step pass here, so neither skips the question: 12 pieces against
  // 10 confirmed ask first, 8 go straight on.
  const leaveArrival = (to: 'send' | 'pay') => (receipt.excess.length > 0 ? ask(to) : goOn(to));

  // `detail` is the browser's count of clicks in a row, 2 for the second of a double click. A
  // press by keyboard has 0 and gets through. The button that merely opens the payment step
  // doesn't use this, as it sends nothing.
  function press({ detail: clicks }: MouseEvent) {
    // The steps have their buttons in the same place: the second half of a double click falls on one of the new step.
    if (clicks >= 2) return;
    // No question here: any excess was already confirmed on the way to this step.
    if (isPaying) void send();
    else leaveArrival('send');
  }

  // While a request runs, `mustStay` holds the dialog, and both cancelling and going back are
  // disabled. A `hint` disables the buttons that lead forward and is shown beside them, so the
  // user can read what is in the way.
  return (
    <GuardedDialog open mustStay={isBusy} edits={captured} onOpenChange={onClose}>
      <DialogContent size="wide" className={FORM_DIALOG_CLASS}>
        <FormDialogHeader {...headerOf(pedido, receipt)} />
        <div ref={body} tabIndex={-1} className="min-h-0 flex-1 overflow-y-auto px-6 pt-0.5 pb-4 outline-none">
          {isPaying ? (
            <FormularioDePagoDelPedido
              pedido={context}
              pago={captured.payment}
              onCambio={(payment) => change({ payment })}
              disabled={isBusy}
              alRecibir
            />
          ) : (
            <ArrivalStep pedido={pedido} receipt={receipt} />
          )}
        </div>
        {failure && (
          <Alert kind="danger" className="mx-6 mb-3 shrink-0">
            {failure}
          </Alert>
        )}
        <DialogFooter hint={hint}>
          {isPaying ? (
            <Button variant="neutral" disabled={isBusy} onClick={receipt.goBack}>
              Volver a lo que llegó
            </Button>
          ) : (
            <DialogCancel disabled={isBusy} />
          )}
          {!isPaying && (
            <Button
              variant={receipt.options.pagarAlRecibir ? 'neutral' : 'primary'}
              disabled={Boolean(hint)}
              isLoading={isBusy}
              onClick={press}
            >
              Recibir
            </Button>
          )}
          {isPaying && (
            <Button disabled={Boolean(hint)} isLoading={isBusy} onClick={press}>
              Recibir y pagar
            </Button>
          )}
          {!isPaying && receipt.options.pagarAlRecibir && (
            <Button disabled={Boolean(hint) || isBusy} onClick={() => leaveArrival('pay')}>
              Recibir y pagar
            </Button>
          )}
        </DialogFooter>
        <ConfirmDialog
          {...question}
          title="¿Llegó más de lo que confirmó?"
          description="Todo lo que recibas entra al inventario y se le debe al proveedor. No se puede deshacer."
          cancelLabel="Corregir"
          actionLabel="Sí, llegó más"
          onConfirm={() => goOn(next)}
        >
          <ExcessPieces lines={receipt.excess} />
        </ConfirmDialog>
      </DialogContent>
    </GuardedDialog>
  );
}
