/*
 * Compares the clip path text that glassHolesPath builds from plain numbers, without a page or any
 * layout.
 */
import { expect, test } from 'vitest';
import { glassHolesPath } from './glass-holes';

const hole = { x: 10.46, y: 20, ancho: 100, alto: 50, radio: 4 };

// Sums are rounded, not their parts: 10.46 + 100 - 4 = 106.46 becomes 106.5.
test('a hole is a rounded rectangle, each number rounded once', () => {
  expect(glassHolesPath(200, 100.04, [hole])).toBe(
    'path(evenodd, "M0 0H200V100H0Z' +
      'M14.5 20H106.5A4 4 0 0 1 110.5 24V66A4 4 0 0 1 106.5 70H14.5A4 4 0 0 1 10.5 66V24A4 4 0 0 1 14.5 20Z")',
  );
});

test('a narrow hole gets half its width as radius, an empty one is left out', () => {
  const path = glassHolesPath(200, 100, [
    { ...hole, x: 0, y: 0, ancho: 6, radio: 20 },
    { ...hole, alto: 0 },
  ]);
  // Radius 20 shrinks to 6 / 2 = 3, so the top edge has no length left.
  expect(path).toContain('M3 0H3A3 3 0 0 1 6 3');
  expect(path.match(/M/g)).toHaveLength(2);
});
