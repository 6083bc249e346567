/** Shows a part of a screen only to those who may use it, and follows every change of the session. */
import type { ReactNode } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { allowsAction } from '../access/sensitive-actions';
import { canAccessNode, isUnrestrictedSuperAdmin } from '../access/session-access';
import type { AuthStore } from '../session/auth-state';
import { useAuthStore } from '../session/session';
import { evaluateGuardProps, hasGuardRequirement, type GuardRequirements } from './guard-requirements';

function answerOf(state: AuthStore, wanted: GuardRequirements) {
  const { isLoading, isAuthenticated, user } = state;
  const isSuperAdmin = isUnrestrictedSuperAdmin(state);
  const hasAccess =
    !isLoading &&
    isAuthenticated &&
    user !== null &&
    hasGuardRequirement(wanted) &&
    evaluateGuardProps(wanted, {
      isSuperAdmin,
      hasPermission: state.hasPermission,
      can: (key) => canAccessNode(state, key),
      allows: (action) => allowsAction(state, action),
    });
  return { hasAccess, isLoading, isSuperAdmin, isAuthenticated };
}

/** Without any requirement nobody has access, so that a forgotten one shows. */
export const usePermissionGuard = (wanted: GuardRequirements) =>
  useAuthStore(useShallow((state) => answerOf(state, wanted)));

interface PermissionGuardProps extends GuardRequirements {
  /** What everybody else gets; by default nothing. */
  fallback?: ReactNode;
  children: ReactNode;
}

export function PermissionGuard({ fallback, children, ...wanted }: PermissionGuardProps) {
  const { hasAccess, isLoading } = usePermissionGuard(wanted);
  if (hasAccess) return children;
  return isLoading ? null : fallback;
}
