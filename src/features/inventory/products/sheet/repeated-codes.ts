/** A code names one product: the field whose code another live product holds, if any. */
import { codigoDeBarrasEnUso, skuEnUso } from '../public/product-reads';

/** `except` is the product itself. */
export async function repeatedCodeIn(
  { sku, barcode }: { sku: string; barcode: string },
  except?: string,
): Promise<{ field: 'sku' | 'barcode'; message: string } | null> {
  const bySku = await skuEnUso(sku, except);
  if (bySku.exists) return { field: 'sku', message: `Ya existe un producto con este SKU: ${bySku.productName}` };
  const code = barcode.trim();
  const byBarcode = code ? await codigoDeBarrasEnUso(code, except) : null;
  return byBarcode?.exists
    ? { field: 'barcode', message: `Ya existe un producto con este código de barras: ${byBarcode.productName}` }
    : null;
}
