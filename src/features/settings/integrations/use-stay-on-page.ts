/**
 * Leaving the page would lose a secret that the server has handed out and nobody has copied yet. Its dialog doesn't prevent
 * that alone: the browser's own buttons and keys still work, and the access alert, which leads elsewhere, opens above it.
 */
import { useEffect } from 'react';
import { useCloseWarning } from '@/common/ui/hooks/use-close-warning';

export function useStayOnPage(mustStay: boolean): void {
  useCloseWarning(mustStay);
  useEffect(() => {
    if (!mustStay) return;
    const stay = (event: NavigateEvent) => {
      // A reload is up to the warning.
      if (event.destination.sameDocument && event.cancelable) event.preventDefault();
    };
    navigation.addEventListener('navigate', stay);
    return () => navigation.removeEventListener('navigate', stay);
  }, [mustStay]);
}
