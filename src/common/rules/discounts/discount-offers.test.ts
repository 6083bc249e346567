/*
 * Exercises the discounts a cart may get: promotions, loyalty levels, employee discounts and
 * coupons, and how the automatic offers rank against each other. The builders start from a record
 * that applies, so each table row changes just the condition under test. Promotions run through
 * `gatherDiscountOffers` with the sale in `SALE`, where a refused one leaves the list empty. Other
 * candidates are mostly built directly, without that filter.
 */
import { expect, test } from 'vitest';
import type { UnknownCode } from '@main/powersync/tables/define-table';
import { discounts } from '@main/powersync/tables/discounts.tables';
import { loyaltyDiscountConfig } from '@main/powersync/tables/engagement.tables';
import type { DiscountRecord, LoyaltyTier } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { employeeDiscountCandidate, type EmployeeDiscountInfo, manualDiscountCandidate } from './cart-discount';
import { couponCandidate, promotionCandidate, type SaleContext } from './catalogue-discounts';
import { gatherDiscountOffers } from './discount-offers';
import { bestLoyaltyCandidate, buildMemberLoyaltyDiscount, streakOn } from './loyalty-offers';
import { line, membership } from './testing/cart-lines';

type Rule = Partial<DiscountRecord>;

/** Of a newer server. What it takes off can't be told from the figures that this version knows. */
const NEWER = 'FREE_MONTHS' as UnknownCode;

/**
 * Valid well around the sale's day, so the dates refuse only when a row sets them.
 */
const rule = (changes: Rule = {}): DiscountRecord => ({
  ...recordOf(discounts, { id: 'r', code: 'R', name: 'Promo', discount_type: 'PERCENTAGE', percentage_value: 10 }),
  validFrom: '2026-01-01',
  validUntil: '2027-12-31',
  ...changes,
});

/** A Tuesday. */
const SALE: SaleContext = {
  today: '2026-03-31',
  time: '21:00',
  zone: 'America/Mexico_City',
  branchId: 'centro',
  customer: {},
  member: null,
};

/**
 * `today` can be moved along with the birth date, for birthdays near the turn of the year.
 */
const born = (birthDate: string, today = SALE.today) => ({ customer: { birthDate }, today });
/**
 * Months default to 0; null means that they aren't known, which fails any minimum above 0.
 */
const holding = (planes: string[], meses: number | null = 0) => ({ member: { planes, meses } });

// The cart has an eligible 455 and a membership of 600, so 10 % gives 45.5. In Mexico City
// 05:59:59Z is still 30 March, so that end has passed, while a stamp at midnight UTC counts as its
// own day. Somebody born on 1 April 1966 is still 59. From 26 December to 2 January are 7 days,
// just within the default window; from the 25th they are 8. Born on 29 February, the birthday
// falls on 1 March 2026.
test.each<[Rule, Partial<SaleContext>, number | undefined]>([
  [{}, {}, 45.5],
  [{ requiresCode: true }, {}, undefined],
  [{ maxDiscountAmount: 20 }, {}, 20],
  [{ discountType: 'FIXED_AMOUNT', fixedAmountValue: 900 }, {}, 455],
  [{ discountType: 'BUY_X_GET_Y', percentageValue: null }, {}, undefined],
  [{ discountType: NEWER }, {}, undefined],
  [{ validFrom: '2026-04-01' }, {}, undefined],
  [{ validUntil: '2026-03-31T05:59:59Z' }, {}, undefined],
  [{ validUntil: '2026-03-31 00:00:00Z' }, {}, 45.5],
  [{ branchId: 'norte' }, {}, undefined],
  [{ maxUsageCount: 3, currentUsageCount: 2 }, {}, 45.5],
  [{ maxUsageCount: 3, currentUsageCount: 3 }, {}, undefined],
  // The membership in the cart is no part of the eligible subtotal.
  [{ minimumPurchaseAmount: 456 }, {}, undefined],
  [{ maximumPurchaseAmount: 455 }, {}, 45.5],
  [{ categoryId: 'drinks' }, {}, undefined],
  [{ validFromTime: '21:00:00', validUntilTime: '21:00:00' }, {}, 45.5],
  [{ validUntilTime: '21:00:00' }, { time: '21:01' }, undefined],
  [{ validFromTime: '22:00', validUntilTime: '02:00' }, { time: '23:00' }, undefined],
  [{ allowedDaysOfWeek: '[2]' }, {}, 45.5],
  [{ allowedDaysOfWeek: '[0, 1, 3]' }, {}, undefined],
  [{ allowedDaysOfWeek: 'martes' }, {}, 45.5],
  [{ minimumAge: 60 }, born('1966-03-31'), 45.5],
  [{ minimumAge: 60 }, born('1966-04-01'), undefined],
  [{ maximumAge: 17 }, born('2008-03-31'), undefined],
  [{ maximumAge: 17 }, {}, undefined],
  [{ allowedGender: 'FEMALE' }, { customer: { gender: 'FEMALE' } }, 45.5],
  [{ allowedGender: 'FEMALE' }, {}, undefined],
  [{ requiresMembership: true }, {}, undefined],
  [{ requiresMembership: true }, holding([]), undefined],
  [{ allowedMembershipIds: '["annual"]' }, holding(['monthly']), undefined],
  [{ allowedMembershipIds: '["annual"]' }, holding(['monthly', 'annual']), 45.5],
  [{ minimumMembershipMonths: 6 }, holding([], 6), 45.5],
  [{ minimumMembershipMonths: 6 }, holding(['monthly'], null), undefined],
  [{ isBirthdayDiscount: true }, born('1990-01-02', '2026-12-26'), 45.5],
  [{ isBirthdayDiscount: true }, born('1990-01-02', '2026-12-25'), undefined],
  [{ isBirthdayDiscount: true, birthdayWindowDays: 0 }, born('2000-02-29', '2026-03-01'), 45.5],
  [{ isBirthdayDiscount: true }, {}, undefined],
])('the promotion %j in the sale %j gives %s', (changes, sale, amount) => {
  const sources = { catalogue: [rule(changes)], loyalty: null, corporate: null };
  // With no loyalty or agreement the first offer can only be the promotion; a refused one leaves
  // it undefined.
  const [offer] = gatherDiscountOffers([line(455), membership(600)], sources, { ...SALE, ...sale });
  expect(offer?.calculatedAmount).toBe(amount);
});

/**
 * Needs 3 months, fewer than the 8 that `standing` gives, so a plain level is reached.
 */
const level = (id: string, changes: Partial<LoyaltyTier> = {}): LoyaltyTier => ({
  ...recordOf(loyaltyDiscountConfig, { id, name: id, min_consecutive_months: 3, discount_percentage: 10 }),
  ...changes,
});

/**
 * The streak may be renewed up to today by default, so the last day still counts. The member holds
 * 'monthly' at 'centro', against which a level's own plan and branch are matched.
 */
function standing(tiers: LoyaltyTier[], { renewBy = SALE.today, enabled = true } = {}) {
  const streak = streakOn(SALE.today, { months: 8, renewBy });
  return buildMemberLoyaltyDiscount({ enabled, tiers }, streak, { membershipIds: ['monthly'], branchId: 'centro' });
}

const big = { discountPercentage: 50 };
const fixed = (discountAmount: number) => ({ discountType: 'FIXED_AMOUNT', discountAmount }) as const;

// Only the membership of 455 counts, not the other 100, and amounts drop to whole pesos: 10 % is
// 45.5 and gives 45, 50 % is 227.5 and gives 227. A cap limits a percentage but not a fixed
// amount, so 80.5 gives 80 despite a cap of 10. At an equal 45, a priority of 1 wins, and a level
// asking 2 months loses to the one asking 3.
test.each<[Partial<LoyaltyTier>, string, number]>([
  [{ ...big, minConsecutiveMonths: 8, membershipId: 'monthly', branchId: 'centro' }, 'other', 227],
  [{ ...big, minConsecutiveMonths: 9 }, 'base', 45],
  [{ ...big, membershipId: 'annual' }, 'base', 45],
  [{ ...big, branchId: 'norte' }, 'base', 45],
  [{ ...big, isActive: false }, 'base', 45],
  [{ ...big, discountType: NEWER }, 'base', 45],
  [{ ...big, maxDiscountAmount: 60 }, 'other', 60],
  [{ ...fixed(80.5), maxDiscountAmount: 10 }, 'other', 80],
  [{ ...fixed(45), priority: 1 }, 'other', 45],
  [{ ...fixed(45), minConsecutiveMonths: 2 }, 'base', 45],
])('beside a level of 10 %%, one with %j makes "%s" the best, at %d', (changes, sourceId, calculatedAmount) => {
  // The changed level is listed first, so "base" winning the last row's tie isn't owed to its
  // position.
  const best = bestLoyaltyCandidate(standing([level('other', changes), level('base')]), [membership(455), line(100)]);
  expect(best).toMatchObject({ sourceId, calculatedAmount });
});

test('no level is reached after the last day to renew, or while the programme is off', () => {
  // One day late resets the months to 0, whereas switching the programme off keeps the 8 months
  // and only empties the levels.
  expect(standing([level('a')], { renewBy: '2026-03-30' })).toMatchObject({ consecutiveMonths: 0, niveles: [] });
  expect(standing([level('a')], { enabled: false })).toMatchObject({ consecutiveMonths: 8, niveles: [] });
});

// The promotion of 46 leads. The others are all worth 45, loyalty through 10 % of 455 rounded
// down, so their order comes from the stable sort over the order in which the sources are joined.
test('offers rank by amount, and equal ones as loyalty, promotions, agreement', () => {
  const worth = (id: string, fixedAmountValue: number) => rule({ id, discountType: 'FIXED_AMOUNT', fixedAmountValue });
  const sources = {
    catalogue: [worth('a', 45), worth('b', 45), worth('c', 46)],
    loyalty: standing([level('l')]),
    corporate: { ...manualDiscountCandidate(45, '', 45), id: 'corporate' },
  };
  const offers = gatherDiscountOffers([membership(455), line(100)], sources, SALE);
  expect(offers.map(({ id }) => id)).toEqual(['auto-c', 'loyalty-l', 'auto-a', 'auto-b', 'corporate']);
});

// 15 % of the 100 line is 15. Memberships join in only when their plans are listed too, giving 15
// % of 700 = 105. The minimum purchase is measured on the eligible 100, so 100.01 isn't reached.
test.each<[Partial<EmployeeDiscountInfo>, number | undefined]>([
  [{}, 15],
  [{ appliesToMemberships: true }, 15],
  [{ appliesToMemberships: true, membershipIds: ['monthly'] }, 105],
  [{ maxDiscountAmount: 9.99 }, 9.99],
  [{ minPurchaseAmount: 100.01 }, undefined],
  [{ appliesToProducts: false }, undefined],
  [{ isEmployee: false }, undefined],
])('an employee discount of 15 %% with %j gives %s', (changes, amount) => {
  const info = { isEmployee: true, discountPercentage: 15, ...changes };
  expect(employeeDiscountCandidate(info, [line(100), membership(600)])?.calculatedAmount).toBe(amount);
});

test('a coupon that the server calls valid is taken only in a form that the desk can price', () => {
  // `changes` is typed loosely so that figures can arrive as strings, which the candidate must
  // turn into numbers. The cart's plan is added only when the rule depends on plans.
  const taken = (changes: object) => couponCandidate({ valid: true, discount: rule(changes) }, 'R', [membership(600)]);
  expect(taken({ discountType: 'BULK' })).toBeNull();
  expect(taken({ percentageValue: '12.50', maxDiscountAmount: '40.00' })).toMatchObject({ value: 12.5, maxAmount: 40 });
  expect(taken({})).not.toHaveProperty('planesDelCarrito');
  expect(taken({ requiresMembership: true })).toMatchObject({ planesDelCarrito: 'monthly' });
});

// Weekdays, a total usage limit, an empty plan list and 0 months treat all customers alike. A
// limit per customer makes the promotion personal even though `dependsOnCustomer` doesn't look at
// it.
test.each<[Rule, boolean]>([
  [{ allowedDaysOfWeek: '[2]', maxUsageCount: 9, allowedMembershipIds: '[]', minimumMembershipMonths: 0 }, false],
  [{ maxUsagePerCustomer: 1 }, true],
  [{ isBirthdayDiscount: true }, true],
  [{ minimumAge: 60 }, true],
  [{ maximumAge: 17 }, true],
  [{ allowedGender: 'FEMALE' }, true],
  [{ requiresMembership: true }, true],
  [{ minimumMembershipMonths: 6 }, true],
])('the promotion %j belongs to the client that it was applied for: %s', (changes, isPersonal) => {
  // Builds the candidate without checking the customer, so even a restricted rule yields one to
  // inspect.
  expect(promotionCandidate(rule(changes), [line(100)])).toMatchObject({ isPersonal });
});
