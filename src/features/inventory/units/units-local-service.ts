/** Writes units of measure into the replica. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { readRow } from '@/common/replica/read-rows';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { unitOfMeasures } from '@main/powersync/tables/products.tables';
import type { UnitOfMeasure } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/**
 * Name and abbreviation are required for a new unit; the other two have defaults in create. An
 * update takes a Partial of this, where a missing key means no change.
 */
export interface UnitInput
  extends Pick<UnitOfMeasure, 'name' | 'abbreviation'>, Partial<Pick<UnitOfMeasure, 'description' | 'isActive'>> {}

const WRITE_OPTIONS = writeOptionsOf(unitOfMeasures);

/** The failure's code when another unit has the abbreviation. */
export const ABBREVIATION_IN_USE = 'ABBREVIATION_IN_USE';

/** The server refuses a repeated abbreviation, but only once the upload arrives there. */
async function refusalOfRepeated(abbreviation: string | undefined, except = '') {
  // An update that doesn't touch the abbreviation has nothing to compare and skips the query.
  if (abbreviation === undefined) return null;
  // Leaving out the unit's own id lets 'kg' be saved again on the unit that already has it.
  // Deleted units don't count, so their abbreviations are free. In SQLite the plus before
  // deleted_at keeps that condition from using an index, which leaves the choice to the others.
  const holder = await readRow<{ name: string }>(
    'SELECT name FROM unit_of_measures WHERE abbreviation = ? AND id <> ? AND +deleted_at IS NULL LIMIT 1',
    [abbreviation, except],
  );
  return holder && refusedResult(`Ya existe una unidad con esta abreviatura: ${holder.name}`, ABBREVIATION_IN_USE);
}

export const unitsOfMeasureLocalService = {
  async create(input: UnitInput): Promise<ResultEnvelope<UnitOfMeasure, null>> {
    // Checked before anything is built, so a refused unit leaves no write waiting for upload.
    const refusal = await refusalOfRepeated(input.abbreviation);
    if (refusal) return refusal;
    // Taken once, so both timestamps of a new unit are equal.
    const now = new Date().toISOString();
    // The id is made on this device, so the unit has it before the server knows of the unit.
    const unit = {
      id: crypto.randomUUID(),
      name: input.name,
      abbreviation: input.abbreviation,
      description: input.description ?? null,
      isActive: input.isActive ?? true,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    const statement = buildInsert(unitOfMeasures.name, unit, WRITE_OPTIONS);
    // deletedAt is added to the answer alone, to make it a full UnitOfMeasure; the insert doesn't
    // carry it.
    return writeLocally([statement], { ...unit, deletedAt: null }, 'Failed to create unit of measure locally');
  },

  async update(id: string, changes: Partial<UnitInput>): Promise<ResultEnvelope<{ id: string }, null>> {
    // A refusal is returned as it is, and updateRow runs only without one.
    const refusal = await refusalOfRepeated(changes.abbreviation, id);
    return (
      refusal ??
      updateRow(unitOfMeasures, id, changes, {
        data: { id, ...changes },
        failure: 'Failed to update unit of measure locally',
      })
    );
  },

  // Needs no search for repeats, as a deletion can't create one.
  delete: (id: string): Promise<ResultEnvelope<undefined, null>> =>
    writeLocally([buildDelete(unitOfMeasures.name, id)], undefined, 'Failed to delete unit of measure locally'),
};
