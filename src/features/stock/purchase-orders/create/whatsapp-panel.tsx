/** After an order for a supplier without the portal was created: the message that brings it to them. */
import { openWhatsApp, shareOnWhatsApp } from '@/common/links/outside-links';
import { isTooLongForWhatsApp } from '@/common/text/whatsapp';
import { Button } from '@/common/ui/controls/button';
import { CopyButton } from '@/common/ui/controls/copy-button';
import { FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { DialogClose, DialogFooter } from '@/common/ui/overlays/dialog';
import { ORDER_TOO_LONG } from '../records/whatsapp-order';
import type { ChosenSupplier } from './order-lines';

/**
 * Shows the finished message of a created order and offers to copy it or to open WhatsApp with it.
 * One check of the message's length steers the footer: the hint, the send button and which button
 * has the focus. The text stays selectable, so it can still be copied by hand when the copy button
 * fails.
 */
interface WhatsAppPanelProps {
  folio: string;
  supplier: ChosenSupplier;
  message: string;
}

export function WhatsAppPanel({ folio, supplier, message }: WhatsAppPanelProps) {
  // False, or the text that says why it can't be sent. A refusal disables sending and moves the
  // focus to the copy button. Otherwise a supplier with a phone gets the message directly, and
  // without one shareOnWhatsApp is given the message alone.
  const refusal = isTooLongForWhatsApp(message) && ORDER_TOO_LONG;
  return (
    <>
      <FormDialogHeader
        title={`Pedido ${folio} creado`}
        description={`${supplier.userId ? `Mándale el pedido a ${supplier.name}` : `${supplier.name} no usa el portal: mándale el pedido`} por WhatsApp. Su estado lo mueves tú desde la pestaña Pedidos.`}
      />
      <pre className="mx-6 mb-4 min-h-0 flex-1 overflow-y-auto rounded-control border border-line bg-recessed p-3 font-sans text-base whitespace-pre-wrap select-text">
        {message}
      </pre>
      <DialogFooter hint={refusal}>
        <DialogClose render={<Button variant="neutral">Listo</Button>} />
        <CopyButton
          autoFocus={Boolean(refusal)}
          value={message}
          failure="No se pudo copiar. Selecciona el texto y cópialo a mano."
        />
        <Button
          autoFocus={!refusal}
          disabledReason={refusal}
          onClick={() => (supplier.phone ? openWhatsApp(supplier.phone, message) : shareOnWhatsApp(message))}
        >
          Enviar por WhatsApp
        </Button>
      </DialogFooter>
    </>
  );
}
