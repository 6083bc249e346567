/** Whether hiding a figure also keeps its data from the role's computers. */
import { accessIndex } from '@/common/access/access-tree';
import type { AccessGrants } from '@/common/access/effective-access';
import { groupBy } from '@/common/group-by';
import { effectiveOf } from './grant-views';
import { accessDef } from './tree-lookups';

export interface FigureProtection {
  serverProtected: boolean;
  /** The granted node on whose account the data arrives anyway. */
  via: string | null;
  /** The server sends the role only its own records. */
  onlyOwn: boolean;
}

const carriersByGrants = new WeakMap<AccessGrants, Map<string, string[]>>();

/** For each pair, the nodes that carry it, in the order of the tree. */
function pairCarriers(grants: AccessGrants): ReadonlyMap<string, readonly string[]> {
  const known = carriersByGrants.get(grants);
  if (known) return known;
  const { open, allowed, figures } = effectiveOf(grants);
  const carriers = new Map<string, string[]>();
  for (const { key, requires } of accessIndex.nodes.values())
    if (open.has(key) || allowed.has(key) || figures.get(key) === 'show')
      for (const pair of requires) carriers.set(pair, [...(carriers.get(pair) ?? []), key]);
  carriersByGrants.set(grants, carriers);
  return carriers;
}

export function figureProtection(grants: AccessGrants, key: string): FigureProtection {
  const def = accessDef(key);
  if (!def?.money || !def.serverProtected || !def.carriedBy)
    return { serverProtected: false, via: null, onlyOwn: false };
  const carriers = pairCarriers(grants);
  const via = def.carriedBy.flatMap((pair) => carriers.get(pair) ?? []).find((carrier) => carrier !== key) ?? null;
  return { serverProtected: via === null, via, onlyOwn: via === null && def.ownerCarried === true };
}

/** Money figures with the same result need the same pairs: when one is shown, the data of all reaches the computer. */
export function sharedPermissionKey(key: string): string | null {
  const def = accessDef(key);
  return def?.money && def.requires.length > 0 ? def.requires.toSorted().join('+') : null;
}

const SHARED_PERMISSION_GROUPS = groupBy(accessIndex.order, (key) => sharedPermissionKey(key) ?? '');

export function figuresSharingPermission(key: string): string[] {
  const group = sharedPermissionKey(key);
  return group ? SHARED_PERMISSION_GROUPS.get(group)!.filter((other) => other !== key) : [];
}
