/** Moves an order on by hand, for a supplier who doesn't do it in the portal. */
import { useState } from 'react';
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { hasShortYear, SHORT_YEAR_TEXT } from '@/common/days/short-years';
import { LONGEST_REASON, LONGEST_REFERENCE } from '@/common/rules/orders/message-limits';
import { BAD_DAY_TEXT } from '@/common/ui/fields/bad-text';
import { Input } from '@/common/ui/fields/input';
import { PARTIAL_DAY, PartialDayInput } from '@/common/ui/fields/partial-day-input';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { PurchaseOrderView } from '../../records/order-view';
import { useEstadoManualDelPedido } from '../../records/use-order-changes';
import { reportChange } from './report-change';

/**
 * Props are read afresh on each render for labels and the portal text, while the form's starting
 * values are taken from pedido only once.
 */
interface EstadoManualDialogProps {
  pedido: PurchaseOrderView;
  /** The state to set; the dialog is open while there is one. */
  estado: 'PREPARING' | 'SHIPPED';
  onOpenChange: (open: boolean) => void;
}

/**
 * Trimming makes a text of blanks '', which save then leaves out. The date has no check here
 * because its validity depends on today and on the date the order already had; faultOf and
 * dateError see to that.
 */
const schema = z.object({
  deliveryDate: z.string(),
  carrier: z.string().trim(),
  trackingNumber: z.string().trim(),
  note: z.string().trim(),
});

/**
 * Gives the text to show for a day, or false if it may be saved. PARTIAL_DAY is a marker and not a
 * day, so it is tested before anything compares the string. A short year gets its own text before
 * the test for past days. Days are compared as text, which follows the calendar for year-month-day
 * strings: with today '2031-03-09', '2031-03-08' is refused and '2031-03-09' passes. An empty day
 * passes, as the field is optional.
 */
function faultOf(day: string, today: DayString): string | false {
  if (day === PARTIAL_DAY) return BAD_DAY_TEXT;
  if (hasShortYear(day)) return `${SHORT_YEAR_TEXT}.`;
  return day !== '' && day < today && 'Esa fecha ya pasó.';
}

/** Mount it for each opening. */
export function EstadoManualDialog({ pedido, estado, onOpenChange }: EstadoManualDialogProps) {
  const { folioLabel, conPortal } = pedido;
  // Used both as the input's minimum and in faultOf, so the two agree on which day is the first
  // allowed.
  const today = useTodayDateString();
  const changing = useEstadoManualDelPedido();
  // What the order held on opening: a change that syncs meanwhile must not turn an untouched date into a typed one.
  const [start] = useState({
    deliveryDate: pedido.expectedDeliveryDate?.slice(0, 10) ?? '',
    carrier: pedido.carrier ?? '',
    trackingNumber: pedido.trackingNumber ?? '',
    note: '',
  });
  const form = useZodForm(schema, start);
  const deliveryDate = useWatch({ control: form.control, name: 'deliveryDate' });
  // Only a date that differs from the opening one is judged. An order whose expected day has
  // already passed can thus still be moved on without touching the date.
  const dateError = deliveryDate !== start.deliveryDate && faultOf(deliveryDate, today);
  const isShipped = estado === 'SHIPPED';

  function save(values: z.output<typeof schema>) {
    // An untouched date becomes '', the same as an emptied one, and neither puts a date in the
    // change.
    const newDate = values.deliveryDate === start.deliveryDate ? '' : values.deliveryDate;
    // Spreading '' or false adds no key, so the change holds just the status and the texts that
    // have content. Carrier and tracking number also need isShipped: for PREPARING their fields
    // aren't shown, yet the form still carries the order's old values.
    const change = {
      status: estado,
      ...(newDate && { expectedDeliveryDate: newDate }),
      ...(isShipped && values.carrier && { carrier: values.carrier }),
      ...(isShipped && values.trackingNumber && { trackingNumber: values.trackingNumber }),
      ...(values.note && { note: values.note }),
    };
    // A failed change comes back as false, with its toast already shown, and not as a rejection.
    return reportChange(changing.mutateAsync({ id: pedido.id, estado: change }), {
      done: `Pedido ${folioLabel}: ${isShipped ? 'en camino' : 'en preparación'}`,
      mayHaveHappened: 'el estado sí haya cambiado',
      failure: 'No se pudo cambiar el estado',
    });
  }

  // An empty name also takes the fallback, since || is used and not ??. It is capitalised because
  // it opens the description.
  const supplier = pedido.supplierName || 'El proveedor';
  return (
    <FormDialog
      form={form}
      open
      onOpenChange={onOpenChange}
      title={isShipped ? 'Marcar «En camino»' : 'Marcar «En preparación»'}
      description={
        conPortal
          ? `${supplier} usa el portal: normalmente lo mueve él. Úsalo si te avisó por otro medio.`
          : `${supplier} no usa el portal: su estado lo mueves tú.`
      }
      submitLabel="Guardar"
      disabledReason={changing.reason ?? dateError}
      onSubmit={save}
    >
      <FormField
        control={form.control}
        name="deliveryDate"
        label="Fecha de entrega"
        optional
        error={dateError}
        className="col-span-full"
      >
        {(field) => <PartialDayInput {...field} data-own-partial-error min={today} />}
      </FormField>
      {isShipped && (
        <>
          <FormField control={form.control} name="carrier" label="Paquetería" optional>
            {(field) => <Input {...field} maxLength={LONGEST_REFERENCE} autoComplete="off" />}
          </FormField>
          <FormField control={form.control} name="trackingNumber" label="Guía" optional>
            {(field) => <Input {...field} maxLength={LONGEST_REFERENCE} autoComplete="off" />}
          </FormField>
        </>
      )}
      <FormField control={form.control} name="note" label="Nota" optional className="col-span-full">
        {(field) => <Input {...field} maxLength={LONGEST_REASON} autoComplete="off" />}
      </FormField>
    </FormDialog>
  );
}
