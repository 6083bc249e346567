/*
 * Checks, in tables of cases and without rendering, the pure rules behind a bulk selection: which
 * banner is shown, how the audience of a notice is worded, and which month and year a birthday
 * gift is filed under. The day is passed in as text, so the results don't depend on when the tests
 * run.
 */
import { expect, test } from 'vitest';
import type { TableFilters } from '@/common/data-table/table-query';
import { bulkSelectionBannerState, describeNoticeAudience } from './bulk-selection';
import { birthdayOccasionTag, birthdayRange } from './member-list-criteria';

// The cap of 1000 is inclusive: 1000 matches are offered, 1001 are not. Nine ticked of a page of
// ten offer nothing, because the page has to be complete first.
test.each<[selected: number, matching: number, maySelectAll: boolean, shown: string[]]>([
  [10, 10, true, ['todosMarcados']],
  [10, 11, true, ['ofrecer']],
  [10, 11, false, []],
  [9, 11, true, []],
  [10, 1000, true, ['ofrecer']],
  [10, 1001, true, ['excedeTope']],
  [11, 11, true, ['todosMarcados']],
])('the banner with %i of %i chosen, ten on the page; may select all: %s', (selectedCount, rowCount, may, shown) => {
  const state = bulkSelectionBannerState({ selectedCount, rowCount, pageRowCount: 10 }, may, 1000);
  // Compares the names of the flags that are on, so a case also fails when two banners would show
  // at once.
  expect(Object.entries(state).flatMap(([name, isOn]) => (isOn ? name : []))).toEqual(shown);
});

// An empty list doesn't count as a filter, while a search, a second status or a second filter
// leads to the general wording.
test.each<[TableFilters, string, string]>([
  [{ membershipStatus: ['EXPIRED'], accessControlStatus: [] }, '', 'con la membresía vencida'],
  [{ inGymWithinMinutes: '60' }, '', 'que están en el gimnasio ahora'],
  [{ membershipStatus: ['EXPIRED'] }, 'ana', 'que coinciden con los filtros'],
  [{ membershipStatus: ['EXPIRED', 'FROZEN'] }, '', 'que coinciden con los filtros'],
  [{ membershipStatus: ['EXPIRED'], staffOnly: 'true' }, '', 'que coinciden con los filtros'],
  [{}, '', 'que coinciden con los filtros'],
])('the audience of %j with the search "%s"', (filters, globalFilter, audience) => {
  expect(describeNoticeAudience({ filters, globalFilter })).toBe(audience);
});

// Criteria without a birthday month have no occasion, hence the `undefined` at the end.
test('both halves of a birthday month are one occasion of this year', () => {
  const tags = [birthdayRange('03', 'first'), birthdayRange('03', 'second'), {}].map((criteria) =>
    birthdayOccasionTag(criteria, '2025-12-31'),
  );
  expect(tags).toEqual(['cumpleanos 2025-03', 'cumpleanos 2025-03', undefined]);
});

// January seen from December belongs to the next year, and December seen from January to the last
// one. The nearest month doesn't simply win: in October 2026, January is still that of 2026.
test.each([
  ['2025-12-31', '12', '2025-12'],
  ['2026-01-01', '12', '2025-12'],
  ['2025-12-31', '01', '2026-01'],
  ['2026-01-01', '01', '2026-01'],
  ['2026-10-01', '01', '2026-01'],
])('on %s the birthdays of month %s are those of %s: days given on either side of New Year count once', (...row) => {
  const [today, month, occasion] = row;
  expect(birthdayOccasionTag(birthdayRange(month, 'all'), today)).toBe(`cumpleanos ${occasion}`);
});
