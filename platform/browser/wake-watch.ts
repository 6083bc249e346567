/** Notices that the computer slept: no timer runs meanwhile, but the clock goes on. */

const LOOK_EVERY_MS = 10_000;
const SLEPT_FROM_MS = 60_000;

export function watchWake(onWake: () => void): () => void {
  let last = Date.now();
  const timer = setInterval(() => {
    const now = Date.now();
    if (now - last > LOOK_EVERY_MS + SLEPT_FROM_MS) onWake();
    last = now;
  }, LOOK_EVERY_MS);
  timer.unref();
  return () => clearInterval(timer);
}
