/** Gives the replica to the screens below it, and to code outside components. */
import { useEffect, useMemo, type ReactNode } from 'react';
import { clearReplicaAdapter, PowerSyncContext, registerReplicaAdapter, type PowerSyncAdapter } from './adapter';
import { createDesktopPowerSyncAdapter } from './desktop-adapter';
import { withPreviewWriteBlock } from './preview-write-block';

interface PowerSyncProviderProps {
  /** By default the desktop program's replica. */
  adapter?: PowerSyncAdapter | undefined;
  children: ReactNode;
}

export function PowerSyncProvider({ adapter, children }: PowerSyncProviderProps) {
  const guarded = useMemo(() => withPreviewWriteBlock(adapter ?? createDesktopPowerSyncAdapter()), [adapter]);

  useEffect(() => {
    registerReplicaAdapter(guarded);
    return clearReplicaAdapter;
  }, [guarded]);

  return <PowerSyncContext value={guarded}>{children}</PowerSyncContext>;
}
