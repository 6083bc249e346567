/** One invoice for several orders: closes those that are open, confirms those that the technician has finished. */
import { useState } from 'react';
import { z } from 'zod';
import { fromCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { conceptoDelGasto, isOpenOrder } from '@/common/rules/orders/maintenance-orders';
import { LONGEST_MESSAGE } from '@/common/rules/orders/message-limits';
import { countOf } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import { Field } from '@/common/ui/fields/field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { estadoDelEfectivo, useEfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import { ErrorDelPortal, useFacturarOrdenes, useOrdersCobro } from '../../maintenance-portal';
import { type EstadoDelCobro, parDeCostos, totalDeCobros } from '../../public/maintenance-costs';
import { type MaintenanceOrderView, useMaintenanceOrders } from '../../public/orders';
import { esperaRevisionSinGasto } from '../records/order-states';
import { AYUDA_DE_TEXTO_LIBRE } from '../records/order-texts';
import { AmountToPay, FormaDePagoDeMantenimiento } from '../review/payment-picker';
import { bloqueoDelPago, type FormaDePago, formaDePagoInicial, formasDePagoPermitidas } from '../review/payment-rules';
import { useSuggestedAmount } from '../review/use-suggested-amount';
import { requireSent, useDerechosDePago } from '../review/use-work-payment';

interface BatchInvoiceDialogProps {
  /** As they were when they were chosen. Mount it anew for each choice: the invoice then gets an id of its own. */
  orders: readonly MaintenanceOrderView[];
  /**
   * Also switches the reads of agreed costs and of open orders, so a closed dialog enables
   * neither.
   */
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Only the notes live in the form. Amount and form of payment have their own state, so the schema
 * can't reject them: `blocked` and the first check in `send` do.
 */
const schema = z.object({ notes: z.string() });

const NONE_LEFT = 'Ninguna de las órdenes elegidas sigue abierta ni espera revisión.';

/** What each order costs: from the replica, or from the server where the viewer's replica doesn't hold it. */
function useAgreedTotal(orders: readonly MaintenanceOrderView[], enabled: boolean) {
  // Orders without a pair of costs at hand. The order of these ids matters, because the answers
  // are read back by position.
  const hidden = orders.filter((order) => !parDeCostos(order)).map(({ id }) => id);
  const asked = useOrdersCobro(hidden, enabled);
  const cobroOf = (order: MaintenanceOrderView): EstadoDelCobro => {
    const own = parDeCostos(order);
    if (own) return { estado: 'listo', cobro: own };
    // The answer at an index belongs to the id at that index in `hidden`. The `!` holds because
    // this line is reached only when `parDeCostos` gave nothing, the same test that put the order
    // in `hidden`.
    const { data, error } = asked[hidden.indexOf(order.id)]!;
    // Data is looked at before the error, so a figure that has already arrived stays in use even
    // if an error stands beside it.
    if (data) return { estado: 'listo', cobro: data };
    return error ? { estado: 'error', mensaje: error.message } : { estado: 'consultando' };
  };
  // An order that is no longer open counts as one to confirm. This relies on the caller passing
  // only open orders and those that await review.
  return totalDeCobros(orders.map((order) => ({ cobro: cobroOf(order), porConfirmar: !isOpenOrder(order) })));
}

function successText(closed: number, confirmed: number, paid: string | null): string {
  const counts = [
    closed > 0 && countOf(closed, 'cerrada', 'cerradas'),
    confirmed > 0 && countOf(confirmed, 'confirmada', 'confirmadas'),
  ];
  // A count of zero leaves `false` in the list and drops out here. With 2 closed and 1 confirmed
  // both parts are joined by «y»; with 0 confirmed only the closed ones are named.
  const list = counts.filter(Boolean).join(' y ');
  return paid ? `${list}; salieron ${paid} del cajón` : `${list}, con un solo gasto pendiente de aprobación`;
}

export function BatchInvoiceDialog({ orders, open, onOpenChange }: BatchInvoiceDialogProps) {
  // An order that is neither open nor awaiting review falls into neither list and so leaves the
  // batch. If that happens to all of them, the batch is empty and NONE_LEFT blocks the dialog.
  const toClose = orders.filter(isOpenOrder);
  const toConfirm = orders.filter(esperaRevisionSinGasto);
  const batch = [...toClose, ...toConfirm];
  // Another desk may send finished work back meanwhile. The server would close and pay it like any open order.
  const openNow = new Set(
    useMaintenanceOrders({ enabled: open })
      .data?.filter(isOpenOrder)
      .map(({ id }) => id),
  );
  // Compares the orders as they were chosen with the live read: one that was to be confirmed but
  // is open now has been reopened. Until the live read has data the set is empty and nothing
  // counts as reopened.
  const reopened = toConfirm.find(({ id }) => openNow.has(id));
  // Made once per mount, so a second attempt from the same dialog carries the same id as the
  // first. An id made inside `send` would turn each retry into a different expense.
  const [expenseId] = useState(() => crypto.randomUUID());
  const billing = useFacturarOrdenes();
  const form = useZodForm(schema, { notes: '' });
  const { isBusy } = form;

  const total = useAgreedTotal(batch, open);
  // The suggestion stays null until the costs of the whole batch are known, so a partial sum is
  // never offered as the invoice's total.
  const [cents, setCents] = useSuggestedAmount(total.estado === 'listo' ? total.total : null);
  // Zero cents and an empty field both become null, so every later check for null also covers an
  // invoice of zero.
  const amount = cents ? fromCents(cents) : null;
  const paid = amount === null ? '' : formatMoney(amount);

  const cajon = useEfectivoDelCajon();
  const efectivo = estadoDelEfectivo(cajon, amount);
  // The right to close without an expense is switched off here whatever the user holds, because a
  // batch exists to tie its orders to one expense.
  const formas = formasDePagoPermitidas(
    { ...useDerechosDePago('mantenimiento'), puedeSinGasto: false },
    'mantenimiento',
  );
  // Null means that the user hasn't chosen. The initial form is then derived on every render and
  // can still change with the amount and the drawer.
  const [choice, setChoice] = useState<FormaDePago | null>(null);
  // A choice counts only while it is among the permitted forms. If the rights change while the
  // dialog is open, it falls back to the initial one.
  const forma = choice !== null && formas.includes(choice) ? choice : formaDePagoInicial(formas, 'PENDING', efectivo);
  // The drawer may already lack this very amount.
  const [isUnanswered, setUnanswered] = useState(false);
  // Holds only after a send whose outcome is unknown. If that send did take the cash, the drawer
  // now looks short because of it, and blocking would prevent repeating the request with the same
  // expense id.
  const isDrawerShort = efectivo.estado === 'no-alcanza' && isUnanswered;
  // The first reason that applies is the one shown: an empty batch, a reopened order, what the
  // mutation itself reports, and last the payment. Only the payment's reason is lifted when an
  // unanswered send may explain the short drawer.
  const blocked =
    (batch.length === 0 && NONE_LEFT) ||
    (reopened && `«${reopened.equipmentName ?? 'Equipo'}» se reabrió: elige de nuevo las órdenes.`) ||
    billing.reason ||
    (isDrawerShort ? null : bloqueoDelPago(forma, amount, efectivo));

  // Gives true only once the server has answered with success. It gives false when there is
  // nothing valid to send or the invoice was already registered, and throws for the other
  // failures.
  async function send({ notes }: z.output<typeof schema>) {
    if (amount === null || forma === null || forma === 'NONE') return false;
    const orderIds = batch.map(({ id }) => id);
    // Has to finish before the billing request. It stands outside the `try`, so if it fails
    // nothing is billed and its error reaches the form without touching `isUnanswered`.
    await requireSent(orderIds, forma);
    // The session goes along only for cash and only when the drawer has one. Notes made of blanks
    // are left out instead of being sent as an empty text.
    const body = {
      orderIds,
      amount,
      payment: forma,
      expenseId,
      ...(forma === 'CASH' && cajon.sessionId && { sessionId: cajon.sessionId }),
      ...(notes.trim() && { notes: notes.trim() }),
    };
    try {
      const { cerradas, confirmadas } = await billing.mutateAsync(body);
      // The counts come from the server's answer, not from the two local lists, so the message
      // tells what was really closed and confirmed.
      toast.success(successText(cerradas.length, confirmadas.length, forma === 'CASH' ? paid : null));
      return true;
    } catch (error) {
      if (!(error instanceof ErrorDelPortal)) throw error;
      // Set before the error is thrown again, so that the next attempt from this dialog isn't held
      // back by a drawer that this attempt may have emptied.
      if (error.incierto) setUnanswered(true);
      // Only this code is settled here: the invoice exists, so the dialog warns and closes itself.
      // Any other error goes on to the form.
      if (error.code !== 'FACTURA_YA_REGISTRADA') throw error;
      toast.warning(error.message, { duration: 15_000 });
      onOpenChange(false);
      return false;
    }
  }

  const verb = [toClose.length > 0 && 'Cerrar', toConfirm.length > 0 && 'Confirmar'].filter(Boolean).join(' y ');
  // Both verbs start with a capital, so «Cerrar y Confirmar» becomes «Cerrar y confirmar». With an
  // empty batch there is no verb and «Cerrar» stands in.
  const doing = verb.replace(' y C', ' y c') || 'Cerrar';
  // With 2 to close and 1 to confirm this reads «Cerrar y confirmar 3 órdenes», with a single open
  // one «Cerrar 1 orden». An empty batch leaves the number out.
  const submitLabel = `${doing}${batch.length > 0 ? ` ${batch.length}` : ''} ${batch.length === 1 ? 'orden' : 'órdenes'}`;
  // Used only for the preview at the foot of the dialog. It is not part of the request, so
  // changing it here changes what the user reads and not what is sent.
  const concept = conceptoDelGasto(batch.map(({ equipmentName }) => equipmentName ?? 'Equipo'));
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={`${doing} con una factura`}
      description="Se asentará un solo gasto por el total, ligado a todas las órdenes elegidas."
      submitLabel={forma === 'CASH' && amount ? `${submitLabel} y pagar ${paid}` : submitLabel}
      disabledReason={blocked}
      onSubmit={send}
    >
      <div className="col-span-full flex flex-col gap-3">
        <OrderList
          heading={toClose.length === 1 ? 'Se cerrará esta orden' : `Se cerrarán estas ${toClose.length} órdenes`}
          orders={toClose}
          textOf={({ problemComment }) => problemComment}
          note={portalNote(toClose)}
        />
        <OrderList
          heading={
            toConfirm.length === 1
              ? 'Se confirmará esta orden que terminó el técnico'
              : `Se confirmarán estas ${toConfirm.length} órdenes que terminó el técnico`
          }
          orders={toConfirm}
          textOf={({ resolutionNotes }) => resolutionNotes}
          note="Conservan la fecha y las notas del técnico; sólo quedan revisadas y ligadas a esta factura."
        />
        <Field label="Total de la factura" mark="required" hint={totalHint(total, toConfirm.length > 0)}>
          <AmountToPay value={cents} onChange={setCents} disabled={isBusy} placeholder="4500.00" className="w-44" />
        </Field>
        {batch.length > 1 && (
          <p className="-mt-3 text-xs text-secondary">
            El total NO se reparte entre los equipos: repartirlo pondría en el historial de cada máquina una cifra que
            nadie pagó por ella. Cada orden queda ligada a esta factura.
          </p>
        )}
        <FormaDePagoDeMantenimiento
          formas={formas}
          valor={forma}
          onCambio={setChoice}
          cajon={cajon}
          efectivo={efectivo}
          importe={amount}
          disabled={isBusy}
        />
        <FormField
          control={form.control}
          name="notes"
          label={toClose.length > 0 ? '¿Qué se hizo?' : 'Nota del gasto'}
          hint={AYUDA_DE_TEXTO_LIBRE}
        >
          {(field) => (
            <Textarea
              {...field}
              rows={2}
              maxLength={LONGEST_MESSAGE}
              placeholder="Servicio preventivo general del área de cardio"
            />
          )}
        </FormField>
        {batch.length > 0 && amount !== null && forma !== null && (
          <p className="text-sm text-secondary">
            Se creará el gasto «{concept}» por {paid},{' '}
            {forma === 'CASH' ? 'pagado en efectivo de la caja.' : 'pendiente de aprobación.'}
          </p>
        )}
      </div>
    </FormDialog>
  );
}

/**
 * Follows the states of the sum: still asking, failed, nothing agreed, or a figure to check
 * against the invoice.
 */
function totalHint(total: ReturnType<typeof totalDeCobros>, hasReported: boolean): string | undefined {
  if (total.estado === 'consultando') return 'Consultando lo acordado de las órdenes…';
  // A failure here doesn't block the dialog, since `blocked` never looks at this total. The user
  // can still type the amount by hand.
  if (total.estado === 'error')
    return `No se pudo saber lo acordado de todas las órdenes (${total.mensaje}). Captura el total de la factura.`;
  if (total.total === null) return undefined;
  const what = hasReported ? 'Acordado y reportado por el técnico' : 'Estimado al solicitar';
  return `${what}: ${formatMoney(total.total)}. Confírmalo con la factura.`;
}

/**
 * An order counts when its technician has a user. With none the result is null, and the list then
 * shows no note.
 */
function portalNote(orders: readonly MaintenanceOrderView[]): string | null {
  const count = orders.filter(({ providerUserId }) => providerUserId !== null).length;
  if (count === 0) return null;
  return count === 1
    ? 'Una de estas órdenes es de un técnico con portal: la verá cerrada por el gimnasio y ya no podrá terminarla él.'
    : `${count} de estas órdenes son de un técnico con portal: las verá cerradas por el gimnasio y ya no podrá terminarlas él.`;
}

interface OrderListProps {
  heading: string;
  orders: readonly MaintenanceOrderView[];
  /**
   * Lets the two lists share one component: orders to close show the reported problem, those to
   * confirm show the technician's notes. An empty text is dropped along with its dash.
   */
  textOf: (order: MaintenanceOrderView) => string | null;
  note: string | null;
}

/**
 * An empty list renders nothing, heading and note included, so the caller can place both lists
 * without checking which one has orders.
 */
const OrderList = ({ heading, orders, textOf, note }: OrderListProps) =>
  orders.length > 0 && (
    <section aria-label={heading} className="flex flex-col gap-1">
      <h3 className="text-sm font-medium">{heading}</h3>
      <ul className="max-h-32 overflow-y-auto rounded-control bg-recessed px-3 py-2 text-sm">
        {orders.map((order) => (
          <li key={order.id} className="truncate">
            {[order.equipmentName ?? 'Equipo', textOf(order)].filter(Boolean).join(' — ')}
          </li>
        ))}
      </ul>
      {note && <p className="text-xs text-secondary">{note}</p>}
    </section>
  );
