/** The roles of a gym. Base roles are shared by all gyms, so only a super administrator changes what they give. */
import { randomUUID } from 'node:crypto';
import type { AccessGrants } from '@/common/access/effective-access';
import { evaluateAccess } from '@/common/access/session-access';
import type { RoleHoldings } from '@/common/rules/roles/give-rule';
import { sameGrants } from '@/common/rules/roles/normalize-grants';
import { normalizeRoleName } from '@/common/rules/roles/role-names';
import { roles } from '@main/powersync/tables/users.tables';
import { refreshCashPayable } from '../../books/payroll';
import { storeRoleAccess } from '../../books/role-access';
import { Refusal } from '../../core/errors';
import { requireOnly } from '../../core/fields';
import { changeRow, createRow, deleteRow } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import { readRoleDescription, readRoleGrants, readRoleName } from './role-bodies';
import { holdingsOf, requireMayGive, requireRole, type RoleRow } from './role-limits';

const GIVES_TOO_MUCH = 'El rol daría acceso que tú no tienes.';

/**
 * Takes both halves from the same grants. The pairs are compiled from the proposed access, whereas
 * `holdingsOf` reads those that are stored for a role, so the two can be compared before anything
 * is written.
 */
const holdingsUnder = (grants: AccessGrants): RoleHoldings => ({ grants, pairs: [...evaluateAccess(grants).compiled] });

/**
 * Includes the shared roles, whose `gym_id` is null, and also inactive ones. The catalogue route
 * filters those out, but `requireFreeName` doesn't, so the name of an inactive role stays taken.
 */
const rolesOfGym = ({ store, session }: Call) =>
  store.all<RoleRow>(
    'SELECT * FROM "ROLES" WHERE deleted_at IS NULL AND (gym_id = ? OR gym_id IS NULL) ORDER BY name COLLATE NOCASE',
    session.gymId,
  );

/**
 * Compares normalized names, so the unique name is a rule of this function and not a plain text
 * match. `ownId` leaves the role itself out, which lets it change from «Mañana» to «MAÑANA».
 */
function requireFreeName(call: Call, name: string, ownId?: string): void {
  const wanted = normalizeRoleName(name);
  const other = rolesOfGym(call).find((role) => role.id !== ownId && normalizeRoleName(role.name) === wanted);
  if (other)
    throw new Refusal(409, `Ya hay un rol que se llama «${other.name}». Elige otro nombre.`, {
      code: 'NOMBRE_DE_ROL_REPETIDO',
    });
}

/**
 * An unknown role fails with 404 before the 409 for a shared or system one. There is no exception
 * for a super administrator, who may change what a base role gives but not its name.
 */
function requireGymRole(call: Call): RoleRow {
  const role = requireRole(call, call.params.id!);
  if (role.gym_id === null || role.is_system_role)
    throw new Refusal(409, 'Es un rol de Nubo Desk: no se le cambia el nombre ni se elimina.');
  return role;
}

export default [
  route('GET /permissions/roles', ['employees:read', 'roles:read'], (call) => ({
    data: rolesOfGym(call)
      .filter(({ key, is_active }) => is_active && (key !== 'super_admin' || call.access.isSuperAdmin))
      .map(({ id, key, name, gym_id }) => ({ role: { id, key, name, gymId: gym_id } })),
  })),
  route('POST /permissions/roles', 'roles:create', (call) => {
    requireOnly(call.body, 'name', 'description', 'access');
    const meta = { name: readRoleName(call.body.name), description: readRoleDescription(call.body.description) };
    const grants = readRoleGrants(call.body.access);
    // Both checks come before the first write, so a refused role leaves no row behind.
    requireFreeName(call, meta.name);
    requireMayGive(call, holdingsUnder(grants), GIVES_TOO_MUCH);
    const id = randomUUID();
    // Never derived from the name: keys such as "super_admin" have a meaning.
    createRow(call, roles, { id, key: `custom_${id}`, ...meta });
    // The row is created without its access, which is stored under the same id in this second
    // step.
    storeRoleAccess(call, id, grants);
    return { id };
  }),
  route('PUT /permissions/roles/:id/access', 'roles:update', (call) => {
    const role = requireRole(call, call.params.id!);
    if (role.is_system_role || (role.gym_id === null && !call.access.isSuperAdmin))
      throw new Refusal(403, 'Los roles de Nubo Desk son de sólo lectura: duplícalo para tener uno propio.', {
        code: 'FORBIDDEN',
      });
    // The old holdings must be read before `storeRoleAccess` replaces them: they are both what the
    // role may keep and what the change is measured against.
    const [before, after] = [holdingsOf(call, role), holdingsUnder(readRoleGrants(call.body))];
    requireMayGive(call, after, GIVES_TOO_MUCH, before);
    const hasSamePairs = before.pairs.toSorted().join() === after.pairs.toSorted().join();
    // A role without a stored profile counts as changed even if its grants are equal, so that it
    // gets one. The pairs are sorted first because their order means nothing: `a,b` and `b,a` are
    // the same.
    const changed = role.access === null || !sameGrants(before.grants, after.grants) || !hasSamePairs;
    if (changed) {
      storeRoleAccess(call, role.id, after.grants);
      refreshCashPayable(call);
    }
    return { changed };
  }),
  route('PATCH /permissions/roles/:id', 'roles:update', (call) => {
    const { id, name: currentName } = requireGymRole(call);
    const { body } = call;
    requireOnly(body, 'name', 'description');
    const name = 'name' in body ? readRoleName(body.name) : currentName;
    // A body without a name, or with the present one, needs no search for a namesake.
    if (name !== currentName) requireFreeName(call, name, id);
    return changeRow(call, roles, id, {
      name,
      ...('description' in body && { description: readRoleDescription(body.description) }),
    });
  }),
  route('DELETE /permissions/roles/:id', 'roles:delete', (call) => {
    // `requireGymRole` runs as the argument is evaluated, so a base role is refused before
    // `deleteRow` is reached.
    const answer = deleteRow(call, roles, requireGymRole(call).id);
    // Whoever could pay wages by it is paid by reception from now on.
    refreshCashPayable(call);
    return answer;
  }),
];
