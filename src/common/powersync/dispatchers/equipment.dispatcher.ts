/** Equipment and the technicians who maintain it. */
import { equipment, maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(maintenanceProviders, '/maintenance-providers', {
    nullPassthroughKeysOnUpdate: ['company', 'email', 'specialty', 'notes'],
  }),
  createRestDispatcher(equipment, '/equipment', {
    nullPassthroughKeysOnUpdate: [
      'baseline_maintenance_at',
      'brand',
      'model',
      'serial_number',
      'location',
      'notes',
      'maintenance_interval_days',
      'photo_r2_key',
      'photo_mime_type',
    ],
  }),
];
