/** Changes of single class sessions, and the instructors. */
import { INSTRUCTOR_ROLES } from '@/common/rules/people/staff-roles';
import { classSessions, instructors } from '@main/powersync/tables/schedule.tables';
import { crudRoutes } from '../../core/crud-routes';
import { Refusal } from '../../core/errors';
import { changeFields, readFields } from '../../core/fields';
import { changeRow } from '../../core/resources';
import { route, type Call } from '../../core/routes';
import type { Row } from '../../core/rows';
import { giveDefaultRole } from '../roles/default-role';

const sessionFields = changeFields(classSessions);

/**
 * Runs before an instructor is stored and hands back the row to store. Both the refusal of a
 * duplicate and the default role belong to this step.
 */
function asNewInstructor(call: Call, row: Row): Row {
  const { store } = call;
  // An id that is already known is a repeated request. Without this exit the next query could find
  // that very instructor and refuse it as a duplicate.
  if (store.find(instructors, String(row.id))) return row;
  // Deleted instructors do not count, so a person can be added again later under a new id.
  const other = store.get('SELECT 1 FROM "INSTRUCTORS" WHERE user_id = ? AND deleted_at IS NULL', row.user_id!);
  if (other) throw new Refusal(409, 'Esta persona ya es instructor de este gimnasio.', { code: 'DUPLICATE_ENTRY' });
  giveDefaultRole(call, String(row.user_id), INSTRUCTOR_ROLES);
  return row;
}

/**
 * Only classes that are not deleted hold an instructor back. Their names go into the message, in
 * order, so the reader knows which ones to reassign or delete first.
 */
function requireNoClasses({ store }: Call, id: string): void {
  const classes = store.all<{ name: string }>(
    'SELECT name FROM "CLASS_TEMPLATES" WHERE instructor_id = ? AND deleted_at IS NULL ORDER BY name',
    id,
  );
  if (classes.length > 0)
    throw new Refusal(409, `Todavía da estas clases: ${classes.map(({ name }) => name).join(', ')}.`, {
      code: 'INSTRUCTOR_HAS_CLASSES',
    });
}

export default [
  route('PATCH /class-sessions/:id', 'classes:update', (call) =>
    changeRow(call, classSessions, call.params.id!, readFields(call.body, sessionFields)),
  ),
  ...crudRoutes({
    path: '/instructors',
    table: instructors,
    rights: { create: 'classes:create', update: 'classes:update', delete: 'classes:delete' },
    beforeCreate: asNewInstructor,
    beforeDelete: requireNoClasses,
  }),
];
