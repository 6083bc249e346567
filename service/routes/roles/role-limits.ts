/** Nobody gives more than they hold, neither by editing a role nor by assigning one. */
import { excessOver, type RoleHoldings } from '@/common/rules/roles/give-rule';
import { labelPath } from '@/common/rules/roles/node-labels';
import { readRoleAccess } from '@/common/rules/roles/role-access-reading';
import { roles } from '@main/powersync/tables/users.tables';
import { Refusal } from '../../core/errors';
import { requireOwn } from '../../core/resources';
import type { UserAccess } from '../../core/rights';
import type { Call } from '../../core/routes';
import type { RowOf } from '../../core/rows';
import { pairsOfRole } from '../../core/staff-roles';

export type RoleRow = RowOf<typeof roles> & { name: string };

/** A role of the caller's gym or one that all gyms share; otherwise 404. */
export const requireRole = (call: Call, id: string) => requireOwn(call, roles, id) as RoleRow;

export function holdingsOf({ store }: Call, role: RoleRow): RoleHoldings {
  const pairs = pairsOfRole(store, role.id);
  return { grants: readRoleAccess(role.access, pairs).grants, pairs };
}

export const holdingsOfUser = ({ accessGrants, pairs }: UserAccess): RoleHoldings => ({
  grants: accessGrants ?? {},
  pairs: [...pairs],
});

const NOT_HELD = 'ACCESO_QUE_NO_TIENES';

/** Refuses with 403 and a list of what `target` gives beyond the caller's own rights and what the role had `before`. */
export function requireMayGive({ access }: Call, target: RoleHoldings, message: string, before?: RoleHoldings): void {
  if (access.isSuperAdmin) return;
  const { nodes, pairs } = excessOver(holdingsOfUser(access), target, before);
  if (nodes.length === 0 && pairs.length === 0) return;
  const faltantes = nodes.map(({ key, wants }) => ({ path: labelPath(key), key, wants }));
  throw new Refusal(403, message, { code: NOT_HELD, faltantes, permisos: pairs });
}

/** For a route that assigns a role: 404 for an unknown one, 403 unless the caller holds all that it holds. */
export function requireHoldsRole(call: Call, roleId: string): RoleRow {
  const role = requireRole(call, roleId);
  const message = `No puedes dar el rol «${role.name}»: da acceso que tú no tienes.`;
  // It has no grants to compare: its key alone opens everything.
  if (role.key === 'super_admin' && !call.access.isSuperAdmin)
    throw new Refusal(403, message, { code: NOT_HELD, faltantes: [], permisos: [] });
  requireMayGive(call, holdingsOf(call, role), message);
  return role;
}
