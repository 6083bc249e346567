/*
 * Checks the rules for typed response times without rendering anything: which pairs are accepted,
 * and how stored minutes turn into text. The cases sit mostly on the edges of the rules.
 */
import { expect, test } from 'vitest';
import { UMBRALES_DE_RESPUESTA_POR_OMISION } from '@/common/rules/orders/priority';
import { type ResponseField, responseFieldsOf, responsePreviewTexts, validateResponseTimes } from './response-fields';

const defaults = responseFieldsOf(UMBRALES_DE_RESPUESTA_POR_OMISION);

/**
 * Splits at the space, so " h" gives an empty number with a unit, as in a field that was cleared.
 */
function fieldOf(text: string): ResponseField {
  const [valor, unidad] = text.split(' ') as [string, ResponseField['unidad']];
  return { valor, unidad };
}

const NOT_A_NUMBER = 'Escribe un número entero mayor que cero.';
const TOO_EARLY = 'Tiene que llegar después del ámbar.';

// 2 h is 120 minutes: red at 121 passes, but at 120 it is refused, since equal is not later. 720 h
// is exactly 30 days and still allowed. With 31 d and 2 d both fields are marked, each for its own
// reason.
test.for([
  ['2 h', '121 min', undefined, undefined],
  ['2 h', '120 min', undefined, TOO_EARLY],
  ['1 min', '720 h', undefined, undefined],
  ['1 min', '721 h', undefined, 'Máximo 30 días.'],
  ['31 d', '2 d', 'Máximo 30 días.', TOO_EARLY],
  ['0 h', '1.5 h', NOT_A_NUMBER, NOT_A_NUMBER],
  ['-3 h', ' h', NOT_A_NUMBER, NOT_A_NUMBER],
])('amber at %s and red at %s', ([amber, red, ambar, rojo]) => {
  // Only LOW is changed, so it alone decides whether `values` is null.
  const { errors, values } = validateResponseTimes({
    ...defaults,
    LOW: { ambar: fieldOf(amber!), rojo: fieldOf(red!) },
  });
  expect(errors.LOW).toEqual({ ambar, rojo });
  expect(values === null).toBe(Boolean(ambar ?? rojo));
});

test('stored minutes show in the largest unit that holds them whole', () => {
  // 90 minutes is no whole number of hours, and 1500 is 25 hours but no whole number of days.
  const fields = responseFieldsOf({
    ...UMBRALES_DE_RESPUESTA_POR_OMISION,
    HIGH: { warningMinutes: 90, criticalMinutes: 1500 },
  });
  expect([fields.HIGH, fields.LOW].map((limits) => responsePreviewTexts(limits).warning)).toEqual([
    'De 90 min a 25 h',
    'De 1 día a 3 días',
  ]);
});
