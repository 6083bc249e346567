/**
 * When each user last looked at each order, on this computer: what tells a technician's new message from one already
 * read. A look during "Ver como" isn't recorded.
 */
import { useMemo, useSyncExternalStore } from 'react';
import { compareInstants } from '@/common/days/timestamps';
import { isPreviewActive } from '@/common/preview/preview-writes';
import { useAuthStore } from '@/common/session/session';
import { readJsonObject } from '@/common/text/json-values';

/** Also the name of the window's event that tells of each change. */
const KEY = 'nubo:mantenimiento:visto';
const MOST_ENTRIES = 300;

type UserId = string | null | undefined;
type Visits = Readonly<Record<string, string>>;

const entryOf = (userId: UserId, orderId: string) => `${userId ?? 'anon'}:${orderId}`;

function readText(): string {
  try {
    return localStorage.getItem(KEY) ?? '';
  } catch {
    return '';
  }
}

const visitsIn = (text: string) => (readJsonObject(text) ?? {}) as Visits;

export const leerVisto = (userId: UserId, orderId: string): string | null =>
  visitsIn(readText())[entryOf(userId, orderId)] ?? null;

export function marcarVisto(userId: UserId, orderId: string, now = new Date().toISOString()): void {
  if (isPreviewActive()) return;
  const visits = Object.entries({ ...visitsIn(readText()), [entryOf(userId, orderId)]: now });
  const newest = visits.toSorted(([, a], [, b]) => compareInstants(b, a)).slice(0, MOST_ENTRIES);
  try {
    localStorage.setItem(KEY, JSON.stringify(Object.fromEntries(newest)));
  } catch {
    // The order then shows its messages as new once more.
  }
  window.dispatchEvent(new Event(KEY));
}

function subscribe(onChange: () => void) {
  window.addEventListener(KEY, onChange);
  return () => window.removeEventListener(KEY, onChange);
}

/** When the signed-in user last looked at an order; null for never. Another function after each look. */
export function useVistos(): (orderId: string) => string | null {
  const userId = useAuthStore((state) => state.user?.id);
  const text = useSyncExternalStore(subscribe, readText);
  return useMemo(() => {
    const visits = visitsIn(text);
    return (orderId) => visits[entryOf(userId, orderId)] ?? null;
  }, [text, userId]);
}
