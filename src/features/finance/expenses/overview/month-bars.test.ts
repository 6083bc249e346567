/*
 * Checks that a range gets a bar for each month it touches, with 0 for a month without a total,
 * and that a long range is cut to two calendar years.
 */
import { expect, test } from 'vitest';
import { monthBars } from './month-bars';

/**
 * Only months 1 and 12 have a total, year plus month: December 2025 gives 2037.
 */
const totalsOf = (year: number) => [1, 12].map((month) => ({ month, total: year + month, count: 1 }));

test.each([
  ['2026-01-20', '2026-02-03', 'Ene 2027, Feb 0'],
  ['2025-12-20', '2026-01-10', 'Dic 2025 2037, Ene 2026 2027'],
])('%s to %s has a bar for each month that it touches', (dateFrom, dateTo, bars) => {
  expect(monthBars({ dateFrom, dateTo }, totalsOf).map(({ label, total }) => `${label} ${total}`)).toEqual(
    bars.split(', '),
  );
});

test('of more than two years the last two are shown, without a gap', () => {
  const bars = monthBars({ dateFrom: '2022-06-01', dateTo: '2026-02-01' }, totalsOf);
  expect([bars[0]!.label, bars.length]).toEqual(['Ene 2025', 14]);
});
