/**
 * What the cashier is about to charge. It outlives a change of screen and a restart of the window, not its cashier. Only
 * `change-cart.ts` changes the lines.
 */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { isPreviewActive, onPreviewChange } from '@/common/preview/preview-writes';
import type { AuthState } from '@/common/session/auth-state';
import { useAuthStore } from '@/common/session/session';
import { windowStorage } from '@/common/session/text-storage';
import { isOneOf } from '@/common/text/codes';
import type { SelectedPerson } from '@/features/people/picker/public/user-autocomplete';
import { CART_ITEM_TYPES } from '@main/powersync/tables/enums';
import { type CartItem, expired, holdsPlace } from './cart-item';

export interface CartClient extends SelectedPerson {
  /** A line of theirs has named them, and nobody chose them: they leave with the last line. */
  isOfLine?: boolean;
}

interface StoredCart {
  /** Also those that no longer count; see `visible-lines.ts`. */
  items: CartItem[];
  preselectedMemberId: string | null;
  /** Whom the lines are for, as the till showed it last. Without lines it means nothing. */
  client: CartClient | null;
  /** In epoch milliseconds: lines created before it were charged or given up. */
  lastCheckoutTime: number | null;
}

interface PosCartState extends StoredCart {
  /** A line is on its way, and no charge may begin without it. */
  isLoading: boolean;
  /** The product added last, while the screen marks it. */
  recentlyAdded: string | null;
}

const NO_CART: StoredCart = { items: [], preselectedMemberId: null, client: null, lastCheckoutTime: null };

/** What the cart does in a role preview stays in memory. */
const storage = createJSONStorage<StoredCart>(() => ({
  getItem: windowStorage.getItem,
  setItem: (key, text) => isPreviewActive() || windowStorage.setItem(key, text),
  removeItem: (key) => isPreviewActive() || windowStorage.removeItem(key),
}));

export const usePosCartStore = create<PosCartState>()(
  persist((): PosCartState => ({ ...NO_CART, isLoading: false, recentlyAdded: null }), {
    name: 'pos-cart-storage',
    storage,
    partialize: ({ items, preselectedMemberId, client, lastCheckoutTime }) => ({
      items,
      preselectedMemberId,
      client,
      lastCheckoutTime,
    }),
    // With nothing stored the cart is empty, also after a preview that filled it.
    merge(stored, state) {
      const cart = { ...NO_CART, ...(stored as StoredCart | undefined) };
      // A newer version may have left lines that this one can neither show nor charge.
      return { ...state, ...cart, items: cart.items.filter(({ itemType }) => isOneOf(CART_ITEM_TYPES, itemType)) };
    },
  }),
);

onPreviewChange((label) => {
  if (label === null) void usePosCartStore.persist.rehydrate();
});

const OWNER_KEY = 'pos-cart-owner';
let owner = windowStorage.getItem(OWNER_KEY);

/** Kept on disk, because a charged cart may come back after a power cut, when somebody else signs in first. */
function giveCartTo(userId: string): void {
  if (owner === userId) return;
  if (owner !== null)
    usePosCartStore.setState(({ items }) => ({
      ...NO_CART,
      items: items.filter(holdsPlace).map(expired),
      // The new cart has no part in any sale made until now.
      lastCheckoutTime: Date.now(),
      recentlyAdded: null,
    }));
  owner = userId;
  windowStorage.setItem(OWNER_KEY, userId);
}

const followUser = ({ user }: Pick<AuthState, 'user'>) => user && giveCartTo(user.id);
followUser(useAuthStore.getState());
useAuthStore.subscribe(followUser);

export const useCartItems = (): CartItem[] => usePosCartStore((state) => state.items);
