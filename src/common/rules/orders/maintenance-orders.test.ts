/*
 * Pins the exact wording of conceptoDelGasto for no, one and several machine names, including how
 * it shortens at the length limit.
 */
import { expect, test } from 'vitest';
import { conceptoDelGasto } from './maintenance-orders';

// The title takes 16 characters, so 84 of the 120 remain.
test.each([
  [[], 'Mantenimiento de equipos'],
  [['Remo'], 'Mantenimiento · Remo'],
  [['x'.repeat(120)], `Mantenimiento · ${'x'.repeat(84)}`],
  [['Remo', 'Prensa'], 'Mantenimiento · Remo, Prensa'],
  [
    Array.from({ length: 40 }, (_, at) => `Caminadora ${at + 1}`),
    'Mantenimiento · Caminadora 1, Caminadora 2, Caminadora 3, Caminadora 4, Caminadora 5 y 35 más',
  ],
  [Array.from({ length: 3 }, () => 'x'.repeat(90)), 'Mantenimiento · 3 equipos'],
])('the expense for %j is called "%s"', (names, concept) => {
  expect(conceptoDelGasto(names)).toBe(concept);
});
