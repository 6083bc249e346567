/** Where a page goes once it has saved or deleted something: to the page asked for, or home for whoever may not open that. */
import { useCallback, useEffect, useRef } from 'react';
import { useWayBack } from './page-access';
import { useAppNavigate } from './use-app-navigate';

/** Also works after a deletion has taken away the part of the page that asked for it. */
export function useGoBackTo(): (path: string) => void {
  const navigate = useAppNavigate();
  const wayBack = useWayBack();
  return useCallback((path) => navigate(wayBack(path) ?? path), [navigate, wayBack]);
}

/** Whoever has left the page meanwhile stays where they are. */
export function useLeavePage(): (path: string) => void {
  const goBackTo = useGoBackTo();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(
    (path) => {
      if (isShown.current) goBackTo(path);
    },
    [goBackTo],
  );
}
