/** Class templates and their instructors. */
import { classTemplates, instructors } from '@main/powersync/tables/schedule.tables';
import { createRestDispatcher } from '../base.dispatcher';

/**
 * Templates and instructors upload by separate routes, and neither passes options beyond table and
 * route.
 */
export default [
  createRestDispatcher(classTemplates, '/class-templates'),
  createRestDispatcher(instructors, '/instructors'),
];
