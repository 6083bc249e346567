/** The size of an element, following every resize. Null until it has been measured. */
import { useCallback, useState } from 'react';

export interface Size {
  width: number;
  height: number;
}

export function useElementSize() {
  const [size, setSize] = useState<Size | null>(null);
  const ref = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const measure = () => setSize({ width: element.clientWidth, height: element.clientHeight });
    // The observer's first report would come one painted frame too late.
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [ref, size] as const;
}
