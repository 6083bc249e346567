/** Writes machines into the replica. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import { equipment } from '@main/powersync/tables/maintenance.tables';
import type { Equipment } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/**
 * Leaves out what a caller may not set: the identity, the gym, the timestamps and the sync mark,
 * which create fills in itself.
 */
type Written = Omit<Equipment, 'id' | 'gymId' | 'createdAt' | 'updatedAt' | 'deletedAt' | 'isSynced'>;

/**
 * Only the name and the category are required. The other fields may be left out and get their
 * defaults in create.
 */
export interface EquipmentInput
  extends Pick<Written, 'name' | 'category'>, Partial<Omit<Written, 'name' | 'category'>> {}

export type EquipmentChanges = Partial<EquipmentInput> & ChangesOf<typeof equipment>;

/**
 * Derived once from the table and used for each insert.
 */
const WRITE_OPTIONS = writeOptionsOf(equipment);

/**
 * Each method hands back the envelope of its local write, with a Spanish text for the case that
 * the write fails.
 */
export const equipmentLocalService = {
  create(input: EquipmentInput): Promise<ResultEnvelope<Equipment, null>> {
    // One instant for both timestamps, so a new machine has equal creation and update times.
    const now = new Date().toISOString();
    // Each field is spelled out, so what the input lacks becomes null or its default and the
    // returned machine has no undefined values. The defaults use ?? and not ||, so an isActive of
    // false is kept. The gym is read from the session at the moment of the call, and is null when
    // no gym is selected.
    const machine = {
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      branchId: input.branchId ?? null,
      name: input.name,
      category: input.category,
      brand: input.brand ?? null,
      model: input.model ?? null,
      serialNumber: input.serialNumber ?? null,
      location: input.location ?? null,
      maintenanceIntervalDays: input.maintenanceIntervalDays ?? null,
      baselineMaintenanceAt: input.baselineMaintenanceAt ?? null,
      photoR2Key: input.photoR2Key ?? null,
      photoMimeType: input.photoMimeType ?? null,
      status: input.status ?? 'OPERATIONAL',
      notes: input.notes ?? null,
      isActive: input.isActive ?? true,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    // The insert doesn't mention deletedAt. It is added to the result alone, because the returned
    // type has the field.
    const statement = buildInsert(equipment.name, machine, WRITE_OPTIONS);
    return writeLocally([statement], { ...machine, deletedAt: null }, 'No se pudo crear el equipo localmente');
  },

  // Only the fields in the patch are handed on to be written, which is what lets an edit leave the
  // others alone. The result holds the id and the patch, not the whole record.
  update: (id: string, patch: EquipmentChanges): Promise<ResultEnvelope<{ id: string }, null>> =>
    updateRow(equipment, id, patch, {
      data: { id, ...patch },
      failure: 'No se pudo actualizar el equipo localmente',
    }),

  // Resolves without data, as there is no record left to return.
  delete: (id: string): Promise<ResultEnvelope<undefined, null>> =>
    writeLocally([buildDelete(equipment.name, id)], undefined, 'No se pudo eliminar el equipo localmente'),
};
