/** The grants of all the roles of a user, merged into the one set that the session evaluates. */
import { AccessTreeError, type AccessIndex } from './access-index';
import {
  ACCESS_TREE_MIGRATIONS,
  ACCESS_TREE_REVISION,
  isGrant,
  migrateAccessProfile,
  outranks,
  parseAccessProfile,
  type AccessProfile,
  type AccessTreeMigration,
} from './access-profile';
import { accessIndex } from './access-tree';
import type { AccessGrants, Grant } from './effective-access';
import { grantsFromLegacyPairs } from './legacy-grants';

export interface RoleAccessSource {
  roleId: string;
  /** The stored profile: JSON text, an object already read, or null for a role of the older format. */
  access: unknown;
  pairs: readonly string[];
}

export function mergeGrantsByMax(sets: readonly AccessGrants[]): AccessGrants {
  const merged: Record<string, Grant> = {};
  for (const grants of sets)
    for (const [key, grant] of Object.entries(grants))
      if (isGrant(grant) && outranks(grant, merged[key])) merged[key] = grant;
  return merged;
}

function mergeRoleGrants(
  index: AccessIndex,
  roles: readonly RoleAccessSource[],
  migrations: readonly AccessTreeMigration[],
  targetRev: number,
): { grants: AccessGrants; unreadable: { roleId: string; error: string }[] } {
  const { profiled, profileless, unreadable } = readRoles(roles);
  const sets = profiled.map(
    ({ profile, pairs }) => migrateAccessProfile(profile, migrations, targetRev, index, pairs).grants,
  );
  // As one pool: two such roles may complete a screen only together.
  if (profileless.length > 0)
    sets.unshift(
      grantsFromLegacyPairs(
        index,
        profileless.flatMap(({ pairs }) => pairs),
      ),
    );
  return { grants: mergeGrantsByMax(sets), unreadable };
}

/** What the session store keeps of a user's roles. A role that this version can't read gives nothing until an update. */
export function grantsForRoles(roles: readonly RoleAccessSource[]): {
  grants: AccessGrants;
  unreadable: string[];
  legacyPairs: string[];
} {
  const { grants, unreadable } = mergeRoleGrants(accessIndex, roles, ACCESS_TREE_MIGRATIONS, ACCESS_TREE_REVISION);
  for (const { roleId, error } of unreadable)
    console.warn(
      `[access] El perfil de acceso del rol ${roleId} no se puede leer en esta versión; el rol queda SIN acceso aquí hasta actualizar Nubo Desk.`,
      error,
    );
  return {
    grants,
    unreadable: unreadable.map(({ roleId }) => roleId),
    legacyPairs: legacyPairsOfProfilelessRoles(roles),
  };
}

function legacyPairsOfProfilelessRoles(roles: readonly RoleAccessSource[]): string[] {
  return [...new Set(readRoles(roles).profileless.flatMap(({ pairs }) => pairs))];
}

function readRoles(roles: readonly RoleAccessSource[]) {
  const profiled: (RoleAccessSource & { profile: AccessProfile })[] = [];
  const profileless: RoleAccessSource[] = [];
  const unreadable: { roleId: string; error: string }[] = [];
  for (const role of roles) {
    try {
      const profile = parseAccessProfile(role.access);
      if (profile) profiled.push({ ...role, profile });
      else profileless.push(role);
    } catch (error) {
      if (!(error instanceof AccessTreeError)) throw error;
      unreadable.push({ roleId: role.roleId, error: error.message });
    }
  }
  return { profiled, profileless, unreadable };
}
