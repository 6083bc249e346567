/** On which days what is left of a product expires, for the filters of the product list. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import type { DayString } from '@/common/days/calendar-days';
import { groupBy } from '@/common/group-by';
import { useRows } from '@/common/replica/use-rows';
import {
  type ExpiryProjection,
  LOT_COLUMNS,
  lotOf,
  type ProjectionLot,
  simulateLotRemaining,
} from '@/features/inventory/projections/public/expiry';
import { useExpiryProjection } from '@/features/inventory/projections/public/use-restock-projection';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import type { ProductListItem } from './public/product-list-item';

/**
 * Just what the calculation reads, so a caller need not have a whole list item.
 */
type StockedProduct = Pick<ProductListItem, 'id' | 'isActive' | 'currentStock'>;

/**
 * Gives one day for each lot that counts, so a day repeats when two lots share it. The list is
 * empty when nothing is left to expire.
 */
export type ExpiryDaysOf = (product: StockedProduct) => readonly DayString[];

/** The projection knows only active products. For the others, and without it, the stock tells what the lots still hold. */
export function expiryDaysFrom(
  lots: readonly ProjectionLot[],
  projected: ExpiryProjection['lots'] | null,
): ExpiryDaysOf {
  // Grouped once here, so that asking for a product is a lookup and not a pass over all the lots.
  const lotsOf = groupBy(lots, ({ productId }) => productId);
  const projectedOf = projected && groupBy(projected, ({ productId }) => productId);
  return ({ id, isActive, currentStock }) => {
    // An active product that the projection does not mention has no expiring days. It must not
    // fall through to the lots, which are for inactive products or a missing projection.
    if (projectedOf && isActive) return (projectedOf.get(id) ?? []).map(({ expirationDate }) => expirationDate);
    const own = lotsOf.get(id) ?? [];
    // Spreads the current stock over the product's lots. With 2 in stock and a single lot of 2,
    // that lot still counts; a lot with nothing left, or absent from the result, is dropped.
    const { remaining } = simulateLotRemaining(currentStock, own);
    return own.filter((lot) => (remaining.get(lot.id) ?? 0) > 0).map(({ expirationDate }) => expirationDate);
  };
}

const LOTS_SQL = `SELECT ${LOT_COLUMNS} FROM product_batches WHERE deleted_at IS NULL`;

/**
 * Joins two reads of unequal weight. Without the lots there is no answer, so their failure is the
 * error; without the projection the stock still gives one, so its failure only leads to the
 * fallback.
 */
export function useExpiryDays(enabled: boolean): Read<ExpiryDaysOf> {
  const { data: projection, error: projectionFailed } = useExpiryProjection({ enabled });
  const lots = useRows([...productsQueryKeys.BATCHES, 'live'], LOTS_SQL, [], { transform: lotOf, enabled });
  return useMemo(() => {
    const error = lots.error && { message: 'No se pudieron leer los lotes de la réplica' };
    // While the projection is still on its way, the read stays loading even if the lots are there.
    // Otherwise the list would be filtered by the fallback first and change when the projection
    // arrives.
    if (enabled && !error && !projection && !projectionFailed) return { ...lots, data: undefined, isLoading: true };
    return mapRead({ ...lots, error }, (rows) => expiryDaysFrom(rows, projection?.lots ?? null));
  }, [lots, projection, projectionFailed, enabled]);
}
