/** What every screen relies on, and the gates that stand before the first page. */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import type { PowerSyncAdapter } from '@/common/replica/adapter';
import { PowerSyncProvider } from '@/common/replica/power-sync-provider';
import { AuthGate } from '@/common/session/auth-gate';
import { onNextUser } from '@/common/session/on-next-user';
import { closeNotices } from '@/common/ui/feedback/toast';
import { Toaster } from '@/common/ui/feedback/toaster';
import { TooltipProvider } from '@/common/ui/overlays/tooltip';
import { StaffPassKeeper } from '@/features/access-control/public/door-mounts';
import { VersionGateBanner } from '@/features/system/app-version/public/version-gate-banner';
import { ClockSkewNotice } from '@/features/system/clock-check/public/clock-skew-notice';
import { FirstRunGate } from '@/features/system/setup-wizard/public/first-run-gate';
import { SignedInFrame } from './layout/signed-in-frame';
import { MainProcessToasts } from './main-process-toasts';
import { queryClient } from './query-client';

// Registered once, when the module loads. Inside a component it would be registered again with
// each mount.
onNextUser(closeNotices);

/**
 * The explicit `undefined` lets `AppRoot` hand on its optional prop without checking whether it
 * was given.
 */
export interface AppProvidersProps {
  /** By default the desktop program's replica. */
  powerSyncAdapter?: PowerSyncAdapter | undefined;
  children: ReactNode;
}

/**
 * The nesting carries the order. The main process's toasts and the pass keeper stand outside both
 * gates, so they are mounted before anybody has signed in. The first-run gate encloses the sign-in
 * gate and therefore decides first. The version banner lies outside the scrolling area and stays
 * in view above whatever the gates show. The sign-in gate encloses the frame and the pages, which
 * can thus count on a session. Moving one of these across a gate changes when it starts to work.
 */
export const AppProviders = ({ powerSyncAdapter, children }: AppProvidersProps) => (
  <QueryClientProvider client={queryClient}>
    <Toaster>
      <PowerSyncProvider adapter={powerSyncAdapter}>
        <TooltipProvider>
          <MainProcessToasts />
          <StaffPassKeeper />
          <div className="flex h-dvh flex-col">
            <VersionGateBanner />
            <div className="min-h-0 flex-1 overflow-auto">
              <FirstRunGate>
                <AuthGate signInNotice={<ClockSkewNotice />}>
                  <SignedInFrame>{children}</SignedInFrame>
                </AuthGate>
              </FirstRunGate>
            </div>
          </div>
        </TooltipProvider>
      </PowerSyncProvider>
    </Toaster>
  </QueryClientProvider>
);
