/** Going back or forward would lose a secret that the server has handed out and nobody has copied yet. */
import { useEffect } from 'react';

export function useStayOnPage(mustStay: boolean): void {
  useEffect(() => {
    if (!mustStay) return;
    const stay = (event: NavigateEvent) => {
      if (event.navigationType === 'traverse' && event.cancelable) event.preventDefault();
    };
    navigation.addEventListener('navigate', stay);
    return () => navigation.removeEventListener('navigate', stay);
  }, [mustStay]);
}
