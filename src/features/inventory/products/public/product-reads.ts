/** Single products and the codes they hold, straight from the replica. */
import { ActionError } from '@/common/async/action-error';
import { readRow } from '@/common/replica/read-rows';
import { useRecord } from '@/common/replica/use-rows';
import { productsQueryKeys } from '@/features/inventory/records/public/products-queries';
import type { SqlValue } from '@main/bridge/types/db.types';
import { products } from '@main/powersync/tables/products.tables';
import type { Product } from '@main/powersync/tables/row-types';
import { recordOf } from '@main/powersync/tables/rows';
import { CATEGORY_JOIN, categoryOf, type ProductListItem } from './product-list-item';

/** The first row; null when there is none. A failed read doesn't mean that the code is unknown or free. */
const readByCode = (sql: string, params: readonly SqlValue[]) =>
  readRow(sql, params).catch((error: unknown) => {
    console.error('[Products] A code could not be looked up:', error);
    throw new ActionError('No se pudo buscar el código entre los productos. Vuelve a intentarlo.');
  });

export const useProducto = (id: string | null | undefined) =>
  useRecord<Product>(
    productsQueryKeys.PRODUCT(id ?? ''),
    'SELECT * FROM products WHERE id = ? AND deleted_at IS NULL LIMIT 1',
    [id ?? ''],
    { transform: (row) => recordOf(products, row), enabled: Boolean(id) },
  );

/**
 * Also an inactive one, so that the scanner can say so. Capitals make no difference, since Caps Lock turns them round, but
 * the very same code comes first.
 */
export async function buscarProductoPorCodigo(
  code: string,
): Promise<(Product & Pick<ProductListItem, 'category'>) | null> {
  const row = await readByCode(
    `SELECT p.*, c.name AS category_name, c.is_discountable AS category_is_discountable
      FROM products p ${CATEGORY_JOIN} WHERE p.barcode = ? COLLATE NOCASE AND p.deleted_at IS NULL
      ORDER BY p.barcode = ? DESC LIMIT 1`,
    [code, code],
  );
  return row && { ...recordOf(products, row), category: categoryOf(row) };
}

export type UsoDeCodigo = { exists: false } | { exists: true; productId: string; productName: string };

/** `except` is the product that may keep its code. */
async function holderOf(column: string, code: string, except?: string): Promise<UsoDeCodigo> {
  const row = await readByCode(
    `SELECT id, name FROM products WHERE ${column} = ? AND id IS NOT ? AND deleted_at IS NULL LIMIT 1`,
    [code, except ?? null],
  );
  return row ? { exists: true, productId: String(row.id), productName: String(row.name) } : { exists: false };
}

export async function skuEnUso(sku: string, excludeId?: string): Promise<UsoDeCodigo> {
  const code = sku.trim();
  return code ? holderOf('TRIM(sku)', code, excludeId) : { exists: false };
}

export const codigoDeBarrasEnUso = (barcode: string, excludeId?: string): Promise<UsoDeCodigo> =>
  holderOf('barcode', barcode, excludeId);
