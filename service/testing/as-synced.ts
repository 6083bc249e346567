/** For tests that compare a row of the backend's database with the same row in a replica. */
import type { Row } from '../core/rows';
import { tablesByName } from '../core/tables';
import { sentValue } from '../sync/value-forms';

/** The row with its instants, times of day and JSON in the form that the stream sends by default. */
export function asSynced(tableName: string, row: Row): Row {
  const { columns } = tablesByName.get(tableName)!;
  return Object.fromEntries(
    Object.entries(row).map(([name, value]) => [name, columns[name]?.format ? sentValue(columns[name], value) : value]),
  );
}
