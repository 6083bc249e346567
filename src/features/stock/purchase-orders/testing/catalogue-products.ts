/** Products of the order catalogue for tests. */
import type { ProductoDelCatalogo } from '../records/order-rows';

/**
 * Spreads `facts` last, so a test names just the fields it cares about; the rest stay null, with a
 * stock of 0.
 */
export const productOf = (id: string, name: string, facts: Partial<ProductoDelCatalogo> = {}): ProductoDelCatalogo => ({
  id,
  name,
  sku: null,
  barcode: null,
  cost: null,
  currentStock: 0,
  minimumStock: null,
  supplierId: null,
  supplierName: null,
  unitAbbreviation: null,
  categoryName: null,
  ...facts,
});
