/** How a payment of an order is captured. The host sends it, and shows why it can't be sent yet. */
import { Paperclip, X } from 'lucide-react';
import { useState } from 'react';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { toCents } from '@/common/money/cents';
import { amountFieldText, formatMoney } from '@/common/money/money-display';
import {
  methodNeedsReference,
  PAYMENT_REFERENCE_MAX_LENGTH,
  paymentReferenceLabel,
} from '@/common/rules/expenses/payment-reference';
import { Button } from '@/common/ui/controls/button';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { AmountInput } from '@/features/inventory/products/public/amount-input';
import { FormaDePagoDelCajon } from '@/features/sales/drawer/public/drawer-payment-picker';
import { UnreadDrawerAlert } from '@/features/sales/drawer/public/unread-drawer-alert';
import { type AtajoDePago, type ContextoDePago, type FormaDePago, type PagoEnCaptura } from './payment-rules';
import { type OpcionesDePago, useFormaDePagoDelPedido } from './use-payment-form';

/**
 * Typed as a full Record, so a new FormaDePago fails to compile until it has a title and a help
 * text here. The help texts tell the user what each choice does to the money: CASH leaves the
 * drawer now, PENDING leaves an expense for somebody else to pay.
 */
const OPCIONES_DE_FORMA: Record<FormaDePago, { titulo: string; ayuda: string }> = {
  TRANSFER: { titulo: 'Transferencia', ayuda: 'Ya se transfirió: anota la clave de rastreo.' },
  CASH: { titulo: 'Efectivo de la caja', ayuda: 'Sale ahora del cajón de tu turno y aparece en el corte.' },
  CARD: { titulo: 'Tarjeta', ayuda: 'Se pagó con una tarjeta del gimnasio.' },
  CHECK: { titulo: 'Cheque', ayuda: 'Se entregó un cheque al proveedor.' },
  PENDING: {
    titulo: 'Queda por pagar',
    ayuda: 'Se registra el gasto pendiente; quien aprueba gastos lo paga después.',
  },
};

/**
 * Keyed by ParteDelPago. A payment for no part in particular has a null part, so it gets no note.
 */
const NOTES_OF_PART = {
  SHIPPING: 'Se registra como el pago del envío: así aparece en el gasto y en el corte.',
  PRODUCTS: 'Se registra como el pago de los productos: así aparece en el gasto y en el corte.',
};

/**
 * The host owns the payment and this component edits it through onCambio. The inherited
 * OpcionesDePago are handed on to the hook as they come.
 */
interface FormularioDePagoDelPedidoProps extends OpcionesDePago {
  pedido: ContextoDePago;
  pago: PagoEnCaptura;
  /**
   * Receives the complete payment, not just the changed fields.
   */
  onCambio: (pago: PagoEnCaptura) => void;
  disabled?: boolean;
}

/**
 * The captured payment stays in the host, and the local state remembers just the last shortcut
 * pressed. Amount, shortcuts, current part and drawer are derived again by useFormaDePagoDelPedido
 * on each render. The dialog calls the same hook on the same payment to decide whether it may be
 * sent.
 */
export function FormularioDePagoDelPedido(props: FormularioDePagoDelPedidoProps) {
  const { pedido, pago, onCambio, disabled = false, aPagar, alRecibir } = props;
  const form = useFormaDePagoDelPedido(pedido, pago, { aPagar, alRecibir });
  // These come from the hook, not straight from pago: the note and the pressed shortcut follow
  // this parte, which may differ from pago.parte. A shortcut counts as pressed when both its part
  // and its amount match, and the amounts are compared in cents so that float noise can't unpress
  // it.
  const { importe, atajos, parte, caja } = form;
  // Merges into the pago of this render. Two calls in one handler would both start from the same
  // old payment and the second would undo the first, so each handler passes all its fields in a
  // single call.
  const change = (changes: Partial<PagoEnCaptura>) => onCambio({ ...pago, ...changes });
  // The text and part of the last shortcut pressed. Typing drops the part, but when the field gets
  // back exactly this text, the part is restored from here. For example, after the 50 shipping
  // shortcut a scanned barcode clears SHIPPING, and restoring the old text brings it back.
  const [filled, setFilled] = useState<Pick<PagoEnCaptura, 'importe' | 'parte'> | null>(null);
  // Stores the same text that goes into the field, since the comparison while typing is between
  // strings, not amounts.
  const fill = (atajo: AtajoDePago) => {
    const payment = { importe: amountFieldText(atajo.importe), parte: atajo.parte };
    setFilled(payment);
    change(payment);
  };
  // An order without a known shipping cost is treated like one with free shipping: it gets the
  // single button for the whole debt instead of the group of parts.
  const hasShipping = (pedido.envio ?? 0) > 0;
  // At 0 or less the button for the whole debt is not offered.
  const owed = pedido.resumen.falta;

  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-wrap items-end gap-x-4">
        <Field label="Importe" mark="required" className="w-44">
          <AmountInput
            autoFocus
            value={pago.importe}
            disabled={disabled}
            onChange={({ target: { value } }) =>
              // What a barcode scanner typed here is taken back at once, and the payment must stay what it was.
              change({ importe: value, parte: value === filled?.importe ? filled.parte : null })
            }
          />
        </Field>
        {!hasShipping && owed > 0 && (
          <Button
            text
            size="small"
            className="mb-5"
            disabled={disabled}
            onClick={() => change({ importe: amountFieldText(owed), parte: null })}
          >
            Todo lo que falta ({formatMoney(owed)})
          </Button>
        )}
        {hasShipping && atajos.length > 0 && (
          <div role="group" aria-label="Qué se paga" className="-mt-1.5 flex w-full flex-wrap gap-1.5">
            {atajos.map((atajo) => (
              <Button
                key={atajo.etiqueta}
                variant="neutral"
                size="small"
                rounded
                disabled={disabled}
                aria-pressed={parte === atajo.parte && importe !== null && toCents(importe) === toCents(atajo.importe)}
                className="aria-pressed:border-accent-tone aria-pressed:bg-accent-soft"
                onClick={() => fill(atajo)}
              >
                {atajo.etiqueta} {formatMoney(atajo.importe)}
              </Button>
            ))}
          </div>
        )}
      </div>
      {hasShipping && parte && <p className="-mt-1.5 text-sm text-secondary">{NOTES_OF_PART[parte]}</p>}
      <FormaDePagoDelCajon
        formas={form.formas}
        opciones={OPCIONES_DE_FORMA}
        formaEfectivo="CASH"
        valor={pago.forma}
        onCambio={(forma) =>
          change({ forma, referencia: '', comprobante: methodNeedsReference(forma) ? pago.comprobante : null })
        }
        efectivo={form.efectivo}
        importe={importe}
        duenoDelCajon={caja.deOtraPersona}
        motivoSinEfectivo={form.motivoSinEfectivo}
        disabled={disabled}
        detalle={(forma) =>
          methodNeedsReference(forma) && (
            <ReferenciaYComprobante forma={forma} pago={pago} disabled={disabled} onCambio={change} />
          )
        }
      />
      <UnreadDrawerAlert {...caja} />
    </div>
  );
}

interface ReferenciaYComprobanteProps {
  forma: FormaDePago;
  pago: PagoEnCaptura;
  disabled: boolean;
  /**
   * Takes just the changed fields; the parent merges them into the payment.
   */
  onCambio: (changes: Partial<PagoEnCaptura>) => void;
}

/**
 * Rendered for the means that methodNeedsReference accepts. The parent clears the reference on
 * each change of means, but keeps the receipt if the new means takes one too: card to check keeps
 * the file, while passing through cash drops it.
 */
function ReferenciaYComprobante({ forma, pago, disabled, onCambio }: ReferenciaYComprobanteProps) {
  // The input has to be rendered, which happens at the end of the grid, and open is what the
  // attach button calls.
  const { input, open } = useFileChooser({
    accept: 'image/*,application/pdf',
    // Takes the first file. With an empty list comprobante is undefined, and the receipt chosen
    // before stays.
    onFiles: ([comprobante]) => comprobante && onCambio({ comprobante }),
  });
  return (
    <div className="grid gap-x-4 sm:grid-cols-[3fr_2fr]">
      <Field label={paymentReferenceLabel(forma)} optional>
        <Input
          value={pago.referencia}
          maxLength={PAYMENT_REFERENCE_MAX_LENGTH}
          disabled={disabled}
          onChange={(event) => onCambio({ referencia: event.target.value })}
        />
      </Field>
      <Field label="Comprobante" optional>
        {pago.comprobante ? (
          <div className="flex h-10 min-w-0 items-center gap-1">
            <span className="truncate" title={pago.comprobante.name}>
              {pago.comprobante.name}
            </span>
            <IconButton
              icon={<X aria-hidden />}
              label="Quitar el comprobante"
              disabled={disabled}
              onClick={() => onCambio({ comprobante: null })}
            />
          </div>
        ) : (
          <Button
            variant="neutral"
            className="h-10"
            icon={<Paperclip aria-hidden />}
            disabled={disabled}
            onClick={open}
          >
            Adjuntar foto o PDF
          </Button>
        )}
      </Field>
      {input}
    </div>
  );
}
