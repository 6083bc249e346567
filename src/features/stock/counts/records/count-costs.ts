/**
 * What the differences of a count are worth. Only some staff receive those amounts, so that a hidden value, a missing one
 * and a zero stay apart in every total and text.
 */
import {
  columnaDeVisibilidad,
  joinMontosAjenos,
  sumaConMascara,
  TABLAS_DE_COSTO,
} from '@/common/money/amount-side-tables';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import type { CountAssessment } from '@/common/rules/counts/count-tolerance';
import { leerCosto, totalConCostos } from '@/features/inventory/records/public/product-costs';
import type { SqlRow } from '@main/bridge/types/db.types';
import { inventoryCountLines, inventoryCounts } from '@main/powersync/tables/inventory.tables';
import type { InventoryCount, InventoryCountLine } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';

type Value = MaybeMasked | null;

const VISIBLE = 'espejo_visible';

export const valorDeEspejo = (row: SqlRow, column: string): Value => leerCosto(row, column, VISIBLE);

export const columnasDeCostoDelConteo = (mirrorAlias = 'icc'): string =>
  `${mirrorAlias}.shrink_value AS espejo_shrink_value, ${mirrorAlias}.surplus_value AS espejo_surplus_value,
    ${columnaDeVisibilidad(mirrorAlias, VISIBLE)}`;

export const joinDeCostoDelConteo = (countAlias = 'c', mirrorAlias = 'icc'): string =>
  joinMontosAjenos(TABLAS_DE_COSTO.conteo, mirrorAlias, countAlias);

export const columnasDeCostoDelRenglon = (mirrorAlias = 'lcc'): string =>
  `${mirrorAlias}.cost_per_unit AS espejo_cost_per_unit, ${mirrorAlias}.difference_value AS espejo_difference_value,
    ${columnaDeVisibilidad(mirrorAlias, VISIBLE)}`;

export const joinDeCostoDelRenglon = (lineAlias = 'l', mirrorAlias = 'lcc'): string =>
  joinMontosAjenos(TABLAS_DE_COSTO.renglonDeConteo, mirrorAlias, lineAlias);

export interface CountWithCosts extends InventoryCount {
  countedByName: string | null;
  branchName: string | null;
  shrinkValue: Value;
  surplusValue: Value;
}

export interface CountLineWithCosts extends InventoryCountLine {
  /** Null when this computer doesn't have the product any more. */
  productName: string | null;
  productSku: string | null;
  categoryName: string | null;
  costPerUnit: Value;
  /** Negative for what is missing. */
  differenceValue: Value;
}

const textOrNull = (value: SqlRow[string] | undefined) => (value ?? null) as string | null;

/** Rows from the server have no flag: only a 0 says that the server doesn't have the row yet. */
const isSynced = (row: SqlRow) => row.is_synced !== 0;

export const leerConteoConCostos = (row: SqlRow): CountWithCosts => ({
  ...recordOf(inventoryCounts, row),
  isSynced: isSynced(row),
  countedByName: textOrNull(row.counted_by_name),
  branchName: textOrNull(row.branch_name),
  shrinkValue: valorDeEspejo(row, 'espejo_shrink_value'),
  surplusValue: valorDeEspejo(row, 'espejo_surplus_value'),
});

export const leerRenglonConCostos = (row: SqlRow): CountLineWithCosts => ({
  ...recordOf(inventoryCountLines, row),
  isSynced: isSynced(row),
  productName: textOrNull(row.product_name),
  productSku: textOrNull(row.product_sku),
  categoryName: textOrNull(row.category_name),
  costPerUnit: valorDeEspejo(row, 'espejo_cost_per_unit'),
  differenceValue: valorDeEspejo(row, 'espejo_difference_value'),
});

export interface FaltanteSinExplicar {
  productId: string;
  differenceValue: Value;
}

export const leerFaltanteSinExplicar = (row: SqlRow): FaltanteSinExplicar => ({
  productId: String(row.product_id),
  differenceValue: valorDeEspejo(row, 'espejo_difference_value'),
});

/** Surplus less shortage. `sinCosto` differences have no cost and are not in the total. */
export const valorNetoDeLaHoja = (assessments: readonly CountAssessment[]): { total: MaybeMasked; sinCosto: number } =>
  totalConCostos(
    assessments.map(({ valueImpact, isShort }) =>
      isShort && typeof valueImpact === 'number' ? 0 - valueImpact : valueImpact,
    ),
  );

export function resumenDeFaltantes(shortages: readonly FaltanteSinExplicar[]) {
  const values = shortages.map(({ differenceValue }) =>
    typeof differenceValue === 'number' ? Math.abs(differenceValue) : differenceValue,
  );
  return { ...totalConCostos(values), productos: new Set(shortages.map(({ productId }) => productId)).size };
}

type CountTotals = Pick<CountWithCosts, 'shrinkUnits' | 'surplusUnits' | 'shrinkValue' | 'surplusValue'>;

/** Null when a part of it has no cost. A side without units is worth nothing, whatever its value says. */
export function valorNetoDelConteo({ shrinkUnits, surplusUnits, shrinkValue, surplusValue }: CountTotals): Value {
  const sides: Value[] = [
    ...(shrinkUnits === 0 ? [] : [typeof shrinkValue === 'number' ? 0 - shrinkValue : shrinkValue]),
    ...(surplusUnits === 0 ? [] : [surplusValue]),
  ];
  if (sides.some(isMaskedAmount)) return MASKED_AMOUNT;
  const known = sides.filter((value) => value !== null);
  return known.length < sides.length ? null : sumaConMascara(known);
}

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** For sorting: a hidden or missing value counts as 0. */
export const magnitudDeValor = (value: Value | undefined): number => (isNumber(value) ? Math.abs(value) : 0);

export const textoDeValor = (value: Value | undefined): string =>
  isMaskedAmount(value) || isNumber(value) ? formatMoney(value) : 'sin costo';

/** To follow a number of units. Nothing for a value of 0. */
export const sufijoDeValor = (value: Value | undefined): string => (value === 0 ? '' : ` · ${textoDeValor(value)}`);
