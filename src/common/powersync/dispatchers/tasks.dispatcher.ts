/** Recurring tasks of the staff, and their daily instances. */
import { taskInstances, taskTemplates } from '@main/powersync/tables/reception.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(taskTemplates, '/task-templates', {
    nullPassthroughKeysOnUpdate: ['description', 'recurrence_days', 'end_date', 'assigned_user_id', 'assigned_role_id'],
  }),
  createRestDispatcher(taskInstances, '/task-instances', {
    nullPassthroughKeysOnUpdate: ['completed_at', 'completed_by_user_id', 'completion_notes', 'description'],
  }),
];
