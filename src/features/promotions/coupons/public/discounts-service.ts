/** The gym's discount rules and coupons. The server keeps them and counts their use. */
import { isNow } from '@/common/replica/synced-outcome';
import { type IdempotencyKey, pathOf } from '@/common/rest/api-client';
import { wrapApiResult } from '@/common/rest/api-result';
import type { CouponAnswer } from '@/common/rules/discounts/catalogue-discounts';
import { restCall, restDelete } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import { discounts } from '@main/powersync/tables/discounts.tables';
import type { CartItemType } from '@main/powersync/tables/enums';

/**
 * Turns each operation on a discount into one request through a client rooted at '/discounts',
 * with its own failure text. Changes go through the shared REST helpers, while the coupon check is
 * wrapped directly and hands over the whole cart.
 */
export interface CouponCheck {
  code: string;
  memberId?: string;
  branchId?: string;
  cart: { itemType: CartItemType; itemReferenceId?: string; quantity: number; unitPrice: number }[];
}

const client = createApiClient('/discounts');

export const discountsService = {
  // The key is optional and passed on untouched; whoever calls decides whether a repeated creation
  // carries the same one.
  create: (body: object, key?: IdempotencyKey) => restCall(client, 'post', '', body, 'Failed to create discount', key),
  update: (id: string, body: object) => restCall(client, 'patch', pathOf(id), body, 'Failed to update discount'),
  delete: (id: string) => restDelete(client, discounts, id, 'Failed to delete discount'),
  incrementUsage: (id: string) =>
    restCall(client, 'post', pathOf(id, '/increment-usage'), {}, 'Failed to increment discount usage'),
  // The undefined fills the place of the key, so that the last argument can describe the expected
  // outcome: this row in the discounts table with is_active at 0.
  deactivate: (id: string) =>
    restCall(
      client,
      'post',
      pathOf(id, '/deactivate'),
      {},
      'Failed to deactivate discount',
      undefined,
      isNow(discounts, id, { is_active: 0 }),
    ),
  /** A question, not a write: it carries no key. */
  validateCoupon: (check: CouponCheck) =>
    wrapApiResult(() => client.post<CouponAnswer>('/validate-coupon', check), 'Failed to validate coupon', null),
};
