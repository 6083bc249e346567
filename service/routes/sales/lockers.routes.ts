/** Lockers and their rental prices. */
import { lockers } from '@main/powersync/tables/reception.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/lockers',
    table: lockers,
    fields:
      'branchId number size dailyRentalPrice weeklyRentalPrice monthlyRentalPrice yearlyRentalPrice ' +
      'reservedUntil reservedBy',
    createOnlyFields: 'status',
  }),
];
