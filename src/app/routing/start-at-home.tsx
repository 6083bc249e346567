/** Whoever signs in after somebody else starts at home, not on the page that the other one left open. */
import { useEffect } from 'react';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useAuthStore } from '@/common/session/session';

/**
 * Mounted outside the session gate, so that it navigates before any page is rendered for the new user. An effect inside
 * the gate would run after the route guard's redirect and undo it; the guard redirects only once.
 */
export function StartAtHome() {
  const navigate = useAppNavigate();
  useEffect(() => {
    let lastUserId = useAuthStore.getState().user?.id;
    return useAuthStore.subscribe(({ user }) => {
      if (!user) return;
      if (lastUserId && lastUserId !== user.id) navigate(ROUTES.HOME, { replace: true });
      lastUserId = user.id;
    });
  }, [navigate]);
  return null;
}
