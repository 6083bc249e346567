/*
 * Checks which cart lines a discount may reduce, the reason given for each refusal, and the amount
 * that results. Small builders make a line or a discount from defaults, so a case spells out only
 * what it changes. The tests go from one line, to the amount on a given base, to whole carts,
 * where eligibility decides the base before bounds and percentage apply. The last two cover the
 * key made from a cart's plans and the last day of validity.
 */
import { expect, test } from 'vitest';
import {
  cartDiscountAmount,
  cartMembershipKey,
  discountAmount,
  type DiscountLine,
  type DiscountTerms,
  discountValidityDays,
  isLineEligibleFor,
  splitEligibleLines,
} from './discount-rules';

/**
 * A discountable product by default, so a refusal in a test comes from the changed field or from
 * the discount's terms.
 */
const line = (changes: Partial<DiscountLine> = {}): DiscountLine => ({
  itemType: 'PRODUCT',
  productId: 'P',
  categoryId: 'C',
  membershipId: null,
  subtotal: 100,
  isDiscountable: true,
  categoryIsDiscountable: true,
  ...changes,
});
const membership = (membershipId: string) => line({ itemType: 'MEMBERSHIP', membershipId });
const percent = (value: number, changes: Partial<DiscountTerms> = {}): DiscountTerms => ({
  discountType: 'PERCENTAGE',
  value,
  ...changes,
});

// The third column is the refusal, or undefined for an eligible line. Rows with two possible
// causes fix which is reported: a top-up keeps its own reason even when marked not discountable,
// and an excluded category wins over a flag that is on. A service whose id is also 'P' still fails
// a discount for product 'P', since only product lines can match it.
test.each<[DiscountLine, Parameters<typeof isLineEligibleFor>[1], string | undefined]>([
  [line(), {}, undefined],
  [line({ itemType: 'SERVICE' }), {}, undefined],
  [line({ itemType: 'LOCKER_RENTAL' }), {}, 'Renta de lockers no aplica'],
  [membership('A'), {}, 'Membresías no aplican'],
  [membership('A'), { appliesToMemberships: true }, undefined],
  [membership('A'), { appliesToMemberships: true, membershipIds: [] }, 'Membresía no elegible para este descuento'],
  [membership('A'), { appliesToMemberships: true, membershipIds: ['A'] }, undefined],
  [line({ itemType: 'TOPUP' }), {}, 'Recargas no aplican'],
  [line({ itemType: 'TOPUP', isDiscountable: false }), {}, 'Recargas no aplican'],
  [line({ isDiscountable: false }), {}, 'Producto excluido'],
  [line({ categoryIsDiscountable: false }), { appliesToProducts: true }, 'Categoría excluida'],
  [line(), { productId: 'P' }, undefined],
  [line({ itemType: 'SERVICE' }), { productId: 'P' }, 'El descuento es de otro producto'],
  [line(), { categoryId: 'D' }, 'El descuento es de otra categoría'],
])('%j under %j', (cartLine, discount, reason) => {
  expect(isLineEligibleFor(cartLine, discount)).toEqual(reason ? { eligible: false, reason } : { eligible: true });
});

// 15 percent of 1234.56 is 185.184, hence 185.18 to the cent and 185 in whole pesos. A `maxAmount`
// of 0 is a real cap, unlike a missing one.
test.each<[DiscountTerms, base: number, amount: number]>([
  [{ discountType: 'FIXED_AMOUNT', value: 500 }, 300, 300],
  [percent(15), 1234.56, 185.18],
  [percent(15, { redondeo: 'PESO_ABAJO' }), 1234.56, 185],
  [percent(15, { maxAmount: 100 }), 1000, 100],
  [percent(15, { maxAmount: 0 }), 1000, 0],
  [percent(15), 0, 0],
])('%j of %d', (terms, base, amount) => {
  expect(discountAmount(terms, base)).toBe(amount);
});

test('a discount counts only the lines it may reduce, also for its bounds', () => {
  const lines = [line({ subtotal: 50.1 }), line({ subtotal: 148.7 }), membership('A')];
  expect(cartDiscountAmount(percent(10), lines)).toBe(19.88);
  // Both bounds are inclusive: 50.10 + 148.70 meets 198.80 exactly, and the next two checks miss
  // by one cent. Counting the membership's 100 would break the upper bound.
  expect(cartDiscountAmount(percent(10, { minimumPurchase: 198.8, maximumPurchase: 198.8 }), lines)).toBe(19.88);
  expect(cartDiscountAmount(percent(10, { minimumPurchase: 198.81 }), lines)).toBe(0);
  expect(cartDiscountAmount(percent(10, { maximumPurchase: 198.79 }), lines)).toBe(0);
  expect(splitEligibleLines(lines, {})).toMatchObject({
    eligibleSubtotal: 198.8,
    excludedSubtotal: 100,
    excludedItems: [{ item: lines[2], reason: 'Membresías no aplican' }],
  });
});

test('the plans of a cart, whatever their order', () => {
  // The repeated plan appears once and the product line adds nothing.
  expect(cartMembershipKey([membership('B'), line(), membership('A'), membership('B')])).toBe('A,B');
});

test('a last day stored as UTC midnight stays that day; an instant falls on its day at the gym', () => {
  const lastDay = (until: string) => discountValidityDays('2025-03-01', until, 'America/Mexico_City').hasta;
  // 05:59:59 UTC on April 1 is 23:59:59 on March 31 in Mexico City. Converting the UTC midnight in
  // the same way would give March 30, so it has to keep its written day.
  expect(['2025-03-31', '2025-03-31T00:00:00.000Z', '2025-04-01T05:59:59Z'].map(lastDay)).toEqual(
    Array(3).fill('2025-03-31'),
  );
});
