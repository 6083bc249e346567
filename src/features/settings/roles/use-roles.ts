/** Every stored role with its pairs and what it gives, live from the replica. */
import { isUnrestrictedSuperAdmin, type AccessState } from '@/common/access/session-access';
import { ReadError, type Read } from '@/common/async/read';
import { readRows } from '@/common/replica/read-rows';
import { useReport } from '@/common/replica/use-report';
import { readRoleAccess, type RoleAccessReading } from '@/common/rules/roles/role-access-reading';
import { sqlSpanishOrder } from '@/common/text/collation';
import { rolePermissions, roles } from '@main/powersync/tables/users.tables';

/** "base": a template that all gyms share. "system": the service's own, neither listed nor edited. */
export type RoleKind = 'system' | 'base' | 'gym';

/**
 * A role as the screens use it: a missing key or name has become an empty string, and the flags
 * are settled into `isActive` and `kind`.
 */
export interface RoleRecord {
  id: string;
  key: string;
  name: string;
  description: string | null;
  gymId: string | null;
  isActive: boolean;
  /** The stored profile; null for a role of the older format. */
  access: string | null;
  /** Sorted. */
  pairs: string[];
  kind: RoleKind;
  reading: RoleAccessReading;
}

/**
 * The row as the replica gives it. The two flags are left unknown and go through `Number` before
 * they are compared with 1.
 */
interface RoleRow {
  id: string;
  key: string | null;
  name: string | null;
  description: string | null;
  gym_id: string | null;
  is_system_role: unknown;
  is_active: unknown;
  access: string | null;
}

const ROLES_SQL = `SELECT id, key, name, description, gym_id, is_system_role, is_active, access FROM "ROLES"
  WHERE deleted_at IS NULL ORDER BY ${sqlSpanishOrder('name')}`;

/**
 * Joins both columns into one text, so module `loans` with level `read` gives `loans:read`.
 * Repeated rows collapse into one pair, and a null or empty half drops the row.
 */
const PAIRS_SQL = `SELECT DISTINCT role_id, module || ':' || access_level AS pair FROM role_permissions
  WHERE deleted_at IS NULL AND module <> '' AND access_level <> '' ORDER BY pair`;

/**
 * Gives a failed query a text for the user and keeps the original error as its cause.
 */
const readOrFail = <Row>(sql: string, failure: string) =>
  readRows<Row>(sql).catch((cause: unknown) => {
    throw new ReadError(failure, { cause });
  });

function roleKind(row: RoleRow): RoleKind {
  // Must come before the gym check: a system role can have no gym either and would otherwise pass
  // for a base one.
  if (Number(row.is_system_role) === 1) return 'system';
  return row.gym_id ? 'gym' : 'base';
}

/**
 * Reads both tables before building anything, so a failure in either fails the whole list; a role
 * never appears with its pairs missing because their query failed.
 */
async function readRoles(): Promise<RoleRecord[]> {
  const rows = await readOrFail<RoleRow>(ROLES_SQL, 'No se pudieron leer los roles de la réplica');
  const pairRows = await readOrFail<{ role_id: string; pair: string }>(
    PAIRS_SQL,
    'No se pudieron leer los permisos de los roles',
  );
  return rows.map((row) => {
    // Filtering keeps the order of the query, which is what makes `pairs` sorted. A role without
    // rows gets an empty list.
    const pairs = pairRows.filter(({ role_id }) => role_id === row.id).map(({ pair }) => pair);
    return {
      id: row.id,
      key: row.key ?? '',
      name: row.name ?? '',
      description: row.description,
      gymId: row.gym_id,
      isActive: Number(row.is_active) === 1,
      access: row.access,
      pairs,
      kind: roleKind(row),
      reading: readRoleAccess(row.access, pairs),
    };
  });
}

/** Inactive and system roles too, by name. */
export const useRoles = (): Read<RoleRecord[]> =>
  useReport(['access', 'roles-editor'], readRoles, { tables: [roles, rolePermissions] });

/**
 * The viewer counts only for a base role, which needs an unrestricted super administrator. A gym
 * role gives true for any viewer; a system role, or none, gives false.
 */
export const canEditRoleKind = (role: RoleRecord | undefined, viewer: AccessState): boolean =>
  role?.kind === 'gym' || (role?.kind === 'base' && isUnrestrictedSuperAdmin(viewer));
