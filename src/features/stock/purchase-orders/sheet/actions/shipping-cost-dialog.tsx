/** Sets what the supplier charges for bringing the order. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { sumMoney, toCents } from '@/common/money/cents';
import { amountFieldText, amountOrUndefined, formatMoney } from '@/common/money/money-display';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { AmountInput } from '@/features/inventory/products/public/amount-input';
import type { PurchaseOrderView } from '../../records/order-view';
import { leerCostoDeEnvio } from '../../records/shipping-cost';
import { useCambiarEnvio } from '../../records/use-order-changes';
import { reportChange } from './report-change';

interface CambiarEnvioDialogProps {
  /** One whose amounts the viewer sees. */
  pedido: PurchaseOrderView;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Null means that nothing was typed yet, which differs from '', a field the user emptied.
 */
const schema = z.object({ typed: z.string().nullable() });

export function CambiarEnvioDialog({ pedido, open, onOpenChange }: CambiarEnvioDialogProps) {
  const { folioLabel, conPortal, envioCambiado } = pedido;
  // An order without a readable shipping amount counts as 0, which also makes the title offer to
  // add a cost instead of changing one.
  const current = amountOrUndefined(pedido.envio) ?? 0;
  // Stays undefined when there is no approved total, and then passesApproved is false whatever the
  // new total.
  const approved = amountOrUndefined(pedido.approvedTotal);
  const supplier = pedido.supplierName || 'el proveedor';
  const changing = useCambiarEnvio();
  // The order's amount is deliberately not the form's initial value; text below fills it in with
  // ??, which lets an emptied field stay empty instead of jumping back to the old amount.
  const form = useZodForm(schema, { typed: null });
  // Until something is typed, the field follows the order.
  const text = useWatch({ control: form.control, name: 'typed' }) ?? amountFieldText(current);
  // Parsed on each render from the text shown, typed or not. Zero is allowed because it is how
  // shipping is removed.
  const { envio: shipping, falta: refusal } = leerCostoDeEnvio(text, { permiteCero: true });
  // A cost that the supplier set may be saved as it is, which confirms it.
  const isUnchanged = shipping !== null && toCents(shipping) === toCents(current) && !envioCambiado;
  // Null while the text gives no amount, which hides the line with the new total.
  const newTotal = shipping === null ? null : sumMoney([amountOrUndefined(pedido.productos) ?? 0, shipping]);
  // Compared in cents, so decimal fractions can't tip the result, and an equal total doesn't pass.
  // With products at 1000, shipping at 50 and 1020 approved, the new total of 1050 passes; with
  // 1050 approved it doesn't.
  const passesApproved = newTotal !== null && approved !== undefined && toCents(newTotal) > toCents(approved);
  // An empty field isn't marked as wrong; its refusal appears only as the button's reason. Any
  // other refused text shows its error at the field, and the button just says that a field needs
  // correcting.
  const isEmpty = text.trim() === '';

  // Saves shipping from the render and not the form's values: when the user confirms the
  // supplier's cost untouched, typed is still null although the field shows an amount.
  async function save() {
    if (shipping === null) return false;
    return reportChange(changing.mutateAsync({ id: pedido.id, envio: shipping }), {
      done: `Pedido ${folioLabel}: ${shipping > 0 ? `envío de ${formatMoney(shipping)}` : 'sin envío'}`,
      mayHaveHappened: 'el envío sí haya cambiado',
      failure: 'No se pudo cambiar el envío',
    });
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      title={current > 0 ? 'Cambiar el envío' : 'Agregar costo de envío'}
      description={`Lo que cobra ${supplier} por llevarlo, aparte de los productos. ${
        conPortal ? 'Lo verá en su portal y queda en la bitácora.' : 'Queda en la bitácora del pedido.'
      }`}
      submitLabel="Guardar envío"
      disabledReason={
        changing.reason ??
        (refusal ? (isEmpty ? refusal : 'Hay 1 campo por corregir') : isUnchanged && 'Es el envío que ya tiene.')
      }
      onSubmit={save}
    >
      {envioCambiado && (
        <p className="mb-2 text-secondary">
          {supplier} lo puso en {formatMoney(current)}. Lo que guardes aquí es lo que vale.
        </p>
      )}
      <FormField
        control={form.control}
        name="typed"
        label="Costo de envío"
        mark="required"
        hint="0 quita el envío."
        error={!isEmpty && refusal}
      >
        {(field) => <AmountInput {...field} value={text} placeholder="50.00" autoFocus />}
      </FormField>
      {newTotal !== null && !isUnchanged && (
        <p data-testid="total-con-el-envio" className={passesApproved ? 'text-warning' : 'text-secondary'}>
          El total queda en {formatMoney(newTotal)}
          {passesApproved
            ? `: pasa de lo aprobado (${formatMoney(approved)}), así que el pedido pedirá aceptar el nuevo total.`
            : '.'}
        </p>
      )}
    </FormDialog>
  );
}
