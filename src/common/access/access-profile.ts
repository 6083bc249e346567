/** The access profile stored in a role's row: reading it, and bringing an older one up to the present tree. */
import { isJsonObject } from '../text/json-values';
import { AccessTreeError, type AccessIndex } from './access-index';
import { compiledLegacyPairs, computeEffectiveAccess, type AccessGrants, type Grant } from './effective-access';

export const ACCESS_PROFILE_VERSION = 1;

export interface AccessProfile {
  v: typeof ACCESS_PROFILE_VERSION;
  /** Revision of the tree that the grants were written for. */
  rev: number;
  grants: AccessGrants;
}

export const ACCESS_TREE_REVISION = 4;

/** When the tree reached `rev`, the nodes `adds` were split out of `from`: who held `from` keeps what it gave. */
export interface AccessTreeMigration {
  rev: number;
  from: string;
  adds: readonly string[];
}

export const ACCESS_TREE_MIGRATIONS: readonly AccessTreeMigration[] = [
  {
    rev: 2,
    from: 'resources.locker_config',
    adds: ['resources.locker_config.bulk_edit', 'resources.locker_config.bulk_delete'],
  },
];

/** The profile in a role's `access` column, or null when the role has none. A profile it can't read, it never guesses. */
export function parseAccessProfile(stored: unknown): AccessProfile | null {
  if (stored === undefined || stored === null || stored === '') return null;
  const value = typeof stored === 'string' ? parseJson(stored) : stored;
  if (value === null) return null;
  if (!isJsonObject(value)) throw new AccessTreeError('El perfil de acceso no es un objeto');
  const { v, rev, grants } = value;
  if (v !== ACCESS_PROFILE_VERSION) throw new AccessTreeError(`Versión de perfil desconocida: ${String(v)}`);
  if (!isJsonObject(grants)) throw new AccessTreeError('El perfil de acceso no trae `grants`');
  for (const [key, grant] of Object.entries(grants))
    if (!isGrant(grant)) throw new AccessTreeError(`Valor inválido para ${key}: ${String(grant)}`);
  return {
    v,
    rev: Number.isInteger(rev) && (rev as number) >= 0 ? (rev as number) : 0,
    grants: { ...(grants as AccessGrants) },
  };
}

/**
 * Brings a profile up to `targetRev`. The role's own pairs bound it: a node that was split out of another is only
 * added where the role was already entitled to what the node carries.
 */
export function migrateAccessProfile(
  profile: AccessProfile,
  migrations: readonly AccessTreeMigration[],
  targetRev: number,
  index: AccessIndex,
  legacyPairs: readonly string[],
): AccessProfile {
  const entitled = new Set(legacyPairs);
  let { grants } = profile;
  const due = migrations.filter(({ rev }) => rev > profile.rev && rev <= targetRev).sort((a, b) => a.rev - b.rev);
  for (const { from, adds } of due) {
    const grant = grants[from];
    if (!grant) continue;
    for (const key of adds) {
      const node = index.nodes.get(key);
      if (!node || (grant === 'mask' && node.kind !== 'figure') || !outranks(grant, grants[key])) continue;
      const widened = { ...grants, [key]: grant };
      const before = compiledLegacyPairs(index, computeEffectiveAccess(index, grants));
      const after = compiledLegacyPairs(index, computeEffectiveAccess(index, widened));
      const isEntitled =
        node.requires.every((pair) => entitled.has(pair)) &&
        [...after].every((pair) => before.has(pair) || entitled.has(pair));
      if (isEntitled) grants = widened;
    }
  }
  return { v: ACCESS_PROFILE_VERSION, rev: Math.max(profile.rev, targetRev), grants };
}

export function isGrant(value: unknown): value is Grant {
  return value === 'on' || value === 'mask';
}

export function outranks(grant: Grant, other: Grant | undefined): boolean {
  return other === undefined || (grant === 'on' && other === 'mask');
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new AccessTreeError('El perfil de acceso no es JSON válido');
  }
}
