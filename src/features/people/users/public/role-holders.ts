/** Who holds a role, from the replica: it has the roles of the whole gym, of every branch. */
import type { Read } from '@/common/async/read';
import { useRows } from '@/common/replica/use-rows';
import { IS_STAFF_ROLE } from '@/common/rules/people/staff-roles';
import { useAuthStore } from '@/common/session/session';
import { sqlSpanishOrder } from '@/common/text/collation';

export interface RoleHolder {
  id: string;
  name: string;
  lastName: string | null;
}

/** Whoever is inactive or dismissed can't enter with any role. */
const HOLDERS_SQL = `SELECT u.id, u.name, u.last_name FROM "USERS" u
  WHERE +u.is_active = 1 AND +u.deleted_at IS NULL
    AND NOT EXISTS (SELECT 1 FROM "EMPLOYEES" e WHERE e.user_id = u.id AND +e.is_active = 0 AND +e.deleted_at IS NULL)`;

const LIVE_ROLES = `user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
  WHERE +ur.deleted_at IS NULL AND +r.deleted_at IS NULL AND +r.is_active = 1`;

const ONLY_HOLDERS_SQL = `${HOLDERS_SQL}
    AND u.id IN (SELECT user_id FROM user_roles WHERE role_id = ? AND +deleted_at IS NULL)
    AND NOT EXISTS (SELECT 1 FROM ${LIVE_ROLES} AND ur.user_id = u.id AND r.id <> ? AND ${IS_STAFF_ROLE})
  ORDER BY u.id = ? DESC, ${sqlSpanishOrder('u.name', 'u.last_name')}`;

const OTHER_ADMINS_SQL = `${HOLDERS_SQL}
    AND u.id IN (SELECT ur.user_id FROM ${LIVE_ROLES} AND r.key = 'gym_admin') AND u.id <> ?
  ORDER BY ${sqlSpanishOrder('u.name', 'u.last_name')}`;

const useOwnId = () => useAuthStore(({ user }) => user?.id ?? '');

/** Who couldn't enter any more without that role, the signed-in user first. */
export function useOnlyHolders(roleId: string): Read<RoleHolder[]> {
  const ownId = useOwnId();
  return useRows<RoleHolder>(['onlyRoleHolders', roleId, ownId], ONLY_HOLDERS_SQL, [roleId, roleId, ownId]);
}

/** The gym's administrators beside the signed-in user. */
export function useOtherAdmins({ enabled }: { enabled: boolean }): Read<RoleHolder[]> {
  const ownId = useOwnId();
  return useRows<RoleHolder>(['otherAdmins', ownId], OTHER_ADMINS_SQL, [ownId], { enabled });
}
