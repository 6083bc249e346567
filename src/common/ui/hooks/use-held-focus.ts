/** Keeps the keyboard in an area when the control that had the focus goes away, as with a row that was deleted. */
import { useEffect, useLayoutEffect, useRef } from 'react';

export function useHeldFocus<Area extends HTMLElement>() {
  const area = useRef<Area>(null);
  const focused = useRef<EventTarget | null>(null);

  useEffect(() => {
    const element = area.current;
    const note = ({ target }: FocusEvent) => (focused.current = target);
    element?.addEventListener('focusin', note);
    return () => element?.removeEventListener('focusin', note);
  }, []);

  useLayoutEffect(() => {
    const wasRemoved = focused.current instanceof Node && !focused.current.isConnected;
    if (!wasRemoved || document.activeElement !== document.body) return;
    focused.current = null;
    area.current?.querySelector<HTMLElement>('button:enabled, input:enabled:not([type=file])')?.focus();
  });

  return area;
}
