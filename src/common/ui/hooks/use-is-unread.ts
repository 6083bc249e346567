import { useEffect, useState } from 'react';
import { DOUBLE_PRESS_MS } from '../held-enter';

/**
 * For what comes up by itself: whether it has only just done so. A click that comes now was meant for what lay there
 * before. Without news there is nothing to read.
 */
export function useIsUnread(news: unknown): boolean {
  const [read, setRead] = useState<unknown>();
  useEffect(() => {
    const timer = setTimeout(() => setRead(news), DOUBLE_PRESS_MS);
    return () => clearTimeout(timer);
  }, [news]);
  return news !== undefined && read !== news;
}
