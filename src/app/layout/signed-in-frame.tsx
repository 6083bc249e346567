/** What surrounds every page once a user is signed in. */
import { lazy, type ReactNode, Suspense, useEffect, useState } from 'react';
import { LocalSessionBanner } from '@/common/session/local-session-banner';
import { PermissionsPendingNotice } from '@/common/session/permissions-pending-notice';
import { ServerHealthWatcher } from '@/common/session/server-health-watcher';
import { SessionExpiryNotice } from '@/common/session/session-expiry-notice';
import { VolverAEntrarDialog } from '@/common/session/volver-a-entrar-dialog';
import { guardAgainstScans } from '@/common/ui/scan-guard';
import { DoorMounts } from '@/features/access-control/public/door-mounts';
import { useTerminalStatusBridge } from '@/features/access-control/public/use-terminal-status-bridge';
import { NowPlayingReporterMount } from '@/features/jukebox/public/now-playing-reporter';
import { HandOffExpiry } from '@/features/sales/point-of-sale/public/handed-over-member';
import { MoneyNotices } from '@/features/sales/records/public/money-notices';
import { EditHerePanel, VerComoStrip } from '@/features/settings/roles/public/ver-como-mounts';
import { UpdateReadyBanner } from '@/features/system/app-version/public/update-ready-banner';
import { ClockSkewNotice } from '@/features/system/clock-check/public/clock-skew-notice';
import { SyncRejectionToasts } from '@/features/system/sync-errors/public/sync-rejection-toasts';
import { useTaskGenerationOnLogin } from '@/features/tasks/public/use-task-generation-on-login';
import { SessionLoadingScreen } from '../routing/session-loading-screen';
import { useRoutePattern } from '../routing/use-route-pattern';
import { Sidebar } from '../sidebar/sidebar';
import { MainContent, SkipToContent } from './main-content';
import { LateRowsNotice, useOwnRows } from './own-rows';

/**
 * `lazy` wants a default export and the module has a named one, so it is wrapped. Its code is
 * fetched at the first render, and the `Suspense` without a fallback around it shows nothing until
 * then; without that boundary the wait would reach one further out and hide the whole frame.
 */
const DoorAlert = lazy(async () => ({ default: (await import('./door-alert')).DoorAlert }));

/**
 * Only the page depends on the rows: while they are awaited the loading screen takes the place of
 * `children`, and the sidebar, notices and dialogs stay mounted. Going from `late` to `here`
 * removes just `LateRowsNotice`, whose cleanup refreshes the cache. The page keeps its position
 * among its siblings, so it isn't mounted anew and what was typed there remains.
 */
export function SignedInFrame({ children }: { children: ReactNode }) {
  // Kept here because the sidebar changes it and the main content has to follow. It starts open
  // whenever the frame is mounted.
  const [sidebarCollapsed, setSidebarCollapsed] = useState(false);
  // Runs once for each mounting of the frame. If it returns a function, React calls that when the
  // frame goes.
  useEffect(guardAgainstScans, []);
  useTerminalStatusBridge();
  const rows = useOwnRows();
  // Follows the pages: off while they wait, on for `here` and also for `late`.
  useTaskGenerationOnLogin({ enabled: rows !== 'awaited' });
  return (
    <div className="glass-canvas flex h-full flex-col">
      <SyncRejectionToasts />
      <HandOffExpiry />
      <MoneyNotices />
      <NowPlayingReporterMount />
      <SkipToContent />
      <LocalSessionBanner />
      <div className="relative min-h-0 flex-1">
        <Sidebar isCollapsed={sidebarCollapsed} onCollapseChange={setSidebarCollapsed} />
        <MainContent sidebarCollapsed={sidebarCollapsed}>
          <VerComoStrip />
          <PermissionsPendingNotice />
          <SessionExpiryNotice />
          <UpdateReadyBanner />
          <ServerHealthWatcher />
          <ClockSkewNotice />
          {rows === 'late' && <LateRowsNotice />}
          {rows === 'awaited' ? <SessionLoadingScreen /> : children}
        </MainContent>
        <SidePanel />
      </div>
      <DoorMounts />
      <Suspense>
        <DoorAlert />
      </Suspense>
      <VolverAEntrarDialog />
    </div>
  );
}

/** A component of its own, so that the frame doesn't render again with every change of address. */
const SidePanel = () => <EditHerePanel routePattern={useRoutePattern()} />;
