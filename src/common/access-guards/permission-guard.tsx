/** Shows a part of a screen only to those who may use it, and follows every change of the session. */
import type { ReactNode } from 'react';
import { useShallow } from 'zustand/react/shallow';
import { allowsAction } from '../access/sensitive-actions';
import { canAccessNode, isUnrestrictedSuperAdmin, ownAccessState } from '../access/session-access';
import { EditHereWrapper, useEditHereActive } from '../preview/edit-here';
import type { AuthStore } from '../session/auth-state';
import { holdsOwnPair } from '../session/own-pairs';
import { useAuthStore } from '../session/session';
import { evaluateGuardProps, hasGuardRequirement, type GuardRequirements } from './guard-requirements';

function answerOf(state: AuthStore, wanted: GuardRequirements, isEditingHere: boolean) {
  const { isLoading, isAuthenticated, user } = state;
  const access = isEditingHere ? ownAccessState(state) : state;
  const isSuperAdmin = isUnrestrictedSuperAdmin(access);
  const hasAccess =
    !isLoading &&
    isAuthenticated &&
    user !== null &&
    hasGuardRequirement(wanted) &&
    evaluateGuardProps(wanted, {
      isSuperAdmin,
      hasPermission: isEditingHere ? (module, level) => holdsOwnPair(state, module, level) : state.hasPermission,
      can: (key) => canAccessNode(access, key),
      allows: (action) => allowsAction(access, action),
    });
  return { hasAccess, isLoading, isSuperAdmin, isAuthenticated };
}

/**
 * Without any requirement nobody has access, so that a forgotten one shows. While a role is edited in its preview, the
 * viewer's own access decides.
 */
export function usePermissionGuard(wanted: GuardRequirements) {
  const isEditingHere = useEditHereActive();
  return useAuthStore(useShallow((state) => answerOf(state, wanted, isEditingHere)));
}

interface PermissionGuardProps extends GuardRequirements {
  /** What everybody else gets; by default nothing. */
  fallback?: ReactNode;
  children: ReactNode;
}

export function PermissionGuard({ fallback, children, ...wanted }: PermissionGuardProps) {
  const { hasAccess, isLoading } = usePermissionGuard(wanted);
  const isEditingHere = useEditHereActive();
  if (!hasAccess) return isLoading ? null : fallback;
  // A guard with a fallback holds a whole page, whose control is in the menu and in the side panel.
  if (!isEditingHere || !wanted.access || fallback !== undefined) return children;
  return <EditHereWrapper k={wanted.access}>{children}</EditHereWrapper>;
}
