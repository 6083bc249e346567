/** Membership plans, and the classes and appointments that each includes. */
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { gymDay } from '../../core/gym-days';
import type { Call } from '../../core/routes';

function refusePlanInUse(call: Call, id: string): void {
  const held = call.store.get(
    `SELECT 1 FROM "MEMBERSHIP_HISTORY"
     WHERE membership_id = ? AND status IN ('ACTIVE', 'FROZEN') AND expiration_date >= ? AND deleted_at IS NULL`,
    id,
    gymDay(call),
  );
  if (held) throw new Refusal(409, 'Hay socios con este plan: desactívalo en vez de borrarlo', { code: 'PLAN_EN_USO' });
}

export default [
  ...crudRoutes({
    path: '/memberships',
    table: memberships,
    rights: { create: 'membership_plans:create', update: 'membership_plans:update', delete: 'membership_plans:delete' },
    fields: 'name description price durationDays hasClassAccess hasTrainerAccess hasMobileAppAccess isActive',
    beforeDelete: refusePlanInUse,
  }),
  ...crudRoutes({
    path: '/membership-class-access',
    table: membershipClassAccess,
    rights: { create: 'membership_plans:create', update: 'membership_plans:update', delete: 'membership_plans:delete' },
    fields: 'membershipId classType monthlyLimit',
  }),
  ...crudRoutes({
    path: '/membership-appointment-access',
    table: membershipAppointmentAccess,
    rights: { create: 'membership_plans:create', update: 'membership_plans:update', delete: 'membership_plans:delete' },
    fields: 'membershipId specialtyType monthlyLimit',
  }),
];
