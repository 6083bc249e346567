/** The terminals' line in the sidebar. Its texts and its help are loaded once there is a terminal to show. */
import { lazy, Suspense } from 'react';
import { isDesktopApp } from '@/common/desktop-app';
import { useTerminalStatusStore } from '../status/terminal-status-store';

const TerminalStatusButton = lazy(async () => ({
  default: (await import('../status/terminal-status-button')).TerminalStatusButton,
}));

export function TerminalStatusIndicator({ isCollapsed = false }: { isCollapsed?: boolean }) {
  const hasTerminals = useTerminalStatusStore(({ byDeviceId }) => Object.keys(byDeviceId).length > 0);
  if (!hasTerminals || !isDesktopApp()) return null;
  return (
    <Suspense>
      <TerminalStatusButton isCollapsed={isCollapsed} />
    </Suspense>
  );
}
