/** What of the stock needs attention: products to buy, and lots that won't sell in time. */
import { useMemo } from 'react';
import { mapRead, type Read } from '@/common/async/read';
import { isExpiryLevelActionable, type LotProjection } from '@/features/inventory/projections/public/expiry';
import { isUrgentRestockLevel, type RestockSuggestion } from '@/features/inventory/projections/public/restock';
import {
  type RestockProjection,
  useRestockProjection,
} from '@/features/inventory/projections/public/use-restock-projection';

/** How many of each kind a list shows before it refers to the rest. */
export const ALERTAS_VISIBLES = 4;

export interface InventoryAlerts {
  /** The most urgent first. */
  urgentProducts: RestockSuggestion[];
  expiryAlerts: LotProjection[];
  totalAlerts: number;
  hasMore: boolean;
  /** For the shopping list. */
  restock: RestockProjection;
}

function alertsOf(restock: RestockProjection): InventoryAlerts {
  const urgentProducts = restock.items.filter(({ level }) => isUrgentRestockLevel(level));
  const expiryAlerts = restock.expiry.lots.filter(({ level }) => isExpiryLevelActionable(level));
  return {
    urgentProducts,
    expiryAlerts,
    totalAlerts: urgentProducts.length + expiryAlerts.length,
    hasMore: Math.max(urgentProducts.length, expiryAlerts.length) > ALERTAS_VISIBLES,
    restock,
  };
}

export function useAlertasDeInventario(options?: { enabled?: boolean }): Read<InventoryAlerts> {
  const projection = useRestockProjection(options);
  return useMemo(() => mapRead(projection, alertsOf), [projection]);
}
