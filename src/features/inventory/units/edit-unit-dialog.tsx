/*
 * Edits one unit of measure in a dialog. The row fills a form, and on saving its values are
 * compared with the starting ones for the update hook to write the difference. A failure goes
 * through showUnitFailure, which shows it and returns false for the dialog to stay open; success
 * ends in a message and true.
 */
import type { RowDialogProps } from '@/common/data-table/editable-table';
import { toast } from '@/common/ui/feedback/toast';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { UnitOfMeasure } from '@main/powersync/tables/row-types';
import { useUpdateUnitOfMeasure } from './public/units-of-measure';
import { showUnitFailure, UnitFields, unitFormSchema, type UnitFormValues } from './unit-form';

export function EditUnitDialog({ open, onOpenChange, row: unit }: RowDialogProps<UnitOfMeasure>) {
  const { name, abbreviation, description } = unit;
  // A null description becomes '', as in its field, so leaving it untouched doesn't count as a
  // change.
  const before = { name, abbreviation, description: description ?? '' };
  const form = useZodForm(unitFormSchema, before);
  const updating = useUpdateUnitOfMeasure();

  async function save(values: UnitFormValues) {
    try {
      // The unit's own id goes along, which lets the service skip this unit when it looks for a
      // repeated abbreviation.
      await updating.mutateAsync({ id: unit.id, data: changedValues(values, before, 'name', 'abbreviation') });
    } catch (error) {
      // Returning here keeps the success message below from showing after a failed update.
      return showUnitFailure(form, error, 'Error al actualizar unidad', 'No se pudo actualizar la unidad.');
    }
    // Outside the try, so the catch deals with the failures of the update alone.
    toast.success('Unidad actualizada', {
      description: `${values.name} (${values.abbreviation}) ha sido actualizada correctamente.`,
    });
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Editar Unidad de Medida"
      description="Modifica los datos de la unidad de medida."
      submitLabel="Guardar Cambios"
      busyLabel="Guardando..."
      onSubmit={save}
    >
      <UnitFields form={form} />
    </FormDialog>
  );
}
