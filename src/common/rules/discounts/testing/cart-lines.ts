/** Cart lines for the tests of discounts. */
import type { Pesos } from '@/common/money/cents';
import type { DiscountCartLine } from '../../sales/discount-rules';

/**
 * The changes are spread last, so they win over the defaults. Nothing is multiplied here: a test
 * that changes the quantity must pass the matching subtotal too.
 */
export const line = (price: Pesos, changes: Partial<DiscountCartLine> = {}): DiscountCartLine => ({
  itemType: 'PRODUCT',
  name: 'Proteína',
  productId: 'protein',
  categoryId: 'supplements',
  membershipId: null,
  quantity: 1,
  unitPrice: price,
  subtotal: price,
  isDiscountable: true,
  categoryIsDiscountable: true,
  ...changes,
});

/**
 * The product and category ids of `line` stay as they are.
 */
export const membership = (price: Pesos, membershipId = 'monthly') =>
  line(price, { itemType: 'MEMBERSHIP', name: 'Membresía: Mensual', membershipId });
