/*
 * Checks the discount form's messages and the request bodies made from it, without rendering the
 * editor. The cases start from the defaults of a new discount on a fixed day and change a few
 * fields, so a result can be traced to those changes.
 */
import { expect, test } from 'vitest';
import { discountCreateBody, discountUpdateBody } from './discount-bodies';
import { type DiscountForm, discountFormOf, validateDiscountForm } from './discount-form';

/**
 * A new discount has an empty code and name, which are both errors, so they are filled in here to
 * get a valid base. The changes come last and can override them.
 */
const formWith = (changes: Partial<DiscountForm>): DiscountForm => ({
  ...discountFormOf(null, '2026-01-31', 'America/Mexico_City'),
  code: 'PROMO_10',
  name: 'Verano',
  ...changes,
});

// A row pairs the changes with the complete set of messages expected; an empty object means that
// the form is valid.
test.each<[Partial<DiscountForm>, Partial<Record<keyof DiscountForm, string>>]>([
  [{ validUntil: '2026-01-31', percentageValue: 100, minimumAge: 0, maximumAge: 0 }, {}],
  [{ percentageValue: 0.07 }, {}],
  [
    { code: ' ', name: ' ' },
    { code: 'El código es requerido', name: 'El nombre es requerido' },
  ],
  [{ code: 'AÑO' }, { code: 'Solo letras, números, guiones y guiones bajos' }],
  [{ percentageValue: 0 }, { percentageValue: 'Debe ser entre 0.01% y 100%' }],
  [{ percentageValue: 10.005 }, { percentageValue: 'Usa como máximo dos decimales' }],
  [{ discountType: 'FIXED_AMOUNT', percentageValue: 0 }, { fixedAmountValue: 'Debe ser mayor a 0' }],
  [{ validUntil: '2026-01-30' }, { validUntil: 'La fecha de fin debe ser posterior al inicio' }],
  [
    { validFrom: '', validUntil: '' },
    { validFrom: 'La fecha de inicio es requerida', validUntil: 'La fecha de fin es requerida' },
  ],
  [
    { minimumAge: 121, maximumAge: 18 },
    { minimumAge: 'Debe ser entre 0 y 120', maximumAge: 'Debe ser mayor o igual a la edad mínima' },
  ],
  [
    { minimumPurchaseAmount: 20_000, maximumPurchaseAmount: 19_999 },
    { maximumPurchaseAmount: 'Debe ser mayor o igual al mínimo' },
  ],
  [{ birthdayWindowDays: 31 }, {}],
  [{ birthdayWindowDays: 31, isBirthdayDiscount: true }, { birthdayWindowDays: 'Debe ser entre 1 y 30' }],
  [
    { maxUsageCount: 0, maxUsagePerCustomer: 1.5 },
    { maxUsageCount: 'Debe ser al menos 1', maxUsagePerCustomer: 'Debe ser un número entero' },
  ],
])('a form with %j has the messages %j', (changes, messages) => {
  // Checks that pass leave a falsy entry under their field. Dropping those leaves the real
  // messages, so an unexpected extra one fails the test too.
  const found = Object.entries(validateDiscountForm(formWith(changes))).filter(([, message]) => message);
  expect(Object.fromEntries(found)).toEqual(messages);
});

test('a new fixed amount is not limited by a cap that was typed for a percentage', () => {
  const body = discountCreateBody(
    formWith({ discountType: 'FIXED_AMOUNT', fixedAmountValue: 10_050, maxDiscountAmount: 5000 }),
  );
  // 10_050 cents become 100.5 pesos and the cap of 5000 is dropped. Thirty days after 2026-01-31
  // is 2026-03-02, as February 2026 has 28 days.
  expect(body).toMatchObject({ fixedAmountValue: 100.5, maxDiscountAmount: null, validUntil: '2026-03-02' });
  expect(body).not.toHaveProperty('percentageValue');
});

test('a change of a type that the editor does not offer sends no value and no type', () => {
  const sent = Object.keys(discountUpdateBody(formWith({ discountType: 'BULK' })));
  // The pattern catches names ending in "Value", so both percentageValue and fixedAmountValue must
  // be absent, along with the type and the code.
  expect(sent.filter((name) => /Value$|^discountType$|^code$/.test(name))).toEqual([]);
});
