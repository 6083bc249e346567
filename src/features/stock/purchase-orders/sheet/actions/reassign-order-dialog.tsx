/** Passes an order on to another supplier. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { LONGEST_REASON } from '@/common/rules/orders/message-limits';
import { PAGADO_DE_UN_CORTE_CERRADO } from '@/common/rules/purchase-orders/order-actions';
import { Alert } from '@/common/ui/feedback/alert';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { useProveedoresActivos } from '@/features/inventory/products/public/suppliers';
import { type PurchaseOrderView, tienePagos, tienePagosDelCajon } from '../../records/order-view';
import { useReasignarPedido } from '../../records/use-order-changes';
import { reportChange } from './report-change';

interface ReasignarPedidoDialogProps {
  pedido: PurchaseOrderView;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * An empty supplierId passes the schema. Whether a supplier is chosen is judged against the list
 * of candidates, through chosen.
 */
const schema = z.object({ supplierId: z.string(), note: z.string().trim() });

export function ReasignarPedidoDialog({ pedido, open, onOpenChange }: ReasignarPedidoDialogProps) {
  const { data: answer } = useProveedoresActivos();
  // Empty in three cases: the list is still loading, it couldn't be read, or the order's present
  // supplier is the only active one. The placeholder below tells them apart by looking at answer.
  const candidates = answer?.success ? answer.data.filter(({ id }) => id !== pedido.supplierId) : [];
  const reassigning = useReasignarPedido();
  const form = useZodForm(schema, { supplierId: '', note: '' });
  const supplierId = useWatch({ control: form.control, name: 'supplierId' });
  // Looked up on each render and not stored, so an id that is no longer among the candidates after
  // the list refreshes counts as no choice. It also supplies the name and userId that save needs.
  const chosen = candidates.find(({ id }) => id === supplierId);

  async function save({ note }: z.output<typeof schema>) {
    // Without a choice there is nothing to send. False is also what reportChange resolves to when
    // a change fails, so onSubmit gets one kind of answer for both.
    if (!chosen) return false;
    // Only the success text depends on userId; the request is the same with or without a portal.
    const portal = chosen.userId ? ': le llega a su portal' : '';
    // The schema has trimmed the note, so one of blanks is '' here and is sent as undefined.
    return reportChange(reassigning.mutateAsync({ id: pedido.id, supplierId: chosen.id, nota: note || undefined }), {
      done: `Pedido ${pedido.folioLabel} pasado a ${chosen.name}${portal}`,
      mayHaveHappened: 'el pedido sí haya cambiado de proveedor',
      failure: 'No se pudo cambiar de proveedor',
    });
  }

  // The comparison with false matters: while the list loads, answer?.success is undefined, which
  // must not read as a failure. Loading falls through to the last text, because the middle case
  // also asks for an answer.
  const placeholder =
    answer?.success === false
      ? 'No se pudieron leer los proveedores'
      : answer && candidates.length === 0
        ? 'No hay otro proveedor activo'
        : 'Elige el proveedor';
  // The button's reasons go from what the user can't solve here to what they can: first the
  // action's own, then payments, then the missing choice. Payments come earlier because picking a
  // supplier wouldn't lift that bar. The select is disabled once an answer, even a failed one,
  // leaves no candidates, but not while loading. Its onChange is taken out of the field's props
  // because SelectField reports through onValueChange.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={`Cambiar de proveedor · ${pedido.folioLabel}`}
      description="El pedido pasa al proveedor que elijas, con los mismos productos y cantidades. El anterior deja de verlo."
      submitLabel="Cambiar de proveedor"
      disabledReason={
        reassigning.reason ??
        (tienePagos(pedido)
          ? 'Tiene pagos registrados: cancélalos primero desde Gastos.'
          : !chosen && 'Elige el nuevo proveedor.')
      }
      onSubmit={save}
    >
      {tienePagosDelCajon(pedido) && (
        <Alert kind="warning" className="col-span-full mb-4">
          {PAGADO_DE_UN_CORTE_CERRADO} Después pídelo de nuevo al otro proveedor.
        </Alert>
      )}
      <FormField
        control={form.control}
        name="supplierId"
        label="Nuevo proveedor"
        mark="required"
        className="col-span-full"
      >
        {({ onChange, disabled, ...field }) => (
          <SelectField
            {...field}
            aria-label="Nuevo proveedor"
            placeholder={placeholder}
            disabled={disabled || (answer !== undefined && candidates.length === 0)}
            onValueChange={onChange}
          >
            {candidates.map(({ id, name, userId }) => (
              <SelectItem key={id} value={id}>
                {userId ? `${name} · con portal` : name}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField
        control={form.control}
        name="note"
        label="Nota para el nuevo proveedor"
        optional
        className="col-span-full"
      >
        {(field) => <Input {...field} maxLength={LONGEST_REASON} autoComplete="off" />}
      </FormField>
    </FormDialog>
  );
}
