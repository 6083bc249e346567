/**
 * What the cashier is about to charge. It outlives a change of screen and a restart of the window. Only `change-cart.ts`
 * changes the lines.
 */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { isPreviewActive, onPreviewChange } from '@/common/preview/preview-writes';
import type { CartItem } from './cart-item';

interface StoredCart {
  /** Also those that no longer count; see `visible-lines.ts`. */
  items: CartItem[];
  preselectedMemberId: string | null;
  /** In epoch milliseconds: lines created before it were charged or given up. */
  lastCheckoutTime: number | null;
}

interface PosCartState extends StoredCart {
  /** A line is on its way, and no charge may begin without it. */
  isLoading: boolean;
  /** The product added last, while the screen marks it. */
  recentlyAdded: string | null;
}

const NO_CART: StoredCart = { items: [], preselectedMemberId: null, lastCheckoutTime: null };

/** What the cart does in a role preview stays in memory. */
const storage = createJSONStorage<StoredCart>(() => ({
  getItem: (key) => localStorage.getItem(key),
  setItem: (key, text) => isPreviewActive() || localStorage.setItem(key, text),
  removeItem: (key) => isPreviewActive() || localStorage.removeItem(key),
}));

export const usePosCartStore = create<PosCartState>()(
  persist((): PosCartState => ({ ...NO_CART, isLoading: false, recentlyAdded: null }), {
    name: 'pos-cart-storage',
    storage,
    partialize: ({ items, preselectedMemberId, lastCheckoutTime }) => ({
      items,
      preselectedMemberId,
      lastCheckoutTime,
    }),
    // With nothing stored the cart is empty, also after a preview that filled it.
    merge: (stored, state) => ({ ...state, ...NO_CART, ...(stored as StoredCart | undefined) }),
  }),
);

onPreviewChange((label) => {
  if (label === null) void usePosCartStore.persist.rehydrate();
});

export const useCartItems = (): CartItem[] => usePosCartStore((state) => state.items);
