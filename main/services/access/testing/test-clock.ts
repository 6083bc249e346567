/** A clock that moves only when the test moves it. Real sockets keep working beside it. */
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Clock } from '../clock';

export interface TestClock extends Clock {
  /** Moves the time forward and runs the timers that become due, in order. */
  advance(ms: number): Promise<void>;
  /** Changes the time of day, as a user does: timers keep their remaining delay. */
  set(instant: number | string): void;
  /** The delay of every call of `sleep`. */
  readonly slept: number[];
}

/** `sleep` returns at once and adds its delay to the time, so that code which waits between steps just runs through. */
export function createTestClock(start: number | string = Date.now()): TestClock {
  let elapsed = 0;
  let origin = new Date(start).getTime();
  const timers = new Set<{ at: number; callback: () => void }>();
  const slept: number[] = [];
  return {
    slept,
    now: () => origin + elapsed,
    after(delayMs, callback) {
      const timer = { at: elapsed + delayMs, callback };
      timers.add(timer);
      return () => void timers.delete(timer);
    },
    async sleep(delayMs) {
      slept.push(delayMs);
      elapsed += delayMs;
      await nextTurn();
    },
    async advance(ms) {
      const end = elapsed + ms;
      for (;;) {
        const [due] = [...timers].filter(({ at }) => at <= end).toSorted((a, b) => a.at - b.at);
        if (!due) break;
        timers.delete(due);
        elapsed = Math.max(elapsed, due.at);
        due.callback();
        await nextTurn();
      }
      elapsed = Math.max(elapsed, end);
    },
    set(instant) {
      origin = new Date(instant).getTime() - elapsed;
    },
  };
}
