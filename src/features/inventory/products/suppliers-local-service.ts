/** Writes suppliers into the replica. Their portal access and directory entry are the server's. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { suppliers } from '@main/powersync/tables/products.tables';
import type { Supplier } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

export interface SupplierInput
  extends
    Pick<Supplier, 'name'>,
    Partial<Pick<Supplier, 'contactPerson' | 'phone' | 'email' | 'address' | 'notes' | 'isActive'>> {}

/**
 * Taken from the table definition once, when the module loads, and used by `create`.
 */
const WRITE_OPTIONS = writeOptionsOf(suppliers);

export const suppliersLocalService = {
  create(input: SupplierInput): Promise<ResultEnvelope<Omit<Supplier, 'userId' | 'directoryId'>, null>> {
    // Read once, so that `createdAt` and `updatedAt` of a new row are equal.
    const now = new Date().toISOString();
    // Fields that were left out become null, and `isActive` becomes true. Because `??` replaces
    // only null and undefined, an explicit `false` or an empty string is stored as given. Without
    // a current gym, `gymId` is null.
    const supplier = {
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      name: input.name,
      contactPerson: input.contactPerson ?? null,
      phone: input.phone ?? null,
      email: input.email ?? null,
      address: input.address ?? null,
      notes: input.notes ?? null,
      isActive: input.isActive ?? true,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    const statement = buildInsert(suppliers.name, supplier, WRITE_OPTIONS);
    // The caller gets the row as it was built here, without another read. `deletedAt` is no part
    // of the insert and is added for the result only.
    return writeLocally([statement], { ...supplier, deletedAt: null }, 'Failed to create supplier locally');
  },

  // The result carries the patched fields too, but its type promises no more than the id.
  update: (id: string, patch: Partial<SupplierInput>): Promise<ResultEnvelope<{ id: string }, null>> =>
    updateRow(suppliers, id, patch, {
      data: { id, ...patch },
      failure: 'Failed to update supplier locally',
    }),

  delete: (id: string): Promise<ResultEnvelope<undefined, null>> =>
    writeLocally([buildDelete(suppliers.name, id)], undefined, 'Failed to delete supplier locally'),
};
