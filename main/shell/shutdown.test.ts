/*
 * Fires an app's events by hand at `guardQuitting`. The clean-up never settles, which holds the
 * program in its closing state: a second start before that must not relaunch it, and one during it
 * must, once.
 */
import { expect, test, vi } from 'vitest';
import { guardQuitting } from './shutdown';

test('an installed program that is started again while it closes opens again', () => {
  const listeners = new Map<string, (event: { preventDefault(): void }) => void>();
  const emit = (event: string) => listeners.get(event)?.({ preventDefault: () => {} });
  const app = {
    isPackaged: true,
    on: (event: string, listener: () => void) => void listeners.set(event, listener),
    exit: () => {},
    relaunch: vi.fn(),
  };
  guardQuitting(
    app as never,
    () => false,
    () => new Promise(() => {}),
  );
  emit('second-instance');
  expect(app.relaunch).not.toHaveBeenCalled();
  emit('before-quit');
  emit('second-instance');
  expect(app.relaunch).toHaveBeenCalledOnce();
});
