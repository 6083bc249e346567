/** What the point of sale asks before it applies a discount. Neither route writes anything. */
import { z } from 'zod';
import { fromCents, multiplyCents, toCents } from '@/common/money/cents';
import type { CouponAnswer } from '@/common/rules/discounts/catalogue-discounts';
import type { DiscountLine } from '@/common/rules/sales/discount-rules';
import { discounts } from '@main/powersync/tables/discounts.tables';
import { CART_ITEM_TYPES } from '@main/powersync/tables/enums';
import { members } from '@main/powersync/tables/members.tables';
import { productCategories, products } from '@main/powersync/tables/products.tables';
import { recordOf } from '@main/powersync/tables/rows';
import { checkCatalogueDiscount, memberLoyalty } from '../../books/discount-checks';
import { readBody } from '../../core/fields';
import { findOwn, requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';

const cartEntry = z.strictObject({
  itemType: z.enum(CART_ITEM_TYPES),
  itemReferenceId: z.uuid().optional(),
  quantity: z.int().min(1),
  unitPrice: z.number().min(0),
});

const couponCheck = z.strictObject({
  code: z.string().trim().min(1),
  memberId: z.string().optional(),
  branchId: z.string().optional(),
  cart: z.array(cartEntry).min(1),
});

function lineOf(call: Call, entry: z.output<typeof cartEntry>): DiscountLine {
  const { itemType, itemReferenceId = '', quantity, unitPrice } = entry;
  const product = itemType === 'PRODUCT' ? findOwn(call, products, itemReferenceId) : undefined;
  const category = product && findOwn(call, productCategories, String(product.category_id));
  return {
    itemType,
    productId: itemReferenceId,
    categoryId: category?.id ?? null,
    membershipId: (itemType === 'MEMBERSHIP' && itemReferenceId) || null,
    subtotal: fromCents(multiplyCents(toCents(unitPrice), quantity)),
    isDiscountable: product?.is_discountable !== 0,
    categoryIsDiscountable: category?.is_discountable !== 0,
  };
}

/** A code that can't be used is an answer with its reason, not a failure. */
function validateCoupon(call: Call): CouponAnswer {
  const { store, session } = call;
  const { code, memberId, branchId, cart } = readBody(call.body, couponCheck);
  const refuse = (reason: string) => ({ valid: false, discount: null, discountAmount: 0, reason });
  const row = store.get(
    'SELECT * FROM discounts WHERE gym_id = ? AND code = ? COLLATE NOCASE AND deleted_at IS NULL',
    session.gymId,
    code,
  );
  if (!row) return refuse('No existe un cupón con ese código');
  const rule = recordOf(discounts, row);
  // A member who was registered a moment ago may still be in the desk's upload queue: they count as any customer.
  const member = memberId ? findOwn(call, members, memberId) : undefined;
  const { amount, reason } = checkCatalogueDiscount(call, rule, {
    member: member ? { id: member.id, userId: String(member.user_id) } : null,
    branchId: branchId ?? session.branchId,
    lines: cart.map((entry) => lineOf(call, entry)),
    // The desk offers a promotion only after it has judged the client, whose birth date and gender it doesn't send.
    isJudged: !rule.requiresCode,
  });
  return reason ? refuse(reason) : { valid: true, discount: rule, discountAmount: amount, reason: null };
}

export default [
  route('POST /discounts/validate-coupon', 'sales.pos', validateCoupon),
  route('GET /loyalty-discount-config/member/:memberId', 'sales.pos', (call) => {
    const member = requireOwn(call, members, call.params.memberId!);
    return memberLoyalty(call, String(member.user_id), {
      membershipIds: call.query.get('membershipIds')?.split(',') ?? [],
      branchId: call.query.get('branchId'),
    });
  }),
];
