import { isMaskedAmount, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';

/** A cost of 0 was never entered: it counts as none. */
export function usableUnitCost(cost: unknown): MaybeMasked | null {
  if (isMaskedAmount(cost)) return MASKED_AMOUNT;
  return typeof cost === 'number' && Number.isFinite(cost) && cost > 0 ? cost : null;
}
