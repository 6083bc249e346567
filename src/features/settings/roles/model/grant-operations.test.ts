/*
 * Runs the grant operations and their read-side helpers against the real access tree, with no
 * mocks. Several cases build a small grants object, apply one operation and compare the whole
 * result, so a key that is lost or left over fails the test. Others read the outcome back through
 * coverage, the problem check, figure protection, page layout or labels. The expected keys name
 * real nodes, so a change in the tree can fail a case here while the operations stay the same.
 */
import { describe, expect, test } from 'vitest';
import { accessIndex } from '@/common/access/access-tree';
import { BASE_ROLES } from '@/common/access/base-roles';
import type { AccessGrants } from '@/common/access/effective-access';
import { grantProblems, normalizeGrants } from '@/common/rules/roles/normalize-grants';
import { readRoleAccess } from '@/common/rules/roles/role-access-reading';
import { figureProtection } from './figure-protection';
import { grantFull, grantSome, revokeNode, setFigureMode, toggleAction } from './grant-operations';
import { effectiveOf, grantCoverage } from './grant-views';
import { residueByModule } from './labels';
import { grantedApartReason, itemsOfPage, modulePages } from './tree-lookups';

const on = (...keys: string[]): AccessGrants => Object.fromEntries(keys.map((key) => [key, 'on']));

// In the first case "hr" is replaced by the children that open with it, then "hr.checker" is
// dropped, which leaves "hr.employees"; "hr.access" is explicit and is not added. In the third,
// "hr.access" has its own grant, so nothing is split and "hr" stays whole.
describe('taking a screen away', () => {
  test.each([
    ['a section out of its module, without adding the explicit sibling', on('hr'), 'hr.checker', on('hr.employees')],
    [
      'a tab with its actions',
      on('loans', 'loans.active.lend', 'loans.items.edit'),
      'loans.items',
      on('loans.active', 'loans.active.lend'),
    ],
    [
      'an explicit section, without splitting the module',
      on('hr', 'hr.access', 'hr.access.edit'),
      'hr.access',
      on('hr'),
    ],
    ['the last tab, with the actions of its page', on('hr.checker.today', 'hr.checker.config'), 'hr.checker.today', {}],
  ])('%s', (_, before, key, after) => expect(revokeNode(before, key)).toEqual(after));

  test('closes only that screen, what is under it and the full grants above it, anywhere in the tree', () => {
    const everything = normalizeGrants(BASE_ROLES[0].access.grants);
    const { open } = effectiveOf(everything);
    // Each round revokes from the same starting grants, so one result can't hide a fault in the
    // next.
    for (const key of open) {
      const after = revokeNode(everything, key);
      // The added dots make whole segments match: "hr.checker" is under "hr", but "hr.checkers"
      // would not be under "hr.checker". A node counts as its own kin.
      const isKin = (other: string) => `${other}.`.startsWith(`${key}.`) || key.startsWith(`${other}.`);
      const stillOpen = effectiveOf(after).open;
      // The key stands in the compared array only so that a failure names the node.
      expect([key, grantCoverage(after, key), grantProblems(after)]).toEqual([key, 'none', []]);
      expect([...open].filter((other) => !stillOpen.has(other) && !isKin(other))).toEqual([]);
    }
  });
});

test('a partial grant keeps the present parts, and a full one takes them in again', () => {
  // "loans" gives way to its default children, while the separate grant of the action is carried
  // over untouched.
  const some = grantSome(on('loans', 'loans.active.lend'), 'loans');
  expect(some).toEqual(on('loans.active', 'loans.items', 'loans.active.lend'));
  expect(grantCoverage(some, 'loans')).toBe('some');
  // Once "loans" is on again, normalizing removes the two tabs it already includes; the action is
  // not included by it and stays.
  expect(grantFull(some, 'loans')).toEqual(on('loans', 'loans.active.lend'));
});

test.each<[string, (grants: AccessGrants) => AccessGrants]>([
  ['an unknown key', (grants) => grantFull(grants, 'loans.crypto')],
  ['a part of a screen without parts', (grants) => grantSome(grants, 'loans.active')],
  ['a part of a closed screen', (grants) => grantSome(grants, 'hr')],
  ['a screen given as an action', (grants) => toggleAction(grants, 'hr', true)],
  ['an action given as a figure', (grants) => setFigureMode(grants, 'loans.active.lend', 'show')],
])('%s changes nothing', (_, operation) => {
  const grants = on('loans');
  // Identity, not equality: a rejected operation must hand back its own input, not a normalized
  // copy.
  expect(operation(grants)).toBe(grants);
});

test('an action without its screen and a mask over an implied figure are dropped', () => {
  expect(toggleAction({}, 'loans.active.lend', true)).toEqual({});
  const masked = { ...on('finance.cash_cut'), 'finance.cash_cut.amounts': 'mask' };
  // The cash cut screen already shows its amounts, so normalizing drops the mask. The raw object
  // below skips that step, and the check reports it instead.
  expect(setFigureMode(on('finance.cash_cut'), 'finance.cash_cut.amounts', 'mask')).toEqual(on('finance.cash_cut'));
  expect(grantProblems(masked)).toEqual([{ code: 'masked-implied', key: 'finance.cash_cut.amounts' }]);
});

test.each([
  ['{"v":2,"rev":4,"grants":{"loans":"on"}}', { grants: {}, unreadable: true }],
  ['{"v":1,"rev":5,"grants":{"loans":"on","sauna":"on"}}', { grants: on('loans'), newerTree: true }],
  [null, { grants: on('loans'), fromLegacy: true, residue: ['lockers:delete'] }],
])('the stored access %s is read', (access, reading) => {
  // The older pairs are passed in each case, but only a null access falls back on them: the loans
  // pairs become a grant, and "lockers:delete" is left as residue.
  expect(readRoleAccess(access, ['loans:read', 'lockers:delete', 'loans:admin'])).toEqual({
    fromLegacy: false,
    residue: [],
    unreadable: false,
    newerTree: false,
    ...reading,
  });
});

test('a hidden amount is protected on the server until another grant carries its pair', () => {
  const figure = 'sales.day_sales.sale_amounts';
  // The figure's own grant is ignored as a carrier, so it alone doesn't end the protection.
  expect(figureProtection(on('sales', figure), figure)).toEqual({ serverProtected: true, via: null, onlyOwn: true });
  expect(figureProtection(on('sales', 'finance.cash_cut'), figure)).toEqual({
    serverProtected: false,
    via: 'finance.cash_cut',
    onlyOwn: false,
  });
});

test("the modules' pages offer every node that can be granted, once", () => {
  const offered = accessIndex.roots.flatMap(modulePages).flatMap((page) => [page.key, ...itemsOfPage(page)]);
  // Both sides are sorted because pages and index differ in order; duplicates survive sorting, so
  // a node offered twice fails as well.
  expect(offered.toSorted()).toEqual(
    accessIndex.order.filter((key) => !accessIndex.nodes.get(key)!.dormant).toSorted(),
  );
});

// Money is tested before writing, and writing before the general reason; a node that isn't
// explicit gives null.
test.each([
  ['finance.cash_cut', 'dinero'],
  ['hr.access', 'puede escribir'],
  ['users.detail.access', 'aparte'],
  ['hr.checker', null],
])('%s is granted apart because of: %s', (key, reason) => expect(grantedApartReason(key)).toBe(reason));

test('leftover pairs are listed by module, their levels in order', () => {
  expect(residueByModule(['lockers:admin', 'sauna:steam', 'lockers:read'])).toEqual([
    { module: 'lockers', label: 'Casilleros', levels: ['ver', 'administrar'] },
    { module: 'sauna', label: 'sauna', levels: ['steam'] },
  ]);
});
