/** What a product is: name, category, codes and description. */
import { Barcode } from 'lucide-react';
import type { KeyboardEvent, ReactNode } from 'react';
import { Input } from '@/common/ui/fields/input';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { OptionalLabel } from '@/common/ui/forms/sheet-form';
import { goOnFrom } from '@/common/ui/hooks/use-enter-goes-on';
import { products } from '@main/powersync/tables/products.tables';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { CategoryIcon } from '../public/category-icon';
import type { ProductFormControl } from '../public/product-form-control';

interface SeccionGeneralDelProductoProps {
  control: ProductFormControl;
  categories: readonly Pick<ProductCategory, 'id' | 'name' | 'iconUrl'>[];
  loadingData: boolean;
  /** Beside the name. */
  imageSlot: ReactNode;
  /** Under name and category. */
  variantesSlot?: ReactNode;
  nameLabel?: string;
  nameDescription?: ReactNode;
}

const { name: NAME, sku: SKU, barcode: BARCODE } = products.columns;

/** A scanner ends every code with Enter, which would save the form. */
function goOnAfterScan(event: KeyboardEvent<HTMLInputElement>) {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  goOnFrom(event.currentTarget);
}

export function SeccionGeneralDelProducto(props: SeccionGeneralDelProductoProps) {
  const { control, categories, loadingData, imageSlot, variantesSlot, nameLabel = 'Nombre', nameDescription } = props;
  return (
    <div className="flex flex-col gap-1.5">
      <div className="grid gap-x-4 gap-y-2 sm:grid-cols-[8rem_1fr]">
        {imageSlot}
        <div className="flex min-w-0 flex-col gap-1.5">
          <FormField control={control} name="name" label={nameLabel} hint={nameDescription}>
            {(field) => (
              <Input {...field} maxLength={NAME.maxLength} autoComplete="off" placeholder="Ej. Proteína whey 2 lb" />
            )}
          </FormField>
          <FormField control={control} name="category" label="Categoría">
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
                    Todavía no hay categorías. Crea una en la pestaña <b>Categorías</b> y vuelve aquí.
                  </p>
                )}
              </SelectField>
            )}
          </FormField>
        </div>
      </div>
      {variantesSlot}
      <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
        <FormField control={control} name="sku" label="SKU" hint="Con él lo encuentras en la caja.">
          {(field) => <Input {...field} maxLength={SKU.maxLength} autoComplete="off" placeholder="Ej. PROT-001" />}
        </FormField>
        <FormField control={control} name="barcode" label={<OptionalLabel>Código de barras</OptionalLabel>}>
          {(field) => (
            <div className="relative">
              <Barcode aria-hidden className="pointer-events-none absolute top-3 left-3 size-4 text-secondary" />
              <Input
                {...field}
                maxLength={BARCODE.maxLength}
                autoComplete="off"
                placeholder="Escanea o escribe el código"
                onKeyDown={goOnAfterScan}
                className="pl-9"
              />
            </div>
          )}
        </FormField>
      </div>
      <FormField control={control} name="description" label={<OptionalLabel>Descripción</OptionalLabel>}>
        {(field) => <Textarea {...field} rows={2} placeholder="Sabor, presentación o una nota para el equipo" />}
      </FormField>
    </div>
  );
}
