/*
 * Mounts the router with an empty bridge object, which is enough to make it keep the path in the
 * hash, and follows the real address of the test window.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useLocation } from 'wouter';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { WindowRouter } from './window-router';

test("in the desktop program the path lives in the hash, and a page's query goes with the page", async () => {
  const address = location.href;
  // Has to come before the render, when `WindowRouter` chooses between hash and path.
  Object.assign(window, { rawChannelBridge: {} });
  onTestFinished(() => {
    delete window.rawChannelBridge;
    history.replaceState(null, '', address);
  });
  const { result, act } = await renderHook(() => [useLocation()[0], useAppNavigate()] as const, {
    wrapper: WindowRouter,
  });
  const goTo = (path: string) => act(() => result.current[1](path));
  const { pathname } = location;
  await goTo('/members?tab=pagos');
  expect([location.pathname, location.search, location.hash]).toEqual([pathname, '?tab=pagos', '#/members']);
  await goTo('/sales');
  expect([location.pathname, location.search, location.hash]).toEqual([pathname, '', '#/sales']);

  // The browser goes back asynchronously, so the check below is repeated until the old query and
  // path have returned.
  history.back();
  await vi.waitFor(() => expect([location.search, result.current[0]]).toEqual(['?tab=pagos', '/members']));
});
