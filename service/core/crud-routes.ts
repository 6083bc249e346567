/** POST, PATCH and DELETE for a table whose rows are only validated and stored. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { changeFields, fieldsOf, newRowFields, readFields, requireColumns } from './fields';
import { changeRow, createRow, deleteRow, requireOwn } from './resources';
import type { Right } from './rights';
import { route, type Call, type Route } from './routes';
import type { Row } from './rows';

interface CrudOptions {
  path: `/${string}`;
  table: TableDefinition;
  rights: Record<'create' | 'update' | 'delete', Right>;
  /** The properties that a body may carry, if they aren't what desks upload. */
  fields?: string;
  /** Returns the row to store, or throws to refuse it. */
  beforeCreate?: (call: Call, row: Row) => Row;
  /** Only for a row that wasn't there yet. */
  afterCreate?: (call: Call, id: string) => void;
  /** Returns the changes to store, or throws to refuse them. */
  beforeUpdate?: (call: Call, changes: Row, current: Row) => Row;
  /** Throws to refuse the deletion of a row that is still needed. */
  beforeDelete?: (call: Call, id: string) => void;
  /** In place of marking the row as deleted. */
  remove?: typeof deleteRow;
}

/** A `beforeCreate` that writes the caller's id into a column. */
export const setCallerAs =
  (column: string) =>
  ({ session }: Call, row: Row) => ({ ...row, [column]: session.userId });

export function crudRoutes(options: CrudOptions): Route[] {
  const { path, table, rights, fields, beforeCreate, afterCreate, beforeUpdate, beforeDelete } = options;
  const changeable = fields ? fieldsOf(table, fields) : changeFields(table);
  const initial = fields ? fieldsOf(table, `id ${fields}`) : newRowFields(table);
  return [
    route(`POST ${path}`, rights.create, (call) => {
      const row = readFields(call.body, initial);
      requireColumns(row, initial);
      const { record, isNew } = createRow(call, table, beforeCreate?.(call, row) ?? row);
      if (isNew) afterCreate?.(call, String(record.id));
      return record;
    }),
    route(`PATCH ${path}/:id`, rights.update, (call) => {
      const changes = readFields(call.body, changeable);
      const current = requireOwn(call, table, call.params.id!);
      return changeRow(call, table, current.id, beforeUpdate?.(call, changes, current) ?? changes);
    }),
    route(`DELETE ${path}/:id`, rights.delete, (call) => {
      beforeDelete?.(call, call.params.id!);
      return (options.remove ?? deleteRow)(call, table, call.params.id!);
    }),
  ];
}
