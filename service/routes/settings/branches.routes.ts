/** The gym's branches, and what each of them charges. */
import { branches } from '@main/powersync/tables/gym.tables';
import { crudRoutes } from '../../core/crud-routes';
import { fieldsOf, readFields } from '../../core/fields';
import { changeRow } from '../../core/resources';
import { route } from '../../core/routes';

const feeFields = fieldsOf(
  branches,
  'inscriptionAmount annualMaintenanceAmount expirationWarningDays loyaltyGracePeriodDays cardCommissionRate ' +
    'visitPrice visitCreditsPerPurchase maintenanceCriticalDays maintenanceWarningDays maxOccupancy topupCommissionRate',
);

export default [
  ...crudRoutes({ path: '/branches', table: branches, fields: 'name address phone email schedule isActive' }),
  route('PATCH /branches/:id/fee-config', (call) =>
    changeRow(call, branches, call.params.id!, readFields(call.body, feeFields)),
  ),
];
