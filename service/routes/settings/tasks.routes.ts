/** Recurring tasks of the staff, and their daily instances. */
import { taskInstances, taskTemplates } from '@main/powersync/tables/reception.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/task-templates',
    table: taskTemplates,
    fields:
      'title description priority color recurrenceType recurrenceDays assignmentType assignedUserId assignedRoleId ' +
      'startDate endDate isActive',
  }),
  ...crudRoutes({
    path: '/task-instances',
    table: taskInstances,
    fields:
      'templateId title description priority color scheduledDate assignedUserId status completedAt completedByUserId ' +
      'completionNotes',
  }),
];
