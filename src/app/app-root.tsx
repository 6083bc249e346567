/** The whole interface. */
import type { PowerSyncAdapter } from '@/common/replica/adapter';
import { AppErrorBoundary } from './app-error-boundary';
import { AppProviders } from './app-providers';
import { RouteSwitch } from './routing/route-switch';
import { StartAtHome } from './routing/start-at-home';
import { WindowRouter } from './routing/window-router';

export const AppRoot = ({ powerSyncAdapter }: { powerSyncAdapter?: PowerSyncAdapter }) => (
  <AppErrorBoundary>
    <WindowRouter>
      <StartAtHome />
      <AppProviders powerSyncAdapter={powerSyncAdapter}>
        <RouteSwitch />
      </AppProviders>
    </WindowRouter>
  </AppErrorBoundary>
);
