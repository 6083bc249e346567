/** What surrounds every page once a user is signed in. */
import { useState, type ReactNode } from 'react';
import { LocalSessionBanner } from '@/common/session/local-session-banner';
import { PermissionsPendingNotice } from '@/common/session/permissions-pending-notice';
import { ServerHealthWatcher } from '@/common/session/server-health-watcher';
import { SessionExpiryNotice } from '@/common/session/session-expiry-notice';
import { VolverAEntrarDialog } from '@/common/session/volver-a-entrar-dialog';
import { Sidebar } from '../sidebar/sidebar';
import { MainContent } from './main-content';

export function SignedInFrame({ children }: { children: ReactNode }) {
  const [sidebarCollapsed, setSidebarCollapsed] = useState(false);
  return (
    <div className="glass-canvas flex h-dvh flex-col">
      <LocalSessionBanner />
      <div className="relative min-h-0 flex-1">
        <Sidebar isCollapsed={sidebarCollapsed} onCollapseChange={setSidebarCollapsed} />
        <MainContent sidebarCollapsed={sidebarCollapsed}>
          <PermissionsPendingNotice />
          <SessionExpiryNotice />
          <ServerHealthWatcher />
          {children}
        </MainContent>
      </div>
      <VolverAEntrarDialog />
    </div>
  );
}
