/** Asks before a sale is undone, and says what that moves. The server does it; the request outlives the dialog. */
import { useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { timeOfDayInZone } from '@/common/days/clock-times';
import { formatMoney } from '@/common/money/money-display';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { Textarea } from '@/common/ui/fields/textarea';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import { saleReference } from '@/features/sales/records/public/sale-texts';
import { useCancelSale } from '@/features/sales/records/public/use-cancel-sale';
import { type SaleListEntry, useSaleDetail } from '@/features/sales/records/public/use-sales';
import { cancelSaleErrorMessage } from './cancel-sale-error';
import { customerOf } from './find-sales';

const MIN_REASON_LENGTH = 5;
const RESERVATIONS: readonly string[] = ['APPOINTMENT', 'CLASS_ENROLLMENT'];

/** Stays mounted; the dialog is open while there is a `sale`. */
export function CancelSaleDialog({ sale, onClose }: { sale: SaleListEntry | null; onClose: () => void }) {
  const [running, setRunning] = useState<string | null>(null);
  const { mutateAsync } = useCancelSale();
  const shown = useLatestRef(sale);

  async function cancel(id: string, reason: string, cancelReservations: boolean): Promise<string | null> {
    setRunning(id);
    try {
      await mutateAsync({ id, reason, cancelReservations });
      toast.success('Venta anulada');
      // Meanwhile another sale may have been chosen.
      if (shown.current?.id === id) onClose();
      return null;
    } catch (error) {
      const message = cancelSaleErrorMessage(error);
      toast.error(message, { duration: 10_000 });
      return message;
    } finally {
      setRunning(null);
    }
  }

  return sale && <Confirmation key={sale.id} sale={sale} running={running} cancel={cancel} onClose={onClose} />;
}

interface ConfirmationProps {
  sale: SaleListEntry;
  /** The sale that is being cancelled now, this one or another. */
  running: string | null;
  /** Answers what went wrong. */
  cancel: (id: string, reason: string, cancelReservations: boolean) => Promise<string | null>;
  onClose: () => void;
}

function Confirmation({ sale, running, cancel, onClose }: ConfirmationProps) {
  const zone = useGymTimeZone();
  const { data } = useSaleDetail(sale.id);
  const [reason, setReason] = useState('');
  const [reasonError, setReasonError] = useState('');
  const [failure, setFailure] = useState<string | null>(null);
  const [isReservationCancelled, setReservationCancelled] = useState(false);
  const isRunning = running === sale.id;
  const hasReservation = Boolean(data?.saleDetails.some(({ itemType }) => RESERVATIONS.includes(itemType)));

  async function confirm() {
    const text = reason.trim();
    if (text.length < MIN_REASON_LENGTH) {
      setReasonError(`Escribe por qué anulas la venta (mínimo ${MIN_REASON_LENGTH} caracteres).`);
      return;
    }
    setFailure(null);
    setFailure(await cancel(sale.id, text, hasReservation && isReservationCancelled));
  }

  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title="¿Anular esta venta?"
      description={
        <>
          Venta <b>#{saleReference(sale)}</b> de <b>{customerOf(sale)}</b>, cobrada a las{' '}
          {timeOfDayInZone(Date.parse(sale.createdAt), zone)} por <b>{formatMoney(sale.total)}</b>. Esta acción no se
          puede deshacer.
        </>
      }
      cancelLabel={isRunning ? 'Cerrar' : 'Cancelar'}
      actionLabel={isRunning ? 'Anulando…' : 'Anular venta'}
      variant="danger"
      disabledReason={running !== null && 'Hay una anulación en curso.'}
      onConfirm={(event) => {
        event.preventDefault();
        void confirm();
      }}
    >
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
            El cobro en <b>efectivo</b> regresa al cajón. Los pagos con tarjeta o transferencia nunca entraron al cajón,
            y de una venta cobrada en varios abonos en efectivo sólo regresa el primero.
          </li>
          <li>Se liberan las cuotas de inscripción y mantenimiento que esta venta selló en el socio.</li>
          <li>
            La <b>membresía</b> que esta venta activó se da de baja: el socio deja de pasar el torniquete.
          </li>
          <li>
            El <b>casillero</b> vuelve a quedar disponible. Recupera la llave en el mostrador; su acceso al gimnasio no
            cambia.
          </li>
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
      {hasReservation && (
        <div>
          <LabeledCheckbox
            checked={isReservationCancelled}
            onCheckedChange={setReservationCancelled}
            label={
              <>
                Cancelar también la <b>reservación</b> (la cita o la clase)
              </>
            }
          />
          <p className="text-xs text-secondary">
            Sin marcar, el socio conserva su horario y su lugar en la clase; sólo vuelve a deber el dinero. Marcada, la
            reservación se cancela y el cupo queda libre para otro socio. Una cita que ya se atendió no cambia en ningún
            caso.
          </p>
        </div>
      )}
      <Field
        label="Motivo de la anulación"
        error={reasonError}
        hint="Queda escrito en las notas de la venta: es el único rastro de por qué se deshizo el cobro."
      >
        <Textarea
          rows={2}
          maxLength={500}
          placeholder="Ej. el socio se arrepintió del producto"
          value={reason}
          onChange={(event) => {
            setReason(event.target.value);
            setReasonError('');
          }}
        />
      </Field>
      {isRunning && (
        <Alert>
          Anulando… Puedes cerrar esta ventana para seguir cobrando: la anulación continúa y te avisamos del resultado.
        </Alert>
      )}
      {failure && <Alert kind="danger">{failure}</Alert>}
    </ConfirmDialog>
  );
}
