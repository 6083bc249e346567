/** The rows that a test puts into its replica, typed from the table declarations. */
import type { SqlRow, SqlValue } from '@main/bridge/types/db.types';
import type { ColumnDefinition, TableDefinition, UnknownCode } from '@main/powersync/tables/define-table';
import { gymDocuments } from '@main/powersync/tables/gym.tables';
import * as replicaOnlyTables from '@main/powersync/tables/replica-only.tables';
import { replicaTables } from '@main/powersync/tables/replica-tables';

export const TEST_TABLES = { ...replicaTables, ...replicaOnlyTables, gymDocuments };

/** The name of a table's declaration, such as `cashRegisterSessions`. */
export type TestTable = keyof typeof TEST_TABLES;

type ValueOf<Column> = Column extends { values: readonly (infer Value)[] }
  ? Value | UnknownCode
  : Column extends { kind: 'text' }
    ? string | object
    : Column extends { kind: 'boolean' }
      ? boolean | 0 | 1
      : number;

type ColumnsOf<Table extends TestTable> = (typeof TEST_TABLES)[Table]['columns'];

/** Any of the table's columns. An object or a list is stored as JSON. */
export type TestRow<Table extends TestTable> = {
  -readonly [Column in keyof ColumnsOf<Table>]?: ValueOf<ColumnsOf<Table>[Column]> | null;
};

export type TestRows = { [Table in TestTable]?: readonly TestRow<Table>[] };

export const TEST_GYM_ID = 'g1';
export const TEST_BRANCH_ID = 'b1';

function storedValue(value: unknown): SqlValue {
  if (typeof value === 'boolean') return Number(value);
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : (value as SqlValue);
}

export const storedRow = (row: object): SqlRow =>
  Object.fromEntries(
    Object.entries(row).flatMap(([column, value]) => (value === undefined ? [] : [[column, storedValue(value)]])),
  );

function defaultValue(name: string, column: ColumnDefinition): unknown {
  if (name === 'gym_id') return TEST_GYM_ID;
  if (name === 'is_synced') return true;
  if (column.default !== undefined) return column.default;
  if (name === 'id') return crypto.randomUUID();
  if (!column.notNull || column.references) return null;
  if (column.kind !== 'text') return 0;
  if (column.format === 'instant') return new Date().toISOString();
  return column.format ? null : (column.values?.[0] ?? '');
}

/** A row of the test's gym as the server would have sent it: declared defaults, and something in required columns. */
export const defaultRow = ({ columns }: TableDefinition): SqlRow =>
  storedRow(Object.fromEntries(Object.entries(columns).map(([name, column]) => [name, defaultValue(name, column)])));
