/** Chooses the category of a product. */
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import { CategoryIcon } from '@/features/inventory/categories/public/category-icon';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import type { ProductFormControl } from './product-form-control';

/**
 * Narrow on purpose: the caller loads the list and owns the form, so the same field fits different
 * forms.
 */
interface CampoDeCategoriaProps {
  /** Of a form with the field `category`. */
  control: ProductFormControl;
  /**
   * The iconUrl is handed to CategoryIcon as the name of an icon.
   */
  categories: readonly Pick<ProductCategory, 'id' | 'name' | 'iconUrl'>[];
  /**
   * While true, the field is disabled and the hint that there are no categories is held back,
   * since an empty list proves nothing yet.
   */
  loadingData: boolean;
}

/**
 * The form reports changes through onChange and the select through onValueChange, so that one is
 * renamed and the remaining field props pass through.
 */
export const CampoDeCategoria = ({ control, categories, loadingData }: CampoDeCategoriaProps) => (
  <FormField control={control} name="category" label="Categoría" mark="required">
    {({ onChange, disabled, ...field }) => (
      <SelectField
        {...field}
        onValueChange={onChange}
        disabled={disabled || loadingData}
        placeholder={loadingData ? 'Cargando...' : 'Selecciona una categoría'}
      >
        {categories.map(({ id, name, iconUrl }) => (
          <SelectItem key={id} value={id}>
            <CategoryIcon iconName={iconUrl} size={15} />
            <span className="truncate">{name}</span>
          </SelectItem>
        ))}
        {categories.length === 0 && !loadingData && (
          <p className="max-w-72 px-2 py-1.5 text-sm text-secondary">
            Todavía no hay categorías. Crea una en la pestaña <b>Categorías</b> de Inventario y vuelve aquí.
          </p>
        )}
      </SelectField>
    )}
  </FormField>
);
