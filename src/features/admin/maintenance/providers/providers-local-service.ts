/** Writes technicians into the replica. Their portal access and directory entry are the server's. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { maintenanceProviders } from '@main/powersync/tables/maintenance.tables';
import type { MaintenanceProvider } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/**
 * `name` and `phone` are required to create a technician; the rest may be left out. `update` takes
 * a `Partial` of this same type, so there even those two are optional.
 */
export interface ProviderInput
  extends
    Pick<MaintenanceProvider, 'name' | 'phone'>,
    Partial<Pick<MaintenanceProvider, 'company' | 'email' | 'specialty' | 'notes' | 'isActive'>> {}

const WRITE_OPTIONS = writeOptionsOf(maintenanceProviders);

export const maintenanceProvidersLocalService = {
  create(input: ProviderInput): Promise<ResultEnvelope<Omit<MaintenanceProvider, 'userId' | 'directoryId'>, null>> {
    const now = new Date().toISOString();
    // Holds a value for each column it names, since an optional field that was left out becomes
    // null. `??` keeps an explicit `isActive: false`, where `||` would turn it into true. Both
    // timestamps share one `now`, so a new row starts with them equal.
    const provider = {
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      name: input.name,
      company: input.company ?? null,
      phone: input.phone,
      email: input.email ?? null,
      specialty: input.specialty ?? null,
      notes: input.notes ?? null,
      isActive: input.isActive ?? true,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    const statement = buildInsert(maintenanceProviders.name, provider, WRITE_OPTIONS);
    // The returned record adds `deletedAt: null`, which the insert doesn't name. `userId` and
    // `directoryId` are absent from it, as the return type says, so callers can't read portal
    // state from a fresh record.
    return writeLocally([statement], { ...provider, deletedAt: null }, 'No se pudo crear el proveedor localmente');
  },

  // On success the data is the id plus the patched fields, not the whole row.
  update: (id: string, patch: Partial<ProviderInput>): Promise<ResultEnvelope<{ id: string }, null>> =>
    updateRow(maintenanceProviders, id, patch, {
      data: { id, ...patch },
      failure: 'No se pudo actualizar el proveedor localmente',
    }),

  delete: (id: string): Promise<ResultEnvelope<undefined, null>> =>
    writeLocally(
      [buildDelete(maintenanceProviders.name, id)],
      undefined,
      'No se pudo eliminar el proveedor localmente',
    ),
};
