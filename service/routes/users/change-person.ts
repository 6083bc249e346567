/** Changes of a user's account. Nobody locks out a user who may do more than they do. */
import { EMAIL_NEEDED, NEEDS_EMAIL_SQL } from '@/common/rules/people/staff-email';
import { actorCoversRole } from '@/common/rules/roles/give-rule';
import { users } from '@main/powersync/tables/users.tables';
import { refreshCashPayable } from '../../books/payroll';
import { Refusal } from '../../core/errors';
import { changeRow, findOwn, requireOwn } from '../../core/resources';
import { accessOf } from '../../core/rights';
import type { Call } from '../../core/routes';
import type { Row } from '../../core/rows';
import { staffRolesOf } from '../../core/staff-roles';
import { holdingsOfUser } from '../roles/role-limits';

const SIGN_IN_COLUMNS = ['email', 'is_active', 'branch_id'];

/** Refuses with 403 if that user holds a right that the caller lacks. Pairs alone don't tell: many actions share one. */
export function requireNoMoreRights(call: Call, userId: string): void {
  const [own, theirs] = [call.access, accessOf(call.store, userId)];
  const holdsMore = theirs.isSuperAdmin || !actorCoversRole(holdingsOfUser(own), holdingsOfUser(theirs));
  if (findOwn(call, users, userId) && holdsMore && !own.isSuperAdmin)
    throw new Refusal(403, 'No puedes cambiar el acceso de alguien que tiene permisos que tú no tienes.', {
      code: 'FORBIDDEN',
    });
}

const ADMIN_ROLES = ['gym_admin', 'super_admin'];

/** For changes of an employment: whoever manages the staff needn't hold a cashier's rights, but does an administrator's. */
export function requireMayManage(call: Call, userId: string | null): void {
  if (userId && staffRolesOf(call.store, userId).some(({ key }) => ADMIN_ROLES.includes(key)))
    requireNoMoreRights(call, userId);
}

/** Sign-in ignores case, so a second spelling of an address would hide the account that has it. */
export function requireFreeEmail({ store }: Call, email: string, ownId = ''): void {
  if (store.get('SELECT 1 FROM "USERS" WHERE lower(email) = lower(?) AND id <> ?', email, ownId))
    throw new Refusal(409, 'Ese correo ya pertenece a otra persona.', { code: 'DUPLICATE_ENTRY' });
}

export function changePerson(call: Call, id: string, changes: Row) {
  const current = requireOwn(call, users, id);
  if (SIGN_IN_COLUMNS.some((column) => column in changes && changes[column] !== current[column]))
    requireNoMoreRights(call, id);
  if (typeof changes.email === 'string' && changes.email !== current.email) requireFreeEmail(call, changes.email, id);
  const isEmptied = 'email' in changes && !changes.email && current.email;
  if (isEmptied && call.store.get(`SELECT 1 FROM "USERS" u WHERE u.id = ? AND ${NEEDS_EMAIL_SQL}`, id))
    throw new Refusal(400, EMAIL_NEEDED);
  const record = changeRow(call, users, id, changes);
  refreshCashPayable(call, { user_id: id });
  return record;
}
