import { messageForUser } from '@/common/async/action-error';
import { toast } from '@/common/ui/feedback/toast';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { CategoryFields, type CategoryFormValues, esquemaDeCategoria } from './category-form';
import { useUpdateProductCategory } from './public/product-categories';

interface EditCategoryDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  category: ProductCategory;
}

const formValuesOf = ({ name, description, iconUrl, color, colorDark, isDiscountable }: ProductCategory) => ({
  name,
  description: description ?? '',
  iconUrl: iconUrl ?? '',
  color: color ?? '',
  colorDark: colorDark ?? '',
  isDiscountable,
});

/** What was emptied is cleared on the server too. */
const toCategoryChanges = ({ name, isDiscountable, ...optional }: CategoryFormValues) => ({
  name,
  description: optional.description || null,
  iconUrl: optional.iconUrl || null,
  color: optional.color || null,
  colorDark: optional.colorDark || null,
  isDiscountable,
});

export function EditCategoryDialog({ open, onOpenChange, category }: EditCategoryDialogProps) {
  const form = useZodForm(esquemaDeCategoria, formValuesOf(category));
  const updating = useUpdateProductCategory();

  async function save(values: CategoryFormValues) {
    try {
      await updating.mutateAsync({ id: category.id, data: toCategoryChanges(values) });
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
