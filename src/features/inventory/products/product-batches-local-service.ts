/** Writes lots into the replica: what came in with one expiry day. */
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import type { ResultEnvelope } from '@main/bridge/envelope';
import { productBatches } from '@main/powersync/tables/products.tables';
import type { ProductBatch } from '@main/powersync/tables/row-types';

/**
 * What the caller decides about a lot. Identity, gym, status and times are filled in by `create`.
 */
export interface ProductBatchInput extends Pick<ProductBatch, 'productId' | 'quantity' | 'expirationDate'> {
  notes?: string | null;
}

export interface BatchResolutionInput {
  resolutionType: NonNullable<ProductBatch['resolutionType']>;
  resolvedBy: string;
  notes?: string;
}

export const productBatchesLocalService = {
  // Makes the id and the times here, so the full lot can be returned without reading it back. Left
  // out, the notes are stored as null.
  create({ notes = null, ...input }: ProductBatchInput): Promise<ResultEnvelope<ProductBatch, null>> {
    // Taken once, so that a new lot has exactly the same creation and update time.
    const now = new Date().toISOString();
    const batch = {
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      ...input,
      status: 'ACTIVE' as const,
      notes,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    // These are not part of the insert. They complete the returned value, because a `ProductBatch`
    // also has the columns of a lot that is neither resolved nor deleted.
    const open = { resolutionType: null, resolvedAt: null, resolvedBy: null, deletedAt: null };
    return writeLocally(
      [buildInsert(productBatches.name, batch)],
      { ...batch, ...open },
      'Failed to create product batch locally',
    );
  },

  // Closes a lot. The status and the time are set after the caller's fields are spread, so these
  // cannot replace them, and the same changes are both written and returned.
  resolve(id: string, resolution: BatchResolutionInput): Promise<ResultEnvelope<{ id: string }, null>> {
    const changes = { ...resolution, status: 'RESOLVED' as const, resolvedAt: new Date().toISOString() };
    return writeLocally(
      [buildUpdate(productBatches, id, changes)],
      { id, ...changes },
      'Failed to update product batch locally',
    );
  },
};
