/** What receiving an order needs of its products. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import type { Pesos } from '@/common/money/cents';
import { isMaskedAmount } from '@/common/money/money-display';
import { useRows } from '@/common/replica/use-rows';
import { placeholders } from '@/common/text/sql-lists';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import type { SqlRow } from '@main/bridge/types/db.types';
import { ORDER_KEYS } from '../records/order-keys';
import type { FilaDeRenglon } from '../records/order-rows';

export interface ProductoDelPedido {
  id: string;
  sku: string | null;
  barcode: string | null;
  /** Null also where the viewer may not see it. */
  cost: Pesos | null;
  /** Null for what doesn't expire. */
  consumptionDays: number | null;
}

function readProduct(row: SqlRow): ProductoDelPedido {
  const cost = leerCosto(row);
  return {
    id: String(row.id),
    sku: row.sku as string | null,
    barcode: row.barcode as string | null,
    cost: isMaskedAmount(cost) ? null : cost,
    consumptionDays: row.consumption_days === null ? null : Number(row.consumption_days),
  };
}

/** By their ids. What has left the catalogue, or holds no stock, is missing: its pieces enter none. */
export function useProductosDelPedido(lines: readonly FilaDeRenglon[]): Read<ReadonlyMap<string, ProductoDelPedido>> {
  const ids = lines.map(({ productId }) => productId).filter(Boolean);
  const rows = useRows(
    ORDER_KEYS.PRODUCTS_OF(ids),
    `SELECT p.id, p.sku, p.barcode, p.consumption_days, ${columnasDeCosto()} FROM products p ${joinDeCostoDelProducto()}
     WHERE +p.deleted_at IS NULL AND +p.is_service = 0 AND p.id IN (${placeholders(ids) || 'NULL'})`,
    ids,
    { enabled: ids.length > 0, transform: readProduct },
  );
  return useMemo(() => mapRead(rows, (products) => new Map(products.map((product) => [product.id, product]))), [rows]);
}
