/** Limits how many jobs run at the same time. */

/** At most `limit` jobs run at once; the others start in the order in which they came, each when another has ended. */
export function atMostAtOnce(limit: number): <T>(job: () => Promise<T>) => Promise<T> {
  const waiting: (() => void)[] = [];
  let running = 0;
  return async (job) => {
    if (running < limit) running++;
    else await new Promise<void>((start) => waiting.push(start));
    try {
      return await job();
    } finally {
      // The next job takes this one's place, so that none that comes now passes it.
      const startNext = waiting.shift();
      if (startNext) startNext();
      else running--;
    }
  };
}
