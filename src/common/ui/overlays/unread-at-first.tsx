import { useEffect, useState } from 'react';
import { UNREAD_MS } from '../held-enter';

/**
 * Stands in a notice or dialog that comes up by itself, and beside what a dialog tells only once, after a write: the change
 * to give back, a new password. For a moment no Enter, Esc or click counts there: it was meant for what lay there before.
 */
export function UnreadAtFirst() {
  const [isRead, setRead] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setRead(true), UNREAD_MS);
    return () => clearTimeout(timer);
  }, []);
  return !isRead && <span data-unread hidden />;
}
