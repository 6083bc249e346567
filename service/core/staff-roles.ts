/** The roles that make a user staff, as the database has them now. */
import { IS_STAFF_ROLE, OUTSIDE_ROLES } from '@/common/rules/people/staff-roles';
import type { Store } from './store';

interface StaffRole {
  roleId: string;
  key: string;
  /** The stored access profile; null for a role that has only pairs. */
  access: string | null;
  pairs: string[];
}

export const pairsOfRole = (store: Store, roleId: string): string[] =>
  store
    .all<{ pair: string }>(
      `SELECT module || ':' || access_level AS pair FROM role_permissions
       WHERE role_id = ? AND deleted_at IS NULL AND is_active = 1`,
      roleId,
    )
    .map(({ pair }) => pair);

const activeStaffRoles = (store: Store, userId: string) =>
  store.all<Omit<StaffRole, 'pairs'>>(
    `SELECT r.id AS roleId, r.key, r.access FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
     WHERE ur.user_id = ? AND ur.deleted_at IS NULL AND r.deleted_at IS NULL AND r.is_active = 1 AND ${IS_STAFF_ROLE}
     ORDER BY ur.is_primary DESC, ur.created_at`,
    userId,
  );

/** The user's active staff roles, the primary one first. */
export const staffRolesOf = (store: Store, userId: string): StaffRole[] =>
  activeStaffRoles(store, userId).map((role) => ({ ...role, pairs: pairsOfRole(store, role.roleId) }));

export const hasStaffRole = (store: Store, userId: string): boolean => activeStaffRoles(store, userId).length > 0;

/**
 * What the account is used for: "personal" is staff, "solo_socio" signs in to the members' app alone. A provider's is
 * "ninguno", so that they get a role when the gym hires them.
 */
export function accountRole(store: Store, userId: string): 'ninguno' | 'solo_socio' | 'personal' {
  const keys = store.all<{ key: string }>(
    `SELECT r.key FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
     WHERE ur.user_id = ? AND ur.deleted_at IS NULL AND r.deleted_at IS NULL`,
    userId,
  );
  if (keys.some(({ key }) => !OUTSIDE_ROLES.includes(key))) return 'personal';
  return keys.some(({ key }) => key === 'member') ? 'solo_socio' : 'ninguno';
}
