/** What the cashier does on the sales screen: every way in which something comes into the cart. */
import { useMemo } from 'react';
import { canAccessNode } from '@/common/access/session-access';
import { pause } from '@/common/async/pause';
import type { Pesos } from '@/common/money/cents';
import { ROUTES } from '@/common/routing/routes';
import { usePageAction } from '@/common/routing/use-page-action';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import { useLatestRef } from '@/common/ui/hooks/use-latest-ref';
import type { MembershipPlan } from '@/features/plans/public/membership-plans';
import { topupCartItem } from '@/features/sales/cart/public/cart-item';
import { cartMoney } from '@/features/sales/cart/public/cart-money';
import { exceedsStock, outOfStockText } from '@/features/sales/cart/public/cart-stock';
import { addItem } from '@/features/sales/cart/public/change-cart';
import type { CartOperations } from '@/features/sales/cart/public/use-pos-cart';
import { unitsInCartNow } from '@/features/sales/cart/public/use-units-in-cart';
import { type CashRegisterSession, UNREAD_SESSION } from '@/features/sales/drawer/public/cash-sessions';
import type { BranchFeeConfig } from '@/features/settings/branches/public/branches';
import type { CatalogProduct } from './catalog-products';
import { ADDED_NOTICE, handleScannedCode } from './scanned-code';
import { membershipLine, visitLine } from './service-lines';

/**
 * What the screen hands in on each render. The operations read it through `latest` at the moment
 * they run, so a value that changes during an `await` is seen in its new state.
 */
interface SellingContext {
  cart: CartOperations;
  /** Undefined until it is read, and when it can't be. */
  session: CashRegisterSession | null | undefined;
  /**
   * While this is true, `whenDrawerIsRead` holds an action back, for `READING_MS` at most.
   */
  isReadingSession: boolean;
  fees: BranchFeeConfig | null;
  /** Null unless the fees could not be read. */
  retryFees: (() => unknown) | null;
  products: readonly CatalogProduct[];
  isCatalogRead: boolean;
  /** Handed over by another screen. */
  memberName: string | undefined;
  showMatches: (code: string) => void;
}

/**
 * The wait for the drawer looks again every 20 ms and gives up after 5000, so after 250 rounds.
 */
const READING_STEP_MS = 20;
const READING_MS = 5000;
const NO_SESSION_NOTICE = { id: 'sin-sesion-de-caja', duration: 3000 };

/** The operations stay the same functions from render to render. */
export function useSelling(context: SellingContext) {
  // The context is a new object on each render, so it goes into a ref: the memo below depends on
  // the ref alone and still reaches current values. `usePageAction` is a hook and has to be called
  // here, not inside a callback.
  const latest = useLatestRef({ ...context, pageAction: usePageAction() });
  return useMemo(() => {
    // True for an open session. In every other case it shows a notice and returns false, so
    // callers just stop. `page` is where the notice's button leads; the scanner passes another one
    // than the default.
    const requireOpenSession = (purpose: string, page: string = ROUTES.SALES.DAY_SALES): boolean => {
      const { session } = latest.current;
      if (session?.status === 'OPEN') return true;
      // Undefined means unknown: asking the cashier to open a drawer would be wrong when one may
      // be open already. Null or another status gets the offer to open one.
      if (session === undefined) toast.error(UNREAD_SESSION, NO_SESSION_NOTICE);
      else
        toast.error(`Abre una sesión de caja para ${purpose}`, {
          ...NO_SESSION_NOTICE,
          duration: 3000,
          action: latest.current.pageAction('Abrir Caja', page, ROUTES.SALES.DAY_SALES),
        });
      return false;
    };
    /** The first scan may come before the screen knows its drawer. Otherwise `act` runs at once. */
    const whenDrawerIsRead = async (act: () => unknown): Promise<void> => {
      // `latest.current` is read anew in each round, so the render that ends the reading also ends
      // the loop. When time runs out, `act` runs all the same and its own session check decides.
      for (let waited = 0; latest.current.isReadingSession && waited < READING_MS; waited += READING_STEP_MS)
        await pause(READING_STEP_MS);
      // Awaited so that the queue of scans goes on after the whole action, not after its start.
      await act();
    };

    // Tail of the queue of scans. It lives inside the memo, so renders don't restart it. `scan`
    // hangs each code onto it and catches a failure there; without that catch one rejected scan
    // would keep all later ones from running.
    let lastScan = Promise.resolve();

    // Session, fees and price are checked in this order, and each refusal returns before the cart
    // is touched. A failed reading of the fees comes before the price check, which would otherwise
    // call the price unconfigured.
    async function sellVisit(): Promise<void> {
      if (!requireOpenSession('agregar visitas')) return;
      const { fees, retryFees } = latest.current;
      if (retryFees)
        return void toast.error('No se pudo leer el precio de la visita', {
          action: { label: 'Reintentar', onClick: () => void retryFees() },
        });
      const { visitPrice, visitCreditsPerPurchase } = fees ?? {};
      if (!visitPrice || visitPrice <= 0)
        return void toast.error('El precio de visita no está configurado', {
          description: canAccessNode(useAuthStore.getState(), 'settings.branch_config')
            ? 'Configure el precio en Administración > Configuración de Sucursal > Finanzas'
            : 'Pide a un administrador que lo configure.',
        });
      // The cart calls this with the tax rate, which isn't known here. Missing credits count as 1,
      // but a configured 0 stays 0.
      const make = (taxRate: number) => visitLine(visitPrice, visitCreditsPerPurchase ?? 1, taxRate);
      if (await latest.current.cart.addService(make))
        toast.success(`Visita agregada (${cartMoney(visitPrice)})`, ADDED_NOTICE);
    }

    return {
      /** Opens the dialog that sells `purpose`. */
      openForSale: (purpose: string, open: () => void) => whenDrawerIsRead(() => requireOpenSession(purpose) && open()),

      // `silencioso` drops the notice of success; refusals are still shown.
      addProductFromCatalog: (product: CatalogProduct, { silencioso = false } = {}) =>
        whenDrawerIsRead(async () => {
          if (!requireOpenSession('agregar productos')) return;
          if (exceedsStock(product)) return void toast.error(outOfStockText(product.currentStock));
          const isAdded = await latest.current.cart.addToCart(product);
          if (isAdded && !silencioso) toast.success(`${product.name} agregado al carrito`, ADDED_NOTICE);
        }),

      // Needs no open session. The units are read from the cart at the time of the click, not from
      // a render: 3 become 2, and 1 removes the line.
      removeOne({ id }: CatalogProduct) {
        const { removeFromCart, updateQuantity } = latest.current.cart;
        const units = unitsInCartNow(id);
        if (units > 1) updateQuantity(id, units - 1);
        else removeFromCart(id);
      },

      scan(code: string): void {
        // The products and the cart are read when this scan gets its turn, not when the code came
        // in.
        const sell = () =>
          handleScannedCode(code, {
            requireOpenSession: () => requireOpenSession('usar el escáner', ROUTES.CASH_CUT),
            products: latest.current.products,
            isCatalogRead: latest.current.isCatalogRead,
            addToCart: latest.current.cart.addToCart,
            showMatches: latest.current.showMatches,
          });
        // One after the other: a product that has to be looked up must not come after the next one.
        lastScan = lastScan.then(() => whenDrawerIsRead(sell)).catch(console.error);
      },

      addVisitLine: () => whenDrawerIsRead(sellVisit),

      // Checks no session and doesn't wait for the drawer.
      addTopup(amount: Pesos) {
        if (addItem(topupCartItem(amount))) toast.success(`Recarga agregada (${cartMoney(amount)})`, ADDED_NOTICE);
      },

      /** False when the cart didn't take it. */
      async addMembership({ id, name, price, durationDays, description }: MembershipPlan): Promise<boolean> {
        if (!requireOpenSession('agregar membresías')) return false;
        const plan = { membershipId: id, membershipName: name, price, durationDays, description };
        if (!(await latest.current.cart.addService((taxRate) => membershipLine(plan, taxRate)))) return false;
        // Read after the cart has answered, so the notice names the member who is selected by
        // then.
        const { memberName } = latest.current;
        toast.success(`Membresía "${name}" agregada al carrito`, {
          description: memberName ? `Para: ${memberName}` : 'Selecciona un cliente para completar la venta',
        });
        return true;
      },
    };
  }, [latest]);
}

export type Selling = ReturnType<typeof useSelling>;
