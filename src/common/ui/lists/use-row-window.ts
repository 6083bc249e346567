/** Which rows of a long list are in sight, so that only those are drawn. All rows are equally high. */
import { useCallback, useSyncExternalStore, type RefObject } from 'react';

/** Rows drawn beyond the visible ones; they are replaced in steps of this size, not one by one. */
const STEP = 8;

export interface RowWindow {
  first: number;
  /** Exclusive. */
  end: number;
}

export function useRowWindow(scroller: RefObject<HTMLElement | null>, count: number, rowHeight: number): RowWindow {
  const subscribe = useCallback(
    (update: () => void) => {
      const element = scroller.current;
      if (!element) return () => {};
      const resized = new ResizeObserver(update);
      resized.observe(element);
      element.addEventListener('scroll', update, { passive: true });
      return () => {
        resized.disconnect();
        element.removeEventListener('scroll', update);
      };
    },
    [scroller],
  );
  // An outside store is drawn in the same frame as the scrolling; state would show an empty stretch first.
  const top = useSyncExternalStore(subscribe, () => Math.floor((scroller.current?.scrollTop ?? 0) / rowHeight / STEP));
  const room = useSyncExternalStore(subscribe, () => Math.ceil((scroller.current?.clientHeight ?? 900) / rowHeight));

  const first = Math.min(Math.max(0, (top - 1) * STEP), Math.max(0, count - 1));
  return { first, end: Math.min(count, (top + 2) * STEP + room) };
}
