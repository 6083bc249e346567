/** Recurring tasks of the staff, and their daily instances. */
import { taskInstances, taskTemplates } from '@main/powersync/tables/reception.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/task-templates',
    table: taskTemplates,
    rights: { create: 'settings:create', update: 'settings:update', delete: 'settings:delete' },
  }),
  ...crudRoutes({
    path: '/task-instances',
    table: taskInstances,
    // Each desk generates its user's tasks of the day, and that user completes them.
    rights: { create: 'any-staff', update: 'any-staff', delete: 'settings:delete' },
  }),
];
