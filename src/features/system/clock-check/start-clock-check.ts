/** Decides when the clock is measured: soon after the start, now and then, and when somebody may have changed it. */
import { withTimeout } from '@/common/async/with-timeout';
import { MINUTE_MS } from '@/common/days/time-zones';

const FIRST_CHECK_MS = 15_000;
const CHECK_EVERY_MS = 15 * MINUTE_MS;
const MEASUREMENT_LIMIT_MS = 10_000;
const FRESH_MS = 30_000;
const CLOCK_MOVED_MS = 2000;

export interface ClockCheckOptions {
  /** Null when nothing could be measured. */
  medir: (signal: AbortSignal) => Promise<number | null>;
  alMedir: (skew: number) => void;
  /** Tells "focus" and "online": normally the window. */
  eventos: EventTarget;
}

/** By how much the wall clock runs before the one that nobody can set. */
const clockOffset = () => Date.now() - performance.now();

/** Returns what ends it. */
export function startClockCheck({ medir, alMedir, eventos }: ClockCheckOptions): () => void {
  const ended = new AbortController();
  let periodic: ReturnType<typeof setInterval> | undefined;
  let isMeasuring = false;
  let shallRepeat = false;
  let last: { at: number; offset: number } | null = null;

  async function measure(): Promise<void> {
    if (ended.signal.aborted || isMeasuring) return;
    isMeasuring = true;
    const limit = new AbortController();
    const measurement = medir(AbortSignal.any([ended.signal, limit.signal])).catch(() => null);
    const skew = await withTimeout(measurement, MEASUREMENT_LIMIT_MS, () => {
      limit.abort();
      return null;
    });
    isMeasuring = false;
    if (skew !== null && !ended.signal.aborted) {
      last = { at: performance.now(), offset: clockOffset() };
      alMedir(skew);
    }
    if (!shallRepeat) return;
    shallRepeat = false;
    remeasure();
  }

  function remeasure(): void {
    if (!periodic) return;
    if (isMeasuring) {
      shallRepeat = true;
      return;
    }
    const isFresh =
      last && performance.now() - last.at < FRESH_MS && Math.abs(clockOffset() - last.offset) < CLOCK_MOVED_MS;
    if (!isFresh) void measure();
  }

  const first = setTimeout(() => {
    periodic = setInterval(measure, CHECK_EVERY_MS);
    void measure();
  }, FIRST_CHECK_MS);
  for (const event of ['focus', 'online']) eventos.addEventListener(event, remeasure, { signal: ended.signal });

  return () => {
    clearTimeout(first);
    clearInterval(periodic);
    ended.abort();
  };
}
