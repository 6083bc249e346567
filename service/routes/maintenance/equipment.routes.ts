/** Equipment and the technicians who maintain it. */
import { equipment, maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/maintenance-providers',
    table: maintenanceProviders,
    rights: { create: 'maintenance:create', update: 'maintenance:update', delete: 'maintenance:delete' },
    fields: 'name company phone email specialty notes isActive',
  }),
  ...crudRoutes({
    path: '/equipment',
    table: equipment,
    rights: { create: 'maintenance:create', update: 'maintenance:update', delete: 'maintenance:delete' },
    fields:
      'branchId name category brand model serialNumber location maintenanceIntervalDays baselineMaintenanceAt ' +
      'photoR2Key photoMimeType status notes isActive',
  }),
];
