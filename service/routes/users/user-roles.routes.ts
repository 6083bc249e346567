/** The roles that a user holds. Nobody gives more than they hold, or takes roles from somebody who holds more. */
import { z } from 'zod';
import { userRoles, users } from '@main/powersync/tables/users.tables';
import { refreshCashPayable } from '../../books/payroll';
import { readBody } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { type Call, route } from '../../core/routes';
import { requireHoldsRole } from '../roles/role-limits';
import { requireNoMoreRights } from './change-person';

/**
 * The primary role comes first, then the others in the order they were given. A link to a deleted
 * role isn't returned, so PATCH, which works from this list, leaves such a link as it is.
 */
const heldRoles = ({ store }: Call, userId: string) =>
  store.all<{ id: string; roleId: string; is_primary: number; name: string }>(
    `SELECT ur.id, ur.role_id AS roleId, ur.is_primary, r.name FROM user_roles ur JOIN "ROLES" r ON r.id = ur.role_id
     WHERE ur.user_id = ? AND ur.deleted_at IS NULL AND r.deleted_at IS NULL ORDER BY ur.is_primary DESC, ur.created_at`,
    userId,
  );

const assignmentsOf = (call: Call, userId: string) =>
  heldRoles(call, userId).map(({ roleId, is_primary, name }) => ({ roleId, isPrimary: is_primary === 1, name }));

/**
 * An empty list fails, so this route can't leave a person without a role. A repeated id passes
 * here and is merged by the Set in PATCH.
 */
const updateSchema = z
  .strictObject({ roleIds: z.array(z.string()).min(1), primaryRoleId: z.string() })
  .refine(({ roleIds, primaryRoleId }) => roleIds.includes(primaryRoleId), 'primaryRoleId must be one of roleIds');

export default [
  route('GET /users/:id/roles', 'employees:read', (call) =>
    assignmentsOf(call, requireOwn(call, users, call.params.id!).id),
  ),

  route('PATCH /users/:id/roles', 'users.detail.roles', (call) => {
    const { store, session, clock } = call;
    const { roleIds, primaryRoleId } = readBody(call.body, updateSchema);
    const { id: user_id } = requireOwn(call, users, call.params.id!);
    requireNoMoreRights(call, user_id);
    // Starts as the wanted roles and loses each one already held, so what is left must be
    // inserted. Holding A and B and asking for B and C marks A deleted, keeps B and inserts C.
    const added = new Set(roleIds);
    for (const { id, roleId, is_primary } of heldRoles(call, user_id)) {
      const isPrimary = roleId === primaryRoleId;
      // delete() is false for a role not asked for, and also for a second link to a role already
      // struck off, so duplicate links go too.
      if (!added.delete(roleId)) store.update(userRoles, id, { deleted_at: clock.iso() });
      else if (isPrimary !== Boolean(is_primary)) store.update(userRoles, id, { is_primary: isPrimary });
    }
    for (const role_id of added) {
      // Old links are already marked deleted here, so a refusal relies on the call's writes being
      // undone; the tests expect the old role still held after a 403.
      requireHoldsRole(call, role_id);
      store.insert(userRoles, { user_id, role_id, gym_id: session.gymId, is_primary: role_id === primaryRoleId });
    }
    // Whoever may pay wages isn't paid by reception.
    refreshCashPayable(call, { user_id });
    return assignmentsOf(call, user_id);
  }),
];
