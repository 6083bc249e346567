/** The discounts that a cart may take without a code. No source outranks another: the amount alone decides. */
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import type { DiscountLine } from '../sales/discount-rules';
import type { CartDiscount } from './cart-discount';
import { catalogueRefusal, promotionCandidate, type SaleContext } from './catalogue-discounts';
import { bestLoyaltyCandidate, type MemberLoyaltyDiscount } from './loyalty-offers';

export interface OfferSources {
  /** The active rows, by name. */
  catalogue: readonly DiscountRecord[];
  loyalty: MemberLoyaltyDiscount | null;
  corporate: CartDiscount | null;
}

/** The largest first; between equal amounts loyalty, then the promotions, then the agreement. */
export function gatherDiscountOffers(
  lines: readonly DiscountLine[],
  { catalogue, loyalty, corporate }: OfferSources,
  sale: SaleContext,
): CartDiscount[] {
  const promotions = catalogue
    .filter((rule) => !rule.requiresCode && catalogueRefusal(rule, sale) === null)
    .map((rule) => promotionCandidate(rule, lines));
  return [loyalty && bestLoyaltyCandidate(loyalty, lines), ...promotions, corporate]
    .flatMap((offer) => (offer && offer.calculatedAmount > 0 ? offer : []))
    .toSorted((a, b) => b.calculatedAmount - a.calculatedAmount);
}
