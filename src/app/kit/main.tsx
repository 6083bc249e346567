/**
 * A page for building the kit, outside the program: every control in every state. `npx vite`, then /kit.html.
 * `?mode=dark&accent=coral&glass=80` sets the look, the hash chooses the tab.
 */
import '@/common/styles/index.css';
import { useSyncExternalStore } from 'react';
import { createRoot } from 'react-dom/client';
import { ACCENT_THEMES, applyAccentTheme } from '@/common/theme/accents';
import { applyColorMode, type ColorMode } from '@/common/theme/color-mode';
import { applyGlassLevels } from '@/common/theme/glass-levels';
import { startTheme } from '@/common/theme/start-theme';
import { KitPage } from './kit-page';

startTheme();
const wanted = new URLSearchParams(location.search);
const accent = ACCENT_THEMES.find(({ id }) => id === wanted.get('accent'));
if (accent) applyAccentTheme(accent.id);
if (wanted.has('mode')) applyColorMode(wanted.get('mode') as ColorMode);
if (wanted.has('glass')) applyGlassLevels(Number(wanted.get('glass')), 0, false);

const onHashChange = (listener: () => void) => {
  addEventListener('hashchange', listener);
  return () => removeEventListener('hashchange', listener);
};

const Kit = () => <KitPage tab={useSyncExternalStore(onHashChange, () => location.hash.slice(1))} />;

createRoot(document.getElementById('root')!).render(<Kit />);
