/**
 * Which pages the user may open, for whatever leads to one. The frame supplies it, because the interface's components
 * know no session.
 */
import { createContext, useCallback, useContext } from 'react';
import { useLocation } from 'wouter';
import { canOpenRoute, type AccessState } from '../access/session-access';
import { routePatternOf } from './route-order';
import { ROUTES } from './routes';
import { firstPermittedPath } from './sidebar-menu';

export interface PageAccess {
  /** Whether the page of an address opens, as the route's guard decides. */
  opens: (address: string) => boolean;
  /** The page that the home path shows; null when there is none. */
  home: string | null;
}

export function pageAccessOf(state: AccessState): PageAccess {
  const home = canOpenRoute(state, ROUTES.HOME) ? ROUTES.HOME : firstPermittedPath(state);
  return {
    home,
    opens(address) {
      const pattern = routePatternOf(address);
      return pattern === ROUTES.HOME ? home !== null : canOpenRoute(state, pattern);
    },
  };
}

export const PageAccessContext = createContext<PageAccess>({ opens: () => true, home: ROUTES.HOME });

/** Asks before an entry of a menu, a row or a notice leads to a page. Links and buttons with `linkTo` ask by themselves. */
export const useOpensPage = (): PageAccess['opens'] => useContext(PageAccessContext).opens;

/** Where a way back leads: to its own page, or home for whoever may not open that. Null when home is this very page. */
export function useWayBack(): (to: string) => string | null {
  const { opens, home } = useContext(PageAccessContext);
  const [current] = useLocation();
  return useCallback(
    (to) => {
      if (opens(to)) return to;
      return home === current ? null : home;
    },
    [opens, home, current],
  );
}
