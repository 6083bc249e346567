/*
 * Builds session states by hand and asks them what opens, what shows and where a link lands. The
 * path is the same as in the app: grants are evaluated over the real access tree, and the state
 * decides whether that result, a preview's or none applies. Expected keys, pairs and routes
 * therefore depend on the tree's declarations.
 */
import { describe, expect, it } from 'vitest';
import type { AccessKey } from './access-tree';
import type { AccessGrants } from './effective-access';
import { allowsAction } from './sensitive-actions';
import {
  canAccessNode,
  canByKeysOrLegacy,
  canOpenRoute,
  evaluateAccess,
  figureModeFor,
  firstAllowedPath,
  isUnrestrictedSuperAdmin,
  makeRolePreview,
  routeNodeKey,
  type AccessState,
} from './session-access';

/**
 * Makes a new object with each call, which suits a cache that goes by identity. It gives only
 * "on"; cases that need a mask spread the result and add it.
 */
const granted = (...keys: AccessKey[]): AccessGrants => Object.fromEntries(keys.map((key) => [key, 'on']));

/**
 * An ordinary signed-in user unless `more` says otherwise. Null grants differ from empty ones:
 * they give no view at all, though a super administrator needs none.
 */
const session = (accessGrants: AccessGrants | null, more: Partial<AccessState> = {}): AccessState => ({
  isAuthenticated: true,
  isSuperAdmin: false,
  accessGrants,
  legacyPermissions: [],
  preview: null,
  ...more,
});

const previewing = (grants: AccessGrants) => ({ preview: makeRolePreview('r1', ' Caja ', grants) });

describe('what grants open', () => {
  it('opens a screen with its tabs, but none granted apart, no action and no figure', () => {
    const { open, visible, allowed, figures } = evaluateAccess(granted('reception')).effective;
    const tabs = ['expirations', 'birthdays', 'appointments', 'classes', 'access'];
    // Compared as an array, so the order counts too: `open` fills in the order of the index, a
    // parent before the tabs that inherit from it.
    expect([...open]).toEqual(['reception', ...tabs.map((tab) => `reception.${tab}`)]);
    expect(visible).toEqual(open);
    expect(allowed.size).toBe(0);
    expect([...figures.values()].every((mode) => mode === 'hide')).toBe(true);
  });

  it('shows a figure that an open screen or an allowed action implies, and carries its pairs', () => {
    const cut = evaluateAccess({ ...granted('finance.cash_cut'), 'finance.cash_cut.amounts': 'mask' });
    expect(cut.effective.open).toEqual(new Set(['finance.cash_cut']));
    expect(cut.effective.visible).toEqual(new Set(['finance', 'finance.cash_cut']));
    expect(cut.effective.impliedBy.get('finance.cash_cut.amounts')).toEqual(['finance.cash_cut']);
    // The grant says "mask", but the open screen implies the figure, and that is tested first.
    expect(cut.effective.figures.get('finance.cash_cut.amounts')).toBe('show');
    expect(cut.compiled).toEqual(new Set(['cash_cut:admin', 'cash_cut:read']));

    // The action also implies the figure of another area, whose screen this role doesn't see.
    const settling = session(granted('reception.expenses', 'reception.expenses.settle'));
    expect(figureModeFor(settling, 'reception.expenses.scheduled')).toBe('show');
    expect(figureModeFor(settling, 'sales.day_sales.scheduled_expenses')).toBe('hide');
  });

  // An action's grant doesn't make its screen visible, so checkout stays refused without
  // sales.pos. The screen of reconcile is granted, yet the action is refused because its node is
  // dormant.
  it('gives nothing for an action or a figure without its screen, nor for an action that no screen offers', () => {
    const state = session({
      ...granted('sales.pos.checkout', 'finance.cash_cut', 'finance.cash_cut.reconcile'),
      'dashboard.money': 'mask',
    });
    expect(canAccessNode(state, 'sales.pos.checkout')).toBe(false);
    expect(canAccessNode(state, 'finance.cash_cut.reconcile')).toBe(false);
    expect(figureModeFor(state, 'dashboard.money')).toBe('hide');
  });
});

describe('routes', () => {
  // Query, hash and closing slash don't matter. A real id in place of ":id" finds only members,
  // not members.detail, which is why callers pass the pattern. "/access-control" must not fall to
  // the node of "/access" just because the text begins alike.
  it.each([
    ['/', 'dashboard'],
    ['/?from=menu', 'dashboard'],
    ['/dashboard/', 'dashboard'],
    ['/members/:id', 'members.detail'],
    ['/members/8f2c', 'members'],
    ['/classes/schedule', 'classes.group_classes.calendar'],
    ['/classes/templates/:id', 'classes.group_classes'],
    ['/access/:roleId#top', 'hr.access'],
    ['/access-control/devices', 'settings.access_control'],
    ['/access-control', null],
    ['/components', null],
  ])('%s is governed by %s', (path, key) => {
    expect(routeNodeKey(path)).toBe(key);
  });

  // The boolean says whether the page itself opens, the last column where a link to it leads. For
  // "/members" the page stays shut in both cases below it: members.adjustments offers a landing,
  // while members.detail has ":id" in its route and can't be one. A grouping that requires no
  // pairs opens as soon as it is visible.
  it.each<[string, AccessGrants, string, boolean, string | null]>([
    ['its own grant', granted('loans'), '/loans', true, '/loans'],
    ['a tab whose pairs carry the page', granted('reception.expenses'), '/reception', true, '/reception'],
    ['a tab whose pairs do not carry the page', granted('users.detail.access'), '/users/:id', false, null],
    ['a page below that needs an id', granted('members.detail'), '/members', false, null],
    ['a page below with an address', granted('members.adjustments'), '/members', false, '/members/adjustments'],
    ['a grouping without pairs of its own', granted('hr.checker'), '/admin/hr', true, '/admin/hr'],
    ['nothing', granted('loans'), '/members', false, null],
    ['no node: open to all, but nowhere to land', granted('loans'), '/components', true, null],
  ])('judges a page by %s', (_, grants, path, opens, landing) => {
    expect(canOpenRoute(session(grants), path)).toBe(opens);
    expect(firstAllowedPath(session(grants), path)).toBe(landing);
  });
});

describe('who is asking', () => {
  it('gives nothing to who is signed out, whatever the store still holds', () => {
    const state = session(granted('loans'), {
      isAuthenticated: false,
      isSuperAdmin: true,
      legacyPermissions: ['pos:create'],
    });
    expect(canAccessNode(state, 'loans')).toBe(false);
    expect(figureModeFor(state, 'dashboard.money')).toBe('hide');
    // The pair would match here, so the check for being signed in has to come before the pairs.
    expect(canByKeysOrLegacy(state, ['loans'], ['pos:create'])).toBe(false);
    expect(isUnrestrictedSuperAdmin(state)).toBe(false);
    // "/components" has no node, and that answer is given before the session is looked at.
    expect([canOpenRoute(state, '/loans'), canOpenRoute(state, '/components')]).toEqual([false, true]);
    expect(firstAllowedPath(state, '/loans')).toBeNull();
  });

  it('shows a super administrator everything, and in a preview exactly the role', () => {
    const state = session(null, { isSuperAdmin: true });
    expect(canAccessNode(state, 'hr.access.delete')).toBe(true);
    expect(figureModeFor(state, 'hr.employees.list.salary')).toBe('show');
    // An ordinary session gets null for this path; the unrestricted view returns it before any
    // node is looked up.
    expect(firstAllowedPath(state, '/components')).toBe('/components');

    // A super administrator's preview isn't intersected with their own grants: these are null
    // here, and cutting down to them would leave nothing.
    const preview = session(null, { isSuperAdmin: true, ...previewing(granted('loans')) });
    expect(isUnrestrictedSuperAdmin(preview)).toBe(false);
    expect([canAccessNode(preview, 'loans'), canAccessNode(preview, 'members')]).toEqual([true, false]);
  });

  // Each figure takes the lower rank of the two: "show" for the role (2) and "mask" for the viewer
  // (1) give "mask". Screens and actions must be in both sets, so lend falls away although the
  // viewer has loans.
  it('cuts a preview down to what its viewer has', () => {
    const role = granted('dashboard', 'dashboard.money', 'loans', 'loans.active.lend', 'members');
    const viewer: AccessGrants = { ...granted('dashboard', 'loans'), 'dashboard.money': 'mask' };
    const state = session(viewer, previewing(role));
    expect(figureModeFor(state, 'dashboard.money')).toBe('mask');
    expect([canOpenRoute(state, '/loans'), canOpenRoute(state, '/members')]).toEqual([true, false]);
    expect(canAccessNode(state, 'loans.active.lend')).toBe(false);
    // Without grants of their own, an ordinary viewer counts as having none, and the preview is
    // empty.
    expect(canOpenRoute(session(null, previewing(role)), '/loans')).toBe(false);
  });

  it('lets a role without a profile keep its named actions, except in a preview', () => {
    const legacy = { legacyPermissions: ['lockers:update', 'pos:create'] };
    expect(allowsAction(session({}, legacy), 'precioDeCasillero')).toBe(true);
    expect(allowsAction(session({}, legacy), 'tarifaDeCasilleros')).toBe(false);
    expect(allowsAction(session(granted('loans'), { ...legacy, ...previewing({}) }), 'precioDeCasillero')).toBe(false);

    // No pairs here: the key alone allows registrarAbono, as reception opens its access tab by
    // inheritance and so makes the action's screen visible.
    const collects = session(granted('reception', 'reception.access.record_payment'));
    expect([allowsAction(collects, 'registrarAbono'), allowsAction(collects, 'anularVenta')]).toEqual([true, false]);
  });
});
