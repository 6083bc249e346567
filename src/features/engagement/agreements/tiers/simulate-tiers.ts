/** What a draft of tiers would bill and give away in a month in which every member renews one plan. */
import {
  fromCents,
  maxCents,
  multiplyCents,
  type Pesos,
  roundMoney,
  subtractCents,
  toCents,
} from '@/common/money/cents';
import { tierReached } from '@/common/rules/agreements/agreement-tiers';
import { corporateTierBenefit } from '@/common/rules/discounts/corporate-pricing';
import type { BenefitType } from '../agreement-texts';
import { type CoveredPlan, minimumsOf, type TierDraftRow } from './tier-draft';

/** Priced by the till's own rule, as a sale of that one membership. */
export function tierDiscountPerMember(tier: TierDraftRow | null, benefitType: BenefitType, plan: CoveredPlan): Pesos {
  if (!tier) return 0;
  const { id, price } = plan;
  const line = {
    itemType: 'MEMBERSHIP',
    productId: id,
    membershipId: id,
    quantity: 1,
    unitPrice: price,
    subtotal: price,
  } as const;
  return corporateTierBenefit({ benefitType }, tier, [line]);
}

export function simulateTier(
  rows: readonly TierDraftRow[],
  benefitType: BenefitType,
  plan: CoveredPlan,
  memberCount: number,
) {
  const tier = tierReached(rows, memberCount);
  const givenPerMember = tierDiscountPerMember(tier, benefitType, plan);
  const finalCents = maxCents(0, subtractCents(toCents(plan.price), toCents(givenPerMember)));
  return {
    tier,
    memberCount,
    givenPerMember,
    finalPrice: fromCents(finalCents),
    given: fromCents(multiplyCents(toCents(givenPerMember), memberCount)),
    billed: fromCents(multiplyCents(finalCents, memberCount)),
    effectivePercentage: plan.price > 0 ? roundMoney((givenPerMember / plan.price) * 100) : 0,
  };
}

/** Today's count, each tier's minimum, and the last count that reaches no tier. */
export function simulationCounts(rows: readonly TierDraftRow[], memberCount: number): number[] {
  const minimums = minimumsOf(rows);
  const counts = [...minimums, (minimums[0] ?? 1) - 1, memberCount].filter((count) => count >= 1);
  return [...new Set(counts)].sort((a, b) => a - b);
}
