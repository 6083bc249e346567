/*
 * Pins how an access answer turns into a reason, a refusal text and a quota line. The inputs are
 * plain objects, so no server or replica takes part.
 */
import { expect, it } from 'vitest';
import { classAccessReasonOf, classAccessSummary, quotaAfterEnrolling, refusalTexts } from './class-access';

// "Class type template not found" also contains "not found", a needle of sin_membresia, so its
// case passes only while tipo_no_incluido is tried first.
it.each([
  ['Membership expired', 'membresia_vencida'],
  ['Class type template not found', 'tipo_no_incluido'],
  ['Member not found', 'sin_membresia'],
  ['Monthly limit reached', 'limite'],
  ['Maintenance', 'desconocido'],
  [null, 'desconocido'],
])('the reason "%s" means %s', (reason, expected) => {
  expect(classAccessReasonOf({ hasAccess: false, reason })).toBe(expected);
});

// A limit of 8 with 0 left is decided before the text "expired" is even looked at.
it('a used-up allowance counts, whatever the reason says', () => {
  const access = { hasAccess: false, reason: 'Membership expired', monthlyLimit: 8, remainingClasses: 0 };
  expect(refusalTexts(access)).toEqual({
    title: 'Límite alcanzado',
    line: 'Ha utilizado sus 8 clases de este tipo en este período',
  });
});

// Null means no limit, undefined means no number was told: both read as unlimited before
// enrolling, but afterwards undefined gives no line.
it.each([
  [3, 'Plus • 3 clases restantes este período', '2 clases restantes este período'],
  [2, 'Plus • 2 clases restantes este período', '1 clase restante este período'],
  [null, 'Plus • Acceso ilimitado', 'Acceso ilimitado'],
  [undefined, 'Plus • Acceso ilimitado', undefined],
])('with %s classes left', (remainingClasses, before, after) => {
  const access = { hasAccess: true, membershipName: 'Plus', remainingClasses };
  expect([classAccessSummary(access), quotaAfterEnrolling(access)]).toEqual([before, after]);
});
