/** Whether a customer may take a coupon or a loyalty level now. The desk's own rules decide, on the server's records. */
import { timeOfDayInZone } from '@/common/days/clock-times';
import { compareCents, type Pesos, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import {
  catalogueRefusal,
  catalogueTerms,
  isLimitedPerCustomer,
  NEEDS_MEMBER_TEXT,
  type SaleContext,
  USED_BY_CUSTOMER_TEXT,
} from '@/common/rules/discounts/catalogue-discounts';
import { CURRENT_PLANS_SQL } from '@/common/rules/discounts/current-plans';
import {
  buildMemberLoyaltyDiscount,
  type LoyaltyQuestion,
  type MemberLoyaltyDiscount,
} from '@/common/rules/discounts/loyalty-offers';
import {
  cartDiscountAmount,
  cartPlanIds,
  discountAppliesTo,
  type DiscountLine,
  type DiscountTerms,
  eligibleSubtotal,
} from '@/common/rules/sales/discount-rules';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { DiscountRecord } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { users } from '@main/powersync/tables/users.tables';
import type { Bookkeeper } from '../core/bookkeeper';
import { gymDay, gymZone } from '../core/gym-days';
import { loyaltySettings, loyaltyStreak } from './loyalty';

/**
 * `lines` counts twice: for the amount a discount takes off, and for the plans among them, which
 * the rules treat as already held by a member.
 */
export interface CheckedCart {
  member: { id: string; userId: string } | null;
  branchId: string | null;
  lines: readonly DiscountLine[];
  /** Who asks has judged the age, gender and birthday of a customer who is no member. */
  isJudged?: boolean;
}

function saleContextOf(keeper: Bookkeeper, { member, branchId, lines, isJudged }: CheckedCart): SaleContext {
  const { store, clock } = keeper;
  const [zone, today] = [gymZone(keeper), gymDay(keeper)];
  const place = { zone, today, time: timeOfDayInZone(clock.now(), zone), branchId };
  // Without a member the two values differ: null says that the person was judged elsewhere, the
  // empty object that nothing is known of them. Swapping them would change what the rules can
  // still ask for.
  if (!member) return { ...place, customer: isJudged ? null : {}, member: null };
  const person = store.find(users, member.userId);
  // Plans current on the gym's own day. Those in the cart join them below, so a plan and a coupon
  // that needs it can go into one sale.
  const held = store.all<{ membership_id: string }>(CURRENT_PLANS_SQL, member.id, today, today);
  return {
    ...place,
    customer: { birthDate: person?.birth_date, gender: person?.gender },
    member: {
      planes: [...held.map(({ membership_id }) => membership_id), ...cartPlanIds(lines)],
      meses: loyaltyStreak(keeper, member.userId).months,
    },
  };
}

/**
 * Uses are counted per user, so a limited discount is refused to a customer without a membership
 * record: there is nobody to count them for.
 */
function customerLimitRefusal({ store }: Bookkeeper, rule: DiscountRecord, { member }: CheckedCart): string | null {
  if (!isLimitedPerCustomer(rule)) return null;
  if (!member) return NEEDS_MEMBER_TEXT;
  // Counts applied discounts, not sales. One that was deleted gives its use back.
  const { uses } = store.get<{ uses: number }>(
    `SELECT count(*) AS uses FROM sales s JOIN applied_discounts a ON a.sale_id = s.id
     WHERE s.user_id = ? AND a.discount_id = ? AND a.deleted_at IS NULL`,
    member.userId,
    rule.id,
  )!;
  // The sale being checked isn't among the uses yet, hence `>=`: with a limit of 2, one earlier
  // use passes and two refuse.
  return uses >= rule.maxUsagePerCustomer! ? USED_BY_CUSTOMER_TEXT : null;
}

/**
 * Finds the message once the amount came out as zero. Only the lines that the discount applies to
 * count: a cart of 500 with 80 of them eligible fails a minimum of 100.
 */
function whyNothingOff(terms: DiscountTerms, lines: readonly DiscountLine[]): string {
  const base = toCents(eligibleSubtotal(lines, discountAppliesTo(terms)));
  const { minimumPurchase: least, maximumPurchase: most } = terms;
  // With nothing eligible, buying more of the same wouldn't help, so an empty base skips this
  // message and gets the last one.
  if (base > 0 && least != null && compareCents(base, toCents(least)) < 0)
    return `Este descuento pide una compra mínima de ${formatMoney(least)}`;
  if (most != null && compareCents(base, toCents(most)) > 0)
    return `Este descuento vale en compras de hasta ${formatMoney(most)}`;
  return 'Este descuento no aplica a lo que hay en el carrito';
}

/** `reason` is null when the cart may take the discount. */
export function checkCatalogueDiscount(
  keeper: Bookkeeper,
  rule: DiscountRecord,
  cart: CheckedCart,
): { amount: Pesos; reason: string | null } {
  // The limit is looked up only when the catalogue's rules have nothing against it, so their
  // reason wins.
  const reason = catalogueRefusal(rule, saleContextOf(keeper, cart)) ?? customerLimitRefusal(keeper, rule, cart);
  if (reason) return { amount: 0, reason };
  const terms = catalogueTerms(rule);
  const amount = cartDiscountAmount(terms, cart.lines);
  return { amount, reason: amount > 0 ? null : whyNothingOff(terms, cart.lines) };
}

/**
 * Takes no cart: the answer rests on the gym's live levels, its loyalty switch, the user's streak
 * and the question.
 */
export function memberLoyalty(keeper: Bookkeeper, userId: string, question: LoyaltyQuestion): MemberLoyaltyDiscount {
  const tiers = keeper.store
    .all('SELECT * FROM loyalty_discount_config WHERE gym_id = ? AND deleted_at IS NULL', keeper.session.gymId)
    .map((row) => recordOf(loyaltyDiscountConfig, row));
  const { enabled } = loyaltySettings(keeper);
  return buildMemberLoyaltyDiscount({ enabled, tiers }, loyaltyStreak(keeper, userId), question);
}
