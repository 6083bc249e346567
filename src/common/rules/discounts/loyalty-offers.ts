/** The loyalty levels that a member reaches for a cart. The backend answers with this, and so does a desk that is offline. */
import type { DayString } from '@/common/days/calendar-days';
import type { Pesos } from '@/common/money/cents';
import { isOneOf } from '@/common/text/codes';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { LoyaltyTier } from '@main/powersync/tables/row-types';
import { type AppliesToFlags, appliesToFlagsOf, cartMembershipKey, type DiscountLine } from '../sales/discount-rules';
import { type CartDiscount, pricedFor } from './cart-discount';

interface LoyaltyLevelOffer extends AppliesToFlags {
  configId: string;
  name: string;
  description?: string;
  minConsecutiveMonths: number;
  priority: number;
  discountType: LoyaltyTier['discountType'];
  percentage: number;
  discountAmount: Pesos | null;
  maxDiscountAmount: Pesos | null;
  /** The one plan that it is for. */
  membershipId: string | null;
}

export interface MemberLoyaltyDiscount {
  programaActivo: boolean;
  consecutiveMonths: number;
  /** The last day to renew without losing the months; null once they are lost. */
  renovarAMasTardar: DayString | null;
  /** Those that need most months first. */
  niveles: LoyaltyLevelOffer[];
  deLaReplica?: boolean;
}

export interface CountedMonths {
  months: number;
  renewBy: DayString | null;
}

/** The months were counted on an earlier day: they are lost when the day to renew has passed since. */
export const streakOn = (today: DayString, counted: CountedMonths): CountedMonths =>
  counted.renewBy !== null && counted.renewBy >= today ? counted : { months: 0, renewBy: null };

export interface LoyaltyQuestion {
  /** The plans in the cart. */
  membershipIds: readonly string[];
  branchId: string | null;
}

const offerOf = (tier: LoyaltyTier): LoyaltyLevelOffer => ({
  configId: tier.id,
  name: tier.name,
  ...(tier.description !== null && { description: tier.description }),
  minConsecutiveMonths: tier.minConsecutiveMonths,
  priority: tier.priority,
  discountType: tier.discountType,
  percentage: tier.discountPercentage,
  discountAmount: tier.discountAmount,
  maxDiscountAmount: tier.maxDiscountAmount,
  membershipId: tier.membershipId,
  ...appliesToFlagsOf(tier),
});

export function buildMemberLoyaltyDiscount(
  programme: { enabled: boolean; tiers: readonly LoyaltyTier[] },
  { months, renewBy }: CountedMonths,
  { membershipIds, branchId }: LoyaltyQuestion,
): MemberLoyaltyDiscount {
  const isReached = (tier: LoyaltyTier) =>
    tier.isActive &&
    tier.minConsecutiveMonths <= months &&
    (tier.membershipId === null || membershipIds.includes(tier.membershipId)) &&
    (tier.branchId === null || tier.branchId === branchId);
  const reached = programme.enabled && months > 0 ? programme.tiers.filter(isReached) : [];
  return {
    programaActivo: programme.enabled,
    consecutiveMonths: months,
    renovarAMasTardar: renewBy,
    niveles: reached
      .toSorted((a, b) => b.minConsecutiveMonths - a.minConsecutiveMonths || b.priority - a.priority)
      .map(offerOf),
  };
}

function candidateOf(level: LoyaltyLevelOffer, months: number, lines: readonly DiscountLine[]): CartDiscount | [] {
  const { discountType } = level;
  if (!isOneOf(loyaltyDiscountConfig.columns.discount_type.values, discountType)) return [];
  const isFixed = discountType === 'FIXED_AMOUNT';
  return pricedFor(lines, {
    ...appliesToFlagsOf(level),
    id: `loyalty-${level.configId}`,
    type: 'LOYALTY',
    source: 'LOYALTY_CONFIG',
    sourceId: level.configId,
    name: level.name || 'Descuento por Lealtad',
    description: level.description || `${months} meses consecutivos`,
    discountType,
    value: isFixed ? (level.discountAmount ?? 0) : level.percentage,
    maxAmount: isFixed ? null : level.maxDiscountAmount,
    redondeo: 'PESO_ABAJO',
    planesDelCarrito: cartMembershipKey(lines),
    priority: level.priority,
  });
}

/** The level that takes most off the cart; null when none takes anything. */
export function bestLoyaltyCandidate(
  { niveles, consecutiveMonths }: MemberLoyaltyDiscount,
  lines: readonly DiscountLine[],
): CartDiscount | null {
  const [best] = niveles
    .flatMap((level) => candidateOf(level, consecutiveMonths, lines))
    .toSorted((a, b) => b.calculatedAmount - a.calculatedAmount || b.priority - a.priority);
  return best && best.calculatedAmount > 0 ? best : null;
}
