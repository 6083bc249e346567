/**
 * A page for building the kit, outside the program: every control in every state. `npx vite`, then /kit.html.
 * `?mode=dark&accent=coral&glass=80` sets the look, the hash chooses the page.
 */
import '@/common/styles/index.css';
import { useSyncExternalStore } from 'react';
import { createRoot } from 'react-dom/client';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { ACCENT_THEMES, applyAccentTheme } from '@/common/theme/accents';
import { applyColorMode, type ColorMode } from '@/common/theme/color-mode';
import { applyGlassLevels } from '@/common/theme/glass-levels';
import { startTheme } from '@/common/theme/start-theme';
import { Toaster } from '@/common/ui/feedback/toaster';
import { TooltipProvider } from '@/common/ui/overlays/tooltip';
import { ControlsPage } from './controls-page';
import { ListPage } from './list-page';

startTheme();
const wanted = new URLSearchParams(location.search);
const accent = ACCENT_THEMES.find(({ id }) => id === wanted.get('accent'));
if (accent) applyAccentTheme(accent.id);
if (wanted.has('mode')) applyColorMode(wanted.get('mode') as ColorMode);
if (wanted.has('glass')) applyGlassLevels(Number(wanted.get('glass')), 0, false);

const PAGES = { '#controles': ControlsPage, '#lista': ListPage };

const onHash = (listener: () => void) => {
  addEventListener('hashchange', listener);
  return () => removeEventListener('hashchange', listener);
};

/** The calendars ask for the gym's day. */
const { wrapper: Replica } = createFakeReplica(() => rowsOf());

function Gallery() {
  const hash = useSyncExternalStore(onHash, () => location.hash);
  const Page = PAGES[hash as keyof typeof PAGES] ?? ListPage;
  return (
    <Replica>
      <Toaster>
        <TooltipProvider>
          <Page />
        </TooltipProvider>
      </Toaster>
    </Replica>
  );
}

createRoot(document.getElementById('root')!).render(<Gallery />);
