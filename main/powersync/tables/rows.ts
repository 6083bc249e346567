/**
 * Rows of a declared table, read and written. The replica applies no default: a column that is newer than a row reads
 * NULL there, so that readers fill in the declared defaults, and writers write them.
 */

import type { ColumnDefinition, RecordOf, TableDefinition } from './define-table';

const properties = new Map<string, string>();

/** `ticket_logo_r2_key` gives `ticketLogoR2Key`. */
export function propertyOf(column: string): string {
  let property = properties.get(column);
  if (property === undefined) {
    property = column.replace(/_([a-z])/g, (_, letter: string) => letter.toUpperCase());
    properties.set(column, property);
  }
  return property;
}

/** The whole row as a record. JSON stays text; columns of other tables that a join brought along are left out. */
export function recordOf<T extends TableDefinition>(table: T, row: Readonly<Record<string, unknown>>): RecordOf<T> {
  const record: Record<string, unknown> = {};
  for (const column in table.columns) {
    const { kind, default: fallback, nullIsValue } = table.columns[column]!;
    const value = row[column] ?? (nullIsValue ? null : fallback) ?? null;
    record[propertyOf(column)] = kind === 'boolean' && value !== null ? Boolean(value) : value;
  }
  return record as RecordOf<T>;
}

/** How a local write stores the table's records, by property: what it leaves to the server, and what it converts. */
export function writeOptionsOf(table: TableDefinition) {
  const propertiesWhere = (matches: (column: ColumnDefinition) => boolean): ReadonlySet<string> =>
    new Set(
      Object.entries(table.columns)
        .filter(([, column]) => matches(column))
        .map(([name]) => propertyOf(name)),
    );
  return {
    serverOwnedColumns: propertiesWhere(({ serverOwned }) => serverOwned === true),
    jsonFields: propertiesWhere(({ format }) => format === 'json'),
    booleanFields: propertiesWhere(({ kind }) => kind === 'boolean'),
    formats: new Map(
      Object.entries(table.columns).flatMap(([name, { format }]) =>
        format && format !== 'day' ? [[propertyOf(name), format] as const] : [],
      ),
    ),
  };
}
