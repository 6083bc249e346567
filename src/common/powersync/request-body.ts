/** From the columns of a queued change to the body of its request, and the report of what a body can't carry. */
import type { ColumnDefinition, TableDefinition } from '@main/powersync/tables/define-table';
import { propertyOf } from '@main/powersync/tables/rows';
import { NEVER_SENT_KEYS, uploadedColumns } from '@main/powersync/tables/uploaded-columns';
import { toIsoInstant } from '../days/timestamps';
import { parsedOrSame } from '../text/json-values';
import { reportDrop } from './drop-telemetry';
import type { UploadOp } from './upload-contract';
import { requireOpData, type DispatcherDeps } from './upload-dispatcher';

/** Every local change touches these: alone, they are no change. */
const SYNC_BOOKKEEPING_KEYS: ReadonlySet<string> = new Set(['is_synced', 'updated_at']);

/** How one table's columns are uploaded. */
export interface BodyRules {
  sent: ReadonlySet<string>;
  booleanKeys: ReadonlySet<string>;
  instantKeys: ReadonlySet<string>;
  /** Sent parsed; other JSON is sent as text. */
  jsonKeys: ReadonlySet<string>;
  /** Whose null is sent. An absent property leaves the server's value, so that only a null clears it. */
  nullPassthroughKeys: ReadonlySet<string>;
}

/**
 * The API refuses a body with a column that isn't the desk's to write, and with it the whole transaction. Columns that
 * are declared no longer may still come from the queue of an older version: they aren't sent either.
 */
function rulesFor(table: TableDefinition, isNew: boolean): BodyRules {
  const { columns } = table;
  const columnsWhere = (matches: (column: ColumnDefinition) => unknown) =>
    new Set(Object.keys(columns).filter((name) => matches(columns[name]!)));
  return {
    sent: new Set(uploadedColumns(table, isNew)),
    booleanKeys: columnsWhere(({ kind }) => kind === 'boolean'),
    instantKeys: columnsWhere(({ format }) => format === 'instant' || format === 'day or instant'),
    jsonKeys: columnsWhere(({ format, sentAsText }) => format === 'json' && !sentAsText),
    nullPassthroughKeys: columnsWhere(({ clearable }) => clearable && !isNew),
  };
}

/** A new row sends no nulls. */
export const newRowRules = (table: TableDefinition) => rulesFor(table, true);
export const changeRules = (table: TableDefinition) => rulesFor(table, false);

type Columns = Readonly<Record<string, unknown>>;
export type RequestBody = Record<string, unknown>;

/** A bare day, or ISO text with its zone. */
const ACCEPTED_INSTANT = /^\d{4}-\d{2}-\d{2}(T.*(Z|[+-]\d{2}:\d{2}))?$/;

/**
 * An instant copied from a synced row has a form that the API refuses. What it accepts goes unchanged, so that a change
 * queued by an older version is retried with the same body.
 */
export function sentInstant(value: unknown): unknown {
  return typeof value === 'string' && !ACCEPTED_INSTANT.test(value) ? (toIsoInstant(value) ?? value) : value;
}

function sentValue(column: string, value: unknown, { booleanKeys, instantKeys, jsonKeys }: BodyRules): unknown {
  if (value === null) return null;
  if (booleanKeys.has(column)) return Boolean(value);
  if (instantKeys.has(column)) return sentInstant(value);
  return jsonKeys.has(column) && typeof value === 'string' ? parsedOrSame(value) : value;
}

export function toRequestBody(columns: Columns, rules: BodyRules): RequestBody {
  const body: RequestBody = {};
  for (const [column, value] of Object.entries(columns))
    if (rules.sent.has(column) && (value !== null || rules.nullPassthroughKeys.has(column)))
      body[propertyOf(column)] = sentValue(column, value, rules);
  return body;
}

export const isSyncBookkeepingOnly = (columns: Columns) =>
  Object.keys(columns).every((column) => SYNC_BOOKKEEPING_KEYS.has(column));

/** Reports the fields that were emptied here and that the server won't empty. */
export function reportStrippedNulls(op: UploadOp, deps: DispatcherDeps, rules: BodyRules): void {
  const lost = Object.entries(op.opData ?? {})
    .filter(([column, value]) => value === null && rules.sent.has(column) && !rules.nullPassthroughKeys.has(column))
    .map(([column]) => column)
    .join(', ');
  if (lost === '') return;
  console.warn(
    `[PowerSync] PATCH de ${op.table}/${op.id} sube sin vaciar ${lost}: el endpoint no lo recibe. La réplica lo revertirá.`,
  );
  reportDrop(op, deps, 'FIELD_STRIPPED', 'null-quitado', `PATCH sin el null de: ${lost} (E2-120)`);
}

/** Reports an update of which nothing can be sent. With rules, not what it changed of the server's columns. */
export function reportEmptyPatch(op: UploadOp, deps: DispatcherDeps, rules?: BodyRules): void {
  const lost = Object.keys(op.opData ?? {})
    .filter((column) => !SYNC_BOOKKEEPING_KEYS.has(column))
    .filter((column) => !rules || rules.sent.has(column) || NEVER_SENT_KEYS.has(column))
    .join(', ');
  if (lost === '') return;
  console.warn(
    `[PowerSync] PATCH de ${op.table}/${op.id} sin nada que subir: se quitó ${lost}. La réplica lo revertirá.`,
  );
  reportDrop(op, deps, 'FIELD_STRIPPED', 'patch-vacio', `PATCH sin nada que subir; se quitó: ${lost} (E2-117)`);
}

/** Null when nothing is left to send; what gets lost is reported. */
export function buildPatchBody(op: UploadOp, deps: DispatcherDeps, rules: BodyRules): RequestBody | null {
  const body = toRequestBody(requireOpData(op), rules);
  if (Object.keys(body).length > 0) {
    reportStrippedNulls(op, deps, rules);
    return body;
  }
  reportEmptyPatch(op, deps, rules);
  return null;
}
