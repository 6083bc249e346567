/** What a scanned code stands for: a product's barcode, its own code, or a part of several. */
import { formatCount } from '@/common/text/counts';
import { toast } from '@/common/ui/feedback/toast';
import { isBarcode, isScannerFast, type KeyRun } from '@/common/ui/key-burst';
import { buscarProductoPorCodigo } from '@/features/inventory/products/public/product-reads';
import { exceedsStock, outOfStockText } from '@/features/sales/cart/public/cart-stock';
import { isCartLockedDuringCharge } from '@/features/sales/cart/public/change-cart';
import type { ProductForSale } from '@/features/sales/cart/public/use-pos-cart';
import type { CatalogProduct } from './catalog-products';
import { afterNextFrame, playScanErrorBeep, playScanSuccessBeep } from './scan-beeps';

/** Each added line replaces the previous one's toast, which is short: the cart shows the same. */
export const ADDED_NOTICE = { id: 'agregado-al-carrito', duration: 1500 };

export interface ScanActions {
  /** False, with a notice, while nothing may be sold. */
  requireOpenSession: () => boolean;
  products: readonly CatalogProduct[];
  /** False until the products are read, and when they can't be. */
  isCatalogRead: boolean;
  addToCart: (product: ProductForSale) => Promise<boolean>;
  /** For the cashier to choose from. */
  showMatches: (code: string) => void;
}

const refuse = (text: string, description?: string) => {
  playScanErrorBeep();
  toast.error(text, { description });
};

async function addScanned(product: ProductForSale, description: string, { addToCart }: ScanActions): Promise<void> {
  if (exceedsStock(product)) return refuse(outOfStockText(product.currentStock, product.name));
  if (!(await addToCart(product))) return playScanErrorBeep();
  playScanSuccessBeep();
  afterNextFrame(() => toast.success(`${product.name} agregado`, { description, ...ADDED_NOTICE }));
}

const isSameCode = (one: string | null, other: string) => one?.toLowerCase() === other.toLowerCase();

/** With Caps Lock on, a reader sends small letters for capitals and the other way round. */
export const hasCode = ({ barcode, sku }: CatalogProduct, code: string): boolean =>
  code !== '' && (isSameCode(barcode, code) || isSameCode(sku, code));

const hasPartOfCode = ({ barcode, sku }: CatalogProduct, part: string) =>
  [barcode, sku].some((code) => code?.toLowerCase().includes(part.toLowerCase()));

/**
 * Whether `run`, the end of the search text that arrived without a pause, is a code and not a quickly typed name or number.
 * After other text only a complete code counts, since people type the end of "agua 600" fast too.
 */
export function isScannedCode(run: KeyRun, searchText: string, products: readonly CatalogProduct[]): boolean {
  const burst = run.text;
  if (burst.length < 3) return false;
  if (isBarcode(burst) || products.some((product) => hasCode(product, burst))) return true;
  if (burst !== searchText || !isScannerFast(run)) return false;
  return /^[^\s\d]*\d\S*$/.test(burst) || products.some((product) => hasPartOfCode(product, burst));
}

export async function handleScannedCode(code: string, actions: ScanActions): Promise<void> {
  if (isCartLockedDuringCharge() || !actions.requireOpenSession()) return playScanErrorBeep();

  const onSale = actions.products.find(({ barcode }) => barcode === code);
  const stored = onSale ? null : await buscarProductoPorCodigo(code).catch(() => 'unread' as const);
  // Among products that weren't read, a code isn't unknown.
  if (stored === 'unread' || (!stored && !onSale && !actions.isCatalogRead))
    return refuse(`No se pudo buscar el producto: ${code}`, 'No se pudieron leer los productos. Escanéalo otra vez.');
  const known = onSale ?? stored;
  if (known && (known.isService || stored?.isActive === false))
    return refuse(`"${known.name}" no es un producto físico disponible para venta`);
  if (known) return addScanned(known, `Código: ${code}`, actions);

  const goods = actions.products.filter(({ isService }) => !isService);
  const bySku = goods.find(({ sku }) => sku === code) ?? goods.find(({ sku }) => isSameCode(sku, code));
  if (bySku) return addScanned(bySku, `SKU: ${code}`, actions);

  const partial = goods.filter((product) => hasPartOfCode(product, code));
  if (partial.length < 2)
    return refuse(`Producto no encontrado: ${code}`, 'Verifica que el código esté registrado en el inventario');
  actions.showMatches(code);
  playScanErrorBeep();
  toast.info(`${formatCount(partial.length)} productos encontrados`, { description: 'Selecciona el producto deseado' });
}
