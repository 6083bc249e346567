/** The value of the stock for screens, read again together with the projections. */
import { ReadError } from '@/common/async/read';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay, type DayString, dayBoundsInZone } from '@/common/days/calendar-days';
import { instanteDesde } from '@/common/days/instant-clauses';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { useGymContext } from '@/common/session/use-gym-context';
import { columnasDeCosto, joinDeCostoDelProducto, leerCosto } from '@/features/inventory/records/public/product-costs';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import {
  inventoryAdjustments,
  productCategories,
  productCosts,
  products,
} from '@main/powersync/tables/products.tables';
import {
  INVENTORY_VALUE_COMPARISON_DAYS,
  type InventorySummary,
  summarizeInventoryValue,
  type ValuedProduct,
} from '../inventory-summary';

export { compareCategoriesBySize, type InventorySummary } from '../inventory-summary';

/**
 * The left join keeps products without a category. Services are read too and marked by
 * `is_service`, while deleted and inactive products stay out, so adjustments found for those are
 * never looked up later.
 */
const PRODUCTS_SQL = `
  SELECT p.id, p.current_stock, p.sale_price, ${columnasDeCosto()}, p.created_at, p.category_id,
    c.name AS category_name, p.is_service
  FROM products p LEFT JOIN product_categories c ON c.id = p.category_id ${joinDeCostoDelProducto()}
  WHERE p.deleted_at IS NULL AND p.is_active = 1`;

/**
 * Made for `.catch`: it turns a failed read into a `ReadError` that names what could not be read
 * and keeps the original error as its cause. Since it throws again, `Promise.all` rejects and no
 * summary is built from half the data.
 */
const failedWith = (message: string) => (cause: unknown) => {
  throw new ReadError(message, { cause });
};

export async function loadInventorySummary(gymId: string, today: DayString, zone: string): Promise<InventorySummary> {
  // Today is itself one of the compared days, hence the 1: with a comparison of 30 days the period
  // starts 29 days before today, at the start of that day in the gym's zone.
  const since = dayBoundsInZone(addDaysToDay(today, 1 - INVENTORY_VALUE_COMPARISON_DAYS), zone).startOfDay;
  const { clause, params } = instanteDesde('date_time', since);
  // The two reads don't depend on each other, so they run side by side. The gym's id must stay
  // ahead of `params`, because the placeholders are filled in the order in which they stand in the
  // SQL. The `+` before `deleted_at` keeps SQLite from choosing an index for that condition.
  const [rows, changes] = await Promise.all([
    readRows(PRODUCTS_SQL).catch(failedWith('no se pudieron leer los productos')),
    readRows(
      `SELECT product_id, SUM(quantity_adjustment) AS delta FROM inventory_adjustments
       WHERE gym_id = ? AND +deleted_at IS NULL AND ${clause} GROUP BY product_id`,
      [gymId, ...params],
    ).catch(failedWith('no se pudieron leer los movimientos')),
  ]);
  const changeById = new Map(changes.map((row) => [row.product_id, Number(row.delta) || 0]));
  // A category whose row is missing still counts as one, under the name "Sin categoría"; only a
  // product without `category_id` gets null.
  const valued = rows.map((row): ValuedProduct => ({
    id: String(row.id),
    currentStock: Number(row.current_stock) || 0,
    salePrice: Number(row.sale_price) || 0,
    cost: leerCosto(row),
    createdAt: row.created_at as string | null,
    category: row.category_id
      ? { id: String(row.category_id), name: String(row.category_name ?? 'Sin categoría') }
      : null,
    isService: row.is_service === 1,
  }));
  // A product without adjustments since then has no row in the grouped result, so its change is 0.
  return summarizeInventoryValue(valued, (id) => changeById.get(id) ?? 0, since);
}

/**
 * The zone and the day belong to the key because both move the start of the comparison. `gymId!`
 * holds since the read is enabled only with a gym.
 */
export function useInventorySummary() {
  const { gymId } = useGymContext();
  const zone = useGymTimeZone();
  const today = useTodayDateString();
  return useReport(
    [...productsQueryKeys.STATS, 'summary', gymId, zone, today],
    () => loadInventorySummary(gymId!, today, zone),
    { tables: [products, productCategories, inventoryAdjustments, productCosts], enabled: Boolean(gymId) },
  );
}
