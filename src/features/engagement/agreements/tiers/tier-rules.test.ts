/*
 * Pins down the rules for a draft of tiers as plain function calls, with neither rendering nor
 * storage. Small helpers build rows that are valid unless a case spoils them, and most cases share
 * one monthly plan at 500. The checks of a draft compare codes with row positions, in the order in
 * which they are found, and whether saving is allowed. The rest covers the captions of the ranges,
 * the money for twelve members, and the counts that the simulation shows.
 */
import { describe, expect, test } from 'vitest';
import { simulateTier, simulationCounts } from './simulate-tiers';
import { nextTierRow, rangeCaption, type TierDraftRow } from './tier-draft';
import { type TierContext, validateTiers } from './validate-tiers';

/**
 * `more` comes last, so a case can override the 10% that otherwise makes the row pass in
 * percentage mode.
 */
const row = (minMembers: number | null, more: Partial<TierDraftRow> = {}): TierDraftRow => ({
  ...nextTierRow([]),
  minMembers,
  percentage: 10,
  ...more,
});
/**
 * The row keeps its 10%, which plays no part in the check of fixed prices.
 */
const priced = (minMembers: number, fixedPrices: TierDraftRow['fixedPrices']) => row(minMembers, { fixedPrices });

const monthly = { id: 'month', name: 'Mensual', price: 500 };
const PERCENTAGE: TierContext = { benefitType: 'PERCENTAGE', coveredMembershipIds: [], plans: [monthly] };
const FIXED: TierContext = { ...PERCENTAGE, benefitType: 'FIXED_PRICE' };

describe('the check of a draft', () => {
  // Each finding is written as its code and the row's position as typed, or null for the whole
  // draft. The comparison also fails on a different order.
  test.each<[string, TierDraftRow[], TierContext, string[], boolean]>([
    ['no rows', [], PERCENTAGE, ['NO_TIERS null'], false],
    ['everything off', [row(1, { percentage: 100 })], PERCENTAGE, [], true],
    [
      'minimums that are none',
      [row(null), row(0), row(1.5)],
      PERCENTAGE,
      ['MIN_MEMBERS_INVALID 0', 'MIN_MEMBERS_INVALID 1', 'MIN_MEMBERS_INVALID 2'],
      false,
    ],
    [
      'percentages that are none',
      [null, 0, 100.01].map((percentage, index) => row(index + 1, { percentage })),
      PERCENTAGE,
      ['PERCENTAGE_OUT_OF_RANGE 0', 'PERCENTAGE_OUT_OF_RANGE 1', 'PERCENTAGE_OUT_OF_RANGE 2'],
      false,
    ],
    ['a negative cap', [row(1, { maxDiscountAmount: -1 })], PERCENTAGE, ['MAX_DISCOUNT_NEGATIVE 0'], false],
    [
      'one minimum twice',
      [row(5), row(1), row(5)],
      PERCENTAGE,
      ['DUPLICATE_MIN_MEMBERS 0', 'DUPLICATE_MIN_MEMBERS 2'],
      false,
    ],
    ['less for more, typed first', [row(10, { percentage: 5 }), row(1)], PERCENTAGE, ['NOT_MONOTONIC 0'], true],
    ['a first tier from 3', [row(3)], PERCENTAGE, ['INITIAL_GAP null'], true],
    ['a free plan', [priced(1, { month: 0 })], FIXED, [], true],
    [
      'a price only for a plan that is not covered',
      [priced(1, { year: 4000 })],
      { ...FIXED, coveredMembershipIds: ['month'] },
      ['NO_FIXED_PRICE 0'],
      false,
    ],
  ])('%s', (_, rows, context, found, canSave) => {
    const result = validateTiers(rows, context);
    expect(result.issues.map(({ code, rowIndex }) => `${code} ${rowIndex}`)).toEqual(found);
    expect(result.canSave).toBe(canSave);
  });

  // 1550 is above the list price of 500 and above the 450.50 of the smaller tier, so the second
  // row gets two warnings. Neither is an error, so saving stays possible.
  test('prices above the list or above the tier before are pointed out with their figures', () => {
    const { issues, canSave } = validateTiers([priced(1, { month: 450.5 }), priced(5, { month: 1550 })], FIXED);
    expect(issues.map(({ message }) => message)).toEqual([
      expect.stringContaining('El precio de convenio de Mensual ($1,550.00) es mayor que el de lista ($500.00).'),
      'En Mensual, el tramo de 5+ cobra más ($1,550.00) que el de 1+ ($450.50). ¿Es correcto?',
    ]);
    expect(canSave).toBe(true);
  });
});

// The captions sort the minimums to 1, 2 and 20, so the tier from 2 ends at 19. The row without a
// minimum gets no caption and doesn't end another's range.
test('a tier applies up to the next minimum, in whatever order they were typed', () => {
  const rows = [row(20), row(null), row(1), row(2)];
  expect(rows.map((one) => rangeCaption(one, rows))).toEqual([
    'Aplica con 20 socios acreditados o más',
    null,
    'Aplica de 1 a 1 socio acreditados',
    'Aplica de 2 a 19 socios acreditados',
  ]);
});

test.each([
  ['a capped percentage', 'PERCENTAGE', row(1, { maxDiscountAmount: 50 }), 800, [50, 750, 6.25, 600, 9000]],
  ['cents', 'PERCENTAGE', row(1, { percentage: 12.5 }), 549.9, [68.74, 481.16, 12.5, 824.88, 5773.92]],
  ['a fixed price', 'FIXED_PRICE', priced(1, { month: 450 }), 500, [50, 450, 10, 600, 5400]],
  ['a price above the list', 'FIXED_PRICE', priced(1, { month: 550 }), 500, [0, 500, 0, 0, 6000]],
  ['no price for the plan', 'FIXED_PRICE', priced(1, { year: 1 }), 500, [0, 500, 0, 0, 6000]],
  ['no tier reached', 'PERCENTAGE', row(13), 500, [0, 500, 0, 0, 6000]],
  ['a free plan', 'PERCENTAGE', row(1), 0, [0, 0, 0, 0, 0]],
] as const)('twelve members with %s', (_, benefitType, tier, price, figures) => {
  const month = simulateTier([tier], benefitType, { ...monthly, price }, 12);
  expect([month.givenPerMember, month.finalPrice, month.effectivePercentage, month.given, month.billed]).toEqual(
    figures,
  );
});

test('the simulation shows each jump, the count just under the first, and today', () => {
  // The count just under 3 is 2, and today's 0 is dropped for being below 1.
  expect(simulationCounts([row(3)], 0)).toEqual([2, 3]);
  // The count under the first tier would be 0 and is dropped, and today's 5 coincides with a
  // minimum, so it appears once.
  expect(simulationCounts([row(20), row(null), row(1), row(5)], 5)).toEqual([1, 5, 20]);
});
