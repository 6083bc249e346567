/** The session for screens that need more than one thing of it; whoever needs one selects it from `useAuthStore`. */
import { useShallow } from 'zustand/react/shallow';
import { isUnrestrictedSuperAdmin } from '../access/session-access';
import { useAuthStore } from './session';

export function useAuth() {
  return useAuthStore(
    useShallow((state) => ({
      user: state.user,
      isAuthenticated: state.isAuthenticated,
      isLoading: state.isLoading,
      permissions: state.permissions,
      userRole: state.userRole,
      /** Not in a role preview: there the user sees what the role sees. */
      isSuperAdmin: isUnrestrictedSuperAdmin(state),
      login: state.login,
      logout: state.logout,
      updateUser: state.updateUser,
      checkExistingSession: state.checkExistingSession,
      hasPermission: state.hasPermission,
      refreshPermissions: state.refreshPermissions,
    })),
  );
}
