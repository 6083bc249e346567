/** The lines of an order that is being built: made from products, searched and merged. */
import type { MaybeMasked } from '@/common/money/money-display';
import { leerCantidadDelRenglon } from '@/common/rules/purchase-orders/order-money';
import { MAX_PIEZAS_POR_RENGLON } from '@/common/rules/purchase-orders/order-states';
import { stripAccents } from '@/common/text/search';
import type { ProductoDelCatalogo } from '../records/order-rows';

export type OrigenDelRenglon = 'sugerencia' | 'agregado' | 'excel';

/** A product is in an order at most once. */
export interface RenglonDelPedidoNuevo {
  productId: string;
  nombre: string;
  sku: string | null;
  codigo: string | null;
  unidad: string | null;
  costo: MaybeMasked | null;
  /** As typed. */
  cantidad: string;
  /** What the restock projection proposed. */
  sugerida: number | null;
  /** When the line was made. */
  existencia: number | null;
  origen: OrigenDelRenglon;
  nota: string | null;
}

/** Keeps "%" and "." because product names and column headers use them: "Jugo 100%", "Cant.". */
export const normalizarTexto = (text: string): string =>
  stripAccents(text)
    .toLowerCase()
    .replace(/[^a-z0-9%.]+/g, ' ')
    .trim();

interface SearchedProduct {
  name: string;
  sku?: string | null;
  barcode?: string | null;
  categoryName?: string | null;
}

/** By the words of the query, in any order, or by a part of the barcode. An empty query finds nothing. */
export function coincideConBusqueda(product: SearchedProduct, query: string): boolean {
  const wanted = normalizarTexto(query);
  if (wanted === '') return false;
  const { name, sku, barcode, categoryName } = product;
  const texts = [name, sku, categoryName].map((text) => normalizarTexto(text ?? '')).join('\n');
  return wanted.split(' ').every((word) => texts.includes(word)) || (barcode ?? '').includes(query.trim());
}

/** The only product with exactly that code or, where none has it, the only one that the query finds. */
export function unicoDeLaBusqueda<Product extends SearchedProduct>(
  products: readonly Product[],
  query: string,
): Product | undefined {
  const code = query.trim().toLowerCase();
  const found = products.filter((product) => coincideConBusqueda(product, query));
  const exact = found.filter(({ sku, barcode }) => [sku, barcode].some((known) => known?.toLowerCase() === code));
  const named = exact.length > 0 ? exact : found;
  return named.length === 1 ? named[0] : undefined;
}

/** Stock and minimums as people count them: whole pieces, never fewer than none. */
export const wholePieces = (amount: number | null): number =>
  amount !== null && Number.isFinite(amount) ? Math.max(0, Math.trunc(amount)) : 0;

export interface ChosenSupplier {
  id: string;
  name: string;
  phone?: string | null;
  /** Set for a supplier that uses the portal. */
  userId?: string | null;
}

export function notaDeProveedor(
  { supplierId, supplierName, currentStock }: ProductoDelCatalogo,
  supplier: ChosenSupplier | null,
): string {
  const stock = `hay ${wholePieces(currentStock)}`;
  if (!supplierId) return `sin proveedor · ${stock}`;
  return supplierId === supplier?.id ? `de ${supplierName} · ${stock}` : `su proveedor es otro · ${stock}`;
}

export function renglonDeProducto(
  product: ProductoDelCatalogo,
  supplier: ChosenSupplier | null,
  quantity: number,
  origen: OrigenDelRenglon,
  nota?: string,
): RenglonDelPedidoNuevo {
  return {
    productId: product.id,
    nombre: product.name,
    sku: product.sku,
    codigo: product.barcode,
    unidad: product.unitAbbreviation,
    costo: product.cost,
    cantidad: String(quantity),
    sugerida: null,
    existencia: product.currentStock,
    origen,
    nota: nota ?? notaDeProveedor(product, supplier),
  };
}

/** A product that is in the order already only gets the added quantity. */
export function fusionarRenglones(
  lines: readonly RenglonDelPedidoNuevo[],
  additions: readonly RenglonDelPedidoNuevo[],
): RenglonDelPedidoNuevo[] {
  const merged = new Map(lines.map((line) => [line.productId, line]));
  for (const addition of additions) {
    const line = merged.get(addition.productId);
    const added = leerCantidadDelRenglon(addition.cantidad);
    if (!line) merged.set(addition.productId, addition);
    else if (added !== null) {
      const total = Math.min(MAX_PIEZAS_POR_RENGLON, (leerCantidadDelRenglon(line.cantidad) ?? 0) + added);
      merged.set(addition.productId, { ...line, cantidad: String(total) });
    }
  }
  return [...merged.values()];
}
