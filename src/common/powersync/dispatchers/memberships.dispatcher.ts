/** Membership plans, and the classes and appointments that each includes. */
import { membershipAppointmentAccess, membershipClassAccess, memberships } from '@main/powersync/tables/members.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(memberships, '/memberships'),
  createRestDispatcher(membershipClassAccess, '/membership-class-access'),
  createRestDispatcher(membershipAppointmentAccess, '/membership-appointment-access'),
];
