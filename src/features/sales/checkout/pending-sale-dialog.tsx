/** Leaves the sale to be paid later, by somebody the gym knows. */
import { Button } from '@/common/ui/controls/button';
import { Field } from '@/common/ui/fields/field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FORM_DIALOG_CLASS, FormDialogBody, FormDialogHeader } from '@/common/ui/forms/form-dialog';
import { Dialog, DialogContent, DialogFooter } from '@/common/ui/overlays/dialog';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { ClientField } from './client-field';
import type { Checkout } from './use-checkout';

export function PendingSaleDialog({ sale, desglosaImpuestos }: { sale: Checkout; desglosaImpuestos: boolean }) {
  const { items, client, notes, totals, isBusy, isPendingOpen, setIsPendingOpen } = sale;
  const rows: [string, string][] = [
    ['Productos:', `${items.length} artículo(s)`],
    ...(desglosaImpuestos ? ([['Subtotal:', cartMoney(totals.subtotalBeforeDiscount)]] as [string, string][]) : []),
    ...(totals.discount > 0 ? ([['Descuento:', `-${cartMoney(totals.discount)}`]] as [string, string][]) : []),
    ...(desglosaImpuestos ? ([['I.V.A.:', cartMoney(totals.vat)]] as [string, string][]) : []),
  ];
  return (
    <Dialog open={isPendingOpen} onOpenChange={(open) => isBusy || setIsPendingOpen(open)}>
      <DialogContent className={FORM_DIALOG_CLASS}>
        <FormDialogHeader
          title="Guardar Venta"
          description="Esta venta será guardada como pendiente y no será incluida en el corte de caja hasta que se marque como pagada."
        />
        <FormDialogBody>
          <Field
            label="Cliente *"
            error={client ? undefined : 'Debe seleccionar un cliente para guardar la venta'}
            className="col-span-full"
          >
            <ClientField
              value={client}
              onChange={sale.handleClientChange}
              disabled={client !== null || isBusy}
              placeholder="Buscar usuario por nombre, email o teléfono..."
              mustBeMember={false}
            />
          </Field>
          <Field label="Notas adicionales" className="col-span-full">
            <Textarea
              value={notes}
              disabled={isBusy}
              onChange={(event) => sale.setNotes(event.target.value)}
              placeholder="Ej: Cliente pagará el resto el próximo viernes..."
            />
          </Field>
          <section className="col-span-full rounded-control bg-recessed px-3 py-2">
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
        </FormDialogBody>
        <DialogFooter>
          <Button variant="neutral" size="large" disabled={isBusy} onClick={() => setIsPendingOpen(false)}>
            Cancelar
          </Button>
          <Button size="large" disabled={!client} isLoading={isBusy} onClick={() => void sale.saveSaleAsPending()}>
            {isBusy ? 'Guardando...' : 'Guardar venta'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
