/** A new staff account gets a default role, so only someone who holds all that this role gives may create one. */
import { useMemo } from 'react';
import type { PairText } from '@/common/access/legacy-permissions';
import { actorCoversRole, type Actor, type RoleHoldings } from '@/common/rules/roles/give-rule';
import { useAuthStore } from '@/common/session/session';
import { compareSpanish } from '@/common/text/collation';
import { useRoles, type RoleRecord } from '../use-roles';

export interface RolPorOmision {
  cargando: boolean;
  puedeAsignar: boolean;
  rol: { id: string; name: string } | null;
  /** The names of the roles whose holders could create the account. */
  quienesPueden: string[];
  /** Why the signed-in user can't. */
  motivo: string | null;
}

const NO_OBJECTION: RolPorOmision = { cargando: false, puedeAsignar: true, rol: null, quienesPueden: [], motivo: null };
const LOADING: RolPorOmision = { ...NO_OBJECTION, cargando: true };

const holdingsOf = ({ reading, pairs }: RoleRecord): RoleHoldings => ({ grants: reading.grants, pairs });

/** «A», «B» o «C» */
function joinRoleNames(names: readonly string[]): string {
  const quoted = names.map((name) => `«${name}»`);
  return quoted.length > 1 ? `${quoted.slice(0, -1).join(', ')} o ${quoted.at(-1)}` : quoted.join('');
}

const whoCan = (opening: string, names: readonly string[]) =>
  names.length > 0 ? `${opening} ${joinRoleNames(names)}.` : 'Pídeselo a un administrador del gimnasio.';

/** For each key in turn, the gym's own role before the one that all gyms share. */
function findDefaultRole(roles: readonly RoleRecord[], claves: readonly string[]): RoleRecord | undefined {
  for (const clave of claves) {
    const candidates = roles.filter(({ key }) => key === clave);
    if (candidates.length > 0) return candidates.find(({ gymId }) => gymId) ?? candidates[0];
  }
  return undefined;
}

function defaultRoleVerdict(
  roles: readonly RoleRecord[],
  actor: Actor,
  claves: readonly string[],
  permiso: PairText,
  sujeto: string,
): RolPorOmision {
  const role = findDefaultRole(roles, claves);
  if (!role) return NO_OBJECTION;
  const rol = { id: role.id, name: role.name };
  if (actorCoversRole(actor, holdingsOf(role))) return { ...NO_OBJECTION, rol };
  const quienesPueden = roles
    .filter(({ kind, isActive, pairs }) => kind !== 'system' && isActive && pairs.includes(permiso))
    .filter((other) => actorCoversRole(holdingsOf(other), holdingsOf(role)))
    .map(({ name }) => name)
    .sort(compareSpanish);
  const motivo =
    `No puedes dar de alta ${sujeto} nuevos: reciben el rol «${role.name}», que da acceso que tú no tienes. ` +
    whoCan('Lo puede hacer quien tenga el rol', quienesPueden);
  return { cargando: false, puedeAsignar: false, rol, quienesPueden, motivo };
}

/**
 * `claves`: role keys in order of preference. `permiso`: what lets someone create such accounts. `sujeto`: what is
 * created, in the plural. Without the roles it objects to nothing; the server applies the same rule.
 */
export function useRolPorOmision(claves: readonly string[], permiso: PairText, sujeto: string): RolPorOmision {
  const { data: roles } = useRoles();
  const grants = useAuthStore(({ isSuperAdmin, accessGrants }) => (isSuperAdmin ? 'all' : accessGrants));
  const permissions = useAuthStore((state) => state.permissions);
  // Callers write the list in place.
  const keys = claves.join();
  return useMemo(() => {
    if (!roles || !grants) return LOADING;
    const pairs = (permissions ?? []).map(({ module, accessLevel }) => `${module}:${accessLevel}`);
    return defaultRoleVerdict(roles, { grants, pairs }, keys.split(','), permiso, sujeto);
  }, [roles, grants, permissions, keys, permiso, sujeto]);
}

/** The warning after an existing account was linked without its default role. */
export const vinculoSinRolAviso = ({ rol, quienesPueden }: RolPorOmision) => ({
  titulo: rol ? `Se vinculó sin el rol «${rol.name}»` : 'Se vinculó sin rol de personal',
  descripcion: `Ese rol da acceso que tú no tienes. ${whoCan('Se lo puede dar quien tenga el rol', quienesPueden)}`,
});

/** Whether the account would get the default role: a new one, or a linked one without any role. */
export const sinRolElegido = (userId: string | null | undefined, rolDeLaCuenta: string | null | undefined): boolean =>
  !userId || !rolDeLaCuenta || rolDeLaCuenta === 'ninguno';
