/** The current time for what a screen derives from it, renewed on a fixed step while the window is visible. */
import { useEffect, useState } from 'react';
import { clockBucket } from '../days/clock-times';

/** Changes once per interval, on its whole multiples: with a minute, when the clock on the wall does. */
export function useClockTick(intervalMs = 30_000): number {
  const [tick, setTick] = useState(() => clockBucket(intervalMs));

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = () => {
      clearTimeout(timer);
      if (document.visibilityState === 'hidden') return;
      setTick(clockBucket(intervalMs));
      timer = setTimeout(follow, intervalMs - (Date.now() % intervalMs));
    };
    follow();
    document.addEventListener('visibilitychange', follow);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', follow);
    };
  }, [intervalMs]);

  return tick;
}
