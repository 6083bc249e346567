/** The fields of a product category. */
import { useController } from 'react-hook-form';
import { z } from 'zod';
import { Input } from '@/common/ui/fields/input';
import { LabeledSwitch } from '@/common/ui/fields/labeled-switch';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import { productCategories } from '@main/powersync/tables/products.tables';
import { CategoryStylePicker } from './category-style-picker';

/** Empty for none. */
const colour = z.string().regex(/^(#[0-9A-Fa-f]{6})?$/, 'Color inválido (formato: #RRGGBB)');

/**
 * The column's own definition supplies the length limit for both the check and its message, so the
 * form and the table cannot drift apart.
 */
const { name: NAME } = productCategories.columns;

/**
 * Trimming comes before the length checks, so a name typed as ' a ' counts as one character and is
 * refused. Optional texts are plain strings in which '' stands for none, never null, which is why
 * a stored row has to be converted before it can fill the form.
 */
export const esquemaDeCategoria = z.object({
  name: z
    .string()
    .trim()
    .min(2, 'El nombre debe tener al menos 2 caracteres')
    .max(NAME.maxLength, `El nombre no puede exceder ${NAME.maxLength} caracteres`),
  description: z.string().trim(),
  iconUrl: z.string(),
  color: colour,
  colorDark: colour,
  isDiscountable: z.boolean(),
});

export type CategoryFormValues = z.infer<typeof esquemaDeCategoria>;

/**
 * Every field has a defined value, so the inputs are controlled from the first render. The empty
 * name does not pass the schema, so these values cannot be valid until the user types one.
 */
export const EMPTY_CATEGORY: CategoryFormValues = {
  name: '',
  description: '',
  iconUrl: '',
  color: '',
  colorDark: '',
  isDiscountable: true,
};

/**
 * Holds no state: each value is read from and written to the form that is handed in. Name and
 * description go through FormField, while the picker and the switch have no native input to
 * register and are bound with useController.
 */
export function CategoryFields({ form: { control, isBusy } }: { form: ZodForm<CategoryFormValues> }) {
  const icon = useController({ control, name: 'iconUrl' }).field;
  const light = useController({ control, name: 'color' }).field;
  const dark = useController({ control, name: 'colorDark' }).field;
  const discountable = useController({ control, name: 'isDiscountable' }).field;
  return (
    <>
      <FormField control={control} name="name" label="Nombre*" className="col-span-full">
        {(field) => <Input {...field} autoFocus autoComplete="off" placeholder="Nombre de la categoría" />}
      </FormField>
      <FormField control={control} name="description" label="Descripción" className="col-span-full">
        {(field) => <Textarea {...field} className="resize-none" placeholder="Descripción de la categoría" />}
      </FormField>
      <section aria-label="Personalización (Opcional)" className="col-span-full">
        <p className="mb-1.5 text-sm font-medium">Personalización (Opcional)</p>
        <CategoryStylePicker
          iconValue={icon.value}
          colorValue={light.value}
          colorDarkValue={dark.value}
          onIconChange={(name) => icon.onChange(name ?? '')}
          onColorChange={(colours) => {
            // One press in the picker writes both fields, since a swatch counts as chosen only if
            // its two shades match. Teal stores '#14b8a6' and '#2dd4bf'; undefined, sent when the
            // choice is taken off, turns both into ''.
            light.onChange(colours?.light ?? '');
            dark.onChange(colours?.dark ?? '');
          }}
          disabled={isBusy}
        />
      </section>
      <LabeledSwitch
        label="Participa en descuentos"
        help="Desactiva para excluir todos los productos de esta categoría de cupones y promociones."
        checked={discountable.value}
        onCheckedChange={discountable.onChange}
        disabled={isBusy}
        className="col-span-full my-1.5"
      />
    </>
  );
}
