/** What of a product's price is tax and what is profit, and how its form's choice of tax is stored. */
import { type Pesos, roundMoney } from '@/common/money/cents';
import { BORDER_VAT_RATE, priceWithoutTax } from '@/common/rules/sales/tax-regime';
import type { Product } from '@main/powersync/tables/row-types';

export interface ProductTaxMode {
  /** INHERIT pays what each branch charges. */
  taxMode: 'INHERIT' | 'CUSTOM';
  /** Forms offer all but `exempt`, which a product stored as not taxable reads back as. */
  taxCustom: 'zero' | 'border' | 'other' | 'exempt';
  /** For `other`, in percent. */
  taxCustomRate: number | string | null;
}

export type ProductTaxFields = Pick<Product, 'taxMode' | 'taxable' | 'taxRate'>;
export type ChosenProductTax = ProductTaxFields & Pick<ProductTaxMode, 'taxMode'>;

function typedRate(percent: ProductTaxMode['taxCustomRate']): number {
  const value = Number(percent);
  return value > 0 ? Number((roundMoney(value) / 100).toFixed(4)) : 0;
}

export function resolverImpuestoDelProducto(
  taxMode: ProductTaxMode['taxMode'],
  taxCustom: ProductTaxMode['taxCustom'],
  taxCustomRate: ProductTaxMode['taxCustomRate'],
): ChosenProductTax {
  if (taxMode === 'INHERIT') return { taxMode, taxable: true, taxRate: null };
  const rate = { border: BORDER_VAT_RATE, other: typedRate(taxCustomRate), zero: 0, exempt: 0 }[taxCustom];
  return { taxMode, taxable: taxCustom !== 'exempt', taxRate: rate };
}

/** The choice that a stored product stands for. */
export function treatmentOf({ taxable, taxRate }: Omit<ProductTaxFields, 'taxMode'>): ProductTaxMode['taxCustom'] {
  if (!taxable) return 'exempt';
  if (taxRate === BORDER_VAT_RATE) return 'border';
  return taxRate === 0 ? 'zero' : 'other';
}

/** Its `taxRate` may be an old one, which holds only for products with a treatment of their own. */
export const storedTreatmentOf = ({ taxMode, taxable, taxRate }: ProductTaxFields): Omit<ProductTaxFields, 'taxMode'> =>
  taxMode === 'INHERIT' ? { taxable: true, taxRate: null } : { taxable, taxRate };

export const tasaEfectiva = (
  { taxable, taxRate }: Pick<ProductTaxFields, 'taxable' | 'taxRate'>,
  branchRate: number,
): number => (taxable ? (taxRate ?? branchRate) : 0);

/** Stored beside the price that the customer pays. */
export const precioSinImpuesto = (price: Pesos, rate: number): Pesos =>
  price > 0 ? roundMoney(priceWithoutTax(price, rate)) : 0;

/** Null for nothing typed, NaN for what is no price: "1,234.50" is one, "1,23" isn't. */
export function leerPrecioEscrito(text: string | null): number | null {
  const typed = (text ?? '').trim().replace(/^\$\s*/, '');
  if (typed === '') return null;
  const isPrice = /^-?(?:[1-9]\d{0,2}(?:,\d{3})+|\d*)(?:\.\d+)?$/.test(typed);
  return isPrice ? Number(typed.replaceAll(',', '')) : Number.NaN;
}

export interface MarginOverCost {
  /** What stays once the VAT of the difference is paid. */
  importe: Pesos;
  /** In percent of the price. */
  margen: number;
  ivaAlSat: Pesos;
}

export function margenSobreCosto(price: Pesos | null, cost: Pesos | null, rate: number): MarginOverCost | null {
  if (price === null || cost === null || !(price > 0) || !(cost > 0 && Number.isFinite(cost))) return null;
  const importe = roundMoney((price - cost) / (1 + (rate > 0 && Number.isFinite(rate) ? rate : 0)));
  return {
    importe,
    margen: Math.round(((price - cost) / price) * 1000) / 10,
    ivaAlSat: roundMoney(price - cost - importe),
  };
}
