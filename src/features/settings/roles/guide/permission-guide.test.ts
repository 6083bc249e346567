/*
 * Runs buildPermissionGuide against the app's real access tree, so renaming or moving the loans or
 * hr.access nodes also breaks these expectations.
 */
import { expect, test } from 'vitest';
import { buildPermissionGuide, GUIDE_TOTAL } from './permission-guide';

const modulesFound = (query: string) => buildPermissionGuide(query).flatMap(({ modules }) => modules);
const pagesFound = (query: string) => modulesFound(query).flatMap(({ pages }) => pages);

test('without a search every entry is counted', () => {
  expect(modulesFound(' ').reduce((sum, { count }) => sum + count, 0)).toBe(GUIDE_TOTAL);
});

// The page itself doesn't match, so it appears with the one matching item, whether the pair is
// typed as stored, in capitals or by its label without accents.
test.each(['loans:delete', 'LOANS:DELETE', 'prestamos: eliminar', 'Eliminar artículo'])(
  '"%s" finds one action under its page',
  (query) => expect(pagesFound(query)).toEqual([{ key: 'loans', depth: 0, items: ['loans.items.delete'] }]),
);

test('a page that matches keeps all its items', () => {
  expect(pagesFound('roles:admin')).toEqual([
    { key: 'hr.access', depth: 1, items: ['hr.access.create', 'hr.access.edit', 'hr.access.delete'] },
  ]);
});
