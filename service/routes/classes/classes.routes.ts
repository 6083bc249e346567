/** Class templates, their sessions and their instructors. */
import { classSessions, classTemplates, instructors } from '@main/powersync/tables/schedule.tables';
import { crudRoutes } from '../../core/crud-routes';
import { fieldsOf, readFields } from '../../core/fields';
import { changeRow } from '../../core/resources';
import { route } from '../../core/routes';

const sessionFields = fieldsOf(
  classSessions,
  'date startTime endTime maxCapacity notes substituteInstructorId branchId',
);

export default [
  ...crudRoutes({
    path: '/class-templates',
    table: classTemplates,
    rights: { create: 'classes:create', update: 'classes:update', delete: 'classes:delete' },
    fields:
      'branchId name type description instructorId difficulty duration location maxCapacity equipment frequency ' +
      'weekDays startDate endDate startTime endTime lastGeneratedDate classPrice classTaxRate status',
  }),
  route('PATCH /class-sessions/:id', 'classes:update', (call) =>
    changeRow(call, classSessions, call.params.id!, readFields(call.body, sessionFields)),
  ),
  ...crudRoutes({
    path: '/instructors',
    table: instructors,
    rights: { create: 'classes:create', update: 'classes:update', delete: 'classes:delete' },
    fields: 'branchId userId photo bio specialties certifications workingHours rating status',
  }),
];
