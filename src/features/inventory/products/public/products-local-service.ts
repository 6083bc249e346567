/** Writes the catalogue into the replica; the upload takes it to the server. Stock moves only on the server. */
import { isUnrestrictedSuperAdmin } from '@/common/access/session-access';
import type { Pesos } from '@/common/money/cents';
import { escribirEspejoDeCosto } from '@/common/powersync/cost-mirror';
import { buildDelete, buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { writeLocally } from '@/common/replica/write-locally';
import { useAuthStore } from '@/common/session/session';
import { okResult, type ResultEnvelope } from '@main/bridge/envelope';
import type { ChangesOf } from '@main/powersync/tables/define-table';
import { productCosts, products } from '@main/powersync/tables/products.tables';
import type { Product } from '@main/powersync/tables/row-types';
import { writeOptionsOf } from '@main/powersync/tables/rows';

/**
 * Create, update and delete each gather their statements first and pass them to `writeLocally` in
 * a single call, along with the value to answer with. The cost isn't written to the product's own
 * row: it is split off from the input and goes through `escribirEspejoDeCosto` to the table of
 * costs, under the product's id.
 */
type Required = 'categoryId' | 'name' | 'sku' | 'salePrice';
/**
 * `create` sets these itself, so callers can't pass them.
 */
type Own = 'id' | 'gymId' | 'createdAt' | 'updatedAt' | 'deletedAt' | 'isSynced';

/**
 * Whatever may be left out gets its default in `create`: 0 for stock, 'CUSTOM' for the tax mode,
 * true for `taxable`, null for most others.
 */
export interface ProductInput extends Pick<Product, Required>, Partial<Omit<Product, Required | Own>> {
  cost?: Pesos | null;
}

/** A field that is left out stays as it is; null clears it. */
export type ProductChanges = ChangesOf<typeof products> & Pick<ProductInput, 'cost'>;

const WRITE_OPTIONS = writeOptionsOf(products);

/**
 * `||` rather than `??`, so that a code of nothing but blanks becomes null, just like a missing
 * one.
 */
const trimmedOrNull = (code: string | null | undefined) => code?.trim() || null;

/** Without its cost row a product would look as if its cost were hidden from those who may see it. */
function seesCosts(): boolean {
  // Read anew at each call, so a permission that changes during the session counts from the next
  // product on.
  const session = useAuthStore.getState();
  return isUnrestrictedSuperAdmin(session) || session.hasPermission('inventory_costs', 'read');
}

export const productsLocalService = {
  // Here a cost that is left out and a null one mean the same, unlike in `update`.
  create({ cost = null, ...input }: ProductInput): Promise<ResultEnvelope<Product, null>> {
    // One instant for both dates, so that a new product has equal `createdAt` and `updatedAt`.
    const now = new Date().toISOString();
    const product: Omit<Product, 'deletedAt'> = {
      id: crypto.randomUUID(),
      gymId: useAuthStore.getState().currentGymContext?.gymId ?? null,
      categoryId: input.categoryId,
      name: input.name,
      sku: input.sku,
      barcode: trimmedOrNull(input.barcode),
      description: input.description ?? null,
      unitId: input.unitId ?? null,
      currentStock: input.currentStock ?? 0,
      minimumStock: input.minimumStock ?? 0,
      consumptionDays: input.consumptionDays ?? null,
      basePrice: input.basePrice ?? null,
      taxRate: input.taxRate ?? null,
      taxMode: input.taxMode ?? 'CUSTOM',
      salePrice: input.salePrice,
      supplierId: input.supplierId ?? null,
      isActive: input.isActive ?? true,
      imageUrl: input.imageUrl ?? null,
      isService: input.isService ?? false,
      taxable: input.taxable ?? true,
      isDiscountable: input.isDiscountable ?? true,
      variantGroupId: input.variantGroupId ?? null,
      variantName: input.variantName ?? null,
      variantPosition: input.variantPosition ?? null,
      createdAt: now,
      updatedAt: now,
      isSynced: false,
    };
    // A null cost still gets a row when the user may see costs; without that right, only the
    // product is inserted. A cost that was given is written in either case.
    const statements = [
      buildInsert(products.name, { ...product }, WRITE_OPTIONS),
      ...(cost !== null || seesCosts() ? escribirEspejoDeCosto(productCosts.name, product.id, cost) : []),
    ];
    return writeLocally(statements, { ...product, deletedAt: null }, 'Failed to create product locally');
  },

  /** Only what is given changes; a null clears. */
  async update(id: string, patch: ProductChanges): Promise<ResultEnvelope<{ id: string }, null>> {
    // A missing barcode must stay undefined: `trimmedOrNull` would turn it into null and so clear
    // the stored one.
    const changes = patch.barcode === undefined ? patch : { ...patch, barcode: trimmedOrNull(patch.barcode) };
    const { cost, ...fields } = changes;
    // Each table is written only if something of it changes: `{ cost: 50 }` leaves the product's
    // row alone, and `{ name: undefined }` yields no statement at all.
    const statements = [
      ...(Object.values(fields).some((value) => value !== undefined) ? [buildUpdate(products, id, fields)] : []),
      ...(cost === undefined ? [] : escribirEspejoDeCosto(productCosts.name, id, cost)),
    ];
    // Answers with the id and the changes, the barcode already trimmed, and not with the whole
    // product.
    const written = { id, ...changes };
    // With nothing to write it succeeds without touching the replica.
    return statements.length === 0
      ? okResult(written)
      : writeLocally(statements, written, 'Failed to update product locally');
  },

  /** Its costs, lots and variant group stay. */
  delete: (id: string): Promise<ResultEnvelope<undefined, null>> =>
    writeLocally([buildDelete(products.name, id)], undefined, 'Failed to delete product locally'),
};
