/** Row types of the backend's database, and the part of the store that the sync log needs. */
import type Database from 'better-sqlite3';
import type { TableDefinition } from '@main/powersync/tables/define-table';

export type Value = string | number | null;
export type Row = Record<string, Value>;

type StoredAs<Kind> = Kind extends 'text' ? string : number;

/** A row of one table, as SQL gives it. */
export type RowOf<T extends TableDefinition> = {
  [C in keyof T['columns'] & string]: StoredAs<T['columns'][C]['kind']> | null;
} & { id: string };

/** What a caller gives of a row; the declared defaults fill in the rest. */
export type RowInput<T extends TableDefinition> = {
  [C in keyof RowOf<T>]?: RowOf<T>[C] | boolean | undefined;
};

export interface Queries {
  readonly sql: Database.Database;
  all<R = Row>(sql: string, ...params: Value[]): R[];
  get<R = Row>(sql: string, ...params: Value[]): R | undefined;
  run(sql: string, ...params: Value[]): void;
  find<T extends TableDefinition>(table: T, id: string): RowOf<T> | undefined;
}
