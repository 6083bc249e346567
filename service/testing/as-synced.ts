/** For tests that compare a row of the backend's database with the same row in a replica. */
import type { Row } from '../core/rows';
import { tablesByName } from '../core/tables';
import { type InstantForm, rowInForm, sentValue } from '../sync/value-forms';

/** The row with its instants, times of day and JSON as the stream sends them. */
export function asSynced(form: InstantForm, tableName: string, row: Row): Row {
  const { columns } = tablesByName.get(tableName)!;
  const sent = Object.entries(row).map(([name, value]) => [
    name,
    columns[name]?.format ? sentValue(columns[name], value) : value,
  ]);
  return JSON.parse(rowInForm(form, tableName, JSON.stringify(Object.fromEntries(sent)))) as Row;
}
