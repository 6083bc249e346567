/** An edit of one stored row. */
import { errorMessageOr, failedResult, okResult, refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { ChangesOf, TableDefinition } from '@main/powersync/tables/define-table';
import { buildUpdate } from '../powersync/write-builders';
import { readRow } from './read-rows';
import { writeLocally } from './write-locally';

/**
 * Another desk may have deleted the row while its form was open here: a write would change nothing, or be refused by the
 * server later, and pass for done meanwhile. Null when the row is there.
 */
export async function refusalIfGone(table: string, id: string, failure: string) {
  try {
    const row = await readRow(`SELECT id FROM "${table}" WHERE id = ? AND +deleted_at IS NULL`, [id]);
    return row ? null : refusedResult('Este registro ya no existe: alguien lo eliminó desde otra computadora.');
  } catch (error) {
    return failedResult(errorMessageOr(error, failure) || failure);
  }
}

/** Not for records of money that has already moved: those are written whatever became of the row. */
export async function updateRow<T extends TableDefinition, Data>(
  table: T,
  id: string,
  changes: ChangesOf<T>,
  { data, failure }: { data: Data; failure: string },
): Promise<ResultEnvelope<Data, null>> {
  const refusal = await refusalIfGone(table.name, id, failure);
  if (refusal) return refusal;
  if (Object.values(changes).every((value) => value === undefined)) return okResult(data);
  return writeLocally([buildUpdate(table, id, changes)], data, failure);
}
