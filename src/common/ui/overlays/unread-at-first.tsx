import { useLayoutEffect, useRef } from 'react';
import { consume } from '../consume';
import { DOUBLE_PRESS_MS } from '../held-enter';

function keepOpen(dialog: Element): () => void {
  const listening = new AbortController();
  const refuse = (event: MouseEvent | KeyboardEvent) => {
    const isAnswer = event.type === 'click' || (event as KeyboardEvent).key === 'Escape';
    if (isAnswer && !(event.target as Element).closest('[data-toasts]')) consume(event);
  };
  // A key that presses a button makes a click too.
  for (const type of ['click', 'keydown'] as const)
    window.addEventListener(type, refuse, { capture: true, signal: listening.signal });
  dialog.toggleAttribute('data-unread', true);
  const end = () => {
    clearTimeout(timer);
    listening.abort();
    dialog.removeAttribute('data-unread');
  };
  const timer = setTimeout(end, DOUBLE_PRESS_MS);
  return end;
}

/**
 * Stands beside what a dialog tells only once, after a write: the change to give back, a new password. For a moment after
 * it has appeared, nothing presses a button of that dialog or closes it: such a key or click was meant for what lay there
 * before.
 */
export function UnreadAtFirst() {
  const place = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const dialog = place.current?.closest('[role=dialog]');
    return dialog ? keepOpen(dialog) : undefined;
  }, []);
  return <span ref={place} hidden />;
}
