/*
 * Tests the search in memory alone: words in any order, accents, and numbers however they are
 * grouped.
 */
import { expect, test } from 'vitest';
import { matchesSearch } from './search';

// "25" misses "2.5 kg" because digits are joined only in runs of seven or more; "()" has no digits
// to compare.
test.each<[string, string, boolean]>([
  ['Núñez Ibáñez', 'nunez', true],
  ['Nunez Ibanez', 'IBÁÑEZ', true],
  ['Núñez Ibáñez', 'iba núñ', true],
  ['Núñez Ibáñez', 'nunez ruiz', false],
  ['Ana Ruiz', '  ', true],
  ['Ana (553) 609 8515', '5536098515', true],
  ['Ana 5536098515', '(553) 609', true],
  ['Ana (553) 609 8515', 'ruiz 609', false],
  ['Ana', '()', false],
  ['Malla talla 4, paquete de 5', '45', false],
  ['Mancuerna 2.5 kg', '25', false],
  ['Mancuerna 2.5 kg', '2.5', true],
  ['7 501055 300075', '7501055', true],
  ['7501055300075', '7 501055', true],
])('"%s" searched by "%s": %s', (text, search, found) => {
  expect(matchesSearch(text, search)).toBe(found);
});
