/** The backend's tables: the replica's, except local-only tables and those that the sync service derives. */
import type { ColumnDefinition, TableDefinition } from '@main/powersync/tables/define-table';
import { purchaseOrderPayments, saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { allTables } from '@main/powersync/tables/replica-schema';

const excerpts = new Set<string>([salesPublic.name, saleDetailsPublic.name, purchaseOrderPayments.name]);

export const serviceTables: readonly TableDefinition[] = allTables.filter(
  ({ name, writtenBy }) => writtenBy !== 'local' && !excerpts.has(name),
);

export const tablesByName: ReadonlyMap<string, TableDefinition> = new Map(
  serviceTables.map((table) => [table.name, table]),
);

type Columns = readonly (readonly [name: string, definition: ColumnDefinition])[];

const columnsOfServer = new Map<TableDefinition, Columns>();

/** The columns that the server has: all except those that only the desk knows, and the desk's sync flag. */
export function serverColumns(table: TableDefinition): Columns {
  let columns = columnsOfServer.get(table);
  if (!columns) {
    columns = Object.entries(table.columns).filter(([name, { deskOnly }]) => !deskOnly && name !== 'is_synced');
    columnsOfServer.set(table, columns);
  }
  return columns;
}
