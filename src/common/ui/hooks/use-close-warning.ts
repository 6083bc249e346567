/** The browser asks before it closes or reloads the window, which would lose what can't be had again. */
import { useEffect } from 'react';

/** Returns what ends it. */
function warnOnClose(): () => void {
  const warn = (event: BeforeUnloadEvent) => event.preventDefault();
  window.addEventListener('beforeunload', warn);
  return () => window.removeEventListener('beforeunload', warn);
}

export function useCloseWarning(isNeeded: boolean): void {
  useEffect(() => (isNeeded ? warnOnClose() : undefined), [isNeeded]);
}

/** For work that goes on when its screen is gone: until it ends. */
export function withCloseWarning<T>(work: Promise<T>): Promise<T> {
  const end = warnOnClose();
  return work.finally(end);
}
