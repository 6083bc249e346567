/** The discount of each demo sale, chosen when the sale is booked and priced by the rules that the till uses. */
import { parseIdArray } from '@/common/powersync/rows';
import {
  type CartDiscount,
  employeeDiscountCandidate,
  manualDiscountCandidate,
} from '@/common/rules/discounts/cart-discount';
import { couponCandidate, promotionCandidate } from '@/common/rules/discounts/catalogue-discounts';
import { type MemberAgreement, resolveCorporateBenefit } from '@/common/rules/discounts/corporate-benefit';
import { bestLoyaltyCandidate } from '@/common/rules/discounts/loyalty-offers';
import { cartPlanIds, type DiscountCartLine } from '@/common/rules/sales/discount-rules';
import { discounts, employeeDiscountConfig } from '@main/powersync/tables/discounts.tables';
import {
  corporateAgreementMembers,
  corporateAgreements,
  corporateAgreementTiers,
  loyaltyDiscountConfig,
} from '@main/powersync/tables/engagement.tables';
import { recordOf } from '@main/powersync/tables/rows';
import { type CheckedCart, checkCatalogueDiscount, memberLoyalty } from '../books/discount-checks';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay } from '../core/gym-days';
import type { Random } from './random';

/** How often a customer asks for a coupon or a promotion that they could take. */
const COUPON_CHANCE = 0.12;
/**
 * Drawn for each discount in force before the cart is checked against it, so the share of sales
 * that really get a promotion is lower.
 */
const PROMOTION_CHANCE = 0.5;
/**
 * Drawn only when no other offer applies and the cart has a product line of at least 200.
 */
const MANUAL_CHANCE = 0.05;
const MANUAL_REASONS = ['Cliente frecuente', 'Empaque dañado', 'Cortesía de gerencia'];

interface DemoCart extends CheckedCart {
  lines: readonly DiscountCartLine[];
}

function employeeDiscount({ store }: Bookkeeper, buyer: string, { lines }: DemoCart): CartDiscount | null {
  // One query settles both conditions, an active configuration and a buyer who is an active
  // employee. No row means that either is missing, and a row is what allows `isEmployee: true`
  // below.
  const row = store.get(
    `SELECT * FROM employee_discount_config WHERE is_active = 1 AND deleted_at IS NULL
     AND EXISTS (SELECT 1 FROM "EMPLOYEES" WHERE user_id = ? AND is_active = 1)`,
    buyer,
  );
  if (!row) return null;
  const config = recordOf(employeeDiscountConfig, row);
  const membershipIds = parseIdArray(config.allowedMembershipIds);
  return employeeDiscountCandidate({ ...config, membershipIds, isEmployee: true }, lines);
}

/** A new gym's accreditations are all stored before its sales, so only those made by then are counted. */
function agreementsOf({ store, clock }: Bookkeeper, memberId: string): MemberAgreement[] {
  // Both queries append their own conditions to this fragment. Its placeholder comes first, so the
  // clock's time must stay the first argument in each of them.
  const madeByNow = 'FROM corporate_agreement_members WHERE deleted_at IS NULL AND created_at <= ?';
  return store.all(`SELECT * ${madeByNow} AND member_id = ?`, clock.iso(), memberId).map((row) => {
    const link = recordOf(corporateAgreementMembers, row);
    const { agreementId } = link;
    // The tiers come in ascending order of the members they ask for.
    const tiers = store.all(
      'SELECT * FROM corporate_agreement_tiers WHERE agreement_id = ? AND is_active = 1 AND deleted_at IS NULL ORDER BY min_members',
      agreementId,
    );
    // `count` covers all active members of the agreement, not just this one, as they stood at the
    // moment of the sale. Someone accredited at noon doesn't count towards a sale booked at ten.
    return {
      link,
      agreement: recordOf(corporateAgreements, store.find(corporateAgreements, agreementId)!),
      tiers: tiers.map((tier) => recordOf(corporateAgreementTiers, tier)),
      count: store.all(`SELECT 1 ${madeByNow} AND agreement_id = ? AND status = 'ACTIVE'`, clock.iso(), agreementId)
        .length,
    };
  });
}

function loyaltyDiscount(keeper: Bookkeeper, userId: string, { lines, branchId }: DemoCart): CartDiscount | null {
  const standing = memberLoyalty(keeper, userId, { membershipIds: cartPlanIds(lines), branchId });
  // Levels whose configuration was created after the keeper's clock are dropped, since a sale in
  // the past can't use an offer that didn't exist yet. The configuration of each level must be in
  // the store, or reading its date throws.
  const niveles = standing.niveles.filter(
    ({ configId }) => keeper.store.find(loyaltyDiscountConfig, configId)!.created_at! <= keeper.clock.iso(),
  );
  return bestLoyaltyCandidate({ ...standing, niveles }, lines);
}

/**
 * Picks the discounts that this customer asks for, then keeps those that the cart qualifies for.
 * The filter runs through all rows before the first check, so the number of random draws depends
 * on the discounts in force and not on what is in the cart.
 */
function catalogueDiscounts(keeper: Bookkeeper, cart: DemoCart, random: Random): (CartDiscount | null)[] {
  // A day, not an instant. `valid_from` is cut to its first ten characters to compare with it,
  // while `valid_until` needs no cut: a longer text that begins with the same day sorts after it,
  // so the last day still counts.
  const today = gymDay(keeper);
  return keeper.store
    .all<{ id: string; requires_code: number }>(
      `SELECT id, requires_code FROM discounts WHERE deleted_at IS NULL AND created_at <= ?
       AND substr(valid_from, 1, 10) <= ? AND valid_until >= ?`,
      keeper.clock.iso(),
      today,
      today,
    )
    .filter(({ requires_code }) => random.chance(requires_code ? COUPON_CHANCE : PROMOTION_CHANCE))
    .map(({ id }) => {
      const rule = recordOf(discounts, keeper.store.find(discounts, id)!);
      // The promotion's amount is cheap to know, and rules most carts out.
      const promotion = promotionCandidate(rule, cart.lines);
      if (promotion.calculatedAmount <= 0) return null;
      const { amount, reason } = checkCatalogueDiscount(keeper, rule, cart);
      if (reason) return null;
      // A coupon carries the amount that the check returned; a promotion goes on as the candidate
      // already worked out above.
      return rule.requiresCode
        ? couponCandidate({ valid: true, discount: rule, discountAmount: amount }, rule.code, cart.lines)
        : promotion;
    });
}

/**
 * Gathers the offers open to this buyer and returns the one with the largest amount; they don't
 * add up. A sale without a buyer can get only a catalogue discount or a manual one. Null means
 * full price.
 */
export function discountOfSale(
  keeper: Bookkeeper,
  random: Random,
  { buyer, branchId, lines }: { buyer: string | null; branchId: string; lines: readonly DiscountCartLine[] },
): CartDiscount | null {
  // A buyer need not be a member. An employee without a row in `members` leaves `member` null and
  // can still get the employee discount.
  const row = buyer ? keeper.store.get('SELECT id FROM members WHERE user_id = ?', buyer) : undefined;
  const member = buyer && row ? { id: String(row.id), userId: buyer } : null;
  const cart = { member, branchId, lines };
  const offers = catalogueDiscounts(keeper, cart, random);
  if (buyer) offers.push(employeeDiscount(keeper, buyer, cart));
  // Loyalty and corporate benefits are looked up only for a member whose cart has a plan in it.
  if (member && cartPlanIds(lines).length > 0) {
    const sale = { lines, branchId, today: gymDay(keeper) };
    offers.push(loyaltyDiscount(keeper, member.userId, cart));
    offers.push(resolveCorporateBenefit(agreementsOf(keeper, member.id), sale).candidate);
  }
  // The `flatMap` drops the null offers. Sorting is stable, so with equal amounts the earlier
  // offer wins: catalogue, then employee, loyalty and corporate. With no offers `best` is
  // undefined.
  const [best] = offers.flatMap((offer) => offer ?? []).toSorted((a, b) => b.calculatedAmount - a.calculatedAmount);
  if (best) return best;
  // Takes the first product line that reaches 200: with products of 180 and 250, the second.
  // Without such a line the function returns before it uses up a random draw.
  const dear = lines.find(({ itemType, subtotal }) => itemType === 'PRODUCT' && subtotal >= 200);
  if (!dear || !random.chance(MANUAL_CHANCE)) return null;
  return manualDiscountCandidate(random.pick([20, 30, 50]), random.pick(MANUAL_REASONS), dear.subtotal);
}
