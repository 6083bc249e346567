/*
 * Lets the user change an existing category in a dialog. The row is turned into form values, which
 * fill the shared category fields and later serve as the base for working out what changed. Only
 * that difference goes to the update, and its outcome is shown as a toast and reported back to the
 * form dialog.
 */
import { messageForUser } from '@/common/async/action-error';
import type { RowDialogProps } from '@/common/data-table/editable-table';
import { toast } from '@/common/ui/feedback/toast';
import { changedValues } from '@/common/ui/forms/changed-values';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { CategoryFields, type CategoryFormValues, esquemaDeCategoria } from './category-form';
import { useUpdateProductCategory } from './public/product-categories';

/**
 * The row may hold null where the schema and the inputs expect strings, so each missing text
 * becomes ''.
 */
const formValuesOf = ({ name, description, iconUrl, color, colorDark, isDiscountable }: ProductCategory) => ({
  name,
  description: description ?? '',
  iconUrl: iconUrl ?? '',
  color: color ?? '',
  colorDark: colorDark ?? '',
  isDiscountable,
});

export function EditCategoryDialog({ open, onOpenChange, row: category }: RowDialogProps<ProductCategory>) {
  const before = formValuesOf(category);
  const form = useZodForm(esquemaDeCategoria, before);
  const updating = useUpdateProductCategory();

  // Failures are caught here and turned into a toast, so the promise resolves to false instead of
  // rejecting. True is returned only after the write has succeeded.
  async function save(values: CategoryFormValues) {
    try {
      // Has to be awaited inside the try: without that, a rejected write would slip past the catch
      // and the success toast would appear anyway.
      await updating.mutateAsync({ id: category.id, data: changedValues(values, before, 'name') });
    } catch (error) {
      const description = messageForUser(error, 'No se pudo actualizar la categoría.');
      toast.error('Error al actualizar categoría', { description });
      return false;
    }
    toast.success('Categoría actualizada', {
      description: `${values.name} ha sido actualizada correctamente.`,
    });
    return true;
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      title="Editar Categoría"
      description="Modifica los datos de la categoría."
      submitLabel="Guardar Cambios"
      busyLabel="Guardando..."
      onSubmit={save}
    >
      <CategoryFields form={form} />
    </FormDialog>
  );
}
