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

// Access keys, not pairs: whoever edits the calendar or the tasks holds the same "settings" pairs.
export default [
  ...crudRoutes({
    path: '/branches',
    table: branches,
    rights: {
      create: 'settings.branches.create',
      update: 'settings.branches.edit',
      delete: 'settings.branches.delete',
    },
    fields: 'name address phone email schedule isActive',
  }),
  route('PATCH /branches/:id/fee-config', 'settings.branch_config.save', (call) =>
    changeRow(call, branches, call.params.id!, readFields(call.body, feeFields)),
  ),
];
