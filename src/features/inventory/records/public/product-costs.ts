/**
 * What products cost the gym. Only some staff receive those figures, so that three cases stay apart everywhere: a known
 * cost, one that the viewer may not see, and none.
 */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import {
  columnaDeVisibilidad,
  esMontoVisible,
  joinMontosAjenos,
  sumaConMascara,
  TABLAS_DE_COSTO,
} from '@/common/money/amount-side-tables';
import { type Pesos, roundMoney } from '@/common/money/cents';
import { MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { usableUnitCost } from '@/common/rules/stock/unit-cost';
import type { SqlRow } from '@main/bridge/types/db.types';

export const columnasDeCosto = (mirrorAlias = 'pc', costName = 'cost', flagName = 'cost_visible'): string =>
  `${mirrorAlias}.cost AS ${costName}, ${columnaDeVisibilidad(mirrorAlias, flagName)}`;

export const joinDeCostoDelProducto = (productAlias = 'p', mirrorAlias = 'pc'): string =>
  joinMontosAjenos(TABLAS_DE_COSTO.producto, mirrorAlias, productAlias);

/** Null where none is stored. */
export function leerCosto(row: SqlRow, costName = 'cost', flagName = 'cost_visible'): MaybeMasked | null {
  if (!esMontoVisible(row, flagName)) return MASKED_AMOUNT;
  const stored = row[costName] ?? null;
  return stored !== null && Number.isFinite(Number(stored)) ? Number(stored) : null;
}

/** A hidden cost isn't missing. */
export const faltaCosto = (cost: MaybeMasked | null | undefined): boolean => usableUnitCost(cost) === null;

export function valorDeExistencias(quantity: number, cost: MaybeMasked | null | undefined): MaybeMasked | null {
  const known = usableUnitCost(cost);
  return typeof known === 'number' ? roundMoney(known * Math.max(0, quantity)) : known;
}

/** In percent of the price, not rounded. */
export function margenPorcentual({
  cost,
  salePrice,
}: {
  cost: MaybeMasked | null;
  salePrice: Pesos;
}): MaybeMasked | null {
  const known = usableUnitCost(cost);
  if (typeof known !== 'number') return known;
  return salePrice > 0 ? ((salePrice - known) / salePrice) * 100 : null;
}

/** With how many of them have no cost, which the total can't tell. */
export function totalConCostos(values: readonly (MaybeMasked | null)[]): { total: MaybeMasked; sinCosto: number } {
  const known = values.filter((value) => value !== null);
  return { total: sumaConMascara(known), sinCosto: values.length - known.length };
}

export const useTieneElParDeCostos = (): boolean =>
  usePermissionGuard({ module: 'inventory_costs', permissionLevel: 'read' }).hasAccess;

/**
 * Whether the product table and the product sheets may show costs and margins. Another figure may have brought the costs
 * to this computer, and a previewed role sees less than the viewer.
 */
export function useVeCostosDeProductos(): boolean {
  const isShown = useFigure('resources.inventory.products.costs') === 'show';
  return useTieneElParDeCostos() && isShown;
}

export const ocultarCosto = <T extends object>(product: T): T & { cost: typeof MASKED_AMOUNT } => ({
  ...product,
  cost: MASKED_AMOUNT,
});

/** For places where no cost may travel. */
export function quitarCosto<T extends object>(product: T): Omit<T, 'cost'> {
  const { cost: _, ...rest } = product as T & { cost?: unknown };
  return rest;
}
