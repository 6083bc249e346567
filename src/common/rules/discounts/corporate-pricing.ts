/** What one tier of a corporate agreement takes off a cart. */
import { fromCents, maxCents, multiplyCents, type Pesos, roundMoney, sumMoney, toCents } from '@/common/money/cents';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { parseAllowedMembershipIds, parseTierFixedPrices } from '../agreements/agreement-tiers';
import { type DiscountCartLine, subtotalOf } from '../sales/discount-rules';

/**
 * Only the fields that pricing reads, so a caller needn't hold a whole agreement record.
 */
export type PricedAgreement = Pick<
  CorporateAgreement,
  | 'benefitType'
  | 'appliesToMemberships'
  | 'appliesToInscriptions'
  | 'appliesToMaintenance'
  | 'allowedMembershipIds'
  | 'inscriptionBenefit'
  | 'inscriptionPercentage'
>;
export interface PricedTier extends Pick<CorporateAgreementTier, 'percentage' | 'maxDiscountAmount'> {
  /** As stored, or already parsed. */
  fixedPrices: string | object | null;
}
type Line = Pick<DiscountCartLine, 'itemType' | 'productId' | 'membershipId' | 'quantity' | 'unitPrice' | 'subtotal'>;

/**
 * The id by which a line is looked up both in the allowed plans and in the tier's fixed prices, so
 * the two must be keyed alike.
 */
const planOf = ({ membershipId, productId }: Line) => membershipId ?? productId;
/**
 * A null or negative percentage counts as 0. There is no upper limit here.
 */
const percentOf = (amount: Pesos, percent: number | null) => roundMoney((amount * Math.max(0, percent ?? 0)) / 100);
/** What a tier's percentage takes off. An agreement of another kind, or of one unknown here, gives none. */
const tierPercentOf = ({ benefitType }: Pick<PricedAgreement, 'benefitType'>, tier: PricedTier, amount: Pesos) =>
  benefitType === 'PERCENTAGE' ? percentOf(amount, tier.percentage) : 0;
const isInscription = ({ itemType }: Line) => itemType === 'INSCRIPTION';

/**
 * The plan list narrows memberships only; inscriptions and maintenance depend on their own flags.
 * Item types other than these three are never covered, whatever the agreement says.
 */
export function corporateCoveredLines<L extends Line>(agreement: PricedAgreement, lines: readonly L[]): L[] {
  const plans = parseAllowedMembershipIds(agreement);
  return lines.filter((line) => {
    if (line.itemType === 'INSCRIPTION') return agreement.appliesToInscriptions;
    if (line.itemType === 'MAINTENANCE') return agreement.appliesToMaintenance;
    if (line.itemType !== 'MEMBERSHIP') return false;
    return agreement.appliesToMemberships && (plans.length === 0 || plans.includes(planOf(line)));
  });
}

/**
 * A plan without a fixed price saves nothing, and a price above the line's own is held at 0 so
 * that it can't raise the total. A unit price of 800 against 649.90 is 80000 - 64990 = 15010
 * cents, so 150.10 for each unit.
 */
function savingAtFixedPrice(line: Line, price: Pesos | undefined): Pesos {
  if (price === undefined) return 0;
  return fromCents(multiplyCents(maxCents(0, toCents(line.unitPrice) - toCents(price)), line.quantity));
}

export function corporateTierBenefit(
  agreement: Pick<PricedAgreement, 'benefitType'>,
  tier: PricedTier,
  covered: readonly Line[],
): Pesos {
  const prices = parseTierFixedPrices(tier);
  // Fixed prices are compared line by line, while a percentage is taken from the subtotal and
  // rounded once. An unknown kind of benefit falls to the second branch and gets 0.
  const amount =
    agreement.benefitType === 'FIXED_PRICE'
      ? sumMoney(covered.map((line) => savingAtFixedPrice(line, prices[planOf(line)])))
      : tierPercentOf(agreement, tier, subtotalOf(covered));
  // Null and 0 both mean that there is no cap.
  const cap = tier.maxDiscountAmount ?? 0;
  return cap > 0 ? Math.min(amount, cap) : amount;
}

/** What inscriptions get beyond the tier's own benefit; negative when their percentage is below the tier's. */
function inscriptionBenefitAdjustment(agreement: PricedAgreement, tier: PricedTier, covered: readonly Line[]): Pesos {
  const { inscriptionBenefit: benefit, inscriptionPercentage } = agreement;
  if (benefit === 'NONE') return 0;
  const inscriptions = subtotalOf(covered.filter(isInscription));
  // What the tier's percentage already grants on these lines, to be taken back before their own
  // benefit counts. It is 0 for a fixed-price agreement.
  const given = tierPercentOf(agreement, tier, inscriptions);
  // An unknown benefit is due 0, so the inscriptions lose the tier's percentage too: 200 at a tier
  // of 10 % adjusts by 0 - 20 = -20.
  const duePercent = benefit === 'FREE' ? 100 : benefit === 'PERCENTAGE' ? inscriptionPercentage : 0;
  const due = percentOf(inscriptions, duePercent);
  // Subtracted in cents, so that no binary fraction gets into the amount.
  return fromCents(toCents(due) - toCents(given));
}

export interface CorporatePrice {
  amount: Pesos;
  /** Null unless the whole benefit is the tier's one percentage. */
  percentage: number | null;
}

/**
 * Adds the inscriptions' adjustment to the tier's benefit. With 800 and an inscription of 200 at
 * 10 %, a free inscription gives 100 + (200 - 20) = 280.
 */
export function priceCorporateTier(
  agreement: PricedAgreement,
  tier: PricedTier,
  covered: readonly Line[],
): CorporatePrice {
  const { benefitType, inscriptionBenefit, inscriptionPercentage } = agreement;
  const adjustment = inscriptionBenefitAdjustment(agreement, tier, covered);
  // One percentage describes the whole benefit only if no inscription is covered or inscriptions
  // get exactly the tier's rate. Otherwise the caller must treat the benefit as a fixed amount.
  const inscriptionsFollowTier =
    !covered.some(isInscription) ||
    inscriptionBenefit === 'NONE' ||
    (inscriptionBenefit === 'PERCENTAGE' && inscriptionPercentage === tier.percentage);
  // The adjustment may be negative, so the sum is held at 0 or above.
  return {
    amount: Math.max(0, sumMoney([corporateTierBenefit(agreement, tier, covered), adjustment])),
    percentage: benefitType === 'PERCENTAGE' && inscriptionsFollowTier ? tier.percentage : null,
  };
}
