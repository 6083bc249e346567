/** What the sales page hands to the cart panel beside it. */
import type { PosHandOffs } from '@/common/pos-hand-off';
import type { CashRegisterSession } from '@/features/finance/cash-session/public/cash-sessions';
import type { CartItem } from '@/features/sales/cart/public/cart-item';

/** Somebody whom another screen sent here to be sold to. */
export type PreselectedMember = PosHandOffs['pos_preselected_member'];

export interface CartPanelProps {
  /** The lines that the cashier sees; they are what is charged. */
  cartItems: CartItem[];
  /** Refused during a charge. */
  setCartItems: (items: CartItem[] | ((current: CartItem[]) => CartItem[])) => void;
  onRemoveItem: (id: string) => void;
  /** The branch's current one, open or paused. */
  currentSession: CashRegisterSession | null;
  preselectedMember: PreselectedMember | null;
  /** Once he was sold to, or the cashier chose someone else. */
  onClearPreselectedMember: () => void;
}
