/** Class templates and their instructors. */
import { classTemplates, instructors } from '@main/powersync/tables/schedule.tables';
import { createRestDispatcher } from '../base.dispatcher';

export default [
  createRestDispatcher(classTemplates, '/class-templates', { jsonKeys: ['equipment', 'week_days'] }),
  createRestDispatcher(instructors, '/instructors', {
    jsonKeys: ['specialties', 'certifications', 'working_hours'],
    nullPassthroughKeysOnUpdate: ['bio', 'certifications'],
  }),
];
