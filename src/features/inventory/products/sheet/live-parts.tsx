/** The parts of the sheet that follow every key press. They stand apart so that typing renders nothing else. */
import { useWatch } from 'react-hook-form';
import { fromCents } from '@/common/money/cents';
import type { ZodForm } from '@/common/ui/forms/use-zod-form';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { RequisitosParaGuardar, requisitosParaGuardar, textoDeLoQueFalta } from '../public/product-requirements';
import { BarraDeGuardado } from '../public/product-sheet';
import type { ProductFormOutput, ProductFormValues } from './product-form';
import { VistaPreviaEnLaCaja } from './till-preview';

export type ProductForm = ZodForm<ProductFormValues, ProductFormOutput>;

/**
 * Read off the function that applies the rule, so the two can't drift apart. It may be undefined,
 * in which case that function uses its own default for the name.
 */
type NameRule = Parameters<typeof requisitosParaGuardar>[1];

/**
 * useWatch subscribes the component that calls this hook, so SheetAside and SheetActions each
 * render again on a change of these five fields, without their parent having to.
 */
function useRequirements({ control }: ProductForm, nameRule: NameRule) {
  const [name, category, sku, unit, price] = useWatch({
    control,
    name: ['name', 'category', 'sku', 'unit', 'price'],
  });
  return requisitosParaGuardar({ name, category, sku, unit, price }, nameRule);
}

interface SheetAsideProps {
  form: ProductForm;
  categories: readonly ProductCategory[];
  nameRule?: NameRule;
  imagenPendiente?: File | null;
  imagenKey?: string | null;
}

export function SheetAside({ form, categories, nameRule, ...image }: SheetAsideProps) {
  const requirements = useRequirements(form, nameRule);
  // The values come back in the order of the names, so both lists have to be changed together.
  const [name, price, stock, active, category] = useWatch({
    control: form.control,
    name: ['name', 'price', 'stock', 'active', 'category'],
  });
  // An empty price stays null, and 10800 cents become 108 pesos. The form holds only the
  // category's id, so the tile gets undefined until `categories` has a match.
  return (
    <>
      <VistaPreviaEnLaCaja
        {...image}
        nombre={name}
        precio={price && fromCents(price)}
        existencias={stock}
        activo={active}
        categoria={categories.find(({ id }) => id === category)}
      />
      <RequisitosParaGuardar requirements={requirements} onGo={(field) => form.setFocus(field)} />
    </>
  );
}

interface SheetActionsProps {
  form: ProductForm;
  submitLabel: string;
  nameRule?: NameRule;
}

/**
 * What is left in `bar` is just the label. The hook runs here, within the bar's own render.
 */
export const SheetActions = ({ form, nameRule, ...bar }: SheetActionsProps) => (
  <BarraDeGuardado {...bar} pending={form.isBusy} missing={textoDeLoQueFalta(useRequirements(form, nameRule))} />
);
