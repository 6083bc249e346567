/*
 * Checks which sidebar entry is lit, what a session sees of the menu and where the home path sends
 * it. Most tests join the real `SIDEBAR_MENU` with the real access rules, so a change to a path,
 * to the order of the entries or to the access tree can show up here. The last test uses a small
 * menu and a resolver of its own, because the real menu has no grouped submenus.
 */
import { expect, test } from 'vitest';
import type { AccessGrants } from '../access/effective-access';
import { firstAllowedPath, type AccessState } from '../access/session-access';
import { entryMark, filterMenuByAccess, homeRedirectTarget, menuPaths, SIDEBAR_MENU } from './sidebar-menu';

/**
 * A signed-in, ordinary user with the given grants. `changes` is spread last, so it overrides
 * these defaults.
 */
const sessionWith = (grants: AccessGrants | null, changes: Partial<AccessState> = {}): AccessState => ({
  isAuthenticated: true,
  isSuperAdmin: false,
  accessGrants: grants,
  legacyPermissions: null,
  preview: null,
  ...changes,
});

const menuOf = (state: AccessState) => filterMenuByAccess(SIDEBAR_MENU, (path) => firstAllowedPath(state, path));

/**
 * Lists every entry that is lit, not just the first, so comparing with a list of one also proves
 * that no second entry is marked.
 */
const markedBy = (path: string, menu = SIDEBAR_MENU) =>
  menu.flatMap((entry) => {
    const mark = entryMark(path, entry);
    return mark ? `${entry.label}: ${mark}` : [];
  });

// "/expenses/7" is 'page' because the finance line names the expenses among its related paths,
// which cover all that lies below them. "/corporate-agreements/7" is only 'true': its line has no
// related paths, so just the access tree ties the page to it.
test.each([
  ['/', 'Dashboard: page'],
  ['/members', 'Socios: page'],
  ['/members/7', 'Socios: true'],
  ['/cash-cut', 'Administración: page'],
  ['/expenses/7', 'Administración: page'],
  ['/corporate-agreements/7', 'Administración: true'],
  ['/branches', 'Administración: true'],
  ['/appointments/7/edit', 'Clases y Citas: true'],
  ['/lockers', 'Ventas / Rentas: page'],
])('%s marks "%s" alone', (path, mark) => expect(markedBy(path)).toEqual([mark]));

// The path begins with "/cash-cut" but not with "/cash-cut/", so a related path must end at a
// whole segment to light its line.
test('an unknown path marks nothing', () => expect(markedBy('/cash-cutter')).toEqual([]));

test('a role sees and lands on what it opens, even when that lies below the entry', () => {
  const cashier = sessionWith({ 'sales.day_sales': 'on' });
  expect(menuOf(cashier).map(({ label, subMenu }) => [label, subMenu?.routes?.map(({ path }) => path)])).toEqual([
    ['Ventas / Rentas', ['/day-sales']],
  ]);
  expect(homeRedirectTarget(cashier)).toBe('/day-sales');

  const adjuster = sessionWith({ 'members.adjustments': 'on' });
  // The entry keeps its own path, and `href` carries the screen that the role can open.
  expect(menuOf(adjuster)).toEqual([{ path: '/members', label: 'Socios', href: '/members/adjustments' }]);
  // The filtered menu has to be passed in: `href` exists only on its copies, and the mark is
  // 'page' because the current path equals it.
  expect(markedBy('/members/adjustments', menuOf(adjuster))).toEqual(['Socios: page']);
  expect(homeRedirectTarget(adjuster)).toBe('/members/adjustments');
});

// The second session does hold a grant, so it shows that being signed out outweighs it.
test.each([
  ['no grants', sessionWith({})],
  ['no session', sessionWith({ sales: 'on' }, { isAuthenticated: false })],
])('with %s the menu is empty and the home path leads nowhere', (_, state) => {
  expect(menuOf(state)).toEqual([]);
  expect(homeRedirectTarget(state)).toBeNull();
});

test('a super administrator sees the whole menu and is never sent away from the dashboard', () => {
  const state = sessionWith(null, { isSuperAdmin: true });
  expect(menuOf(state)).toEqual(SIDEBAR_MENU);
  // The dashboard is the first path in the menu and opens for this session, so there is nowhere
  // else to lead it.
  expect(homeRedirectTarget(state)).toBeNull();
});

test('groups keep what opens and go when nothing is left', () => {
  const line = (path: string) => ({ path, label: path, description: '' });
  const menu = [
    {
      path: '/a',
      label: 'A',
      subMenu: {
        title: 'A',
        description: '',
        groups: [
          { groupTitle: 'one', routes: [line('/one')] },
          { groupTitle: 'two', routes: [line('/two'), line('/three')] },
        ],
      },
    },
  ];
  // "/a" is missing because an entry with a submenu isn't opened itself.
  expect(menuPaths(menu)).toEqual(['/one', '/two', '/three']);
  const [entry] = filterMenuByAccess(menu, (path) => (path === '/three' ? path : null));
  expect(entry?.subMenu?.groups).toEqual([{ groupTitle: 'two', routes: [line('/three')] }]);
  // With no line left in either group, the entry goes too, rather than staying with an empty
  // submenu.
  expect(filterMenuByAccess(menu, () => null)).toEqual([]);
});
