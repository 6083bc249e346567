/** Writes single lockers into the replica. Their status is the server's: an update never carries it. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { readRow } from '@/common/replica/read-rows';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { lockers } from '@main/powersync/tables/reception.tables';
import type { Locker } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/**
 * What staff may edit on a locker. A column that isn't listed here, such as the status, can't be
 * named in `LockerChanges`.
 */
type Editable =
  | 'number'
  | 'size'
  | 'dailyRentalPrice'
  | 'weeklyRentalPrice'
  | 'monthlyRentalPrice'
  | 'yearlyRentalPrice';

export type LockerChanges = Partial<Pick<Locker, Editable>>;

export type CreateLockerInput = Pick<Locker, 'number' | 'size'> & { branchId: string } & LockerChanges;

const WRITE_OPTIONS = writeOptionsOf(lockers);

/**
 * The unary plus keeps SQLite from using an index for that term, which leaves the search to number
 * and id. The id excludes the locker being edited, and a deleted locker no longer holds its
 * number. The comparison is exact, so the number must arrive without surrounding spaces.
 */
const TAKEN_SQL = 'SELECT 1 FROM "LOCKERS" WHERE number = ? AND +branch_id = ? AND id <> ? AND +deleted_at IS NULL';

/** Two doors with the same number can't be told apart at the counter. */
const isTaken = async (branchId: string, number: string | undefined, id: string) =>
  number !== undefined && (await readRow(TAKEN_SQL, [number, branchId, id])) !== null;

const numberTaken = () => refusedResult('Ya hay un casillero con ese número en la sucursal.');

export const lockersLocalService = {
  async create(input: CreateLockerInput): Promise<ResultEnvelope<{ id: string }, null>> {
    if (await isTaken(input.branchId, input.number, '')) return numberTaken();
    const now = new Date().toISOString();
    // The order of the spread matters. Prices default to null and give way to the input: a daily
    // price of 15 leaves the other three null, though a key passed as undefined would replace its
    // null as well. Id, gym, status and times come after the input, so no caller can set them.
    const locker = {
      dailyRentalPrice: null,
      weeklyRentalPrice: null,
      monthlyRentalPrice: null,
      yearlyRentalPrice: null,
      ...input,
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      status: 'AVAILABLE',
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    // The id is made here, not by the server, so it can be returned with the local write.
    return writeLocally(
      [buildInsert(lockers.name, locker, WRITE_OPTIONS)],
      { id: locker.id },
      'Failed to create locker locally',
    );
  },

  async update(branchId: string, id: string, changes: LockerChanges): Promise<ResultEnvelope<{ id: string }, null>> {
    // Saving a locker under its own number is no conflict, since its id is left out of the search.
    // Changes without a number skip the search.
    if (await isTaken(branchId, changes.number, id)) return numberTaken();
    // The changes go on as they are; the `Editable` type is what keeps the status out of them.
    return updateRow(lockers, id, changes, {
      data: { id },
      failure: 'Failed to update locker locally',
    });
  },

  delete: (id: string): Promise<ResultEnvelope<{ id: string }, null>> =>
    writeLocally([buildDelete(lockers.name, id)], { id }, 'Failed to delete locker locally'),
};
