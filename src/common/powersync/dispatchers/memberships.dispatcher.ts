/** Membership plans, and the classes and appointments that each includes. */
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(memberships, '/memberships', { nullPassthroughKeysOnUpdate: ['description'] }),
  // Without a limit, access is unlimited.
  createRestDispatcher(membershipClassAccess, '/membership-class-access', {
    nullPassthroughKeysOnUpdate: ['monthly_limit'],
  }),
  createRestDispatcher(membershipAppointmentAccess, '/membership-appointment-access', {
    nullPassthroughKeysOnUpdate: ['monthly_limit'],
  }),
];
