/** Leaves the sale to be paid later, by somebody the gym knows. */
import { z } from 'zod';
import { Field } from '@/common/ui/fields/field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { ClientField } from './client-field';
import type { Checkout } from './use-checkout';

/** The client and the notes belong to the checkout, which keeps them after "Cancelar". */
const NO_OWN_FIELDS = z.object({});

/**
 * Everything shown here is read from and written to `sale`, the same checkout object that the cart
 * panel holds, so closing the dialog loses nothing. The client can be picked here but not
 * replaced: the field locks as soon as `client` is set, whether it was chosen here or earlier in
 * the cart.
 */
export function PendingSaleDialog({ sale, desglosaImpuestos }: { sale: Checkout; desglosaImpuestos: boolean }) {
  const { items, client, notes, totals, paid, isBusy, isPendingOpen, setIsPendingOpen } = sale;
  // With no fields, validation has nothing to refuse. What does hold back the submission is
  // `disabledReason`: a missing client comes first, and only with a client named does the
  // checkout's `unsettledReason` count.
  const form = useZodForm(NO_OWN_FIELDS, {});
  // The first row counts cart lines, not units: one line of three bottles reads "1 artículo(s)".
  // Each optional row is spread from an array of one pair or none, which keeps the order subtotal,
  // discount, tax. The labels also serve as React keys below, so no two may be equal.
  const rows: [string, string][] = [
    ['Productos:', `${items.length} artículo(s)`],
    ...(desglosaImpuestos ? ([['Subtotal:', cartMoney(totals.subtotalBeforeDiscount)]] as [string, string][]) : []),
    ...(totals.discount > 0 ? ([['Descuento:', `-${cartMoney(totals.discount)}`]] as [string, string][]) : []),
    ...(desglosaImpuestos ? ([['I.V.A.:', cartMoney(totals.vat)]] as [string, string][]) : []),
  ];
  // An advance changes the description, because `paid` enters the current cash cut while the
  // remainder waits. `onSubmit` resolves to false whatever the save returned; a rejection still
  // passes through to the form.
  return (
    <FormDialog
      form={form}
      open={isPendingOpen}
      onOpenChange={setIsPendingOpen}
      title="Guardar Venta"
      description={
        paid > 0
          ? `Esta venta será guardada como pendiente. El anticipo de ${cartMoney(paid)} entra en este corte de caja; el resto, en el corte en que se pague.`
          : 'Esta venta será guardada como pendiente y no será incluida en el corte de caja hasta que se marque como pagada.'
      }
      submitLabel="Guardar venta"
      busyLabel="Guardando..."
      isBusy={isBusy}
      disabledReason={client ? sale.unsettledReason : 'Falta elegir al cliente.'}
      // The checkout reports a failure, and closes the dialog once the sale is saved.
      onSubmit={() => sale.saveSaleAsPending().then(() => false)}
    >
      <Field
        label="Cliente *"
        hint={!client && 'Debe seleccionar un cliente para guardar la venta'}
        className="col-span-full"
      >
        <ClientField
          value={client}
          onChange={sale.nameDebtor}
          disabled={client !== null || isBusy}
          placeholder="Buscar usuario por nombre, email o teléfono..."
          mustBeMember={false}
        />
      </Field>
      <Field label="Notas adicionales" mark="optional" className="col-span-full">
        <Textarea
          value={notes}
          onChange={(event) => sale.setNotes(event.target.value)}
          placeholder="Ej: Cliente pagará el resto el próximo viernes..."
        />
      </Field>
      <section className="col-span-full mb-3 rounded-control bg-recessed px-3 py-2">
        <h3 className="text-sm font-medium">Resumen</h3>
        <dl className="mt-1 flex flex-col gap-0.5">
          {rows.map(([label, value]) => (
            <div key={label} className="flex justify-between text-secondary">
              <dt>{label}</dt>
              <dd className="tabular-nums">{value}</dd>
            </div>
          ))}
          <div className="flex justify-between font-semibold">
            <dt>Total:</dt>
            <dd className="tabular-nums">{cartMoney(totals.total)}</dd>
          </div>
        </dl>
      </section>
    </FormDialog>
  );
}
