/*
 * Checks what the cart store keeps, hides and drops across charges, role previews, restarts, user
 * changes and a storage that fails. The browser's storage is replaced by a map, which the tests
 * can fill or read directly; rehydrating from it plays a restart of the app. The store, the
 * session and the charge lock are shared by the whole file, so a test sets the state it depends on
 * before it checks anything.
 */
import { expect, test, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { useAuthStore } from '@/common/session/session';
import { type CartItem, topupCartItem } from './public/cart-item';
import { type CartClient, usePosCartStore } from './public/cart-store';
import { beginCharge, endCharge, onChargeLockChange } from './public/charge-lock';
import { sortLines } from './public/visible-lines';

const stored = new Map<string, string>();
// Answers null for an absent key, as the browser's storage does.
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => stored.set(key, text),
});

test('one charge runs at a time; its end is told even after a listener that fails', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard = vi.fn();
  // Registered before the listener that is checked, so its error would keep the news from the
  // second one if it weren't caught for each listener.
  onChargeLockChange(() => {
    throw new Error('a broken screen');
  });
  const stop = onChargeLockChange(heard);
  expect([beginCharge(), beginCharge()]).toEqual([true, false]);
  endCharge();
  endCharge();
  // Two calls: one for the charge that began and one for its end. The refused second beginning and
  // the repeated end tell nobody.
  expect(heard).toHaveBeenCalledTimes(2);
  stop();
});

const line = topupCartItem(20);

// Each row is a list of arguments, hence the extra brackets: the first run starts with one line in
// the cart, the second with none.
test.each([[[line]], [[]]])('what the cart does in a role preview is gone after it (before: %j)', async (before) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  stored.clear();
  await usePosCartStore.persist.rehydrate();
  if (before.length > 0) usePosCartStore.setState({ items: before });
  // The stored text is compared as a whole, so a preview that left its line of 50 in storage would
  // fail even if the cart on screen looked right.
  const kept = stored.get('pos-cart-storage');
  setPreviewLabel('Caja');
  usePosCartStore.setState({ items: [topupCartItem(50)] });
  setPreviewLabel(null);
  expect(usePosCartStore.getState().items).toEqual(before);
  expect(stored.get('pos-cart-storage')).toBe(kept);
});

test('a cart waits for who filled it, also through a restart; the next user begins with an empty one', async () => {
  const signIn = (id: string) => useAuthStore.setState({ user: { id, email: '', name: '', lastName: null } });
  const signOut = () => useAuthStore.setState({ user: null });
  const lines = () => {
    const { visible, stale } = sortLines(usePosCartStore.getState());
    return { visible: visible.map(({ name }) => name), givenBack: stale.map(({ name }) => name) };
  };
  const now = Date.now();
  const classEnrollmentData = { enrollmentId: 'e' } as CartItem['classEnrollmentData'];
  // The ids end in the time the line was made. With the current time and no checkout, none of them
  // has expired, so only the change of user can remove them.
  const filled: CartItem[] = [
    { ...line, id: 'water', name: 'Agua', itemType: 'PRODUCT' },
    { ...line, id: `membership-m-${now}`, name: 'Mensual', itemType: 'MEMBERSHIP' },
    { ...line, id: `class-enrollment-e-${now}`, name: 'Yoga', itemType: 'CLASS_ENROLLMENT', classEnrollmentData },
  ];
  signIn('laura');
  const client = { userId: 'u-ana', name: 'Ana' } as CartClient;
  usePosCartStore.setState({ items: filled, preselectedMemberId: 'ana', client, lastCheckoutTime: null });
  signOut();
  // Reads the cart back from storage while nobody is signed in, as after a restart.
  await usePosCartStore.persist.rehydrate();
  signIn('laura');
  expect(lines()).toEqual({ visible: ['Agua', 'Mensual', 'Yoga'], givenBack: [] });
  expect(usePosCartStore.getState().client).toEqual(client);

  signOut();
  await usePosCartStore.persist.rehydrate();
  signIn('mario');
  // The product and the membership simply go. The class enrolment holds a place, so it stays among
  // the stale lines until that place is given back.
  expect(lines()).toEqual({ visible: [], givenBack: ['Yoga'] });
  expect(usePosCartStore.getState()).toMatchObject({ preselectedMemberId: null, client: null });
  // The cart is not kept for a return: once another user has signed in, its first owner finds it
  // empty too.
  signIn('laura');
  expect(lines().visible).toEqual([]);
});

test('a line that only a newer version sells is not charged after a return to this one', async () => {
  const items = [line, { ...line, itemType: 'NEWER_CODE' }];
  // Written in the form the persist middleware stores, the state beside its version, with an item
  // type this code doesn't know.
  stored.set('pos-cart-storage', JSON.stringify({ state: { items }, version: 0 }));
  await usePosCartStore.persist.rehydrate();
  expect(usePosCartStore.getState().items).toEqual([line]);
});

test('a full storage stops neither a sign-in nor the cart, which still belongs to who filled it', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Writing fails from here on, so what follows can only rest on the state in memory: the same
  // user keeps the line, another one gets an empty cart.
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('full');
  });
  const signIn = (id: string) => useAuthStore.setState({ user: { id, email: '', name: '', lastName: null } });
  signIn('ana');
  usePosCartStore.setState({ items: [line] });
  signIn('ana');
  expect(usePosCartStore.getState().items).toEqual([line]);
  signIn('luis');
  expect(usePosCartStore.getState().items).toEqual([]);
  full.mockRestore();
});
