/** The small button that changes this computer's look: mode, accent and transparency. */
import { Moon, Sun } from 'lucide-react';
import { buttonVariants } from '@/common/ui/controls/button-variants';
import {
  DropdownMenu,
  DropdownMenuCheckedItem,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@/common/ui/overlays/dropdown-menu';
import { ACCENT_THEMES, useAccentTheme } from './accents';
import { useColorMode, type ColorMode } from './color-mode';
import { GlassLevelSlider } from './glass-level-slider';
import { useGlassLevels } from './glass-levels';

/**
 * Stored value and label, in the order in which the menu lists them.
 */
const MODES: readonly [ColorMode, string][] = [
  ['light', 'Claro'],
  ['dark', 'Oscuro'],
  ['system', 'Sistema'],
];

/**
 * Shared by both icons, which lie on top of each other: the dark variant shrinks and turns one
 * away while the other grows into its place.
 */
const ICON = 'transition-[rotate,scale] duration-180';

/**
 * Keeps no state of its own. Each hook gives the current value with a setter that changes the page
 * and the storage at once, so there is nothing to confirm or undo when the menu closes.
 */
export function ThemeMenu() {
  // This is the choice and not its outcome: with system chosen, Sistema is ticked whether the page
  // is light or dark.
  const { mode, setMode } = useColorMode();
  const { theme, setTheme } = useAccentTheme();
  // Called here and not inside the popup, so the levels outlive its closing. In an opaque window
  // hasWindow is false; the one slider left then has no visible label and falls back to its own
  // aria-label.
  const glass = useGlassLevels();

  // The popup is a dialog with the real menu inside it, which holds just the modes and accents.
  // Each accent's dot carries its own data-theme, so that it can show that scheme's colour rather
  // than the one in use.
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        className={buttonVariants({
          variant: 'neutral',
          text: true,
          size: 'small',
          className: 'relative size-8 p-0 data-popup-open:bg-recessed',
        })}
      >
        <Sun aria-hidden className={`${ICON} dark:scale-0 dark:-rotate-90`} />
        <Moon aria-hidden className={`${ICON} absolute scale-0 rotate-90 dark:scale-100 dark:rotate-0`} />
        <span className="sr-only">Cambiar tema</span>
      </DropdownMenuTrigger>
      {/* A menu holds nothing but its entries, so the sliders stand beside it. */}
      <DropdownMenuContent role="dialog" aria-label="Tema" align="end" className="w-44">
        <div role="menu" aria-label="Modo y acento">
          <DropdownMenuLabel>Modo</DropdownMenuLabel>
          {MODES.map(([id, label]) => (
            <DropdownMenuCheckedItem key={id} checked={mode === id} onClick={() => setMode(id)}>
              {label}
            </DropdownMenuCheckedItem>
          ))}
          <DropdownMenuSeparator />
          <DropdownMenuLabel>Acento</DropdownMenuLabel>
          {ACCENT_THEMES.map(({ id, label }) => (
            <DropdownMenuCheckedItem key={id} checked={theme === id} onClick={() => setTheme(id)}>
              <span aria-hidden data-theme={id} className="size-3 rounded-full bg-(--accent-bright)" />
              {label}
            </DropdownMenuCheckedItem>
          ))}
        </div>
        <DropdownMenuSeparator />
        <DropdownMenuLabel>Transparencia</DropdownMenuLabel>
        {glass.hasWindow && (
          <GlassLevelSlider
            id="glass-window-level"
            etiqueta="Fondo"
            value={glass.windowLevel}
            onChange={glass.setWindowLevel}
          />
        )}
        <GlassLevelSlider
          id="glass-level"
          etiqueta={glass.hasWindow ? 'Tarjetas' : undefined}
          value={glass.level}
          onChange={glass.setLevel}
        />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
