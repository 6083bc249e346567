/**
 * The vocabulary in which the replica's tables are declared: plain data, free of Node and of the browser.
 * The sync client, the interface, the gym's service and the demo data all read the same declarations.
 */

export type ColumnKind = 'text' | 'integer' | 'boolean' | 'real';
export type OnDelete = 'cascade' | 'set null' | 'restrict';
export type GeneratedDefault = 'uuid' | 'now';

export interface ColumnOptions {
  notNull?: boolean;
  default?: string | number | boolean;
  generated?: GeneratedDefault;
  maxLength?: number;
  /** Allowed values, in declared order. The replica accepts any text: a reader keeps an unknown value. */
  values?: readonly string[];
  unique?: boolean;
  references?: { table: string; onDelete?: OnDelete };
  /** Computed by the server: a local write never sets it. */
  serverOwned?: boolean;
}

export interface ColumnDefinition extends ColumnOptions {
  kind: ColumnKind;
}

type Column<K extends ColumnKind, O extends ColumnOptions> = { readonly kind: K } & Readonly<O>;

export function text<const O extends ColumnOptions>(options?: O): Column<'text', O> {
  return { kind: 'text', ...(options as O) };
}

export function integer<const O extends ColumnOptions>(options?: O): Column<'integer', O> {
  return { kind: 'integer', ...(options as O) };
}

export function boolean<const O extends ColumnOptions>(options?: O): Column<'boolean', O> {
  return { kind: 'boolean', ...(options as O) };
}

export function real<const O extends ColumnOptions>(options?: O): Column<'real', O> {
  return { kind: 'real', ...(options as O) };
}

/** An id that whoever creates the row makes: a new UUID. */
export const generatedId = text({ notNull: true, generated: 'uuid' });

/** An id taken over from another table's row. */
export const borrowedId = text({ notNull: true });

export interface IndexDefinition {
  name: string;
  columns: readonly string[];
  /** `unique`: the server keeps the rows unique, the replica only gets a plain index. `constraint`: no index at all. */
  kind?: 'unique' | 'constraint';
  /** SQL condition of a partial index; it doesn't reach the replica. */
  where?: string;
}

export type RelationDefinition =
  | { kind: 'one'; table: string; columns: readonly string[]; references: readonly string[] }
  | { kind: 'many'; table: string };

export function one(table: string, column: string, reference = 'id'): RelationDefinition {
  return { kind: 'one', table, columns: [column], references: [reference] };
}

export function many(table: string): RelationDefinition {
  return { kind: 'many', table };
}

/** Who writes a table's rows: this computer (uploaded later), the server alone, or this computer for itself. */
export type TableWriter = 'desk' | 'server' | 'local';

export interface TableDefinition {
  name: string;
  writtenBy: TableWriter;
  columns: Readonly<Record<string, ColumnDefinition>>;
  indexes: readonly IndexDefinition[];
  /** Named links between tables; undefined where the table declares none. */
  relations?: Readonly<Record<string, RelationDefinition>>;
}

const timestampColumns = {
  created_at: text({ notNull: true, generated: 'now' }),
  updated_at: text({ notNull: true, generated: 'now' }),
  deleted_at: text(),
} as const;

const syncFlagColumn = { is_synced: boolean({ default: false }) } as const;

type TimestampColumns = typeof timestampColumns;
type SyncFlagColumn = typeof syncFlagColumn;

interface TableInput<Name extends string, Columns> {
  name: Name;
  writtenBy: TableWriter;
  /** The table's own columns, `id` first; the standard ones are added behind them. */
  columns: Columns;
  indexes?: readonly IndexDefinition[];
  relations?: Readonly<Record<string, RelationDefinition>>;
}

/** A table whose rows carry the sync flag and the timestamps. */
export function syncedTable<const Name extends string, const Columns extends Record<string, ColumnDefinition>>(
  input: TableInput<Name, Columns>,
) {
  return {
    ...input,
    indexes: input.indexes ?? [],
    columns: { ...input.columns, ...syncFlagColumn, ...timestampColumns } as Columns &
      SyncFlagColumn &
      TimestampColumns,
  };
}

/** A table whose rows are never edited here, so that they carry the timestamps alone. */
export function stampedTable<const Name extends string, const Columns extends Record<string, ColumnDefinition>>(
  input: TableInput<Name, Columns>,
) {
  return {
    ...input,
    indexes: input.indexes ?? [],
    columns: { ...input.columns, ...timestampColumns } as Columns & TimestampColumns,
  };
}

/** A table with exactly the columns given. */
export function bareTable<const Name extends string, const Columns extends Record<string, ColumnDefinition>>(
  input: TableInput<Name, Columns>,
) {
  return { ...input, indexes: input.indexes ?? [] };
}

type ValueOf<C> = C extends { values: readonly (infer V extends string)[] }
  ? V
  : C extends { kind: 'text' }
    ? string
    : number;

type BooleanOr<C, Otherwise> = C extends { kind: 'boolean' } ? boolean : Otherwise;

type CamelCase<S extends string> = S extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : S;

/** A row as SQL gives it: any column but `id` may read NULL, because older synced rows lack newer columns. */
export type RowOf<T extends { columns: object }> = {
  [C in keyof T['columns'] & string]: C extends 'id' ? string : ValueOf<T['columns'][C]> | null;
};

/** A row as features pass it around: camelCase properties, booleans as booleans. */
export type RecordOf<T extends { columns: object }> = {
  [C in keyof T['columns'] & string as CamelCase<C>]: C extends 'id'
    ? string
    : BooleanOr<T['columns'][C], ValueOf<T['columns'][C]>> | null;
};
