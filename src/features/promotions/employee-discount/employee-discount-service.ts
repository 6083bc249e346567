/** The requests that change the staff's discount. */
import { pathOf } from '@/common/rest/api-client';
import { restCall } from '@/common/server/rest-calls';
import { createApiClient } from '@/common/session/session';
import type { EmployeeDiscountBody } from './employee-discount-form';

/**
 * The paths below are relative to this base; the upsert posts to the base itself.
 */
const client = createApiClient('/employee-discount-config');
const PLANS = '/eligible-memberships';

/**
 * Settings and plans travel separately: the settings body leaves out the membership ids, so a
 * changed plan list needs its own call with the full list of chosen ids.
 */
export const employeeDiscountService = {
  upsert: (body: EmployeeDiscountBody) =>
    restCall(client, 'post', '', body, 'Failed to upsert employee discount config'),
  setEligibleMemberships: (membershipIds: readonly string[]) =>
    restCall(client, 'post', PLANS, { membershipIds }, 'Failed to set eligible memberships'),
  removeEligibleMembership: (id: string) =>
    restCall(client, 'delete', PLANS + pathOf(id), undefined, 'Failed to remove eligible membership'),
};
