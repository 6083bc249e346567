/** Decides for every page whether the session may see it, and what it sees in its place. */
import type { ReactNode } from 'react';
import { Redirect } from 'wouter';
import { ClosedScreenNotice } from '@/common/access-guards/closed-screen-notice';
import { canOpenRoute, ownAccessState, routeNodeKey } from '@/common/access/session-access';
import { isDesktopApp } from '@/common/desktop-app';
import { PermissionDenied } from '@/common/page/permission-denied';
import { useEditHereActive } from '@/common/preview/edit-here';
import { ROUTES } from '@/common/routing/routes';
import { homeRedirectTarget } from '@/common/routing/sidebar-menu';
import type { AuthState } from '@/common/session/auth-state';
import { useAuthStore } from '@/common/session/session';
import { usePermissionsPending } from '@/common/session/use-permissions-pending';
import { DesktopOnlyScreen } from './desktop-only-screen';
import { SessionLoadingScreen } from './session-loading-screen';

interface RouteGuardProps {
  /** The route's pattern, not the address shown: every member's page is judged alike. */
  path: string;
  /**
   * Asked before anything about the session, so it holds for every user alike.
   */
  requiresDesktop: boolean;
  children: ReactNode;
}

type Verdict = 'open' | 'closed to the role' | 'loading' | 'denied' | { redirect: string };

/**
 * The first rule that fits decides, so the order matters. Loading and the wait for permissions
 * come before the rights are asked; otherwise a user whose grants are still on their way would be
 * told that access is denied.
 */
function judge(state: AuthState, path: string, isAwaitingPermissions: boolean, isEditingHere: boolean): Verdict {
  // A route without a key in the access tree is open to everybody, even signed out.
  if (routeNodeKey(path) === null) return 'open';
  if (state.isLoading) return 'loading';
  if (!state.isAuthenticated || !state.user) return 'denied';
  if (isAwaitingPermissions) return 'loading';
  if (canOpenRoute(state, path)) return 'open';
  // During a preview `state` answers for the previewed role, and `ownAccessState` for the viewer.
  // The page opens under a notice only if the viewer may see it.
  if (isEditingHere && canOpenRoute(ownAccessState(state), path)) return 'closed to the role';
  // Only the home path leads elsewhere: with just `sales.day_sales` granted, `/` becomes
  // `/day-sales`. Any other closed path is denied.
  const home = path === ROUTES.HOME && homeRedirectTarget(state);
  return home ? { redirect: home } : 'denied';
}

export function RouteGuard({ path, requiresDesktop, children }: RouteGuardProps) {
  const state = useAuthStore();
  const { pendiente, vencida } = usePermissionsPending();
  const isEditingHere = useEditHereActive();
  if (requiresDesktop && !isDesktopApp()) return <DesktopOnlyScreen />;
  // Once the wait has run out, the page is judged by the grants that are there.
  const verdict = judge(state, path, pendiente && !vencida, isEditingHere);
  // Replaces the entry, or going back would land on the home path and be sent forward again.
  if (typeof verdict === 'object') return <Redirect to={verdict.redirect} replace />;
  if (verdict === 'loading') return <SessionLoadingScreen />;
  if (verdict === 'denied') return <PermissionDenied />;
  return (
    <>
      {verdict === 'closed to the role' && <ClosedScreenNotice path={path} />}
      {children}
    </>
  );
}
