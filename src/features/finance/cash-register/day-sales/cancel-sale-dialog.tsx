/** Asks before a sale is undone, and says what that moves. The server does it; the request outlives the dialog. */
import { useRef } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatTime } from '@/common/days/date-texts';
import { formatMoney } from '@/common/money/money-display';
import type { ErrorDelServidor } from '@/common/server/server-error';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { toast } from '@/common/ui/feedback/toast';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { useAreSoldTwice } from '@/features/sales/cart/public/sold-reservations';
import { customerOf, saleReference } from '@/features/sales/records/public/sale-texts';
import {
  confirmCancellation,
  type SaleCancellation,
  useCancelSale,
} from '@/features/sales/records/public/use-cancel-sale';
import { type PaymentHistoryEntry, type SaleListEntry, useSaleDetail } from '@/features/sales/records/public/use-sales';

/**
 * Counted after `trim()`, so spaces around the reason don't help: '  no  ' counts as 2.
 */
const MIN_REASON_LENGTH = 5;
/**
 * Typed as plain strings so that `includes` accepts an `itemType` outside these two.
 */
const RESERVATIONS: readonly string[] = ['APPOINTMENT', 'CLASS_ENROLLMENT'];

const schema = z.object({
  reason: z
    .string()
    .trim()
    .min(MIN_REASON_LENGTH, `Escribe por qué anulas la venta (mínimo ${MIN_REASON_LENGTH} caracteres).`),
  cancelReservations: z.boolean(),
});

/**
 * The parent owns which sale is chosen; the dialog can only ask for it to be cleared, through
 * `onClose`.
 */
interface CancelSaleDialogProps {
  sale: SaleListEntry | null;
  /** Which drawer gives the cash of this payment back, where that isn't plain, and whether it can. */
  cashNoteOf?: (payment: PaymentHistoryEntry | undefined) => string | null;
  onClose: () => void;
}

/** Stays mounted, so that a cancellation outlives its confirmation; that is open while there is a `sale`. */
export function CancelSaleDialog({ sale, cashNoteOf, onClose }: CancelSaleDialogProps) {
  // Held here and not in `Confirmation`, which unmounts on closing or when another sale is chosen.
  // All confirmations therefore share one mutation, and each has to check whose request is
  // running.
  const cancelling = useCancelSale();
  // `close` is created with the sale of its own render but may run much later, from a pending
  // request. The ref gives it the sale on screen at that moment: if V-1 ends while V-2 is shown,
  // the ids differ and V-2 stays open.
  const shown = useLatestRef(sale);
  // Another sale may have been chosen by the time this one is cancelled.
  const close = () => shown.current?.id === sale?.id && onClose();
  // The key gives each sale a fresh form, reason and list of known payments. Without it, a reason
  // typed for V-1 would still be there for V-2.
  return (
    sale && <Confirmation key={sale.id} sale={sale} cashNoteOf={cashNoteOf} cancelling={cancelling} onClose={close} />
  );
}

interface ConfirmationProps {
  sale: SaleListEntry;
  cashNoteOf: CancelSaleDialogProps['cashNoteOf'];
  /**
   * The parent's mutation, which may be busy with a different sale than `sale`.
   */
  cancelling: ReturnType<typeof useCancelSale>;
  /**
   * Does nothing once another sale, or none, is on screen, so it may be called late.
   */
  onClose: () => void;
}

/**
 * Joins three sources: the sale's detail, which decides what can be offered; the form, which holds
 * the reason and the choice about the reservation; and the shared mutation, which says whether
 * this sale or another one is being cancelled. Submitting goes through `cancel`, and an uncertain
 * failure goes on in `confirmLater`.
 */
function Confirmation({ sale, cashNoteOf, cancelling, onClose }: ConfirmationProps) {
  const zone = useGymTimeZone();
  // `data` is missing until the detail is read, or when that fails. The sale can be cancelled even
  // so: it then counts as having no reservation, the checkbox isn't offered and the reservation is
  // kept.
  const { data, error, refetch } = useSaleDetail(sale.id);
  // With `onSubmit`, an error isn't checked again at each key. The reason's `onInput` clears it
  // instead, so the message goes with the first key and returns only if the next submit fails too.
  const form = useZodForm(schema, { reason: '', cancelReservations: false }, { reValidateMode: 'onSubmit' });
  const isReservationCancelled = useWatch({ control: form.control, name: 'cancelReservations' });
  // Pending alone isn't enough, as the mutation is shared. With V-1 under way and V-2 on screen
  // this is false: V-2 isn't shown as busy, but its submit is disabled with the reason that
  // another cancellation must end first.
  const isRunning = cancelling.isPending && cancelling.variables?.id === sale.id;
  /** At the first attempt: after one without an answer, the sale may be cancelled, and show payments that nobody saw. */
  const knownPayments = useRef<string[]>(undefined);
  // A sale can have several such lines; one is enough to offer the choice, and the choice then
  // covers them together.
  const reserved = (data?.saleDetails ?? []).filter(({ itemType }) => RESERVATIONS.includes(itemType));
  // `flatMap` with an empty array drops the lines without a reference, which `filter` would not do
  // for the type as well.
  const reservedIds = reserved.flatMap(({ itemReferenceId }) => itemReferenceId ?? []);
  /** The other sale goes on paying for it, so that it isn't given up with this one. */
  const isSoldTwice = useAreSoldTwice(reservedIds, sale.id);
  // Governs the checkbox, the text about the reservation and the value sent, so that these three
  // can't disagree.
  const hasReservation = reserved.length > 0 && !isSoldTwice;

  // Leaves out payments already cancelled and entries of zero or less, as neither has cash to give
  // back. When none is left, or the detail isn't read yet, `cashNoteOf` is called with undefined
  // and decides for itself.
  const isCash = ({ paymentMethod, cancelled, amount }: PaymentHistoryEntry) =>
    paymentMethod === 'CASH' && !cancelled && amount > 0;
  // Of several, only the first is given back.
  const cashNote = cashNoteOf?.(data?.paymentHistory.find(isCash));

  // Names the sale and not the attempt: the error and the success that may follow it carry the
  // same id, while another sale's notices have their own.
  const notice = `cancel-sale:${sale.id}`;
  /** The sync may still bring what the answer didn't tell. */
  async function confirmLater(cancellation: SaleCancellation) {
    // Without a confirmation nothing more is said, and the earlier error stands as the last word.
    if (!(await confirmCancellation(cancellation))) return;
    toast.success('Venta anulada', { id: notice });
    onClose();
  }

  // Order matters here: the known payments are fixed first, then the request is sent, and only its
  // failure decides whether to go on watching the sync.
  async function cancel({ reason, cancelReservations }: z.output<typeof schema>) {
    // `??=` keeps the first list through later attempts. Say a payment of 20 was on screen at the
    // first one, which got no answer, and the sync then brings another of 30: a retry still sends
    // only the first id, so the 30 remains recognisable as one that nobody saw.
    knownPayments.current ??= data?.paymentHistory.map(({ id }) => id);
    // `hasReservation` is checked again because the box may have been ticked before the sync
    // showed that another sale pays for the same place. The form keeps the tick after the checkbox
    // is gone, and sending it would give that place up.
    const cancellation = {
      id: sale.id,
      reason,
      cancelReservations: hasReservation && cancelReservations,
      knownPayments: knownPayments.current,
    };
    try {
      await cancelling.mutateAsync(cancellation);
    } catch (error) {
      // By toast as well, since the dialog may be closed by now.
      toast.error((error as Error).message, { id: notice, duration: 10_000 });
      // Not awaited, so that the form gets its error at once while the wait for the sync goes on
      // behind it. A failure that is certain skips this, as there is nothing left to learn.
      if ((error as ErrorDelServidor).incierto) void confirmLater(cancellation);
      // Passed on after the toast, so that the form learns of it too; swallowed here, the submit
      // would look like a success.
      throw error;
    }
    toast.success('Venta anulada', { id: notice });
  }

  return (
    <FormDialog
      form={form}
      open
      onOpenChange={onClose}
      closeWhileSaving
      isBusy={isRunning}
      title="¿Anular esta venta?"
      description={
        <>
          Venta <b>#{saleReference(sale)}</b> de <b>{customerOf(sale)}</b>, cobrada a las{' '}
          {formatTime(sale.createdAt, zone)} por <b>{formatMoney(sale.total)}</b>. Esta acción no se puede deshacer.
        </>
      }
      cancelLabel={isRunning ? 'Cerrar' : 'Cancelar'}
      submitLabel="Anular venta"
      busyLabel="Anulando…"
      variant="danger"
      disabledReason={cancelling.isPending && !isRunning && 'Espera a que termine la otra anulación.'}
      onSubmit={cancel}
    >
      <div className="col-span-full flex flex-col gap-3">
        {!sale.folio && (
          <Alert kind="warning">
            Esta venta todavía no ha terminado de subir al servidor (aún no tiene folio). Si la anulas ahora es probable
            que el servidor conteste que no la conoce: espera a que aparezca el folio. Si no aparece nunca, la subida
            quedó atascada — revisa Errores de sincronización.
          </Alert>
        )}
        <div className="text-sm text-secondary">
          <p className="font-medium text-main">Al anular:</p>
          <ul className="list-disc pl-4 [&_b]:text-main">
            <li>Los productos vuelven al inventario.</li>
            <li>
              El cobro en <b>efectivo</b> regresa al cajón. Los pagos con tarjeta o transferencia nunca entraron al
              cajón, y de una venta cobrada en varios abonos en efectivo sólo regresa el primero.
            </li>
            <li>Se liberan las cuotas de inscripción y mantenimiento que esta venta selló en el socio.</li>
            <li>
              La <b>membresía</b> que esta venta activó se da de baja: el socio deja de pasar el torniquete.
            </li>
            <li>
              El <b>casillero</b> vuelve a quedar disponible. Recupera la llave en el mostrador; su acceso al gimnasio
              no cambia.
            </li>
            {isSoldTwice && (
              <li>
                La <b>cita o la clase</b> también está en otra venta: el socio conserva su horario y su lugar.
              </li>
            )}
            {hasReservation && (
              <li>
                La <b>cita o la clase</b> que esta venta cobró{' '}
                {isReservationCancelled ? (
                  <>
                    se <b>cancela</b>, y el lugar en la clase queda libre para otro socio.
                  </>
                ) : (
                  <>
                    vuelve a quedar <b>pendiente de pago</b>: el socio conserva su horario y su lugar, y sólo vuelve a
                    deber el dinero.
                  </>
                )}
              </li>
            )}
          </ul>
        </div>
        {cashNote && <Alert>{cashNote}</Alert>}
        {error && (
          <Alert
            kind="warning"
            title="No se pudo leer lo que se vendió"
            action={<RetryButton onClick={() => void refetch()} />}
          >
            Si incluye una cita o una clase, al anular el socio conserva su lugar.
          </Alert>
        )}
        {hasReservation && (
          <div>
            <LabeledCheckbox
              checked={isReservationCancelled}
              disabled={isRunning}
              onCheckedChange={(checked) => form.setValue('cancelReservations', checked)}
              label={
                <>
                  Cancelar también la <b>reservación</b> (la cita o la clase)
                </>
              }
            />
            <p className="text-xs text-secondary">
              Sin marcar, el socio conserva su horario y su lugar en la clase; sólo vuelve a deber el dinero. Marcada,
              la reservación se cancela y el cupo queda libre para otro socio. Una cita que ya se atendió no cambia en
              ningún caso.
            </p>
          </div>
        )}
        <FormField
          control={form.control}
          name="reason"
          label="Motivo de la anulación"
          hint="Queda escrito en las notas de la venta: es el único rastro de por qué se deshizo el cobro."
        >
          {(field) => (
            <Textarea
              {...field}
              rows={2}
              maxLength={500}
              placeholder="Ej. el socio se arrepintió del producto"
              onInput={() => form.clearErrors('reason')}
            />
          )}
        </FormField>
        {isRunning && (
          <Alert className="mb-1.5">
            Anulando… Puedes cerrar esta ventana para seguir cobrando: la anulación continúa y te avisamos del
            resultado.
          </Alert>
        )}
      </div>
    </FormDialog>
  );
}
