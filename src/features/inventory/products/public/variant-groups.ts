/** A product with variants: its group, its variants and what they cost. */
import { useMemo } from 'react';
import { ActionError } from '@/common/async/action-error';
import { combineReads } from '@/common/async/read';
import { MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { camelizeRow } from '@/common/powersync/rows';
import type { QueryKey } from '@/common/query-keys';
import { readRows } from '@/common/replica/read-rows';
import { useRecord, useRows } from '@/common/replica/use-rows';
import {
  columnasDeCosto,
  joinDeCostoDelProducto,
  leerCosto,
  useVeCostosDeProductos,
} from '@/features/inventory/records/public/product-costs';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import type { SqlRow } from '@main/bridge/types/db.types';
import { products, productVariantGroups } from '@main/powersync/tables/products.tables';
import type { Product, ProductVariantGroup } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { compararVariantes } from './variant-names';

const GROUPS = [...productsQueryKeys.PRODUCTS, 'variant-groups'];

export const variantGroupQueryKeys = {
  GROUPS: GROUPS as QueryKey,
  GROUP: (id: string): QueryKey => [...GROUPS, 'detalle', id],
  VARIANTS: (id: string): QueryKey => [...GROUPS, 'variantes', id],
  COSTS: (id: string): QueryKey => [...GROUPS, 'costos', id],
  CODES: [...GROUPS, 'unicidad'] as QueryKey,
};

// The plain condition would let SQLite choose the index of deleted rows.
const GROUP_SQL = 'SELECT * FROM product_variant_groups WHERE id = ? AND +deleted_at IS NULL';
const VARIANTS_SQL = 'SELECT * FROM products WHERE variant_group_id = ? AND +deleted_at IS NULL';

const groupOf = (row: SqlRow): ProductVariantGroup => recordOf(productVariantGroups, row);
const normalizarVariante = (row: SqlRow): Product => recordOf(products, row);

const NONE: Product[] = [];

/** `error` when a read failed: only with `listo` does a `grupo` of null mean that it is gone. */
export function useGrupoDeVariantes(groupId: string | null | undefined) {
  const id = groupId ?? '';
  const enabled = Boolean(groupId);
  const group = useRecord(variantGroupQueryKeys.GROUP(id), GROUP_SQL, [id], { transform: groupOf, enabled });
  const variants = useRows(variantGroupQueryKeys.VARIANTS(id), VARIANTS_SQL, [id], {
    transform: normalizarVariante,
    enabled,
  });
  const variantes = useMemo(() => variants.data?.toSorted(compararVariantes) ?? NONE, [variants.data]);
  const { data, error, isLoading, refetch } = combineReads({ group, variants });
  return { grupo: group.data ?? null, variantes, isLoading, listo: data !== undefined, error, refetch };
}

/** As stored now, for a save that compares with it. The variants are in no order. */
export async function leerGrupoDeVariantes(
  groupId: string,
): Promise<{ grupo: ProductVariantGroup | null; variantes: Product[] }> {
  try {
    const [groups, variants] = await Promise.all([readRows(GROUP_SQL, [groupId]), readRows(VARIANTS_SQL, [groupId])]);
    return { grupo: groups[0] ? groupOf(groups[0]) : null, variantes: variants.map(normalizarVariante) };
  } catch (error) {
    console.error('[Products] Reading a variant group failed:', error);
    throw new ActionError('No se pudo leer el producto de la réplica');
  }
}

const COSTS_SQL = `SELECT p.id AS id, ${columnasDeCosto()} FROM products p ${joinDeCostoDelProducto()}
  WHERE p.variant_group_id = ? AND +p.deleted_at IS NULL`;

/** By product id; undefined until they are read. */
export function useCostosDelGrupo(
  groupId: string | null | undefined,
): ReadonlyMap<string, MaybeMasked | null> | undefined {
  const { data } = useRows(variantGroupQueryKeys.COSTS(groupId ?? ''), COSTS_SQL, [groupId ?? ''], {
    transform: (row) => [String(row.id), leerCosto(row)] as const,
    enabled: Boolean(groupId),
  });
  const isShown = useVeCostosDeProductos();
  return useMemo(
    () => data && new Map(data.map(([id, cost]) => [id, isShown ? cost : MASKED_AMOUNT])),
    [data, isShown],
  );
}

export type ProductCodes = Pick<Product, 'id' | 'name' | 'sku' | 'barcode' | 'variantGroupId'>;

const CODES_SQL = 'SELECT id, name, sku, barcode, variant_group_id FROM products WHERE deleted_at IS NULL';

/** The codes of every live product, to keep new ones apart from them. */
export const useProductosParaUnicidad = (enabled = true) =>
  useRows<ProductCodes>(variantGroupQueryKeys.CODES, CODES_SQL, [], { enabled });

/** The same as stored now, for a save. */
export const leerCodigosDeProductos = async (): Promise<ProductCodes[]> =>
  (await readRows(CODES_SQL)).map((row) => camelizeRow<ProductCodes>(row));
