/**
 * The vocabulary in which the replica's tables are declared: plain data, free of Node and of the browser.
 * The sync client, the interface, the gym's service and the demo data all read the same declarations.
 */

export type ColumnKind = 'text' | 'integer' | 'boolean' | 'real';

/** What a text column holds. `day or instant`: a day that may carry a time, so compare its first 10 characters. */
export type TextFormat = 'instant' | 'day' | 'day or instant' | 'time of day' | 'json';

/** `no action`: the reference states no rule of its own. */
export type OnDelete = 'cascade' | 'set null' | 'restrict' | 'no action';

export interface ColumnOptions {
  notNull?: boolean;
  /** What a new row holds without a value, and what a reader takes where an older row reads NULL. */
  default?: string | number | boolean;
  /** NULL says something of its own, so that a reader never takes the default for it. */
  nullIsValue?: boolean;
  generated?: 'uuid' | 'now';
  maxLength?: number;
  /** Allowed values, in declared order. The replica accepts any text: a reader keeps an unknown value. */
  values?: readonly string[];
  unique?: boolean;
  /**
   * The server decides the value and no upload carries it. A local write leaves the column out, or, where it is
   * `provisional`, puts a value there that holds until the server's row arrives.
   */
  serverOwned?: true | 'provisional';
  /** Known to this computer alone: the server has no such column. */
  deskOnly?: boolean;
  /** When it is uploaded, if not with every change: with a new row alone, or never, as something else tells the server. */
  uploaded?: 'when new' | 'never';
  /** An edit may empty it: its null is uploaded. Where any other column is emptied, the server's value comes back. */
  clearable?: true;
  /** JSON that the API takes as text; all other JSON is sent parsed. */
  sentAsText?: true;
}

export interface ColumnDefinition extends ColumnOptions {
  kind: ColumnKind;
  format?: TextFormat;
  references?: { table: string; onDelete: OnDelete };
  /** The table whose row this id is taken over from. */
  idOf?: string;
}

type ColumnMap = Readonly<Record<string, ColumnDefinition>>;
type Column<K extends ColumnKind, F, O> = { readonly kind: K; readonly format: F } & Readonly<O>;

function columnOf<K extends ColumnKind, F extends TextFormat | undefined = undefined>(kind: K, format?: F) {
  return <const O extends ColumnOptions = object>(options?: O) =>
    ({ kind, ...(format && { format }), ...options }) as Column<K, F, O>;
}

export const text = columnOf('text');
export const instant = columnOf('text', 'instant');
export const day = columnOf('text', 'day');
export const dayOrInstant = columnOf('text', 'day or instant');
export const timeOfDay = columnOf('text', 'time of day');
export const json = columnOf('text', 'json');
export const integer = columnOf('integer');
export const boolean = columnOf('boolean');
/** Money in pesos, rates and quantities with fractions. The server sends them as text, which reads as a number. */
export const real = columnOf('real');

/** The `id` of a row in another table. The replica doesn't enforce it: the other row may arrive later or never. */
export function reference<const O extends ColumnOptions = object>(table: string, onDelete: OnDelete, options?: O) {
  return { ...text(options), references: { table, onDelete } };
}

/** The row's gym. The replica holds one gym only, so that readers never filter by it. */
export const gymReference = reference('GYMS', 'cascade');

/** In place of a generated id: the row takes over the id of a row in that table. */
export function idOf(table: string): ColumnDefinition {
  return { kind: 'text', notNull: true, uploaded: 'when new', idOf: table };
}

export interface IndexDefinition {
  name: string;
  columns: readonly string[];
  /** `unique`: the server keeps the rows unique, the replica only gets a plain index. `constraint`: no index at all. */
  kind?: 'unique' | 'constraint';
  /** SQL condition of a partial index; it doesn't reach the replica. */
  where?: string;
}

export function index(name: string, ...columns: string[]): IndexDefinition {
  return { name, columns };
}

export function uniqueIndex(name: string, ...columns: string[]): IndexDefinition {
  return { name, columns, kind: 'unique' };
}

export function uniqueConstraint(name: string, ...columns: string[]): IndexDefinition {
  return { name, columns, kind: 'constraint' };
}

export interface RelationDefinition {
  kind: 'one' | 'many';
  table: string;
  /** For `one`: the column here and the column there that hold the same value. */
  columns?: readonly [here: string, there: string];
  /** Tells two links between the same tables apart. */
  name?: string;
}

export function one(table: string, column: string, referenced = 'id'): RelationDefinition {
  return { kind: 'one', table, columns: [column, referenced] };
}

export function many(table: string): RelationDefinition {
  return { kind: 'many', table };
}

/**
 * Who writes a table's rows: this computer (the upload brings them to the server), the server alone (a local write
 * would be lost or refused), or this computer for itself.
 */
type TableWriter = 'desk' | 'server' | 'local';

/**
 * Amounts kept apart from their table because only some staff may see them. They reach the holders of `permission`
 * and the row's owner, where it names one. No row: the viewer may not see the amount. NULL: there is none.
 */
interface MirrorDefinition {
  table: string;
  /** The column that holds the id of the row in `table`. */
  key: string;
  permission: string;
}

interface TableInput<Columns> {
  name: string;
  writtenBy: TableWriter;
  mirrorOf?: MirrorDefinition;
  columns: Columns;
  indexes?: readonly IndexDefinition[];
  /** Named links to other tables, for whoever writes a join. */
  relations?: Readonly<Record<string, RelationDefinition>>;
}

export interface TableDefinition<Columns = ColumnMap> extends TableInput<Columns> {
  indexes: readonly IndexDefinition[];
}

const generatedId = { id: text({ notNull: true, generated: 'uuid', uploaded: 'when new' }) };

const SYNC_FLAG_COLUMNS = {
  /** 0 while the server doesn't have the row as it stands here. */
  is_synced: boolean({ default: false }),
};

const TIMESTAMP_COLUMNS = {
  created_at: instant({ notNull: true, generated: 'now' }),
  updated_at: instant({ notNull: true, generated: 'now' }),
  /** Set on a deleted row, which every reader skips. */
  deleted_at: instant(),
};

/** A table with an `id` and exactly the columns given. */
export function bareTable<const Columns extends ColumnMap>(input: TableInput<Columns>) {
  const columns: typeof generatedId & Columns = { ...generatedId, ...input.columns };
  return { ...input, indexes: input.indexes ?? [], columns } satisfies TableDefinition<typeof columns>;
}

/** A table whose rows are never edited here, so that they carry the timestamps alone. */
export function stampedTable<const Columns extends ColumnMap>(input: TableInput<Columns>) {
  return bareTable({ ...input, columns: { ...input.columns, ...TIMESTAMP_COLUMNS } });
}

/** A table whose rows carry the sync flag and the timestamps. */
export function syncedTable<const Columns extends ColumnMap>(input: TableInput<Columns>) {
  return stampedTable({ ...input, columns: { ...input.columns, ...SYNC_FLAG_COLUMNS } });
}

type CamelCase<S extends string> = S extends `${infer Head}_${infer Tail}`
  ? `${Head}${Capitalize<CamelCase<Tail>>}`
  : S;

declare const unknownCode: unique symbol;

/** A code that a newer server sends and this version doesn't know. Only a read row has one: no program text fits. */
export type UnknownCode = string & { readonly [unknownCode]: true };

type ValueOf<C> = C extends { values: readonly (infer V extends string)[] }
  ? V | UnknownCode
  : C extends { kind: 'text' }
    ? string
    : number;

/** A column with a default never reads NULL in a record. A required one has no default only where it always existed. */
type OrNull<C> = C extends { nullIsValue: true }
  ? null
  : C extends { default: unknown }
    ? never
    : C extends { serverOwned: true }
      ? null
      : C extends { notNull: true }
        ? never
        : null;

type RecordValue<C> = C extends { kind: 'boolean' } ? boolean : ValueOf<C>;

/** A row as features pass it around: camelCase properties, booleans as booleans, declared defaults in place of NULL. */
export type RecordOf<T extends { columns: object }> = {
  [C in keyof T['columns'] & string as CamelCase<C>]: C extends 'id'
    ? string
    : RecordValue<T['columns'][C]> | OrNull<T['columns'][C]>;
};

/** Null where no stored value comes back with the next sync. */
type OrEmptied<C> = C extends
  | { clearable: true }
  | { uploaded: 'never' }
  | { deskOnly: true }
  | { serverOwned: true | 'provisional' }
  ? null
  : never;

/** What an edit writes into a row: null empties a column, undefined leaves it alone. JSON may come parsed. */
export type ChangesOf<T extends { columns: object }> = {
  readonly [C in keyof T['columns'] & string as CamelCase<C>]?:
    | RecordValue<T['columns'][C]>
    | (T['columns'][C] extends { format: 'json' } ? object : never)
    | OrEmptied<T['columns'][C]>;
};
