/*
 * Checks the pure functions behind the level form, without rendering it. Each case changes a few
 * values of an otherwise valid form, then compares either the validator's messages or the preview
 * line. Amounts in the cases are cents, while plan prices are pesos.
 */
import { expect, test } from 'vitest';
import { onlyAppliesTo } from '@/common/rules/sales/discount-rules';
import { LOYALTY_TIER_DEFAULTS, type LoyaltyTierForm, tierPreviewLine, validateLoyaltyTier } from './loyalty-tier-form';

/**
 * The defaults lack only a name, so with one filled in each message comes from the case's own
 * changes.
 */
const formWith = (changes: Partial<LoyaltyTierForm>) => ({ ...LOYALTY_TIER_DEFAULTS, name: 'Plata', ...changes });
/**
 * The zero percentage would fail under PERCENTAGE, which shows that a fixed amount skips that
 * check.
 */
const FIXED = { discountType: 'FIXED_AMOUNT', discountPercentage: 0 } as const;

// Messages are compared in the validator's key order. 9950 cents are $99.50, not whole pesos.
test.each<[Partial<LoyaltyTierForm>, string[]]>([
  [{ discountPercentage: 100 }, []],
  [{ name: ' ', minConsecutiveMonths: -1 }, ['El nombre es requerido', 'Debe ser al menos 1 mes']],
  [{ discountPercentage: 0, maxDiscountAmount: -100 }, ['Debe ser entre 0.01% y 100%', 'No puede ser negativo']],
  [{ ...FIXED, discountAmount: 9950 }, ['Debe ser un monto entero de al menos $1']],
  [{ ...FIXED, discountAmount: 100, maxDiscountAmount: -100 }, []],
  [{ minConsecutiveMonths: 121, priority: 0.5 }, ['Debe ser entre 1 y 120', 'Debe ser un número entero']],
])('a level with %j has the messages %j', (changes, messages) => {
  expect(Object.values(validateLoyaltyTier(formWith(changes))).filter(Boolean)).toEqual(messages);
});

/**
 * The free plan comes first to show that the preview skips it. Ten percent of 455.50 is 45.55,
 * rounded down to 45.
 */
const PLANS = [
  { id: 'free', name: 'Cortesía', price: 0 },
  { id: 'basic', name: 'Básica', price: 500 },
  { id: 'plus', name: 'Plus', price: 455.5 },
];

test.each<[Partial<LoyaltyTierForm>, string | null]>([
  [{ discountPercentage: 10 }, 'Básica: $500.00 → descuento $50.00 → paga $450.00'],
  [{ discountPercentage: 10, maxDiscountAmount: 3000 }, 'Básica: $500.00 → descuento $30.00 → paga $470.00'],
  [{ discountPercentage: 10, membershipId: 'plus' }, 'Plus: $455.50 → descuento $45.00 → paga $410.50'],
  [{ ...FIXED, discountAmount: 80_000, maxDiscountAmount: 3000 }, 'Básica: $500.00 → descuento $500.00 → paga $0.00'],
  [{ appliesTo: onlyAppliesTo('appliesToProducts') }, null],
])('the preview of %j', (changes, line) => {
  expect(tierPreviewLine(formWith(changes), PLANS)).toBe(line && `Vista previa · ${line}`);
});
