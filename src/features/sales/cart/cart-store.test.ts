import { beforeEach, expect, test, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { toast } from '@/common/ui/feedback/toast';
import { type CartItem, topupCartItem } from './public/cart-item';
import { usePosCartStore } from './public/cart-store';
import { beginCharge, endCharge, onChargeLockChange } from './public/charge-lock';

const stored = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => stored.set(key, text),
});

const line = (id: string, itemType: CartItem['itemType'] = 'PRODUCT', changes: Partial<CartItem> = {}): CartItem => ({
  ...topupCartItem(49.9, 1),
  id,
  itemType,
  ...changes,
});
const cart = () => usePosCartStore.getState();
const ids = () => cart().items.map(({ id }) => id);

beforeEach(() => {
  stored.clear();
  return usePosCartStore.persist.rehydrate();
});

test('a product added again counts up; a membership gets a line of its own', () => {
  for (const added of [line('p'), line('m', 'MEMBERSHIP'), line('p'), line('p'), line('m', 'MEMBERSHIP')])
    cart().addItem(added);
  expect(cart().items).toMatchObject([{ id: 'p', quantity: 3, total: 149.7 }, { id: 'm' }, { id: 'm' }]);
  cart().updateQuantity('p', 0);
  expect(cart().items[0]).toMatchObject({ quantity: 3 });
});

const fee = (id: string, linkedItemId: string | null, itemType: CartItem['itemType'] = 'INSCRIPTION') =>
  line(id, itemType, { linkedItemId });

test.each<[string, CartItem[], removed: string, left: string[]]>([
  [
    'an inscription takes its membership, but not the maintenance',
    [line('m', 'MEMBERSHIP'), fee('i', 'm'), fee('y', 'm', 'MAINTENANCE')],
    'i',
    ['y'],
  ],
  [
    'the last membership takes every fee that names one',
    [line('p'), line('m', 'MEMBERSHIP'), fee('i', 'm'), fee('of one gone', 'x'), fee('free', null)],
    'm',
    ['p', 'free'],
  ],
  [
    'one of two memberships goes alone',
    [line('m', 'MEMBERSHIP'), line('n', 'MEMBERSHIP'), fee('i', 'm')],
    'm',
    ['n', 'i'],
  ],
])('%s', (_, items, removed, left) => {
  cart().setItems(items);
  cart().removeItem(removed);
  expect(ids()).toEqual(left);
});

test('while a charge runs the cart stands still and no second one begins; its end empties the cart', () => {
  const notice = vi.spyOn(toast, 'info').mockReturnValue('');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard = vi.fn();
  onChargeLockChange(() => {
    throw new Error('a broken screen');
  });
  const stop = onChargeLockChange(heard);
  cart().setItems([line('p')]);

  expect([beginCharge(), beginCharge()]).toEqual([true, false]);
  cart().addItem(line('q'));
  cart().removeItem('p');
  cart().updateQuantity('p', 5);
  cart().clearCart();
  expect(cart().items).toEqual([line('p')]);
  expect(notice).toHaveBeenCalledTimes(4);

  cart().clearAfterCheckout();
  expect(cart()).toMatchObject({ items: [], lastCheckoutTime: expect.any(Number) });
  endCharge();
  endCharge();
  expect(heard).toHaveBeenCalledTimes(2);
  stop();
  cart().addItem(line('q'));
  expect(ids()).toEqual(['q']);
});

test.each([[[line('p')]], [[]]])('what the cart does in a role preview is gone after it (before: %j)', (before) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  if (before.length > 0) cart().setItems(before);
  const kept = stored.get('pos-cart-storage');
  setPreviewLabel('Caja');
  cart().addItem(line('q'));
  expect(ids()).toContain('q');
  setPreviewLabel(null);
  expect(cart().items).toEqual(before);
  expect(stored.get('pos-cart-storage')).toBe(kept);
});
