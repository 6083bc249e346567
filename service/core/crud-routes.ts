/** POST, PATCH and DELETE for a table whose rows are only validated and stored. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { fieldsOf, readFields, requireColumns } from './fields';
import { changeRow, createRow, deleteRow } from './resources';
import { route, type Call, type Route } from './routes';
import type { Row } from './rows';

interface CrudOptions {
  path: `/${string}`;
  table: TableDefinition;
  /** The properties that a body may carry. */
  fields: string;
  /** Further properties that only a POST may carry. */
  createOnlyFields?: string;
  /** The server creates and deletes these rows; a desk only updates them. */
  updateOnly?: true;
  /** Columns that the server fills in a new row. */
  serverFields?: (call: Call) => Row;
  /** Throws to refuse the deletion of a row that is still needed. */
  beforeDelete?: (call: Call, id: string) => void;
}

/** For `serverFields`: the caller's id goes into this column. */
export const byCaller =
  (column: string) =>
  ({ session }: Call) => ({ [column]: session.userId });

export function crudRoutes(options: CrudOptions): Route[] {
  const { path, table, fields, createOnlyFields, updateOnly, serverFields, beforeDelete } = options;
  const changeable = fieldsOf(table, fields);
  const initial = fieldsOf(table, ['id', fields, createOnlyFields].filter(Boolean).join(' '));
  const update = route(`PATCH ${path}/:id`, (call) =>
    changeRow(call, table, call.params.id!, readFields(call.body, changeable)),
  );
  if (updateOnly) return [update];
  return [
    update,
    route(`POST ${path}`, (call) => {
      const row = readFields(call.body, initial);
      requireColumns(row, initial);
      return createRow(call, table, { ...serverFields?.(call), ...row }).record;
    }),
    route(`DELETE ${path}/:id`, (call) => {
      beforeDelete?.(call, call.params.id!);
      return deleteRow(call, table, call.params.id!);
    }),
  ];
}
