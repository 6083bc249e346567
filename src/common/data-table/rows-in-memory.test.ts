/*
 * Checks the in-memory sort and page selection against small literal rows.
 */
import { expect, test } from 'vitest';
import { sortRows, selectPage } from './rows-in-memory';

test('a row written here sorts by its time among the synced ones; one without a time comes last', () => {
  const inOrder = ['2026-03-09 08:00:00Z', '2026-03-09T09:00:00.000Z', '2026-03-09 10:00:00', null];
  // Reversed input makes the sort do the work; plain character order would put the "T" form after
  // both spaced ones.
  const rows = inOrder.toReversed().map((createdAt) => ({ createdAt }));
  expect(sortRows(rows, [{ id: 'createdAt', desc: false }]).map(({ createdAt }) => createdAt)).toEqual(inOrder);
});

test('a page holds the rows that match the search in one column and every filter', () => {
  const rows = [
    { id: 'a', name: 'Caminadora', brand: null, status: 'OK' },
    { id: 'b', name: 'Remo', brand: 'CAMÍNOS', status: 'OK' },
    { id: 'c', name: 'Camino', brand: null, status: 'OFF' },
  ];
  const select = (query: object) => {
    const page = selectPage(rows, query, ['name', 'brand']);
    return [page.data.map(({ id }) => id), page.totalRecords];
  };
  // Row c matches by name but fails the status; b matches through its accented brand.
  expect(select({ globalFilter: 'CAMIN', filters: { status: ['OK'] } })).toEqual([['a', 'b'], 2]);
  // An empty choice filters nothing; page 2 of size 2 starts at index 2, leaving c.
  expect(select({ filters: { status: [] }, page: 2, pageSize: 2 })).toEqual([['c'], 3]);
});
