/** The gym's branches, and what each of them charges. */
import { branches } from '@main/powersync/tables/gym.tables';
import { fieldsOf, readFields } from '../core/fields';
import { changeRow } from '../core/resources';
import type { Routes } from '../core/routes';
import { plainFamily } from './plain';

/**
 * Only the fee-config call reads these names; the plain field list below doesn't contain them, so
 * prices are changed through their own path.
 */
const feeFields = fieldsOf(
  branches,
  'inscriptionAmount annualMaintenanceAmount expirationWarningDays loyaltyGracePeriodDays cardCommissionRate ' +
    'visitPrice visitCreditsPerPurchase maintenanceCriticalDays maintenanceWarningDays maxOccupancy topupCommissionRate',
);

/**
 * The plain family supplies PATCH, POST and DELETE for /branches. The longer fee-config key is
 * distinct from them and replaces none.
 */
export const branchRoutes: Routes = {
  ...plainFamily({ path: '/branches', table: branches, fields: 'name address phone email schedule isActive' }),
  'PATCH /branches/:id/fee-config': (call) =>
    changeRow(call, branches, call.params.id!, readFields(call.body, feeFields)),
};
