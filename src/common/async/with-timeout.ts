/** Waits for something only so long. */

/** The promise's outcome, or the fallback's when the time limit passes first. */
export function withTimeout<T, Fallback>(
  promise: Promise<T>,
  milliseconds: number,
  fallback: () => Fallback,
): Promise<T | Awaited<Fallback>> {
  let timer: ReturnType<typeof setTimeout>;
  const limit = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, milliseconds);
  });
  return Promise.race([promise, limit.then(fallback)]).finally(() => clearTimeout(timer));
}
