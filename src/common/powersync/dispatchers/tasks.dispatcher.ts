/** Recurring tasks of the staff, and their daily instances. */
import { taskInstances, taskTemplates } from '@main/powersync/tables/reception.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  // Days of the week mean nothing to a task of each month.
  createRestDispatcher(taskTemplates, '/task-templates', ['recurrence_type', 'recurrence_days']),
  createRestDispatcher(taskInstances, '/task-instances'),
];
