/** Every change of a role's grants. Each returns normalized grants, or its input when the key is unknown or of another kind. */
import { isNavigationKind } from '@/common/access/access-index';
import { ACCESS_TREE_REVISION } from '@/common/access/access-profile';
import type { AccessGrants, FigureMode, Grant } from '@/common/access/effective-access';
import { normalizeGrants } from '@/common/rules/roles/normalize-grants';
import { grantCoverage, includedByParent, type Coverage } from './grant-views';
import { defaultChildren, kindOf, parentOf } from './tree-lookups';

type Draft = Record<string, Grant>;

function grantChildrenInstead(draft: Draft, key: string): void {
  delete draft[key];
  for (const child of defaultChildren(key)) draft[child] = 'on';
}

/** A copy in which the key has a grant of its own: an ancestor's grant is replaced level by level by its children's. */
function splitInheritedGrant(grants: AccessGrants, key: string): Draft {
  if (!includedByParent(grants, key)) return { ...grants };
  const parent = parentOf(key)!;
  const draft = splitInheritedGrant(grants, parent);
  grantChildrenInstead(draft, parent);
  return draft;
}

export const grantFull = (grants: AccessGrants, key: string): AccessGrants =>
  kindOf(key) ? normalizeGrants({ ...grants, [key]: 'on' }) : grants;

/** Takes a node away with everything under it. Siblings that it inherited with stay. */
export function revokeNode(grants: AccessGrants, key: string): AccessGrants {
  if (!kindOf(key)) return grants;
  const entries = Object.entries(splitInheritedGrant(grants, key));
  return normalizeGrants(
    Object.fromEntries(entries.filter(([other]) => other !== key && !other.startsWith(`${key}.`))),
  );
}

/** Keeps what an open screen holds now, without what is added under it later. */
export function grantSome(grants: AccessGrants, key: string): AccessGrants {
  if (grantCoverage(grants, key) !== 'all' || defaultChildren(key).length === 0) return grants;
  const draft = splitInheritedGrant(grants, key);
  grantChildrenInstead(draft, key);
  return normalizeGrants(draft);
}

const BY_COVERAGE = { all: grantFull, some: grantSome, none: revokeNode };

export function setCoverage(grants: AccessGrants, key: string, coverage: Coverage): AccessGrants {
  const kind = kindOf(key);
  return kind && isNavigationKind(kind) ? BY_COVERAGE[coverage](grants, key) : grants;
}

export const toggleNode = (grants: AccessGrants, key: string, on: boolean): AccessGrants =>
  on ? grantFull(grants, key) : revokeNode(grants, key);

export const toggleAction = (grants: AccessGrants, key: string, on: boolean): AccessGrants =>
  kindOf(key) === 'action' ? toggleNode(grants, key, on) : grants;

export function setFigureMode(grants: AccessGrants, key: string, mode: FigureMode): AccessGrants {
  if (kindOf(key) !== 'figure') return grants;
  return mode === 'mask' ? normalizeGrants({ ...grants, [key]: 'mask' }) : toggleNode(grants, key, mode === 'show');
}

/** As the server takes it: without the stored profile's version. */
export interface SavedAccess {
  rev: number;
  grants: AccessGrants;
}

export const toAccessProfile = (grants: AccessGrants): SavedAccess => ({
  rev: ACCESS_TREE_REVISION,
  grants: normalizeGrants(grants),
});
