/** The dialog in which the platform's administrator adds a unit of measure. */
import { toast } from '@/common/ui/feedback/toast';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { showUnitFailure, UnitFields, unitFormSchema, type UnitFormValues } from '../unit-form';
import { useCreateUnitOfMeasure } from './units-of-measure';

interface AddUnitDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Fields, schema and the handling of failures are shared with the edit dialog; what differs is the
 * empty start and the active state.
 */
export function AddUnitDialog({ open, onOpenChange }: AddUnitDialogProps) {
  const form = useZodForm(unitFormSchema, { name: '', abbreviation: '', description: '' });
  const creating = useCreateUnitOfMeasure();

  async function save({ name, abbreviation, description }: UnitFormValues) {
    try {
      // The schema has trimmed the description, so one of spaces alone arrives as '' and is passed
      // as undefined, which the service stores as null. The form has no field for the active
      // state, so it is set here.
      await creating.mutateAsync({ name, abbreviation, description: description || undefined, isActive: true });
    } catch (error) {
      // A repeated abbreviation is shown at its field, and other failures as a message with this
      // title. The returned false keeps the dialog open with what was typed.
      return showUnitFailure(form, error, 'Error al agregar unidad', 'No se pudo agregar la unidad');
    }
    toast.success('Unidad agregada', { description: `La unidad ${name} (${abbreviation}) ha sido agregada.` });
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Agregar Unidad de Medida"
      description="Crea una nueva unidad de medida para tus productos."
      submitLabel="Guardar Unidad"
      busyLabel="Guardando..."
      onSubmit={save}
    >
      <UnitFields form={form} />
    </FormDialog>
  );
}
