/** Adds an item that the branch lends, or edits one. */
import { z } from 'zod';
import { messageForUser } from '@/common/async/action-error';
import { useGymContext } from '@/common/session/use-gym-context';
import { choicesWith } from '@/common/text/codes';
import { toast } from '@/common/ui/feedback/toast';
import { Input } from '@/common/ui/fields/input';
import { NumberInput } from '@/common/ui/fields/number-input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { goOnAfterScan } from '@/common/ui/hooks/use-enter-goes-on';
import { loanItems } from '@main/powersync/tables/reception.tables';
import type { LoanItem } from '@main/powersync/tables/row-types';
import { LOAN_CONDITION_LABELS, LOAN_ITEM_TYPE_LABELS } from './public/loan-texts';
import { useCreateLoanItem, useUpdateLoanItem } from './use-loan-changes';

/**
 * Trimming comes before the length check, so a name of blanks is refused. The item type needs only
 * to be truthy and the condition is not checked at all, so a stored code without a label still
 * passes. The last rule compares two fields: a total of 3 with 4 available fails, and `path` puts
 * the message under the available quantity.
 */
const schema = z
  .object({
    name: z.string().trim().min(1, 'El nombre es requerido'),
    description: z.string().trim(),
    itemType: z.custom<LoanItem['itemType']>(Boolean, 'El tipo de artículo es requerido'),
    barcode: z.string().trim(),
    totalQuantity: z.int().min(0, 'La cantidad total debe ser mayor o igual a 0'),
    availableQuantity: z.int().min(0, 'La cantidad disponible debe ser mayor o igual a 0'),
    currentCondition: z.custom<LoanItem['currentCondition']>(),
  })
  .refine(({ totalQuantity, availableQuantity }) => availableQuantity <= totalQuantity, {
    message: 'La cantidad disponible no puede ser mayor a la cantidad total',
    path: ['availableQuantity'],
  });
type ItemValues = z.infer<typeof schema>;

/**
 * Gives the form its starting values and `save` its baseline for comparison. Null texts become
 * empty strings, as the schema accepts no null; since both sides get the same conversion, an
 * untouched empty description does not look like a change. A new item starts as equipment in good
 * condition with 0 of 0.
 */
const valuesOf = (item?: LoanItem): ItemValues => ({
  name: item?.name ?? '',
  description: item?.description ?? '',
  itemType: item?.itemType ?? 'EQUIPMENT',
  barcode: item?.barcode ?? '',
  totalQuantity: item?.totalQuantity ?? 0,
  availableQuantity: item?.availableQuantity ?? 0,
  currentCondition: item?.currentCondition ?? 'GOOD',
});

/**
 * Adapts a number field to the schema, which takes only integers: 2.7 becomes 2, and a cleared
 * field, which reports null, becomes 0.
 */
const whole = (onChange: (value: number) => void) => (value: number | null) => onChange(Math.trunc(value ?? 0));

/**
 * Whether `item` is given decides everything that differs between adding and editing: the texts,
 * the starting values and which request `save` sends.
 */
interface LoanItemFormDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The one to edit. */
  item?: LoanItem | undefined;
}

/** Mount it anew for each opening. */
export function LoanItemFormDialog({ open, onOpenChange, item }: LoanItemFormDialogProps) {
  // Derived from the row as it was handed over when the dialog opened. It has to stay that old
  // row: compared with a freshly synced one, quantities nobody typed would count as edits.
  const before = valuesOf(item);
  const form = useZodForm(schema, before);
  const { control } = form;
  const { branchId } = useGymContext();
  // Both hooks run in either mode, because React forbids calling hooks conditionally; `save` then
  // uses one of them.
  const creating = useCreateLoanItem();
  const updating = useUpdateLoanItem();

  // Runs with values the schema has already accepted and trimmed. Returns false after a failure,
  // so that the form can stay open with what was typed, and true once the server has confirmed.
  async function save(values: ItemValues) {
    try {
      // Say the form opened with 4 of 5 on the shelf, someone raises the total to 6, and a loan
      // meanwhile lowers the shelf to 3. Only `totalQuantity: 6` is sent, so the 3 survives;
      // sending all values would put the 4 back. A new item has no earlier row and sends
      // everything.
      if (item) {
        // Above all the quantities: loans made meanwhile have changed them.
        await updating.mutateAsync({ id: item.id, data: changedValues(values, before, 'name') });
      } else await creating.mutateAsync({ branchId: branchId ?? '', ...values });
    } catch (error) {
      toast.error(item ? 'No se pudo actualizar el artículo' : 'No se pudo crear el artículo', {
        description: messageForUser(error, ''),
      });
      return false;
    }
    toast.success(item ? 'Artículo actualizado correctamente' : 'Artículo creado correctamente');
    return true;
  }

  // `onChange` is taken out of the field where a control reports differently: the selects use
  // `onValueChange`, and the numbers pass through `whole` first. The length limits come from the
  // table's own column definitions, so form and table cannot drift apart.
  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title={item ? 'Editar Artículo' : 'Nuevo Artículo de Préstamo'}
      description={item ? 'Modifica la información del artículo' : 'Agrega un nuevo artículo disponible para préstamo'}
      submitLabel={item ? 'Actualizar' : 'Crear Artículo'}
      busyLabel="Guardando..."
      disabledReason={creating.reason}
      onSubmit={save}
    >
      <FormField control={control} name="name" label="Nombre *" className="col-span-2">
        {(field) => (
          <Input
            {...field}
            autoFocus
            data-no-codes
            maxLength={loanItems.columns.name.maxLength}
            placeholder="Ej: Mancuerna 10kg, Toalla mediana"
          />
        )}
      </FormField>
      <FormField control={control} name="description" label="Descripción" className="col-span-2">
        {(field) => <Textarea {...field} rows={2} placeholder="Descripción opcional del artículo" />}
      </FormField>
      <FormField control={control} name="itemType" label="Tipo de Artículo *">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Selecciona el tipo">
            {choicesWith(LOAN_ITEM_TYPE_LABELS, item?.itemType).map(([type, label]) => (
              <SelectItem key={type} value={type}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      <FormField control={control} name="barcode" label="Código de Barras">
        {(field) => (
          <Input
            {...field}
            data-codes
            maxLength={loanItems.columns.barcode.maxLength}
            placeholder="Escanea o ingresa el código"
            onKeyDown={goOnAfterScan}
          />
        )}
      </FormField>
      <FormField control={control} name="totalQuantity" label="Cantidad Total *">
        {({ onChange, ...field }) => <NumberInput {...field} onChange={whole(onChange)} fallback={0} min={0} />}
      </FormField>
      <FormField control={control} name="availableQuantity" label="Cantidad Disponible *">
        {({ onChange, ...field }) => <NumberInput {...field} onChange={whole(onChange)} fallback={0} min={0} />}
      </FormField>
      <FormField control={control} name="currentCondition" label="Condición Actual *">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Selecciona la condición">
            {choicesWith(LOAN_CONDITION_LABELS, item?.currentCondition).map(([value, label]) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
    </FormDialog>
  );
}
