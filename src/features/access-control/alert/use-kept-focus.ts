/**
 * Keeps the keyboard in the open alert. The page under it goes on working and may give the focus to one of its own
 * controls, where an Enter meant for the alert would charge a sale that nobody can see.
 */
import { type RefObject, useEffect } from 'react';
import { accessEventStore } from '../events/access-event-store';

/** Whatever opens over the alert comes later in the document. */
function liesUnder(panel: Element, target: Element): boolean {
  const layer = panel.closest('[data-base-ui-portal]') ?? panel;
  return layer.compareDocumentPosition(target) === Node.DOCUMENT_POSITION_PRECEDING && !target.closest('[data-toasts]');
}

export function useKeptFocus(panel: RefObject<HTMLElement | null>, eventSeq: number): void {
  useEffect(() => {
    const takeBack = () => {
      const { activeElement, body } = document;
      if (!panel.current || !activeElement || !accessEventStore.getState().isAlertModalOpen) return;
      if (activeElement === body || liesUnder(panel.current, activeElement)) panel.current.focus();
    };
    // A new event has removed whatever had the focus.
    takeBack();
    document.addEventListener('focusin', takeBack);
    return () => document.removeEventListener('focusin', takeBack);
  }, [panel, eventSeq]);
}
