/** What the lines of one unit have in common that no shelf holds: a membership, a rental, a place, an appointment. */
import type { Pesos } from '@/common/money/cents';

export const serviceLine = (price: Pesos, taxRate: number) => ({
  quantity: 1,
  price,
  basePrice: price,
  total: price,
  taxRate,
  taxable: true,
  isService: true,
  isDiscountable: true,
  categoryIsDiscountable: true,
});
