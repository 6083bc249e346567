/** Puts this computer's look on the page before anything is drawn, so that the window never flashes in another one. */
import { applyAccentTheme, readAccentTheme } from './accents';
import { applyColorMode, followSystemColorMode } from './color-mode';
import { applyGlassLevels, readStoredGlassLevels } from './glass-levels';
import { startWindowGlass } from './window-glass';

export function startTheme(): void {
  const { level, windowLevel } = readStoredGlassLevels();
  applyColorMode();
  followSystemColorMode();
  applyAccentTheme(readAccentTheme());
  startWindowGlass(windowLevel);
  applyGlassLevels(level, windowLevel, false);
}
