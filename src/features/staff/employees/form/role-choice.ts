/** Which role the account of a new employee gets: one that belongs to staff already keeps its own. */
import { OUTSIDE_ROLES } from '@/common/rules/people/staff-roles';
import type { AssignableRole } from '@/features/people/users/public/user-roles';

export interface RoleChoice {
  isLinked: boolean;
  isSelectable: boolean;
  isRequired: boolean;
  options: readonly AssignableRole[];
  /** Empty where none is sent. */
  roleId: string;
  hint: string;
  /** Shown where a required role is missing. */
  missing: string;
}

interface LinkedAccount {
  rolDeLaCuenta?: string;
}

const CHOOSE_FOR_MEMBER = 'Es socio: elige el rol con el que entrará como personal.';

/** `account` is the one that the new employee is linked to; null for a new one. */
export function roleChoice(
  account: LinkedAccount | null,
  assignable: readonly AssignableRole[],
  chosen: string,
): RoleChoice {
  const kind = account?.rolDeLaCuenta;
  const isLinked = account !== null;
  const isMemberOnly = kind === 'solo_socio';
  const isSelectable = !isLinked || isMemberOnly || kind === 'ninguno';
  const options = isLinked ? assignable.filter(({ key }) => !OUTSIDE_ROLES.includes(key ?? '')) : assignable;
  return {
    isLinked,
    isSelectable,
    isRequired: !isLinked || isMemberOnly,
    options,
    roleId: isSelectable && options.some(({ id }) => id === chosen) ? chosen : '',
    hint: !isLinked
      ? 'Define qué puede hacer dentro de la aplicación.'
      : isMemberOnly
        ? CHOOSE_FOR_MEMBER
        : isSelectable
          ? 'La cuenta no tiene rol: si no eliges uno, recibe el de por omisión.'
          : 'Se conserva el rol actual de la cuenta vinculada.',
    missing: isMemberOnly ? CHOOSE_FOR_MEMBER : 'Debes seleccionar un rol para el empleado.',
  };
}
