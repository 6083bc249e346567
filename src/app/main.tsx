/** Starts the interface. Nothing here waits for the step before it to finish. */
import '@/common/styles/index.css';
import { createRoot } from 'react-dom/client';
import { startErrorReporting } from '@/common/error-reporting/error-reporting';
import { APP_VERSION } from '@/common/rest/client-version';
import { installAuthPowerSyncBridge } from '@/common/session/install-auth-power-sync-bridge';
import { tokenRefreshService, useAuthStore } from '@/common/session/session';
import { startTheme } from '@/common/theme/start-theme';
import { keepDoubleClicksTogether } from '@/common/ui/double-clicks';
import { keepFocusAfterRemovals } from '@/common/ui/focus-after-removal';
import { ignoreHeldEnter } from '@/common/ui/held-enter';
import { dragNothing } from '@/common/ui/no-dragging';
import { AppRoot } from './app-root';
import { markBootMilestone } from './boot-milestones';
import { preloadPages } from './routing/route-table';

markBootMilestone('modulo');
startTheme();
keepDoubleClicksTogether();
ignoreHeldEnter();
dragNothing();
keepFocusAfterRemovals();
// The client is handed over as a function, so its code is fetched only if and when that function
// is called, and the first render doesn't wait for it.
void startErrorReporting(
  import.meta.env.VITE_WINDOW_SENTRY_DSN,
  { entorno: import.meta.env.VITE_WINDOW_SENTRY_ENVIRONMENT, version: APP_VERSION },
  () => import('./error-reporting-client'),
);
installAuthPowerSyncBridge();
markBootMilestone('puente');
tokenRefreshService.start();
markBootMilestone('refresco');
// Started before the render but not awaited, so the first screen may be drawn while the session is
// still being checked.
void useAuthStore.getState().checkExistingSession();
createRoot(document.getElementById('root')!).render(<AppRoot />);
// `render` only schedules the work, so this marks the request to draw and not the moment when
// something is visible.
markBootMilestone('render');
// In a plain browser there is no bridge, and the whole call is skipped.
window.rawChannelBridge?.on('main-process-message', (_, message) => console.log(message));
void preloadPages();
