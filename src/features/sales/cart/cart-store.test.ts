import { expect, test, vi } from 'vitest';
import { setPreviewLabel } from '@/common/preview/preview-writes';
import { topupCartItem } from './public/cart-item';
import { usePosCartStore } from './public/cart-store';
import { beginCharge, endCharge, onChargeLockChange } from './public/charge-lock';

const stored = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => stored.set(key, text),
});

test('one charge runs at a time; its end is told even after a listener that fails', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard = vi.fn();
  onChargeLockChange(() => {
    throw new Error('a broken screen');
  });
  const stop = onChargeLockChange(heard);
  expect([beginCharge(), beginCharge()]).toEqual([true, false]);
  endCharge();
  endCharge();
  expect(heard).toHaveBeenCalledTimes(2);
  stop();
});

const line = topupCartItem(20);

test.each([[[line]], [[]]])('what the cart does in a role preview is gone after it (before: %j)', async (before) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  stored.clear();
  await usePosCartStore.persist.rehydrate();
  if (before.length > 0) usePosCartStore.setState({ items: before });
  const kept = stored.get('pos-cart-storage');
  setPreviewLabel('Caja');
  usePosCartStore.setState({ items: [topupCartItem(50)] });
  setPreviewLabel(null);
  expect(usePosCartStore.getState().items).toEqual(before);
  expect(stored.get('pos-cart-storage')).toBe(kept);
});
