/** What a component test can ask of its replica in Node. Types only, as both sides import this file. */
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { SqlRow, SqlStatement, SqlValue, WriteResult } from '@main/bridge/types/db.types';

interface AnswerWithTables<T> {
  answer: ResultEnvelope<T>;
  /** The tables that were read or changed. */
  tables: string[];
}

export interface RemoteReplica {
  open(): Promise<void>;
  close(): Promise<void>;
  read(sql: string, params: readonly SqlValue[]): Promise<AnswerWithTables<SqlRow[]>>;
  write(statements: readonly SqlStatement[]): Promise<AnswerWithTables<WriteResult>>;
  /** `values` change the stored row of that id; a new row takes its other columns from `defaults`. */
  put(table: string, rows: { defaults: SqlRow; values: SqlRow }[]): Promise<void>;
  remove(table: string, ids: string[]): Promise<void>;
}
