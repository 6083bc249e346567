/*
 * Checks which loyalty level is current, which comes next, when the months are at risk, and the
 * sentence printed on the ticket. The small builders fill in a complete level or input, so that
 * each case names only what matters to it. The summary runs through the real ladder function, and
 * the ticket line is made from that summary, so a change in the ladder can break both groups.
 */
import { expect, test } from 'vitest';
import { type LadderTier, loyaltyLadder, type LoyaltyLadderInput, loyaltyTicketLine } from './loyalty-ladder';

const TODAY = '2026-03-10';

/**
 * Without a plan or branch the level fits any purchase. The name doubles as the id, which is what
 * the cases compare.
 */
const tier = (name: string, months: number, percent: number, rest: Partial<LadderTier> = {}): LadderTier => ({
  id: name,
  name,
  minConsecutiveMonths: months,
  discountType: 'PERCENTAGE',
  discountPercentage: percent,
  discountAmount: null,
  maxDiscountAmount: null,
  priority: 0,
  membershipId: null,
  branchId: null,
  isActive: true,
  appliesToMemberships: true,
  ...rest,
});

const fixed = (name: string, months: number, amount: number, rest: Partial<LadderTier> = {}) =>
  tier(name, months, 0, { discountType: 'FIXED_AMOUNT', discountAmount: amount, ...rest });

/**
 * Twelve months and a plan of 500 pesos unless a case says otherwise.
 */
const summaryOf = (tiers: LadderTier[], input: Partial<LoyaltyLadderInput> = {}) =>
  loyaltyLadder(
    {
      meses: 12,
      renovarAMasTardar: null,
      planId: 'plan',
      branchId: 'branch',
      precioPlan: 500,
      membresiaVigente: true,
      ...input,
    },
    tiers,
    TODAY,
  );

// At 800 pesos, 10 % is 80 and loses to the fixed 100. At 500 it is 50 and ties with the fixed 50,
// so priority and then months decide. 15 % of 500 would be 75, but the cap makes it 60; the fixed
// 80.5 ignores its cap and loses only the cents. A level that leaves memberships out can still be
// the current one, just without an estimate.
test.each<[string, LadderTier[], Partial<LoyaltyLadderInput>, string, number | null]>([
  ['the largest discount', [fixed('A', 3, 100), tier('B', 6, 10)], { precioPlan: 800 }, 'A', 100],
  ['between equal ones the priority', [tier('A', 3, 10, { priority: 1 }), fixed('B', 6, 50)], {}, 'A', 50],
  ['then the months', [tier('B', 6, 10), fixed('A', 3, 50)], {}, 'B', 50],
  [
    'without a price the priority',
    [tier('A', 3, 5, { priority: 2 }), tier('B', 6, 10)],
    { precioPlan: null },
    'A',
    null,
  ],
  ['a cap limits a percentage', [tier('A', 3, 15, { maxDiscountAmount: 60 })], {}, 'A', 60],
  ['a fixed amount has no cap and no cents', [fixed('A', 3, 80.5, { maxDiscountAmount: 10 })], {}, 'A', 80],
  ['no estimate off memberships', [tier('A', 12, 50, { appliesToMemberships: false })], {}, 'A', null],
])('the current level: %s', (_, tiers, input, id, descuentoEstimado) => {
  expect(summaryOf(tiers, input).actual).toMatchObject({ id, descuentoEstimado });
});

// "own" is listed first but needs most months, so the order also proves the sorting. From 12
// months it is 12 short of 24.
test('the ladder leaves out inactive levels and those of another plan or branch', () => {
  const { escalera, siguiente } = summaryOf([
    tier('own', 24, 5, { membershipId: 'plan', branchId: 'branch' }),
    tier('off', 13, 5, { isActive: false }),
    tier('plan', 13, 5, { membershipId: 'other' }),
    tier('branch', 13, 5, { branchId: 'other' }),
    tier('any', 3, 5),
  ]);
  expect(escalera.map(({ id }) => id)).toEqual(['any', 'own']);
  expect(siguiente).toMatchObject({ id: 'own', mesesFaltantes: 12 });
});

// The last day to renew still counts as in time; a valid membership is not at risk whatever the
// day.
test.each([
  [false, TODAY, true],
  [false, '2026-03-09', false],
  [false, null, false],
  [true, TODAY, false],
])('membership valid %s, to renew by %s: at risk %s', (membresiaVigente, renovarAMasTardar, enRiesgo) => {
  expect(summaryOf([], { membresiaVigente, renovarAMasTardar }).enRiesgo).toBe(enRiesgo);
});

const LADDER = [tier('Plata', 3, 10), tier('Oro', 6, 15)];

// At 6 months "Oro" is reached exactly and nothing follows. At 0 only the first level is
// announced, and without levels there is no line at all.
test.each<[number, LadderTier[], string | null]>([
  [4, LADDER, 'Lealtad: 4 meses en esta compra. Oro (15 %) desde 6 meses.'],
  [6, LADDER, 'Lealtad: 6 meses en esta compra. Nivel más alto (Oro): lo conservas renovando sin cortar tu racha.'],
  [1, [], 'Lealtad: 1 mes en esta compra. ¡Gracias por tu constancia!'],
  [0, [fixed('Inicio', 1, 30)], 'Lealtad: Inicio ($30) desde 1 mes consecutivo.'],
  [0, LADDER, 'Lealtad: Plata (10 %) desde 3 meses consecutivos.'],
  [0, [], null],
])('the ticket line at %i months', (meses, tiers, line) => {
  expect(loyaltyTicketLine(summaryOf(tiers, { meses }))).toBe(line);
});
