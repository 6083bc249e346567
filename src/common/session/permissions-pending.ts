/** Whether somebody is signed in whose permissions haven't arrived. */
import type { AuthState } from './auth-state';

export function permissionsPending(state: AuthState): boolean {
  return state.isAuthenticated && !state.isLoading && !state.isSuperAdmin && state.permissionsLoadedAt === null;
}
