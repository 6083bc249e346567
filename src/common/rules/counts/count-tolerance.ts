/** How large a counted difference may be before somebody must explain it. The backend applies the same rule. */
import { roundMoney } from '@/common/money/cents';
import { isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { usableUnitCost } from '../stock/unit-cost';
import type { CountPolicy } from './count-policy';

/** Characters of the note that explains one, without the blanks around it. */
export const MIN_COUNT_NOTE_LENGTH = 10;
export const MAX_COUNT_NOTE_LENGTH = 240;

export type CountTolerance = Pick<CountPolicy, 'toleranceUnits' | 'toleranceValue'>;

export type CountTone = 'positive' | 'neutral' | 'warning' | 'danger';

export interface CountAssessment {
  /** Negative for what is missing. */
  differenceQty: number;
  /** Never negative. Null without a cost. */
  valueImpact: MaybeMasked | null;
  isShort: boolean;
  isSurplus: boolean;
  withinTolerance: boolean;
  requiresReason: boolean;
  costMissing: boolean;
  costHidden: boolean;
  tone: CountTone;
}

/** Within both limits. Without a known cost the one in money can't be checked, so that every difference is outside. */
export function isWithinCountTolerance(
  difference: number,
  cost: MaybeMasked | null,
  { toleranceUnits, toleranceValue }: CountTolerance,
): boolean {
  const units = Math.abs(difference);
  if (units === 0) return true;
  const known = usableUnitCost(cost);
  // 3 × 16.1 comes out a hair above 48.3.
  return units <= toleranceUnits && typeof known === 'number' && units * known <= toleranceValue + 1e-9;
}

export function assessCountLine(
  counted: number,
  expected: number,
  productCost: MaybeMasked | null | undefined,
  policy: CountTolerance,
): CountAssessment {
  const differenceQty = counted - expected;
  const units = Math.abs(differenceQty);
  const cost = usableUnitCost(productCost);
  const withinTolerance = isWithinCountTolerance(differenceQty, cost, policy);
  const isShort = differenceQty < 0;
  const toneOutside = isShort ? 'danger' : 'warning';
  return {
    differenceQty,
    valueImpact: typeof cost === 'number' ? roundMoney(units * cost) : cost,
    isShort,
    isSurplus: differenceQty > 0,
    withinTolerance,
    requiresReason: !withinTolerance,
    costMissing: cost === null,
    costHidden: isMaskedAmount(cost),
    tone: units === 0 ? 'positive' : withinTolerance ? 'neutral' : toneOutside,
  };
}
