/** How transparent cards are and, where the window itself is see-through, how much of the desktop shows behind the page. */
import { useEffect, useState } from 'react';
import { readSetting, storeSetting } from './look-storage';
import { applyWindowGlass, windowIsSeeThrough } from './window-glass';

/**
 * Percentages from 0 to 100; the fallback holds when nothing usable is stored.
 */
const CARDS = { key: 'glass-level', fallback: 60 };
const WINDOW = { key: 'glass-window-level', fallback: 40 };
type Level = typeof CARDS;

/**
 * Rounds and limits numbers, so 33.6 gives 34 and 250 gives 100; NaN, infinity and anything that
 * is no number give the fallback.
 */
function clamp(value: unknown, { fallback }: Level): number {
  return typeof value === 'number' && Number.isFinite(value) ? Math.min(100, Math.max(0, Math.round(value))) : fallback;
}

function readLevel(level: Level): number {
  const stored = readSetting(level.key);
  // Number(' ') is 0, which would count as a chosen level, so blank text is treated as missing.
  return clamp(stored?.trim() ? Number(stored) : undefined, level);
}

export const readStoredGlassLevels = () => ({
  level: readLevel(CARDS),
  windowLevel: windowIsSeeThrough() ? readLevel(WINDOW) : 0,
});

/**
 * Without a window level the stored one stays in force. Pass store as false to show levels without
 * writing them.
 */
export function applyGlassLevels(cards: number, window = readStoredGlassLevels().windowLevel, store = true): void {
  if (typeof document === 'undefined') return;
  const root = document.documentElement;
  const seeThrough = windowIsSeeThrough();
  const level = clamp(cards, CARDS);
  const windowLevel = seeThrough ? clamp(window, WINDOW) : 0;

  // Glass is off only when both levels are 0.
  root.dataset.glass = level === 0 && windowLevel === 0 ? 'off' : 'on';
  root.style.setProperty('--glass-t', String(level / 100));
  if (store) storeSetting(CARDS.key, String(level));
  // An opaque window leaves the stored window level untouched for a later see-through one.
  if (!seeThrough) return;
  root.style.setProperty('--glass-w', String(windowLevel / 100));
  if (store) storeSetting(WINDOW.key, String(windowLevel));
  applyWindowGlass(windowLevel);
}

export function useGlassLevels() {
  const hasWindow = windowIsSeeThrough();
  const [{ level, windowLevel }, setLevels] = useState(readStoredGlassLevels);

  // Applies what is stored without writing it back, so defaults are not saved as if chosen.
  useEffect(() => {
    const stored = readStoredGlassLevels();
    applyGlassLevels(stored.level, stored.windowLevel, false);
  }, []);

  const change = (cards: number, window: number) => {
    applyGlassLevels(cards, window);
    // Clamped as in applyGlassLevels, so the sliders show the very value that the page got.
    setLevels({ level: clamp(cards, CARDS), windowLevel: hasWindow ? clamp(window, WINDOW) : 0 });
  };
  return {
    level,
    setLevel: (value: number) => change(value, windowLevel),
    windowLevel,
    setWindowLevel: (value: number) => change(level, value),
    hasWindow,
  };
}
