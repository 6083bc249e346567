/** Creating, changing and deleting one row of the caller's gym, shared by all routes. */
import type { TableDefinition } from '@main/powersync/tables/define-table';
import { propertyOf } from '@main/powersync/tables/rows';
import { bucketsForRow, bucketsOf } from '../sync/buckets';
import { notFound, Refusal } from './errors';
import type { Call } from './routes';
import type { Row } from './rows';
import type { Store } from './store';
import { serverColumns, tablesByName } from './tables';

type StoredRow = Row & { id: string };

const SECRET = new Set(['password_hash']);

/** A row as a response body. */
export function recordOf(table: TableDefinition, row: Row): Record<string, unknown> {
  return Object.fromEntries(
    serverColumns(table)
      .filter(([column]) => !SECRET.has(column))
      .map(([column, { kind }]) => {
        const value = row[column] ?? null;
        return [propertyOf(column), kind === 'boolean' && value !== null ? value === 1 : value];
      }),
  );
}

/**
 * The response for a row with money: the stored row if the caller's replica gets it too, else only its id. Any staff
 * member may upload such a row, also with the id of a colleague's.
 */
export function readableRecord({ store, session }: Call, table: TableDefinition, id: string): Record<string, unknown> {
  const row = store.find(table, id) as Row;
  const readable = bucketsOf(session);
  return bucketsForRow(table, row, store).some((bucket) => readable.includes(bucket)) ? recordOf(table, row) : { id };
}

/** A row without a gym column belongs to its parent's gym; without a parent it is shared by all gyms. */
function belongsTo(store: Store, gymId: string, table: TableDefinition, row: Row): boolean {
  if ('gym_id' in table.columns) return row.gym_id === gymId || (row.gym_id === null && table.name !== 'USERS');
  const link = Object.entries(table.columns).find(([, { references }]) => references?.onDelete === 'cascade');
  if (!link) return true;
  const parentTable = tablesByName.get(link[1].references!.table)!;
  const parent = store.find(parentTable, String(row[link[0]]));
  return parent !== undefined && belongsTo(store, gymId, parentTable, parent as Row);
}

export function findOwn(call: Call, table: TableDefinition, id: string): StoredRow | undefined {
  const row = call.store.find(table, id) as StoredRow | undefined;
  return row && belongsTo(call.store, call.session.gymId, table, row) ? row : undefined;
}

/** The row, or a 404 if it is deleted or belongs to another gym. */
export function requireOwn(call: Call, table: TableDefinition, id: string): StoredRow {
  const row = findOwn(call, table, id);
  if (!row || row.deleted_at) throw notFound(table.name, id);
  return row;
}

/** What a row points to must exist in the same gym. */
export function checkReferences(call: Call, table: TableDefinition, row: Row, where = ''): void {
  const faults = Object.entries(row).flatMap(([column, value]) => {
    const target = table.columns[column]?.references?.table ?? (column === 'branch_id' ? 'BRANCHES' : undefined);
    if (!target || value === null || target === 'GYMS') return [];
    return findOwn(call, tablesByName.get(target)!, String(value))
      ? []
      : [`${where}${propertyOf(column)} ${value} no existe en ${target}`];
  });
  if (faults.length > 0) throw new Refusal(400, faults, { code: 'REFERENCE_NOT_FOUND' });
}

/**
 * Stores a new row. An id that the gym already has is accepted and changes nothing: the desk sends a half-accepted
 * transaction again under new keys.
 */
export function createRow(
  call: Call,
  table: TableDefinition,
  row: Row,
): { record: Record<string, unknown>; isNew: boolean } {
  const id = String(row.id);
  const existing = call.store.find(table, id) as StoredRow | undefined;
  if (existing) {
    if (!belongsTo(call.store, call.session.gymId, table, existing))
      throw new Refusal(409, `El id ${id} ya está en uso`);
    return { record: recordOf(table, existing), isNew: false };
  }
  checkReferences(call, table, row);
  call.store.insert(table, { ...('gym_id' in table.columns && { gym_id: call.session.gymId }), ...row });
  return { record: recordOf(table, call.store.find(table, id) as Row), isNew: true };
}

export function changeRow(call: Call, table: TableDefinition, id: string, changes: Row): Record<string, unknown> {
  const current = requireOwn(call, table, id);
  checkReferences(call, table, changes);
  if (Object.entries(changes).some(([column, value]) => current[column] !== value))
    call.store.update(table, id, changes);
  return recordOf(table, call.store.find(table, id) as Row);
}

/** Marks the row as deleted; it stays, so that what points to it can still be read. */
export function deleteRow(call: Call, table: TableDefinition, id: string): Record<string, unknown> {
  const row = findOwn(call, table, id);
  if (!row) throw notFound(table.name, id);
  if (!row.deleted_at) call.store.update(table, id, { deleted_at: call.clock.iso() });
  return { id };
}
