/** Where the cashier sells: the catalogue at the left, the cart and its charge at the right. */
import { useCallback, useRef, useState } from 'react';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { useGymContext } from '@/common/session/use-gym-context';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { usePosCart, useStalePlaces } from '@/features/sales/cart/public/use-pos-cart';
import { CartPanel, type CartPanelHandle } from '@/features/sales/checkout/public/cart-panel';
import { TurnstileCreditButton } from '@/features/sales/checkout/public/turnstile-credit-button';
import { type CashRegisterSession, MAIN_REGISTER_ID } from '@/features/sales/drawer/public/cash-sessions';
import { useCurrentCashSession } from '@/features/sales/drawer/public/use-cash-sessions';
import { CashSessionBadge } from './cash-session-badge';
import { useRestoredCart } from './restored-cart';
import { SalesCounter } from './sales-counter';
import { useHandOff } from './use-hand-off';

/**
 * Reads the drawer once for the badge, the counter and the cart, so they can't disagree about it.
 * `session` has three states: a drawer, null for none, and undefined while that isn't known. Keep
 * the last two apart, or a failed read would look like a closed drawer.
 */
export function SalesPage() {
  const isCartChecked = useRestoredCart();
  useStalePlaces(isCartChecked);
  const { branchId } = useGymContext();
  // Without a branch there is nothing to ask for, so the read is switched off. It would then leave
  // its data undefined for good, which the next line turns into a plain "no drawer".
  const current = useCurrentCashSession({ branchId, registerId: MAIN_REGISTER_ID }, { enabled: branchId !== null });
  const session = branchId === null ? null : current.data;
  return (
    <Page fill>
      <PageHeader
        title="Punto de Venta"
        showDate
        rightContent={<CashSessionBadge session={session} isLoading={current.isLoading} retry={current.refetch} />}
      />
      <div className="grid min-h-0 flex-1 gap-3 max-lg:auto-rows-[minmax(30rem,max-content)] max-lg:overflow-y-auto lg:grid-cols-[minmax(0,1fr)_22.5rem]">
        <Selling session={session} isReading={current.isLoading} isCartChecked={isCartChecked} />
      </div>
    </Page>
  );
}

/**
 * One array for all renders: a new `[]` each time would look like a changed cart to whatever
 * compares the prop.
 */
const NO_LINES: CartItem[] = [];

interface SellingProps {
  /** Undefined while it isn't known whether a drawer is open. */
  session: CashRegisterSession | null | undefined;
  /**
   * Tells the two cases of an undefined session apart: true while the read runs, false once it has
   * ended without an answer.
   */
  isReading: boolean;
  /** Until then no line is shown, or somebody might pay it again. */
  isCartChecked: boolean;
}

/**
 * Holds what both panes share. The handed-over member goes to the counter as a name and to the
 * cart as a whole, and the membership picker can be opened from the counter or by a hand-off.
 */
function Selling({ session, isReading, isCartChecked }: SellingProps) {
  const { cartItems, setCartItems, removeFromCart } = usePosCart();
  const [isChoosingMembership, setIsChoosingMembership] = useState(false);
  // An unknown drawer counts as not open here. The callback lets a hand-off open the picker
  // without a click.
  const { preselectedMember, clearPreselectedMember } = useHandOff(session?.status === 'OPEN', () =>
    setIsChoosingMembership(true),
  );
  const cart = useRef<CartPanelHandle>(null);
  // After a plan is chosen the focus moves to what the cart needs next, such as the client field,
  // so the cashier can go on by keyboard. The ref is read at the time of the call, so the callback
  // needs no dependencies and does nothing while no panel is mounted.
  const focusCart = useCallback(() => cart.current?.focusNextStep(), []);
  return (
    <>
      <div className="group/selling relative flex min-h-0 min-w-0 flex-col">
        <SalesCounter
          session={session}
          isReadingSession={isReading}
          memberName={preselectedMember?.memberName}
          isChoosingMembership={isChoosingMembership}
          onChoosingMembershipChange={setIsChoosingMembership}
          onMembershipChosen={focusCart}
        />
        {/* In a narrow window the key hints below take two lines. */}
        <div className="pointer-events-none absolute right-4 bottom-17 flex *:pointer-events-auto xl:bottom-12">
          <TurnstileCreditButton />
        </div>
      </div>
      <div className="flex min-h-0 min-w-0 flex-col">
        <CartPanel
          ref={cart}
          cartItems={isCartChecked ? cartItems : NO_LINES}
          setCartItems={setCartItems}
          onRemoveItem={removeFromCart}
          currentSession={session}
          preselectedMember={preselectedMember}
          onClearPreselectedMember={clearPreselectedMember}
        />
      </div>
    </>
  );
}
