/** Membership plans, and the classes and appointments that each includes. */
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import { startLateMemberships } from '../../books/settlement';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { gymDay } from '../../core/gym-days';
import type { Call } from '../../core/routes';

/** A frozen period counts whatever its dates, and an imported member may hold a plan without any period. */
function refusePlanInUse(call: Call, id: string): void {
  const today = gymDay(call);
  // A period that ends today still counts, as the comparison includes the day itself. An active
  // one that ended yesterday does not, nor does a cancelled one whatever its date. The id and
  // today are passed twice, once for each half of the union, in the order of the question marks.
  const held = call.store.get(
    `SELECT 1 FROM "MEMBERSHIP_HISTORY" WHERE membership_id = ? AND deleted_at IS NULL
       AND (status = 'FROZEN' OR (status IN ('ACTIVE', 'PENDING', 'SUSPENDED') AND expiration_date >= ?))
     UNION ALL
     SELECT 1 FROM members WHERE current_membership_id = ? AND deleted_at IS NULL AND membership_expiration_date >= ?`,
    id,
    today,
    id,
    today,
  );
  if (held) throw new Refusal(409, 'Hay socios con este plan: desactívalo en vez de borrarlo', { code: 'PLAN_EN_USO' });
}

/**
 * The classes and appointments of a plan ask for the same rights as the plan, so whoever may edit
 * one can edit all of it. Only plans have the check before deletion, and only a new plan calls
 * startLateMemberships.
 */
export default [
  ...crudRoutes({
    path: '/memberships',
    table: memberships,
    rights: { create: 'membership_plans:create', update: 'membership_plans:update', delete: 'membership_plans:delete' },
    beforeDelete: refusePlanInUse,
    afterCreate: startLateMemberships,
  }),
  ...crudRoutes({
    path: '/membership-class-access',
    table: membershipClassAccess,
    rights: { create: 'membership_plans:create', update: 'membership_plans:update', delete: 'membership_plans:delete' },
  }),
  ...crudRoutes({
    path: '/membership-appointment-access',
    table: membershipAppointmentAccess,
    rights: { create: 'membership_plans:create', update: 'membership_plans:update', delete: 'membership_plans:delete' },
  }),
];
