/** The whole interface. */
import { PageAccessProvider } from '@/common/access-guards/page-access-provider';
import type { PowerSyncAdapter } from '@/common/replica/adapter';
import { AppErrorBoundary } from './app-error-boundary';
import { AppProviders } from './app-providers';
import { RouteSwitch } from './routing/route-switch';
import { StartAtHome } from './routing/start-at-home';
import { WindowRouter } from './routing/window-router';

/**
 * The boundary stands outside everything else, so it also catches a provider that throws, such as
 * the replica's when there is no adapter. `StartAtHome` is inside the router but outside the
 * sign-in gates, so it is mounted whether or not somebody is signed in.
 */
export const AppRoot = ({ powerSyncAdapter }: { powerSyncAdapter?: PowerSyncAdapter }) => (
  <AppErrorBoundary>
    <WindowRouter>
      <StartAtHome />
      <PageAccessProvider>
        <AppProviders powerSyncAdapter={powerSyncAdapter}>
          <RouteSwitch />
        </AppProviders>
      </PageAccessProvider>
    </WindowRouter>
  </AppErrorBoundary>
);
