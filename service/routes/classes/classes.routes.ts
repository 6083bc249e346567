/** Class templates, their sessions and their instructors. */
import { classSessions, classTemplates, instructors } from '@main/powersync/tables/schedule.tables';
import { crudRoutes } from '../../core/crud-routes';

export default [
  ...crudRoutes({
    path: '/class-templates',
    table: classTemplates,
    fields:
      'branchId name type description instructorId difficulty duration location maxCapacity equipment frequency ' +
      'weekDays startDate endDate startTime endTime lastGeneratedDate classPrice classTaxRate status',
  }),
  ...crudRoutes({
    path: '/class-sessions',
    table: classSessions,
    fields: 'date startTime endTime maxCapacity notes substituteInstructorId branchId',
    updateOnly: true,
  }),
  ...crudRoutes({
    path: '/instructors',
    table: instructors,
    fields: 'branchId userId photo bio specialties certifications workingHours rating status',
  }),
];
