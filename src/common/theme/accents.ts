/** The accent: which of eight colour schemes this computer's window wears. */
import { useEffect, useSyncExternalStore } from 'react';
import { readSetting, storeSetting } from './look-storage';

export const ACCENT_THEMES = [
  { id: 'indigo', label: 'Índigo' },
  { id: 'lavanda', label: 'Lavanda' },
  { id: 'marino', label: 'Marino' },
  { id: 'cobalto', label: 'Cobalto' },
  { id: 'oro', label: 'Oro' },
  { id: 'coral', label: 'Coral' },
  { id: 'grafito', label: 'Grafito' },
  { id: 'onix', label: 'Ónix' },
] as const;

export type AccentTheme = (typeof ACCENT_THEMES)[number]['id'];

/**
 * Tabs and restarts share the choice through this storage key; renaming it sends stored choices
 * back to indigo.
 */
const KEY = 'accent-theme';
const listeners = new Set<() => void>();

/**
 * Looks the stored id up in the list, so an unknown one such as malva, or none at all, gives
 * indigo.
 */
export const readAccentTheme = (): AccentTheme =>
  ACCENT_THEMES.find((accent) => accent.id === readSetting(KEY))?.id ?? 'indigo';

/**
 * Stores before it notifies, because the listeners make React call readAccentTheme again, and that
 * reads the storage.
 */
export function applyAccentTheme(id: AccentTheme): void {
  if (typeof document === 'undefined') return;
  document.documentElement.dataset.theme = id;
  storeSetting(KEY, id);
  listeners.forEach((listener) => listener());
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function useAccentTheme() {
  const theme = useSyncExternalStore(subscribe, readAccentTheme, () => 'indigo' as const);
  // On mount the stored accent is put on the page; this also writes the default back when nothing
  // valid was stored.
  useEffect(() => applyAccentTheme(readAccentTheme()), []);
  return { theme, setTheme: applyAccentTheme };
}
