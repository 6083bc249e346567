/** Equipment and the technicians who maintain it. */
import { equipment, maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(maintenanceProviders, '/maintenance-providers'),
  createRestDispatcher(equipment, '/equipment'),
];
