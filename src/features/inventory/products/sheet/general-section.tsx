/** What a product is: name, category, codes and description. */
import { Barcode } from 'lucide-react';
import type { ReactNode } from 'react';
import { Input } from '@/common/ui/fields/input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { goOnAfterScan } from '@/common/ui/hooks/use-enter-goes-on';
import { products } from '@main/powersync/tables/products.tables';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { CampoDeCategoria } from '../public/category-field';
import type { ProductFormControl } from '../public/product-form-control';

interface SeccionGeneralDelProductoProps {
  /**
   * Each field below binds to the form by its name through this control; the section keeps no
   * state of its own.
   */
  control: ProductFormControl;
  categories: readonly Pick<ProductCategory, 'id' | 'name' | 'iconUrl'>[];
  /**
   * Handed only to the category field; the other inputs do not wait for it.
   */
  loadingData: boolean;
  /** Beside the name. */
  imageSlot: ReactNode;
  /** Under name and category. */
  variantesSlot?: ReactNode;
  /**
   * Falls back to "Nombre" only when undefined, so an empty text would stay empty.
   */
  nameLabel?: string;
  /**
   * Shown as the hint of the name field.
   */
  nameDescription?: ReactNode;
}

/**
 * The inputs take their length limits from the table's columns, so a change to a column's limit
 * reaches the form without an edit here.
 */
const { name: NAME, sku: SKU, barcode: BARCODE } = products.columns;

/**
 * The name takes the focus when the section mounts. `imageSlot` should render an element: it fills
 * the 8rem column of the grid, and with nothing there the name and category would move into that
 * narrow column on wider screens. In the barcode input `onKeyDown` comes after the spread of
 * `field`, so it wins over a handler of the same name; keep that order when adding props.
 */
export function SeccionGeneralDelProducto(props: SeccionGeneralDelProductoProps) {
  const { control, categories, loadingData, imageSlot, variantesSlot, nameLabel = 'Nombre', nameDescription } = props;
  return (
    <div className="flex flex-col gap-1.5">
      <div className="grid gap-x-4 gap-y-2 sm:grid-cols-[8rem_1fr]">
        {imageSlot}
        <div className="flex min-w-0 flex-col gap-1.5">
          <FormField control={control} name="name" label={nameLabel} hint={nameDescription}>
            {(field) => (
              <Input
                {...field}
                autoFocus
                data-no-codes
                maxLength={NAME.maxLength}
                autoComplete="off"
                placeholder="Ej. Proteína whey 2 lb"
              />
            )}
          </FormField>
          <CampoDeCategoria control={control} categories={categories} loadingData={loadingData} />
        </div>
      </div>
      {variantesSlot}
      <div className="grid gap-x-4 gap-y-1.5 sm:grid-cols-2">
        <FormField control={control} name="sku" label="SKU" hint="Con él lo encuentras en la caja.">
          {(field) => <Input {...field} maxLength={SKU.maxLength} autoComplete="off" placeholder="Ej. PROT-001" />}
        </FormField>
        <FormField control={control} name="barcode" label="Código de barras">
          {(field) => (
            <div className="relative">
              <Barcode aria-hidden className="pointer-events-none absolute top-3 left-3 size-4 text-secondary" />
              <Input
                {...field}
                data-codes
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
      <FormField control={control} name="description" label="Descripción">
        {(field) => <Textarea {...field} rows={2} placeholder="Sabor, presentación o una nota para el equipo" />}
      </FormField>
    </div>
  );
}
