/*
 * Checks that "Ninguna" excludes the other conditions, and that the body mass index is rounded
 * before it is banded.
 */
import { expect, test } from 'vitest';
import { bmiBand, bodyMassIndex, toggleCondition } from './health-form';

test.each([
  [['Ninguna'], 'Asma', ['Asma']],
  [['Asma', 'Artritis'], 'Ninguna', ['Ninguna']],
  [['Ninguna'], 'Ninguna', []],
  [['Artritis', 'Asma'], 'Asma', ['Artritis']],
])('%j with %s toggled is %j', (chosen, condition, result) => {
  expect(toggleCondition(chosen, condition)).toEqual(result);
});

// 72.2 / 1.7² is about 24.98, "Normal" if unrounded; as 25 it falls in the next band.
test('the band follows the index as it is shown, and a missing measure gives none', () => {
  expect(bmiBand(bodyMassIndex(170, 72.2)!)).toBe('Sobrepeso');
  expect([bodyMassIndex(0, 70), bodyMassIndex(170, 0)]).toEqual([null, null]);
});
