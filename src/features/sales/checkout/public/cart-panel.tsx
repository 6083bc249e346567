/** The right column of the sales screen: what is being sold, to whom, and its charge. */
import { ShoppingCart, Trash2 } from 'lucide-react';
import { formatMoney } from '@/common/money/money-display';
import { sumMoney } from '@/common/money/cents';
import type { PosHandOffs } from '@/common/pos-hand-off';
import { Button } from '@/common/ui/button';
import { Card } from '@/common/ui/card';
import { EmptyNotice } from '@/common/ui/data-view';
import type { CashRegisterSession } from '@/features/finance/cash-session/public/cash-sessions';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import type { PosCart } from '@/features/sales/cart/public/use-pos-cart';

export type PreselectedMember = PosHandOffs['pos_preselected_member'];

export interface CartPanelProps extends Pick<PosCart, 'setCartItems'> {
  /** The lines that the cashier sees. */
  cartItems: CartItem[];
  onRemoveItem: (lineId: string) => void;
  /** Null while the branch has none, and while it isn't read. */
  currentSession: CashRegisterSession | null;
  /** Handed over by another screen. */
  preselectedMember: PreselectedMember | null;
  onClearPreselectedMember: () => void;
}

export function CartPanel({ cartItems, onRemoveItem }: CartPanelProps) {
  return (
    <Card aria-label="Carrito" className="min-h-0 flex-1">
      <h2 className="px-4 pt-4 text-base font-semibold">Carrito</h2>
      {cartItems.length === 0 ? (
        <EmptyNotice
          icon={<ShoppingCart aria-hidden />}
          title="Carrito vacío"
          description="Selecciona productos para comenzar una venta"
        />
      ) : (
        <ul className="flex min-h-0 flex-1 flex-col overflow-y-auto px-4 py-2">
          {cartItems.map(({ id, name, quantity, total }) => (
            <li key={id} className="flex items-center gap-2 border-b border-line-faint py-2">
              <span className="min-w-0 flex-1 truncate">{name}</span>
              <span className="text-secondary tabular-nums">{quantity}</span>
              <span className="w-20 text-right tabular-nums">{formatMoney(total)}</span>
              <Button
                variant="neutral"
                size="small"
                text
                aria-label={`Quitar ${name} del carrito`}
                icon={<Trash2 aria-hidden />}
                onClick={() => onRemoveItem(id)}
              />
            </li>
          ))}
        </ul>
      )}
      <p className="flex justify-between border-t border-line px-4 py-3 font-display text-xl font-semibold tabular-nums">
        Total <span>{formatMoney(sumMoney(cartItems.map(({ total }) => total)))}</span>
      </p>
    </Card>
  );
}
