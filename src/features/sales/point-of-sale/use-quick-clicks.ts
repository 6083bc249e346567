/** For a button that adds a product and on which a `QuantityStepper` then comes up. */
import { type PointerEvent, useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { isInOnePlace } from '@/common/ui/double-clicks';
import { UNREAD_MS } from '@/common/ui/held-enter';

/**
 * The "−" that comes up under the pointer takes none of the clicks that follow quickly in one place: they add, too. Spread
 * the first on what holds both, which has the class "group/tile", and the second on the button.
 */
export function useQuickClicks() {
  const [press, setPress] = useState<PointerEvent | null>(null);
  useEffect(() => {
    if (!press) return;
    const end = () => setPress(null);
    // Drawn at once, because a press may follow immediately.
    const endElsewhere = (move: globalThis.PointerEvent) => isInOnePlace(move, press) || flushSync(end);
    const timer = setTimeout(end, UNREAD_MS);
    addEventListener('pointermove', endElsewhere);
    return () => {
      clearTimeout(timer);
      removeEventListener('pointermove', endElsewhere);
    };
  }, [press]);
  return [{ 'data-pressed': press ? '' : undefined }, { onPointerDown: setPress }] as const;
}
