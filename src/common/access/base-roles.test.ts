/*
 * Puts the role templates through evaluateAccess and checks what comes out: that no grant is idle,
 * which nodes and pairs one role has beyond another, and which sync claims follow from the
 * compiled pairs.
 */
import { expect, it } from 'vitest';
import { accessIndex } from './access-tree';
import { BASE_ROLES } from './base-roles';
import { effectiveAllows, type AccessGrants } from './effective-access';
import { evaluateAccess } from './session-access';
import { syncClaimsOf } from './sync-claims';

const grantsOf = (key: (typeof BASE_ROLES)[number]['key']): AccessGrants =>
  BASE_ROLES.find((role) => role.key === key)!.access.grants;

const reachOf = (grants: AccessGrants) =>
  accessIndex.order.filter((key) => effectiveAllows(accessIndex, evaluateAccess(grants).effective, key));

it.each(BASE_ROLES)('$name: every grant has its effect', ({ access }) => {
  const { open, allowed, figures } = evaluateAccess(access.grants).effective;
  // A grant is idle if it opens no screen, allows no action and doesn't set its figure to the mode
  // it asks for. A figure granted as 'mask' that another grant shows in full is therefore reported
  // as well.
  const idle = Object.entries(access.grants).filter(
    ([key, grant]) => !open.has(key) && !allowed.has(key) && figures.get(key) !== (grant === 'on' ? 'show' : 'mask'),
  );
  expect(idle).toEqual([]);
});

it('lets the owner reach all there is, and the manager all that hiring needs', () => {
  expect(reachOf(grantsOf('gym_admin'))).toEqual(
    accessIndex.order.filter((key) => !accessIndex.nodes.get(key)!.dormant),
  );
  const manager = evaluateAccess(grantsOf('branch_manager'));
  for (const key of ['cashier', 'receptionist'] as const) {
    expect(reachOf(grantsOf(key)).filter((node) => !reachOf(manager.grants).includes(node))).toEqual([]);
    // Reaching the same nodes isn't enough: a compiled pair that the cashier or the receptionist
    // has and the manager lacks fails here.
    expect([...evaluateAccess(grantsOf(key)).compiled].filter((pair) => !manager.compiled.has(pair))).toEqual([]);
  }
});

it('sends money only to the roles that see it', () => {
  const claimsOf = (key: Parameters<typeof grantsOf>[0]) =>
    Object.keys(syncClaimsOf(evaluateAccess(grantsOf(key)).compiled));
  // For the owner only the number of claims is fixed, so a new claim that reaches this role means
  // changing it here.
  expect(claimsOf('gym_admin')).toHaveLength(7);
  expect(claimsOf('cashier')).toEqual(['perm_expense_settle']);
  expect(claimsOf('receptionist')).toEqual([]);
});
