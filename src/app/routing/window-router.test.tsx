import { expect, onTestFinished, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { WindowRouter } from './window-router';

test("in the desktop program the path lives in the hash, and a page's query goes with the page", async () => {
  const address = location.href;
  Object.assign(window, { rawChannelBridge: {} });
  onTestFinished(() => {
    delete window.rawChannelBridge;
    history.replaceState(null, '', address);
  });
  const { result, act } = await renderHook(() => useAppNavigate(), { wrapper: WindowRouter });
  const { pathname } = location;
  await act(() => result.current('/members?tab=pagos'));
  expect([location.pathname, location.search, location.hash]).toEqual([pathname, '?tab=pagos', '#/members']);
  await act(() => result.current('/sales'));
  expect([location.pathname, location.search, location.hash]).toEqual([pathname, '', '#/sales']);
});
