/** What the sheet of a product with variants holds, and how a stored product fills it. */
import { roundMoney, type Pesos } from '@/common/money/cents';
import { amountFieldText, type MaybeMasked } from '@/common/money/money-display';
import type { Product, ProductVariantGroup } from '@main/powersync/tables/row-types';
import type { ProductListItem } from '../../public/product-list-item';
import { type ProductTaxMode, treatmentOf } from '../../public/product-tax';
import { slugDeVariante } from '../../public/variant-names';

/** One variant with its cost and its group, as its own sheet takes it. */
export type VarianteParaFicha = Product & Pick<ProductListItem, 'cost' | 'variantGroup'>;

/** One variant, as typed. */
export interface FilaDeLaHoja {
  /** Its product's id once it is stored. */
  clave: string;
  /** Null until it is saved. */
  productId: string | null;
  variantName: string;
  barcode: string;
  sku: string;
  price: string;
  cost: string;
  stock: string;
  minStock: string;
}

/** What all variants share. The names are those that the sections of the product sheet bind. */
export interface ValoresCompartidos extends ProductTaxMode {
  /** Without the variant: "MONSTER". */
  name: string;
  /** What tells the variants apart. */
  optionName: string;
  category: string;
  description: string;
  unit: string;
  /** Empty for none. */
  supplier: string;
  consumptionDays: string | number | null;
  isDiscountable: boolean;
  /** Of the initial stock. */
  batchExpirationDate: string;
}

export interface ValoresDeLaHoja {
  compartidos: ValoresCompartidos;
  /** "Mismo precio", as typed. */
  price: string;
  skuBase: string;
  variantes: FilaDeLaHoja[];
}

export const VALORES_INICIALES: ValoresCompartidos = {
  name: '',
  optionName: 'Sabor',
  category: '',
  description: '',
  unit: '',
  supplier: '',
  consumptionDays: null,
  isDiscountable: true,
  taxMode: 'INHERIT',
  taxCustom: 'zero',
  taxCustomRate: 0,
  batchExpirationDate: '',
};

export const filaNueva = (precio = '', nombre = ''): FilaDeLaHoja => ({
  clave: crypto.randomUUID(),
  productId: null,
  variantName: nombre,
  barcode: '',
  sku: '',
  price: precio,
  cost: '',
  stock: '0',
  minStock: '0',
});

/** The lower one of two that are as frequent; 0 when none is positive. */
export function precioMasRepetido(prices: readonly Pesos[]): Pesos {
  const counts = new Map<Pesos, number>();
  for (const price of prices) if (price > 0) counts.set(price, (counts.get(price) ?? 0) + 1);
  const [best = [0]] = [...counts].sort(([priceA, a], [priceB, b]) => b - a || priceA - priceB);
  return best[0];
}

/** "0006" of "0006-MANGO" and "0006-FRESA"; empty unless every code is built like that. */
export function baseDeSkuComun(variants: readonly Pick<Product, 'variantName' | 'sku'>[]): string {
  const bases = variants.map(({ variantName, sku }) => {
    const suffix = `-${slugDeVariante(variantName ?? '')}`;
    const code = (sku ?? '').trim();
    return suffix.length > 1 && code.toUpperCase().endsWith(suffix) ? code.slice(0, -suffix.length) : '';
  });
  const [first = ''] = bases;
  return bases.every((base) => base !== '' && base.toUpperCase() === first.toUpperCase()) ? first : '';
}

function taxChoiceOf({ taxMode, taxable, taxRate }: Product): ProductTaxMode {
  const custom = treatmentOf({ taxable, taxRate });
  return {
    taxMode: taxMode === 'INHERIT' ? 'INHERIT' : 'CUSTOM',
    taxCustom: custom,
    taxCustomRate: custom === 'other' && taxRate !== null ? roundMoney(taxRate * 100) : 0,
  };
}

/** The first variant lends what they share. */
export function hojaDesdeGrupo(
  group: Pick<ProductVariantGroup, 'name' | 'optionName'>,
  variants: readonly Product[],
  costs: ReadonlyMap<string, MaybeMasked | null>,
): ValoresDeLaHoja {
  const [first] = variants;
  return {
    compartidos: {
      ...VALORES_INICIALES,
      name: group.name,
      optionName: group.optionName ?? '',
      ...(first && {
        category: first.categoryId ?? '',
        unit: first.unitId ?? '',
        supplier: first.supplierId ?? '',
        description: first.description ?? '',
        consumptionDays: first.consumptionDays,
        isDiscountable: first.isDiscountable,
        ...taxChoiceOf(first),
      }),
    },
    price: amountFieldText(precioMasRepetido(variants.map(({ salePrice }) => salePrice))),
    skuBase: baseDeSkuComun(variants),
    variantes: variants.map((variant) => ({
      clave: variant.id,
      productId: variant.id,
      variantName: variant.variantName ?? variant.name,
      barcode: variant.barcode ?? '',
      sku: variant.sku ?? '',
      price: amountFieldText(variant.salePrice),
      cost: amountFieldText(costs.get(variant.id)),
      stock: String(variant.currentStock ?? 0),
      minStock: String(variant.minimumStock ?? 0),
    })),
  };
}
