/**
 * Which VAT a branch charges today. Desk and service pick the row by the same order, so that a ticket and the settled
 * sale carry the same rate.
 */
import type { DayString } from '@/common/days/calendar-days';
import type { SqlStatement } from '@main/bridge/types/db.types';
import type { UnknownCode } from '@main/powersync/tables/define-table';
import type { TaxFactor } from '@main/powersync/tables/enums';
import { taxRates } from '@main/powersync/tables/gym.tables';
import type { Product } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

export const DEFAULT_VAT_RATE = 0.16;
/** Charged near the border. */
export const BORDER_VAT_RATE = 0.08;

export interface TaxRegime {
  /** Fraction: 0.16 is 16 %. */
  rate: number;
  /** SIN_DESGLOSE calculates like TASA, but no screen or ticket shows the VAT. */
  factor: TaxFactor | UnknownCode;
  /** `cargando`: not read yet, so that nothing may be priced with it. `sembrado`: nobody confirmed it yet. */
  origen: 'cargando' | 'sin-configurar' | 'sucursal' | 'gimnasio' | 'sembrado';
  nombre: string | null;
  rowId: string | null;
  actualizadoEn: string | null;
}

export const LOADING_TAX_REGIME: Readonly<TaxRegime> = Object.freeze({
  rate: DEFAULT_VAT_RATE,
  factor: 'TASA',
  origen: 'cargando',
  nombre: null,
  rowId: null,
  actualizadoEn: null,
});

const UNCONFIGURED_TAX_REGIME: Readonly<TaxRegime> = Object.freeze({
  ...LOADING_TAX_REGIME,
  origen: 'sin-configurar',
});

type Row = Readonly<Record<string, unknown>>;

/**
 * The VAT rows valid on a day. The first of a branch is its regime, the first without a branch that of every other
 * branch; the last two keys of the order leave no tie.
 */
export const taxRegimeRowsQuery = (gymId: string, today: DayString): Required<SqlStatement> => ({
  sql: `SELECT * FROM tax_rates
    WHERE tax_type = 'VAT' AND is_active = 1 AND deleted_at IS NULL AND gym_id = ?
      AND (valid_from IS NULL OR valid_from <= ?) AND (valid_until IS NULL OR valid_until >= ?)
    ORDER BY is_default DESC, valid_from DESC, id`,
  params: [gymId, today, today],
});

/** The stored rate as a number; undefined for none, and for one that can't be charged. */
function rateOf(stored: unknown): number | undefined {
  const rate = Number.parseFloat(String(stored));
  return Number.isFinite(rate) && rate >= 0 ? rate : undefined;
}

export function toTaxRegime(row: Row | undefined): TaxRegime {
  if (!row) return UNCONFIGURED_TAX_REGIME;
  const { id, name, rate, factorType, branchId, confirmedAt, updatedAt } = recordOf(taxRates, row);
  return {
    rate: rateOf(rate) ?? DEFAULT_VAT_RATE,
    factor: factorType,
    origen: !confirmedAt ? 'sembrado' : branchId ? 'sucursal' : 'gimnasio',
    nombre: name,
    rowId: id,
    actualizadoEn: updatedAt,
  };
}

/** The gym-wide regime among those of the branches. */
export const GYM_REGIME_KEY = '__gym__';

/** By branch id; a branch without a rate of its own has no entry and follows the gym. */
export type TaxRegimes = ReadonlyMap<string, TaxRegime>;

/** From the rows of `taxRegimeRowsQuery`. */
export function buildRegimeMap(rows: readonly Row[]): TaxRegimes {
  const regimes = new Map<string, TaxRegime>();
  for (const row of rows) {
    const key = (row.branch_id as string | null) ?? GYM_REGIME_KEY;
    if (!regimes.has(key)) regimes.set(key, toTaxRegime(row));
  }
  if (!regimes.has(GYM_REGIME_KEY)) regimes.set(GYM_REGIME_KEY, UNCONFIGURED_TAX_REGIME);
  return regimes;
}

/** An empty map stands for regimes that aren't read yet. */
export const regimeForBranch = (regimes: TaxRegimes, branchId: string | null | undefined): TaxRegime =>
  regimes.get(branchId || GYM_REGIME_KEY) ?? regimes.get(GYM_REGIME_KEY) ?? LOADING_TAX_REGIME;

export type ProductTax = Pick<Product, 'taxMode' | 'taxable' | 'taxRate'>;

/** A product's own tax over that of the branch. A gym that doesn't show VAT shows it for no product. */
export function resolveItemTaxRegime(
  { rate, factor }: Pick<TaxRegime, 'rate' | 'factor'>,
  product?: ProductTax,
): Pick<TaxRegime, 'rate' | 'factor'> {
  let own = { rate, factor };
  if (product && product.taxMode !== 'INHERIT') {
    const ownRate = rateOf(product.taxRate);
    if (!product.taxable) own = { rate: 0, factor: 'EXENTO' };
    else if (ownRate !== undefined) own = { rate: ownRate, factor: 'TASA' };
  }
  return factor === 'SIN_DESGLOSE' ? { ...own, factor } : own;
}

/** Not rounded. */
export const priceWithoutTax = (price: number, rate: number): number => (rate > 0 ? price / (1 + rate) : price);

/** "8.5" for 0.085. */
export const taxPercentText = (rate: number): string => String(Number((rate * 100).toFixed(2)));

/** "12.5 %" */
export const taxRateText = (rate: number): string => `${taxPercentText(rate)} %`;

export function taxRegimeLabel(rate: number, factor: TaxRegime['factor']): string {
  if (factor === 'SIN_DESGLOSE') return 'Sin impuestos';
  if (factor === 'EXENTO') return 'Exento';
  return factor === 'TASA' ? `IVA ${taxRateText(rate)}` : factor;
}
