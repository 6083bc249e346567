/** A row of a long list whose rows differ in height: drawn only while it is near what is in view. */
import { type ReactNode, useCallback, useState } from 'react';

const USUAL_HEIGHT = 72;
const MARGIN = '800px 0px';

interface NearViewProps {
  /** From the start, for the first rows. */
  isDrawn: boolean;
  children: ReactNode;
}

/** The element that scrolls carries `data-list`. */
export function NearView({ isDrawn, children }: NearViewProps) {
  /** Of the room that the row leaves; null while it is drawn. */
  const [room, setRoom] = useState(isDrawn ? null : USUAL_HEIGHT);
  const watch = useCallback((row: HTMLElement | null) => {
    if (!row) return;
    const observer = new IntersectionObserver(
      (entries) => {
        const { isIntersecting, boundingClientRect } = entries.at(-1)!;
        // Whoever types in a row and scrolls on can still type.
        if (isIntersecting || row.contains(document.activeElement)) setRoom(null);
        else setRoom(boundingClientRect.height);
      },
      { root: row.closest('[data-list]'), rootMargin: MARGIN },
    );
    observer.observe(row);
    return () => observer.disconnect();
  }, []);
  return (
    <div ref={watch} style={{ height: room ?? undefined }}>
      {room === null && children}
    </div>
  );
}
