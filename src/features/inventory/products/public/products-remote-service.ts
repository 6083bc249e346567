/** What of a product only the server may change: its stock and its picture. Every change comes back with the sync. */
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { isNow } from '@/common/replica/synced-outcome';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { InventoryAdjustmentType } from '@main/powersync/tables/enums';
import { products } from '@main/powersync/tables/products.tables';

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

interface ImageUploadTicket {
  uploadUrl: string;
  r2Key: string;
}

const client = createApiClient('/products');

export const productsRemoteService = {
  /** A repeated call with the same key moves the stock once. */
  updateStock: (productId: string, input: StockAdjustmentInput, key?: IdempotencyKey) =>
    restCall(client, 'patch', pathOf(productId, '/stock'), input, 'Failed to update product stock', key),

  requestImageUploadUrl: (mimeType: string) =>
    restCall<ImageUploadTicket>(
      client,
      'post',
      '/image-upload-url',
      { mimeType },
      'Failed to obtain presigned upload URL',
    ),

  /** `imageUrl` is the stored object's key. */
  setImageUrl: (productId: string, imageUrl: string, key?: IdempotencyKey) =>
    restCall(client, 'post', pathOf(productId, '/image'), { imageUrl }, 'Failed to attach product image', key),

  deleteImage: (productId: string, key?: IdempotencyKey) =>
    restCall(
      client,
      'delete',
      pathOf(productId, '/image'),
      undefined,
      'Failed to delete product image',
      key,
      isNow(products, productId, { image_url: null }),
    ),
};
