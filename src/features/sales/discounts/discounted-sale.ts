/** The sale being made, as far as its discount depends on it. */
import type { DiscountCartLine } from '@/common/rules/sales/discount-rules';

export interface DiscountedSale {
  lines: readonly DiscountCartLine[];
  client: { userId: string; memberId?: string; name: string } | null;
  branchId: string | null;
  /** False while a line may still arrive by itself: the best offer may then be another. */
  isSettled: boolean;
  /** While the sale is being recorded. */
  disabled: boolean;
}
