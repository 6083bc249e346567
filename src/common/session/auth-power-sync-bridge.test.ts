/*
 * Drives the bridge with a real `AuthTokenService` and fake timers, while `connect` and
 * `disconnect` stand for the main process. Token changes go in through `tokens`; what the bridge
 * does in answer is read from `calls`, in order, or from the number of `connect` calls.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createAuthPowerSyncBridge } from './auth-power-sync-bridge';
import { AuthTokenService } from './auth-token-service';

beforeEach(() => void vi.useFakeTimers());

function startBridge() {
  // The storage holds nothing, so the bridge starts without a token and the first `setToken`
  // counts as "set".
  const tokens = new AuthTokenService({ getItem: () => null, setItem: () => {}, removeItem: () => {} });
  const calls: string[] = [];
  let endAttempt = () => {};
  /** No answer comes until the main process is told to disconnect. */
  const hang = () => connect.mockImplementationOnce(() => new Promise<void>((resolve) => (endAttempt = resolve)));
  const connect = vi.fn(async (token: string): Promise<void> => void calls.push(`connect ${token}`));
  const failTimes = (times: number) => {
    for (let time = 0; time < times; time++) connect.mockRejectedValueOnce(new Error('replica not ready'));
  };
  createAuthPowerSyncBridge({
    tokens,
    connect,
    disconnect: async () => {
      calls.push('disconnect');
      endAttempt();
    },
    onTokenRotated: (token) => calls.push(`rotate ${token}`),
  });
  return { tokens, calls, connect, failTimes, hang };
}

test('a failed connection is tried again after 5 and 15 seconds; after a success the waits begin anew', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { tokens, connect, failTimes } = startBridge();
  const attemptsAfter = async (seconds: number) => {
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return connect.mock.calls.length;
  };
  failTimes(2);
  tokens.setToken('a');
  // The first attempt is immediate. The second comes at 5 s, between the checks at 4.9 and 5.1;
  // the third is due at 20 s, so 19.9 still shows two. It succeeds, and no fourth follows.
  expect([
    await attemptsAfter(4.9),
    await attemptsAfter(0.2),
    await attemptsAfter(14.8),
    await attemptsAfter(60),
  ]).toEqual([1, 2, 2, 3]);
  tokens.clearToken();
  failTimes(1);
  tokens.setToken('b');
  expect([await attemptsAfter(4.9), await attemptsAfter(0.2)]).toEqual([4, 5]);
  failTimes(1);
  tokens.clearToken();
  tokens.setToken('c');
  await attemptsAfter(1);
  tokens.clearToken();
  // Attempt 6 failed with token c, and clearing the token cancelled its retry.
  expect(await attemptsAfter(300)).toBe(6);
});

test('a renewed token is handed over without a new connection; the next person gets a new one', async () => {
  const { tokens, calls, hang } = startBridge();
  hang();
  tokens.setToken('ana');
  await vi.advanceTimersByTimeAsync(1000);
  tokens.clearToken();
  tokens.setToken('eva');
  await vi.advanceTimersByTimeAsync(1000);
  tokens.setToken('eva 2');
  await vi.advanceTimersByTimeAsync(1000);
  // The first disconnect releases the hanging attempt, the second is the queued leave. Ana's
  // connection isn't listed because `hang` replaced the function that records it.
  expect(calls).toEqual(['disconnect', 'disconnect', 'connect eva', 'rotate eva 2']);
});
