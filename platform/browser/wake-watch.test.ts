/*
 * Runs the watch on a fake clock, first awake, then asleep.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { watchWake } from './wake-watch';

afterEach(() => vi.useRealTimers());

test('tells a sleep from the passing of time', () => {
  vi.useFakeTimers();
  const woke = vi.fn<() => void>();
  const stop = watchWake(woke);
  vi.advanceTimersByTime(30 * 60_000);
  expect(woke).not.toHaveBeenCalled();
  // Moves the clock without running timers: the next tick finds a gap of 8 hours and 10 seconds,
  // over the limit of 70 seconds.
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  vi.advanceTimersByTime(10_000);
  expect(woke).toHaveBeenCalledOnce();
  stop();
});
