/** Time for the access services. Their waits run from seconds to weeks, so tests replace it. */

export interface Clock {
  /** Milliseconds since the epoch. */
  now(): number;
  /** Calls once after the delay, without keeping the process alive. Returns the function that cancels it. */
  after(delayMs: number, callback: () => void): () => void;
  sleep(delayMs: number): Promise<void>;
}

export const systemClock: Clock = {
  now: () => Date.now(),
  after(delayMs, callback) {
    const timer = setTimeout(callback, delayMs).unref();
    return () => clearTimeout(timer);
  },
  sleep: (delayMs) => new Promise((resolve) => void systemClock.after(delayMs, resolve)),
};
