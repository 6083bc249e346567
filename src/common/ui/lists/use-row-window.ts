/** Which rows of a long list are in sight, so that only those are drawn. All rows are equally high. */
import { useCallback, useSyncExternalStore, type RefObject } from 'react';

/** Rows drawn beyond the visible ones; they are replaced in steps of this size, not one by one. */
const STEP = 8;

export interface RowWindow {
  first: number;
  /** Exclusive. */
  end: number;
}

/** `list` is the element that begins with the first row; needed only when something else scrolls above it. */
export function useRowWindow(
  scroller: RefObject<HTMLElement | null>,
  count: number,
  rowHeight: number,
  list?: RefObject<HTMLElement | null>,
): RowWindow {
  const scrolledPast = () => {
    if (!scroller.current || !list?.current) return scroller.current?.scrollTop ?? 0;
    return scroller.current.getBoundingClientRect().top - list.current.getBoundingClientRect().top;
  };
  const subscribe = useCallback(
    (update: () => void) => {
      const element = scroller.current;
      if (!element) return () => {};
      const resized = new ResizeObserver(update);
      resized.observe(element);
      // Also when it appears, as the content of a tab does.
      if (list?.current) resized.observe(list.current);
      element.addEventListener('scroll', update, { passive: true });
      return () => {
        resized.disconnect();
        element.removeEventListener('scroll', update);
      };
    },
    [scroller, list],
  );
  // An outside store is drawn in the same frame as the scrolling; state would show an empty stretch first.
  const top = useSyncExternalStore(subscribe, () => Math.floor(scrolledPast() / rowHeight / STEP));
  const room = useSyncExternalStore(subscribe, () => Math.ceil((scroller.current?.clientHeight ?? 900) / rowHeight));

  const first = Math.min(Math.max(0, (top - 1) * STEP), Math.max(0, count - 1));
  return { first, end: Math.min(count, (top + 2) * STEP + room) };
}
