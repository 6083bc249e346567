/** Writes product categories into the replica. */
import { buildDelete, buildInsert } from '@/common/powersync/write-builders';
import { readRow } from '@/common/replica/read-rows';
import { updateRow } from '@/common/replica/update-row';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { refusedResult, type ResultEnvelope } from '@main/bridge/envelope';
import { productCategories } from '@main/powersync/tables/products.tables';
import type { ProductCategory } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

type Optional = 'description' | 'iconUrl' | 'color' | 'colorDark' | 'isActive' | 'isDiscountable';

/**
 * Only the name is required to create a category. The gym, the id and the timestamps can't be
 * given by the caller.
 */
export interface CategoryInput extends Pick<ProductCategory, 'name'>, Partial<Pick<ProductCategory, Optional>> {}

const WRITE_OPTIONS = writeOptionsOf(productCategories);

/** The failure's code when products still belong to the category. */
export const CATEGORY_IN_USE = 'FK_CONSTRAINT_VIOLATION';

export const productCategoriesLocalService = {
  create(input: CategoryInput): Promise<ResultEnvelope<ProductCategory, null>> {
    // Taken once, so that a new row has exactly the same `createdAt` and `updatedAt`.
    const now = new Date().toISOString();
    // `??` fills in only what is null or undefined, so an explicit `isActive: false` or
    // `isDiscountable: false` is kept. The id is made here, so the caller gets it without waiting
    // for a server.
    const category = {
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      name: input.name,
      description: input.description ?? null,
      iconUrl: input.iconUrl ?? null,
      color: input.color ?? null,
      colorDark: input.colorDark ?? null,
      isActive: input.isActive ?? true,
      isDiscountable: input.isDiscountable ?? true,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    const statement = buildInsert(productCategories.name, category, WRITE_OPTIONS);
    // `deletedAt` isn't part of the insert. It is added only to the returned value, so that this
    // is a whole `ProductCategory`.
    return writeLocally([statement], { ...category, deletedAt: null }, 'Failed to create product category locally');
  },

  // The result carries the id and the given changes, not the whole row as it now stands.
  update: (id: string, changes: Partial<CategoryInput>): Promise<ResultEnvelope<{ id: string }, null>> =>
    updateRow(productCategories, id, changes, {
      data: { id, ...changes },
      failure: 'Failed to update product category locally',
    }),

  /** Refused while live products belong to it: they would be left without a category. */
  async delete(id: string): Promise<ResultEnvelope<undefined, null>> {
    // One product is enough to refuse, hence `LIMIT 1`. The `+` keeps SQLite from using an index
    // on `deleted_at`, so that it can search by category instead of going through all products
    // that aren't deleted.
    const product = await readRow('SELECT 1 FROM products WHERE category_id = ? AND +deleted_at IS NULL LIMIT 1', [id]);
    // A refusal is returned as a result and not thrown, so callers have to look at the envelope.
    // `CATEGORY_IN_USE` lets them tell it from a failed write.
    if (product) return refusedResult('La categoría tiene productos asignados.', CATEGORY_IN_USE);
    return writeLocally(
      [buildDelete(productCategories.name, id)],
      undefined,
      'Failed to delete product category locally',
    );
  },
};
