/** Puts what needs the branch's taxes into the cart: products, from the catalogue and from the scanner, and services. */
import { pause } from '@/common/async/pause';
import { priceWithoutTax, resolveItemTaxRegime, type TaxRegime } from '@/common/rules/sales/tax-regime';
import { toast } from '@/common/ui/feedback/toast';
import type { Product } from '@main/powersync/tables/row-types';
import type { CartItem } from './public/cart-item';
import { exceedsStock, outOfStockText } from './public/cart-stock';
import { usePosCartStore } from './public/cart-store';
import { addItem, addMadeLine, isCartLockedDuringCharge } from './public/change-cart';

/** What a product has to tell to become a line. */
export interface ProductForSale extends Pick<
  Product,
  | 'id'
  | 'name'
  | 'salePrice'
  | 'currentStock'
  | 'categoryId'
  | 'isService'
  | 'isDiscountable'
  | 'taxMode'
  | 'taxable'
  | 'taxRate'
> {
  category: { isDiscountable: boolean } | null;
}

const MARKED_MS = 1000;
const TAX_STEP_MS = 100;
const TAX_WAIT_MS = 5000;

let adding = 0;

/** Until `endAdding` no charge begins: it would leave the line unpaid, in the next customer's cart. */
function beginAdding(): void {
  adding++;
  usePosCartStore.setState({ isLoading: true });
}

function endAdding(): void {
  if (--adding === 0) usePosCartStore.setState({ isLoading: false });
}

/** Nothing is priced with a guessed tax: null when the branch's own isn't read in time, and the cashier knows it. */
async function knownRegime(readRegime: () => TaxRegime): Promise<TaxRegime | null> {
  if (readRegime().origen !== 'cargando') return readRegime();
  beginAdding();
  for (let waited = 0; readRegime().origen === 'cargando' && waited < TAX_WAIT_MS; waited += TAX_STEP_MS)
    await pause(TAX_STEP_MS);
  endAdding();
  if (readRegime().origen !== 'cargando') return readRegime();
  toast.info('Cargando los impuestos de la sucursal. Vuelve a agregar el producto en un momento.');
  return null;
}

function lineOf(product: ProductForSale, regime: TaxRegime): CartItem {
  const { id, name, salePrice, categoryId, isService, isDiscountable, category } = product;
  const { rate, factor } = resolveItemTaxRegime(regime, product);
  return {
    id,
    name,
    quantity: 1,
    price: salePrice,
    basePrice: priceWithoutTax(salePrice, rate),
    taxRate: rate,
    taxable: factor !== 'EXENTO',
    total: salePrice,
    itemType: 'PRODUCT',
    categoryId,
    isService,
    isDiscountable,
    categoryIsDiscountable: category?.isDiscountable ?? true,
  };
}

/** Asks for the stock again: of two quick scans the first may have taken the last piece. */
function putIn(product: ProductForSale, regime: TaxRegime): boolean {
  if (exceedsStock(product)) {
    toast.error(outOfStockText(product.currentStock));
    return false;
  }
  return addItem(lineOf(product, regime));
}

/** One unit. False when it wasn't added; the cashier then knows why. */
export async function addProduct(product: ProductForSale, readRegime: () => TaxRegime): Promise<boolean> {
  if (isCartLockedDuringCharge()) return false;
  if (!(product.salePrice > 0)) {
    toast.error(`El producto "${product.name}" no tiene precio de venta configurado.`);
    return false;
  }
  const regime = await knownRegime(readRegime);
  if (regime === null || !putIn(product, regime)) return false;
  usePosCartStore.setState({ recentlyAdded: product.id });
  setTimeout(() => {
    if (usePosCartStore.getState().recentlyAdded === product.id) usePosCartStore.setState({ recentlyAdded: null });
  }, MARKED_MS);
  return true;
}

/** `make` may reserve on the server what the line sells; see `addMadeLine`. */
export async function addService(
  make: (taxRate: number) => CartItem | Promise<CartItem>,
  readRegime: () => TaxRegime,
): Promise<boolean> {
  const regime = await knownRegime(readRegime);
  return regime !== null && addMadeLine(() => make(regime.rate));
}
