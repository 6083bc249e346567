/** The gym's review of work that a technician has finished, and how it is paid. */
import { useState } from 'react';
import { z } from 'zod';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { fromCents, pesosOrNull, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { LONGEST_MESSAGE } from '@/common/rules/orders/message-limits';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { ErrorDelPortal, useConfirmarOrden } from '../maintenance-portal';
import { FotosDeOrden } from '../orders/photos/stored-photos';
import { AYUDA_DE_TEXTO_LIBRE, fechaHoraRelativa } from '../orders/records/order-texts';
import { AgreedAndReported } from '../orders/review/agreed-and-reported';
import { reviewedReason, tellIfReviewed } from '../orders/review/already-reviewed';
import { AmountToPay, FormaDePagoDeMantenimiento } from '../orders/review/payment-picker';
import { cuerpoDeConfirmacion, type FormaDePago, type LugarDePago } from '../orders/review/payment-rules';
import { requireSent, useWorkPayment } from '../orders/review/use-work-payment';
import { diferenciaDeCosto } from './maintenance-costs';
import { type MaintenanceOrderView, useOrderAttachments, useOrderEvents } from './orders';

/**
 * `desde` says where the dialog is opened from. It picks the texts and is handed to the payment
 * rules, and 'recepcion' also shows what the technician did. When absent it counts as
 * 'mantenimiento'.
 */
interface ConfirmOrderDialogProps {
  order: MaintenanceOrderView;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  desde?: LugarDePago;
  /** Offers to send the work back. */
  onNoQuedoBien?: () => void;
}

/**
 * Wording for each place, with a submit label for each way to pay. `NONE` also serves while no way
 * has been chosen.
 */
const TEXTOS_DE_CONFIRMACION = {
  mantenimiento: {
    title: 'Confirmar la orden',
    reported: 'Reportó el técnico',
    amount: 'Costo final',
    copy: 'Usar lo reportado',
    notePlaceholder: 'Por ejemplo, por qué se paga lo reportado',
    submit: { CASH: 'Confirmar y pagar', PENDING: 'Confirmar y registrar gasto', NONE: 'Confirmar' },
  },
  recepcion: {
    title: 'Revisar y pagar el trabajo',
    reported: 'Cobra el técnico',
    amount: 'Se paga',
    copy: 'Usar lo que cobra',
    notePlaceholder: 'Por ejemplo, a quién se le entregó el dinero',
    submit: { CASH: 'Pagar', PENDING: 'Registrar gasto pendiente', NONE: 'Confirmar' },
  },
};

/**
 * Only the note belongs to the form. Amount and way to pay live in `useWorkPayment`, because they
 * depend on costs that arrive later.
 */
const schema = z.object({ note: z.string() });

/** Each opening starts anew, with the id of an expense of its own. */
export function ConfirmOrderDialog({ open, ...props }: ConfirmOrderDialogProps) {
  // Counts the openings, and the count is the form's key. Closed at first, it is 0 and nothing is
  // mounted; opening makes it 1; closing adds `Number(false)`, so the same form stays mounted with
  // `open` false; the next opening makes it 2 and mounts a new one.
  const [opening, setOpening] = useState({ open, count: 0 });
  // Setting state during render is allowed here only because of the condition: once `opening.open`
  // equals `open` it stops. Without it the render would loop.
  if (opening.open !== open) setOpening({ open, count: opening.count + Number(open) });
  // `|| open` covers a dialog that is already open when first mounted, while the count is still 0.
  return (opening.count > 0 || open) && <ConfirmForm key={opening.count} open={open} {...props} />;
}

/**
 * Drops null and empty parts, so no separator is left dangling: 'Caminadora', null and 'Ramiro'
 * give 'Caminadora · Ramiro'.
 */
const joined = (...parts: (string | null)[]) => parts.filter(Boolean).join(' · ');

const SUCCESS: Record<FormaDePago, (paid: string) => string> = {
  CASH: (paid) => `Pagado: salieron ${paid} del cajón`,
  PENDING: () => 'Orden confirmada; el gasto queda pendiente de aprobación',
  NONE: () => 'Orden confirmada',
};

function ConfirmForm({ order, open, onOpenChange, desde = 'mantenimiento', onNoQuedoBien }: ConfirmOrderDialogProps) {
  const texts = TEXTOS_DE_CONFIRMACION[desde];
  // Made once per mounted form, by the initializer, so re-renders don't change it. A plain
  // `crypto.randomUUID()` in the body would give a different expense id on each render.
  const [expenseId] = useState(() => crypto.randomUUID());
  const confirming = useConfirmarOrden();
  const payment = useWorkPayment(order, desde, open);
  const { forma, costs, cents, cajon } = payment;
  const form = useZodForm(schema, { note: '' });
  const { isBusy } = form;
  // Somebody else may have reviewed it since. One's own confirmation may arrive by sync before its answer does.
  const settled = !isBusy && reviewedReason(order);
  // Formatted even when there is no amount, as zero. The submit label therefore adds it only for
  // cash with an amount above nothing, and the toast uses it only for `CASH`.
  const paid = formatMoney(cents === null ? 0 : fromCents(cents));

  // Returns true only after the server has confirmed. `requireSent` is awaited before the body is
  // built and stands outside the `try`: if it throws, no confirmation has gone out, so the dialog
  // isn't closed here and no uncertain payment is noted.
  async function send({ note }: z.output<typeof schema>) {
    if (!forma) return false;
    await requireSent([order.id], forma);
    const { sessionId } = cajon;
    const body = cuerpoDeConfirmacion({ forma, importe: cents, sessionId, expenseId, nota: note });
    try {
      await confirming.mutateAsync({ id: order.id, ...body });
    } catch (error) {
      // An uncertain error means that the confirmation may have gone through, so the payment is
      // told before the dialog closes. The other errors skip this step, but they too close the
      // dialog and return false.
      if (error instanceof ErrorDelPortal && error.incierto) payment.noteUnanswered();
      tellIfReviewed(error);
      onOpenChange(false);
      return false;
    }
    toast.success(SUCCESS[forma](paid));
    return true;
  }

  const equipment = order.equipmentName ?? 'Equipo';
  // When this is exactly 0, the button that copies the reported amount is left out, as it would do
  // the same as the one for the agreed amount. Other results, null included, keep it.
  const difference = costs && diferenciaDeCosto(costs);
  // Costs can be loaded and still hold neither amount; the comparison is then not shown.
  const hasCosts = costs && (costs.acordado !== null || costs.reportado !== null);
  // `disabledReason` takes the first reason that applies: the order is already settled, then the
  // confirmation itself, then the payment. With no way to pay available, a text on the permissions
  // needed replaces the picker.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={texts.title}
      description={
        desde === 'recepcion'
          ? joined(equipment, order.equipmentLocation, order.providerName)
          : `${equipment} · lo terminó ${order.providerName ?? 'el técnico'}`
      }
      submitLabel={`${texts.submit[forma ?? 'NONE']}${forma === 'CASH' && cents ? ` ${paid}` : ''}`}
      disabledReason={settled || confirming.reason || payment.bloqueo}
      otherActions={
        onNoQuedoBien && (
          <Button variant="warning" outline disabled={isBusy} onClick={onNoQuedoBien}>
            No quedó bien
          </Button>
        )
      }
      onSubmit={send}
    >
      <div className="col-span-full flex flex-col gap-3">
        {desde === 'recepcion' && <WorkDone order={order} />}
        {payment.isAsking && (
          <p role="status" className="text-sm text-secondary">
            Consultando lo acordado y lo que cobra el técnico…
          </p>
        )}
        {payment.costsError && <Alert kind="danger">{payment.costsError.message}</Alert>}
        {hasCosts && (
          <AgreedAndReported
            costs={costs}
            agreedLabel="Acordado al solicitar"
            reportedLabel={texts.reported}
            note={order.reportedNote}
          />
        )}
        {payment.showsAmount && (
          <div className="flex flex-wrap items-center gap-x-3">
            <Field label={texts.amount} mark="required" optional={forma === 'NONE'} className="w-44">
              <AmountToPay value={payment.cents} onChange={payment.setCents} disabled={isBusy} />
            </Field>
            <div className="flex flex-col items-start">
              {costs && costs.acordado !== null && (
                <Button text size="small" disabled={isBusy} onClick={() => payment.setCents(toCents(costs.acordado!))}>
                  Usar lo acordado
                </Button>
              )}
              {costs && costs.reportado !== null && difference !== 0 && (
                <Button text size="small" disabled={isBusy} onClick={() => payment.setCents(toCents(costs.reportado!))}>
                  {texts.copy} ({formatMoney(costs.reportado)})
                </Button>
              )}
            </div>
          </div>
        )}
        {payment.formas.length === 0 ? (
          <p className="text-sm text-secondary">
            Registrar o pagar el gasto requiere permiso de gastos; confirmar sin gasto, permiso para editar
            mantenimiento.
          </p>
        ) : (
          <FormaDePagoDeMantenimiento
            formas={payment.formas}
            valor={forma}
            onCambio={payment.setForma}
            cajon={cajon}
            efectivo={payment.efectivo}
            importe={pesosOrNull(cents)}
            disabled={isBusy}
          />
        )}
        <FormField control={form.control} name="note" label="Nota" optional hint={AYUDA_DE_TEXTO_LIBRE}>
          {(field) => <Textarea {...field} rows={2} maxLength={LONGEST_MESSAGE} placeholder={texts.notePlaceholder} />}
        </FormField>
      </div>
    </FormDialog>
  );
}

/** For the reception, which has no sheet of the order beside it. */
function WorkDone({ order }: { order: MaintenanceOrderView }) {
  // Events and attachments are read separately, and either may still be undefined on a render. The
  // optional chaining below turns that into no photos instead of an error.
  const events = useOrderEvents(order.id).data;
  const attachments = useOrderAttachments(order.id).data;
  const today = useTodayDateString();
  const zone = useGymTimeZone();
  // The last completion by a technician counts. If work was finished, sent back and finished
  // again, the photos are those of the second time; a completion recorded by another kind of actor
  // is passed over.
  const completion = events?.findLast(({ kind, actorKind }) => kind === 'COMPLETED' && actorKind === 'PROVIDER');
  // `completion &&` must come first, since `completion.id` would throw while there is none.
  const photos = attachments?.filter(({ eventId }) => completion && eventId === completion.id) ?? [];
  // If this comes back empty, the sentence about when the work ended is dropped and only the
  // reminder remains.
  const finished = fechaHoraRelativa(order.completedAt, today, zone);
  return (
    <section aria-label="Lo que hizo el técnico" className="flex flex-col gap-1.5">
      <h3 className="text-sm font-medium">Lo que hizo el técnico</h3>
      <p className="wrap-anywhere whitespace-pre-wrap">
        {order.resolutionNotes ? `«${order.resolutionNotes}»` : 'No dejó notas.'}
      </p>
      <FotosDeOrden r2Keys={photos.map(({ r2Key }) => r2Key)} />
      <p className="text-sm text-secondary">
        {finished && `Terminó ${finished}. `}Revisa que el equipo funcione antes de pagar.
      </p>
    </section>
  );
}
