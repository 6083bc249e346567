/** Roles without an access profile hold only the older permissions: here those pairs become grants over the tree. */
import { isNavigationKind, type AccessIndex } from './access-index';
import { accessIndex } from './access-tree';
import { compiledLegacyPairs, computeEffectiveAccess, type AccessGrants, type Grant } from './effective-access';
import { NOTED_LEGACY_PAIRS } from './legacy-permissions';

export function grantsFromLegacyPairs(index: AccessIndex, pairs: readonly string[]): AccessGrants {
  const given = new Set(pairs);
  const nodes = index.order.map((key) => index.nodes.get(key)!);
  const isHeld = (node: (typeof nodes)[number]) => node.effectiveLegacy.every((pair) => given.has(pair));

  // A screen is granted whole only when everything that it would open by inheritance is held too.
  const complete = new Set<string>();
  for (const node of nodes.toReversed()) {
    if (!isNavigationKind(node.kind) || node.dormant || !isHeld(node)) continue;
    const isWhole = node.children.every((key) => {
      const child = index.nodes.get(key)!;
      return !isNavigationKind(child.kind) || child.explicit || child.dormant || complete.has(key);
    });
    if (isWhole) complete.add(node.key);
  }

  const grants: Record<string, Grant> = {};
  const covered = new Set<string>();
  for (const { key, kind, parent, explicit } of nodes) {
    if (!isNavigationKind(kind)) continue;
    if (!explicit && parent !== null && covered.has(parent)) covered.add(key);
    else if (complete.has(key)) {
      grants[key] = 'on';
      covered.add(key);
    }
  }

  const { visible } = computeEffectiveAccess(index, grants);
  for (const node of nodes) {
    if (isNavigationKind(node.kind) || node.dormant || !visible.has(node.parent!)) continue;
    if (isHeld(node)) grants[node.key] = 'on';
    else if (node.def.fallback === 'mask') grants[node.key] = 'mask';
  }
  return grants;
}

/** The given pairs that their own conversion doesn't carry, sorted. */
export function uncarriedLegacyPairs(index: AccessIndex, pairs: readonly string[]): string[] {
  const carried = compiledLegacyPairs(index, computeEffectiveAccess(index, grantsFromLegacyPairs(index, pairs)));
  return [...new Set(pairs)].filter((pair) => !carried.has(pair)).sort();
}

/** What a role without a profile would lose by being saved with one. */
export function legacyResidue(pairs: readonly string[]): string[] {
  return uncarriedLegacyPairs(accessIndex, pairs).filter((pair) => !NOTED_LEGACY_PAIRS.has(pair));
}
