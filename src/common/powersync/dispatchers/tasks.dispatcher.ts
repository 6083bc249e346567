/** Recurring tasks of the staff, and their daily instances. */
import { taskInstances, taskTemplates } from '@main/powersync/tables/reception.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(taskTemplates, '/task-templates'),
  createRestDispatcher(taskInstances, '/task-instances'),
];
