/** Whoever becomes staff gets a default role; nobody gives one that holds more than they do. */
import { roles, userRoles } from '@main/powersync/tables/users.tables';
import type { Call } from '../../core/routes';
import { accountRole } from '../../core/staff-roles';
import { requireHoldsRole } from './role-limits';

/** For each key in turn, the gym's own role before the one that all gyms share. */
function findDefaultRole({ store, session }: Call, keys: readonly string[]): string | undefined {
  for (const key of keys) {
    const role = store.get<{ id: string }>(
      `SELECT id FROM "${roles.name}" WHERE key = ? AND (gym_id = ? OR gym_id IS NULL) AND deleted_at IS NULL
       ORDER BY gym_id IS NULL LIMIT 1`,
      key,
      session.gymId,
    );
    if (role) return role.id;
  }
  return undefined;
}

/** A role that they hold as a member or a provider stays beside it. */
export function givePrimaryRole({ store, session }: Call, user_id: string, role_id: string): void {
  store.run('UPDATE user_roles SET is_primary = 0 WHERE user_id = ? AND deleted_at IS NULL', user_id);
  store.insert(userRoles, { user_id, role_id, gym_id: session.gymId, is_primary: true });
}

/**
 * An account with a staff role keeps it. One without any role is refused with 403 when the caller may not give the
 * default role; a member's is then left with the role that it has.
 */
export function giveDefaultRole(call: Call, userId: string, keys: readonly string[]): void {
  const held = accountRole(call.store, userId);
  const roleId = held === 'personal' ? undefined : findDefaultRole(call, keys);
  if (!roleId) return;
  try {
    requireHoldsRole(call, roleId);
  } catch (refusal) {
    if (held === 'solo_socio') return;
    throw refusal;
  }
  if (held === 'ninguno') givePrimaryRole(call, userId, roleId);
  else call.store.insert(userRoles, { user_id: userId, role_id: roleId, gym_id: call.session.gymId });
}
