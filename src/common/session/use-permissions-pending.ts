/** For screens that wait for the signed-in user's permissions. */
import { useSyncExternalStore } from 'react';
import { permissionsPending } from './permissions-pending';
import { permissionsWait, useAuthStore } from './session';

/** `vencida`: they have been awaited for so long that a screen should stop waiting. */
export function usePermissionsPending(): { pendiente: boolean; vencida: boolean } {
  const pendiente = useAuthStore(permissionsPending);
  const hasExpired = useSyncExternalStore(permissionsWait.subscribe, permissionsWait.hasExpired);
  return { pendiente, vencida: pendiente && hasExpired };
}
