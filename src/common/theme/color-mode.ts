/** Light, dark, or whatever the system is set to. */
import { useSyncExternalStore } from 'react';
import { readSetting, storeSetting } from './look-storage';

export type ColorMode = 'light' | 'dark' | 'system';

const KEY = 'theme';
const listeners = new Set<() => void>();

function readColorMode(): ColorMode {
  const stored = readSetting(KEY);
  return stored === 'light' || stored === 'dark' ? stored : 'system';
}

const systemIsDark = () => matchMedia('(prefers-color-scheme: dark)');

/** Marks the page as light or dark. */
export function applyColorMode(mode: ColorMode = readColorMode()): void {
  const dark = mode === 'dark' || (mode === 'system' && systemIsDark().matches);
  document.documentElement.classList.toggle('dark', dark);
  document.documentElement.classList.toggle('light', !dark);
}

function setColorMode(mode: ColorMode): void {
  storeSetting(KEY, mode);
  applyColorMode(mode);
  listeners.forEach((listener) => listener());
}

/** From here on the page follows a change of the system's setting. */
export function followSystemColorMode(): void {
  systemIsDark().addEventListener('change', () => applyColorMode());
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export const useColorMode = () => ({ mode: useSyncExternalStore(subscribe, readColorMode), setMode: setColorMode });
