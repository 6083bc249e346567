/** What the cashier is about to charge. It outlives a change of screen and a restart of the window. */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { isPreviewActive, onPreviewChange } from '@/common/preview/preview-writes';
import { removeWithLinkedItems } from '../linked-lines';
import { type CartItem, withQuantity } from './cart-item';
import { isCartLockedDuringCharge } from './charge-lock';

interface StoredCart {
  items: CartItem[];
  preselectedMemberId: string | null;
  /** In epoch milliseconds: lines created before it were charged or given up. */
  lastCheckoutTime: number | null;
}

interface PosCartState extends StoredCart {
  /** A product is being added. */
  isLoading: boolean;
  /** The product added last, while the screen marks it. */
  recentlyAdded: string | null;
  /** These four do nothing but tell the cashier while a charge runs. */
  addItem(item: CartItem): void;
  /** Lines tied to it go too. */
  removeItem(id: string): void;
  updateQuantity(id: string, quantity: number): void;
  clearCart(): void;
  /** Empties the cart at the end of a charge, which still holds the lock. */
  clearAfterCheckout(): void;
  /** Not refused during a charge: whoever hands in lines asks the lock first. */
  setItems(items: CartItem[] | ((current: CartItem[]) => CartItem[])): void;
  setPreselectedMember(id: string | null): void;
}

const NO_CART: StoredCart = { items: [], preselectedMemberId: null, lastCheckoutTime: null };

const EMPTIED = { items: [], preselectedMemberId: null, recentlyAdded: null };

/** Each of them stands for one locker, membership, place or appointment. */
const ALWAYS_OWN_LINE: readonly string[] = ['LOCKER_RENTAL', 'MEMBERSHIP', 'CLASS_ENROLLMENT', 'APPOINTMENT'];

function withAdded(items: CartItem[], added: CartItem): CartItem[] {
  const isInCart = !ALWAYS_OWN_LINE.includes(added.itemType) && items.some(({ id }) => id === added.id);
  if (!isInCart) return [...items, added];
  return items.map((item) => (item.id === added.id ? withQuantity(item, item.quantity + 1) : item));
}

/** What the cart does in a role preview stays in memory. */
const storage = createJSONStorage<StoredCart>(() => ({
  getItem: (key) => localStorage.getItem(key),
  setItem: (key, text) => isPreviewActive() || localStorage.setItem(key, text),
  removeItem: (key) => isPreviewActive() || localStorage.removeItem(key),
}));

export const usePosCartStore = create<PosCartState>()(
  persist(
    (set) => {
      const change = (changed: (state: PosCartState) => Partial<PosCartState>) => {
        if (!isCartLockedDuringCharge()) set(changed);
      };
      return {
        ...NO_CART,
        isLoading: false,
        recentlyAdded: null,
        addItem: (added) => change(({ items }) => ({ items: withAdded(items, added) })),
        removeItem: (id) =>
          change(({ items }) => {
            const line = items.find((item) => item.id === id);
            const removed = line ? removeWithLinkedItems(line, items) : [];
            return { items: items.filter((item) => !removed.includes(item.id)) };
          }),
        updateQuantity: (id, quantity) =>
          change(({ items }) =>
            quantity < 1 ? {} : { items: items.map((item) => (item.id === id ? withQuantity(item, quantity) : item)) },
          ),
        clearCart: () => change(() => EMPTIED),
        clearAfterCheckout: () => set({ ...EMPTIED, lastCheckoutTime: Date.now() }),
        setItems: (items) => set((state) => ({ items: typeof items === 'function' ? items(state.items) : items })),
        setPreselectedMember: (preselectedMemberId) => set({ preselectedMemberId }),
      };
    },
    {
      name: 'pos-cart-storage',
      storage,
      partialize: ({ items, preselectedMemberId, lastCheckoutTime }) => ({
        items,
        preselectedMemberId,
        lastCheckoutTime,
      }),
      // With nothing stored the cart is empty, also after a preview that filled it.
      merge: (stored, state) => ({ ...state, ...NO_CART, ...(stored as StoredCart | undefined) }),
    },
  ),
);

onPreviewChange((label) => {
  if (label === null) void usePosCartStore.persist.rehydrate();
});

export const useCartItems = (): CartItem[] => usePosCartStore((state) => state.items);
