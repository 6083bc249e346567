/** What of a product only the server may change: its stock. Every movement comes back with the sync. */
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';

export interface StockAdjustmentInput {
  /** Negative for what leaves. */
  quantity: number;
  adjustmentType: InventoryAdjustmentType;
  reason: string;
  notes: string;
  userId: string;
  branchId: string;
  costPerUnit?: Pesos;
  /** Of the lot that came in. */
  expirationDate?: DayString;
}

const client = createApiClient('/products');

export const productsRemoteService = {
  /** A repeated call with the same key moves the stock once. */
  updateStock: (productId: string, input: StockAdjustmentInput, key?: IdempotencyKey) =>
    restCall(client, 'patch', pathOf(productId, '/stock'), input, 'Failed to update product stock', key),
};
