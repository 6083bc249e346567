/*
 * Checks the challenge form's schema without rendering anything. The cases change a few fields of
 * one valid form and compare the exact list of messages, so an extra fault fails them as well as a
 * missing one. The last test goes the other way too, from the parsed challenge back to the form's
 * values.
 */
import { expect, test } from 'vitest';
import type { Challenge } from '../records/challenge';
import { CHALLENGE_FORM_DEFAULTS, challengeFormSchema, challengeFormValuesOf } from './challenge-form';

const valid = { ...CHALLENGE_FORM_DEFAULTS, title: 'Julio', startsAt: '2026-07-01T06:30', endsAt: '2026-07-31T23:59' };

/**
 * Undefined when the form is accepted.
 */
const faultsOf = (changes: object) =>
  challengeFormSchema.safeParse({ ...valid, ...changes }).error?.issues.map(({ message }) => message);

test.each([
  [{ goal: '' }, 'La meta debe ser al menos 1.'],
  [{ goal: '1000001' }, 'La meta no puede pasar de 1,000,000.'],
  [{ goal: '2.5' }, 'La meta debe ser un número entero.'],
  [{ endsAt: valid.startsAt }, 'El fin debe ser posterior al inicio.'],
  [{ endsAt: '2026-07-31T' }, 'Define la fecha de fin.'],
  [{ prizes: ['Termo', '  '] }, 'Cada premio necesita una descripción.'],
  [{ prizes: ['x'.repeat(201)] }, 'La descripción de un premio no puede pasar de 200 caracteres.'],
])('%o is refused with "%s"', (changes, message) => expect(faultsOf(changes)).toEqual([message]));

test('all faults show at once', () => {
  expect(faultsOf({ title: ' ', startsAt: 'T06:30', goal: '0' })).toEqual([
    'El título es obligatorio.',
    'Define la fecha de inicio.',
    'La meta debe ser al menos 1.',
  ]);
});

test("dates are typed on this computer's clock and come back as they were typed", () => {
  const input = challengeFormSchema.parse({ ...valid, description: ' ' });
  // Month 6 is July. The blank description is stored as null and returns as an empty string.
  expect(input).toMatchObject({ description: null, startsAt: new Date(2026, 6, 1, 6, 30).toISOString() });
  expect(challengeFormValuesOf(input as Challenge)).toEqual(valid);
});
