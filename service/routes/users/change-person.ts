/** Changes of a user's account. Nobody locks out a user who may do more than they do. */
import { NOTED_LEGACY_PAIRS } from '@/common/access/legacy-permissions';
import { users } from '@main/powersync/tables/users.tables';
import { Refusal } from '../../core/errors';
import { changeRow, findOwn, requireOwn } from '../../core/resources';
import { accessOf } from '../../core/rights';
import type { Call } from '../../core/routes';
import type { Row } from '../../core/rows';

const SIGN_IN_COLUMNS = ['email', 'is_active'];

/** Refuses with 403 if that user holds a right that the caller lacks. */
export function requireNoMoreRights(call: Call, userId: string): void {
  const [own, theirs] = [call.access, accessOf(call.store, userId)];
  const holdsMore =
    theirs.isSuperAdmin || [...theirs.pairs].some((pair) => !own.pairs.has(pair) && !NOTED_LEGACY_PAIRS.has(pair));
  if (findOwn(call, users, userId) && holdsMore && !own.isSuperAdmin)
    throw new Refusal(403, 'No puedes cambiar el acceso de alguien que tiene permisos que tú no tienes.', {
      code: 'FORBIDDEN',
    });
}

export function changePerson(call: Call, id: string, changes: Row) {
  const current = requireOwn(call, users, id);
  if (SIGN_IN_COLUMNS.some((column) => column in changes && changes[column] !== current[column]))
    requireNoMoreRights(call, id);
  return changeRow(call, users, id, changes);
}
