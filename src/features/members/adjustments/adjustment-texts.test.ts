/*
 * Checks who counts as still expired after a grant, in singular and plural.
 */
import { expect, test } from 'vitest';
import { stillExpiredText } from './adjustment-texts';

// Ending today isn't expired, so the first case expects no text; a time after the day makes no
// difference.
test.each<[string[], RegExp]>([
  [['2025-03-10', '2025-04-01'], /^$/],
  [['2025-03-09', '2025-03-10'], /^1 socio sigue con .* no podrá entrar hasta que renueve\.$/],
  [['2025-03-09', '2025-02-28T00:00:00.000Z'], /^2 socios siguen con .* no podrán entrar hasta que renueven\.$/],
])('on 10 March, of those whose days now end on %j', (ends, text) => {
  const served = ends.map((newExpirationDate) => ({ memberId: 'm', newExpirationDate, statusRestored: false }));
  expect(stillExpiredText(served, '2025-03-10') ?? '').toMatch(text);
});
