/**
 * The stock projections for screens, current after every change. They share one read, and each screen projects it with
 * its own settings: a preview of unsaved ones reads nothing.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { useGymTimeZoneState } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { useReport } from '@/common/replica/use-report';
import type { ReadOptions } from '@/common/replica/use-rows';
import type { ProjectionEngineConfig } from '@/common/rules/stock/projection-settings';
import { useGymContext } from '@/common/session/use-gym-context';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import {
  inventoryAdjustments,
  productBatches,
  productCategories,
  productCosts,
  products,
  suppliers,
  unitOfMeasures,
} from '@main/powersync/tables/products.tables';
import { purchaseOrderLines, purchaseOrders } from '@main/powersync/tables/purchases.tables';
import { saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { returnItems, returns } from '@main/powersync/tables/returns.tables';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';
import { loadProjectionData, type ProjectionData } from '../load-projection';
import type { DeadStockReport, RestockCounts, RestockProjection } from '../projection';
import type { ExpiryProjection } from './expiry';
import { mergeProjectionConfig, type ProjectionConfig, useProjectionConfig } from './projection-config';

export {
  compareDeadStockByIdleDays,
  type DeadStockItem,
  type DeadStockReport,
  type RestockCounts,
  type RestockProjection,
} from '../projection';

type Options = Pick<ReadOptions, 'enabled'>;

/**
 * Kept in one list because all the hooks below share a single read. When the loading starts to use
 * another table, it belongs here as well.
 */
const READ_TABLES = [
  products,
  productCategories,
  unitOfMeasures,
  suppliers,
  productCosts,
  productBatches,
  inventoryAdjustments,
  salesPublic,
  saleDetailsPublic,
  sales,
  saleDetails,
  returns,
  returnItems,
  purchaseOrders,
  purchaseOrderLines,
] as const;

/** `select` must be the same function at every render. Without `override` the branch's stored settings apply. */
function useRestockProjectionQuery<Selected>(
  select: (data: ProjectionData, config: ProjectionEngineConfig) => Selected,
  override: ProjectionConfig | null,
  { enabled = true }: Options = {},
): Read<Selected> {
  const { gymId, branchId } = useGymContext();
  // The zone is part of both the key and the read. Starting before it is known could mean one long
  // read for a provisional zone and a second for the real one.
  const { zona: zone, lista: isZoneKnown } = useGymTimeZoneState();
  const today = useTodayDateString();
  const { data: stored, isLoading } = useProjectionConfig(branchId, { enabled });
  // The read is too long to be started twice.
  const isReady = isZoneKnown && !isLoading;
  const cache = useQueryClient();
  // The settings are left out of the key on purpose: screens with different settings then find the
  // same entry, and a changed setting only projects the data again. A new day does make a new
  // entry.
  const queryKey = [...productsQueryKeys.STATS, 'restock', gymId, zone, today];
  const read = useReport(
    queryKey,
    async () => {
      // What is already cached under this key is handed to the loader, undefined on the first
      // read.
      const data = await loadProjectionData(gymId, { today, zone }, cache.getQueryData(queryKey));
      // Awaited before the data is handed out, and always with the stored settings, even if this
      // caller has an override, because the result is shared with screens that have none.
      await data.prepareFor(mergeProjectionConfig(stored));
      return data;
    },
    { tables: READ_TABLES, enabled: enabled && isReady },
  );
  const config = override ?? stored;
  // Projecting is repeated only when the read, `select` or the settings change. An `override`
  // built anew at each render would defeat this.
  return useMemo(() => {
    // Data that another screen has already cached is held back until this caller is enabled and
    // its settings are known, or it would first be projected with the wrong ones. Meanwhile an
    // enabled caller counts as loading although its own read hasn't started; a disabled one
    // doesn't, nor does one whose read failed.
    if (!enabled || !isReady) return { ...read, data: undefined, isLoading: enabled && !read.error };
    return mapRead(read, (data) => select(data, mergeProjectionConfig(config)));
  }, [read, select, config, enabled, isReady]);
}

/**
 * These selectors live outside the hooks so that they stay the same function at every render, as
 * the `useMemo` above needs. The expiry and dead stock ones make the whole projection and pick
 * their part of it, while the counts have a method of their own.
 */
const projected = (data: ProjectionData, config: ProjectionEngineConfig) => data.projectWith(config);
const expiryOf = (data: ProjectionData, config: ProjectionEngineConfig) => data.projectWith(config).expiry;
const deadStockOf = (data: ProjectionData, config: ProjectionEngineConfig) => data.projectWith(config).deadStock;
const countsOf = (data: ProjectionData, config: ProjectionEngineConfig) => data.countWith(config);

export const useRestockProjection = (options?: Options): Read<RestockProjection> =>
  useRestockProjectionQuery(projected, null, options);

export const useExpiryProjection = (options?: Options): Read<ExpiryProjection> =>
  useRestockProjectionQuery(expiryOf, null, options);

export const useDeadStock = (options?: Options): Read<DeadStockReport> =>
  useRestockProjectionQuery(deadStockOf, null, options);

/** Only the counts, also under settings that aren't saved. */
export const useRestockSummary = (override: ProjectionConfig | null = null, options?: Options): Read<RestockCounts> =>
  useRestockProjectionQuery(countsOf, override, options);
