/*
 * Checks that the hook follows the network in both directions.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useOnlineOnlyAction } from './use-online-only-action';

test('pulling the cable blocks at once, plugging it back frees', async () => {
  const { result, act } = await renderHook(() => useOnlineOnlyAction());
  const network = vi.spyOn(navigator, 'onLine', 'get');
  for (const online of [false, true]) {
    // Set before the event, because the hook reads `navigator.onLine` again when it fires; the
    // event itself carries no state.
    network.mockReturnValue(online);
    await act(() => void window.dispatchEvent(new Event(online ? 'online' : 'offline')));
    expect(result.current.blocked).toBe(!online);
  }
});
