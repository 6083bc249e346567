/** Which of a chart's points shows its tooltip, chosen with the pointer or the keyboard. */
import { type FocusEvent, type KeyboardEvent, useState } from 'react';

export function useActivePoint(label: string, count: number) {
  const [chosen, setActive] = useState<number | null>(null);
  // The data may have shrunk since.
  const active = chosen !== null && chosen < count ? chosen : null;

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Escape') setActive(null);
    const from = active ?? -1;
    const page = Math.ceil(count / 12);
    const targets: Record<string, number> = {
      ArrowRight: from + 1,
      ArrowDown: from + 1,
      ArrowLeft: from - 1,
      ArrowUp: from - 1,
      PageDown: from + page,
      PageUp: from - page,
      Home: 0,
      End: count - 1,
    };
    const target = targets[event.key];
    // Alt with an arrow is the window's back and forward.
    if (target === undefined || event.altKey) return;
    event.preventDefault();
    setActive(Math.max(0, Math.min(count - 1, target)));
  }

  /** One tab stop for the whole chart. The role makes screen readers pass the arrow keys on. */
  const targetProps = {
    role: 'application',
    'aria-roledescription': 'gráfica',
    'aria-label': `${label}. Usa las flechas para recorrer los valores.`,
    tabIndex: 0,
    onKeyDown,
    onFocus: ({ target }: FocusEvent) => target.matches(':focus-visible') && setActive(active ?? 0),
    onBlur: () => setActive(null),
    onPointerLeave: () => setActive(null),
  };
  return { active, setActive, targetProps };
}
