/** Which of a member's corporate agreements gives a benefit on a cart, at which tier and for how much; or why none does. */
import type { DayString } from '@/common/days/calendar-days';
import type {
  CorporateAccreditation,
  CorporateAgreement,
  CorporateAgreementTier,
} from '@main/powersync/tables/row-types';
import { chooseCorporateTier, parseAllowedMembershipIds, type TierSource } from '../agreements/agreement-tiers';
import { type DiscountCartLine, onlyAppliesTo } from '../sales/discount-rules';
import type { CartDiscount } from './cart-discount';
import { corporateCoveredLines, type CorporatePrice, priceCorporateTier } from './corporate-pricing';
import {
  CORPORATE_REASON_ORDER,
  corporateBenefitMessage,
  type CorporateReason,
  type CorporateReasonCode,
  type ReasonDetails,
} from './corporate-reasons';

/** One agreement in which the member is accredited, with all that its benefit depends on besides the cart. */
export interface MemberAgreement {
  /**
   * Its dates, branch and active flag are checked by `benefitOf`; its benefit fields are read by
   * the pricing.
   */
  agreement: CorporateAgreement;
  /**
   * Any status but ACTIVE is refused as suspended.
   */
  link: Pick<CorporateAccreditation, 'status' | 'verificationExpiresAt'>;
  /** The active ones, the smallest first. */
  tiers: readonly CorporateAgreementTier[];
  /** The accredited members who count today. */
  count: number;
}

export interface CorporateSale {
  /**
   * Without lines there is neither a candidate nor a reason.
   */
  lines: readonly DiscountCartLine[];
  /**
   * When null, an agreement tied to a branch is refused; one without a branch applies anywhere.
   */
  branchId: string | null;
  today: DayString;
  /** The tier with which the open sale's discount was applied. */
  pinnedTierId?: string | null;
}

/** At most one is set; neither for somebody without an agreement. */
export interface CorporateBenefitResult {
  candidate: CartDiscount | null;
  reason: CorporateReason | null;
}

/**
 * Called only for a price above zero. A benefit that isn't one single percentage is passed on as a
 * fixed amount, so `value` then equals `calculatedAmount`. The footprint keeps the tier, the count
 * and the figures as they were when the benefit was worked out.
 */
function candidateOf(
  { agreement, count }: MemberAgreement,
  { tier, source }: { tier: CorporateAgreementTier; source: TierSource },
  { amount, percentage }: CorporatePrice,
): CartDiscount {
  // An empty list means that no plan is excluded, which the candidate expresses as null.
  const plans = parseAllowedMembershipIds(agreement);
  return {
    ...onlyAppliesTo(),
    appliesToMemberships: agreement.appliesToMemberships,
    appliesToInscriptions: agreement.appliesToInscriptions,
    appliesToMaintenance: agreement.appliesToMaintenance,
    membershipIds: plans.length > 0 ? plans : null,
    id: `corporate-${agreement.id}`,
    type: 'CORPORATE',
    source: 'CORPORATE_AGREEMENT',
    sourceId: agreement.id,
    name: `Convenio ${agreement.name}`,
    description: `${tier.label ? `Tramo ${tier.label} · ` : ''}${count} acreditados`,
    discountType: percentage === null ? 'FIXED_AMOUNT' : 'PERCENTAGE',
    value: percentage ?? amount,
    calculatedAmount: amount,
    priority: 110,
    corporateFootprint: {
      agreementId: agreement.id,
      agreementName: agreement.name,
      tierId: tier.id,
      tierLabel: tier.label,
      tierMinMembers: tier.minMembers,
      activeMemberCount: count,
      percentage,
      fixedAmount: percentage === null ? amount : null,
      benefitType: agreement.benefitType,
      tierSource: source,
    },
  };
}

/**
 * Runs the checks in a fixed order and returns the first refusal, so the order decides what the
 * cashier reads about an agreement with several problems. Tiers are looked at only once the
 * agreement, the link and the cart have passed.
 */
function benefitOf(held: MemberAgreement, sale: CorporateSale): CorporateBenefitResult {
  const { agreement, link, tiers, count } = held;
  const { lines, branchId, today, pinnedTierId } = sale;
  const refuse = (code: CorporateReasonCode, details?: Partial<ReasonDetails>) => ({
    candidate: null,
    reason: { code, message: corporateBenefitMessage(code, { agreementName: agreement.name, ...details }) },
  });
  // Compares the first ten characters as text, which works because the days are written year
  // first. The last day itself hasn't passed yet: with today 2026-03-10, 2026-03-09 has passed and
  // 2026-03-10 hasn't. A null day never passes.
  const hasPassed = (day: string | null) => Boolean(day) && day!.slice(0, 10) < today;

  // Comes before the end date and gives no day, since an agreement that was switched off didn't
  // necessarily end on that date.
  if (!agreement.isActive) return refuse('AGREEMENT_EXPIRED');
  if (hasPassed(agreement.validUntil)) return refuse('AGREEMENT_EXPIRED', { day: agreement.validUntil });
  // Shares its code with an ended agreement, but without a day the message only says that it isn't
  // in force.
  if (agreement.validFrom && agreement.validFrom.slice(0, 10) > today) return refuse('AGREEMENT_EXPIRED');
  if (agreement.branchId && agreement.branchId !== branchId) return refuse('WRONG_BRANCH');
  if (link.status !== 'ACTIVE') return refuse('LINK_SUSPENDED');
  if (hasPassed(link.verificationExpiresAt)) return refuse('VERIFICATION_EXPIRED', { day: link.verificationExpiresAt });
  // The same covered lines are priced below, so what is refused here can't be discounted there.
  const covered = corporateCoveredLines(agreement, lines);
  if (covered.length === 0) return refuse('PLAN_NOT_COVERED', { planName: lines[0]?.name });
  if (!tiers[0]) return refuse('NO_TIER_CONFIGURED');
  const chosen = chooseCorporateTier(tiers, count, { pinnedTierId, manualTierId: agreement.manualTierId });
  // The first tier has to be the smallest, as its minimum tells how many members are missing.
  if (!chosen) return refuse('BELOW_FIRST_TIER', { activeCount: count, firstTierMinimum: tiers[0].minMembers });
  const price = priceCorporateTier(agreement, chosen.tier, covered);
  // A zero price becomes a refusal, so a candidate always takes something off.
  return price.amount > 0 ? { candidate: candidateOf(held, chosen, price), reason: null } : refuse('ZERO_BENEFIT');
}

/**
 * The assertion holds because the candidates compared here all come from `candidateOf`, which sets
 * the footprint.
 */
const tierMinimumOf = ({ corporateFootprint }: CartDiscount) => corporateFootprint!.tierMinMembers;
const rankOf = ({ code }: CorporateReason) => CORPORATE_REASON_ORDER.indexOf(code);

/**
 * Evaluates each agreement on its own, then prefers any candidate to any reason. The largest
 * amount wins, then the higher tier minimum; if both are equal, the stable sort keeps the order of
 * `agreements`. Without a candidate, the reason ranked first in `CORPORATE_REASON_ORDER` is given,
 * and with no agreements both fields are null.
 */
export function resolveCorporateBenefit(
  agreements: readonly MemberAgreement[],
  sale: CorporateSale,
): CorporateBenefitResult {
  const results = sale.lines.length > 0 ? agreements.map((held) => benefitOf(held, sale)) : [];
  const [candidate] = results
    .flatMap((result) => result.candidate ?? [])
    .toSorted((a, b) => b.calculatedAmount - a.calculatedAmount || tierMinimumOf(b) - tierMinimumOf(a));
  if (candidate) return { candidate, reason: null };
  const [reason = null] = results.flatMap((result) => result.reason ?? []).toSorted((a, b) => rankOf(a) - rankOf(b));
  return { candidate: null, reason };
}
