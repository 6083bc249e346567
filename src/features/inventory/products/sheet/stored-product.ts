/** A stored product as its form shows it, and what of the form is written back. */
import { fromCents, toCents } from '@/common/money/cents';
import { taxPercentText } from '@/common/rules/sales/tax-regime';
import type { Product } from '@main/powersync/tables/row-types';
import { costoParaElFormulario, parcheDeCosto, siSePuede } from '../public/product-form-rules';
import type { ProductListItem } from '../public/product-list-item';
import {
  precioSinImpuesto,
  resolverImpuestoDelProducto,
  storedTreatmentOf,
  tasaEfectiva,
  treatmentOf,
} from '../public/product-tax';
import type { ProductChanges } from '../public/products-local-service';
import { limpiarEspacios, nombreCompletoDeVariante } from '../public/variant-names';
import type { ProductFormOutput, ProductFormValues } from './product-form';

export type EditableProduct = Omit<ProductListItem, 'category' | 'supplier' | 'unit'>;

/** Null for a product that is sold on its own. */
export const groupOf = ({ variantGroup, variantGroupId }: EditableProduct) =>
  variantGroup && variantGroup.id === variantGroupId ? variantGroup : null;

export function formValuesOf(product: EditableProduct): ProductFormValues {
  const taxCustom = treatmentOf(product);
  return {
    name: groupOf(product) ? (product.variantName ?? product.name) : product.name,
    sku: product.sku,
    barcode: product.barcode ?? '',
    description: product.description ?? '',
    category: product.categoryId,
    unit: product.unitId ?? '',
    price: toCents(product.salePrice),
    cost: costoParaElFormulario(product.cost),
    stock: product.currentStock,
    minStock: product.minimumStock,
    batchExpirationDate: '',
    consumptionDays: product.consumptionDays,
    supplier: product.supplierId ?? '',
    active: product.isActive,
    isDiscountable: product.isDiscountable,
    taxMode: product.taxMode === 'INHERIT' ? 'INHERIT' : 'CUSTOM',
    taxCustom,
    taxCustomRate: taxCustom === 'other' && product.taxRate !== null ? taxPercentText(product.taxRate) : '',
  };
}

/** The form's `dirtyFields`. */
export type ChangedFields = Partial<Record<keyof ProductFormValues, boolean>>;

export interface EditContext {
  product: EditableProduct;
  /** As its live record names it; null for a product that is sold on its own. */
  groupName: string | null;
  changed: ChangedFields;
  branchRate: number;
  seesCost: boolean;
  mayChangePrice: boolean;
}

const isTaxChanged = ({ taxMode, taxCustom, taxCustomRate }: ChangedFields) =>
  Boolean(taxMode || taxCustom || taxCustomRate);

const taxOf = ({ taxMode, taxCustom, taxCustomRate }: ProductFormOutput) =>
  resolverImpuestoDelProducto(taxMode, taxCustom, taxCustomRate);

/** An old product may have no rate of its own: its tax is written only when the user chose another. */
function priceChangesOf(values: ProductFormOutput, { product, changed, branchRate }: EditContext) {
  const hasNewTax = isTaxChanged(changed);
  if (!hasNewTax && !changed.price) return {};
  const tax = taxOf(values);
  const salePrice = changed.price ? fromCents(values.price ?? 0) : product.salePrice;
  const rate = tasaEfectiva(hasNewTax ? tax : storedTreatmentOf(product), branchRate);
  return { salePrice, basePrice: precioSinImpuesto(salePrice, rate), ...(hasNewTax && tax) };
}

/** Only what the user changed, so that what another desk changed meanwhile stays. The stock moves by adjustments. */
export function productChangesOf(values: ProductFormOutput, context: EditContext): ProductChanges {
  const { groupName, changed, seesCost, mayChangePrice } = context;
  const variantName = limpiarEspacios(values.name);
  const name =
    groupName === null
      ? { name: values.name }
      : { name: nombreCompletoDeVariante(groupName, variantName), variantName };
  return {
    ...(changed.name && name),
    ...(changed.sku && { sku: values.sku }),
    ...(changed.barcode && { barcode: values.barcode || null }),
    ...(changed.description && { description: values.description.trim() ? values.description : null }),
    ...(changed.category && { categoryId: values.category }),
    ...(changed.unit && { unitId: values.unit }),
    ...siSePuede(mayChangePrice, priceChangesOf(values, context)),
    ...parcheDeCosto({ ofrecido: seesCost, camposCambiados: changed, valor: values.cost }),
    ...(changed.minStock && { minimumStock: values.minStock ?? 0 }),
    ...(changed.consumptionDays && { consumptionDays: values.consumptionDays }),
    ...(changed.supplier && { supplierId: values.supplier || null }),
    ...(changed.active && { isActive: values.active }),
    ...(changed.isDiscountable && { isDiscountable: values.isDiscountable }),
  };
}

/** What the variants of a product have in common goes to all of them; each keeps its own price. */
export function siblingChangesOf(
  values: ProductFormOutput,
  { changed, branchRate, mayChangePrice }: EditContext,
  sibling: Pick<Product, 'salePrice'>,
): ProductChanges {
  const tax = taxOf(values);
  return {
    ...(changed.category && { categoryId: values.category }),
    ...(changed.unit && { unitId: values.unit }),
    ...(changed.supplier && { supplierId: values.supplier || null }),
    ...(changed.description && { description: values.description.trim() || null }),
    ...(changed.consumptionDays && { consumptionDays: values.consumptionDays }),
    ...(changed.isDiscountable && { isDiscountable: values.isDiscountable }),
    ...(isTaxChanged(changed) &&
      mayChangePrice && {
        ...tax,
        basePrice: precioSinImpuesto(sibling.salePrice || 0, tasaEfectiva(tax, branchRate)),
      }),
  };
}
