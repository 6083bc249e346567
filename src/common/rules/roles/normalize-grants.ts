/** The one form in which a role's grants are kept, and what is wrong with grants that are not in it. */
import { isNavigationKind } from '../../access/access-index';
import { accessIndex } from '../../access/access-tree';
import { computeEffectiveAccess, type AccessGrants } from '../../access/effective-access';

export type GrantProblemCode = 'unknown' | 'invalid-value' | 'orphan' | 'masked-implied';

type UncheckedGrants = Readonly<Record<string, unknown>>;

/** A dormant node counts as unknown: no screen offers it. */
function faultOfEntry(key: string, value: unknown): GrantProblemCode | null {
  const node = accessIndex.nodes.get(key);
  if (!node || node.dormant) return 'unknown';
  return value === 'on' || (value === 'mask' && node.kind === 'figure') ? null : 'invalid-value';
}

/** Each key with its fault; "inherited" is harmless: the parent's grant already opens that screen. */
function reviewGrants(grants: UncheckedGrants): [string, GrantProblemCode | 'inherited' | null][] {
  const entries = Object.entries(grants);
  const wellFormed = Object.fromEntries(entries.filter(([key, value]) => !faultOfEntry(key, value))) as AccessGrants;
  const { open, visible, impliedBy } = computeEffectiveAccess(accessIndex, wellFormed);
  return entries.map(([key, value]) => {
    const fault = faultOfEntry(key, value);
    if (fault) return [key, fault];
    const { kind, parent, explicit } = accessIndex.nodes.get(key)!;
    if (isNavigationKind(kind)) return [key, !explicit && parent !== null && open.has(parent) ? 'inherited' : null];
    if (!visible.has(parent!)) return [key, 'orphan'];
    return [key, value === 'mask' && impliedBy.has(key) ? 'masked-implied' : null];
  });
}

export function normalizeGrants(grants: UncheckedGrants): AccessGrants {
  const kept = reviewGrants(grants).flatMap(([key, fault]) => (fault ? [] : [[key, grants[key]]]));
  return Object.fromEntries(kept) as AccessGrants;
}

/** What the server refuses a profile for. */
export function grantProblems(grants: UncheckedGrants): { code: GrantProblemCode; key: string }[] {
  return reviewGrants(grants).flatMap(([key, code]) => (code && code !== 'inherited' ? { code, key } : []));
}

export function sameGrants(first: AccessGrants, second: AccessGrants): boolean {
  const keys = Object.keys(first);
  return keys.length === Object.keys(second).length && keys.every((key) => first[key] === second[key]);
}
