/** For a page that goes elsewhere once it has saved: whoever has left it meanwhile stays where they are. */
import { useCallback, useEffect, useRef } from 'react';
import { useLocation } from 'wouter';
import { useWayBack } from './page-access';

export function useLeavePage(): (path: string) => void {
  const [, navigate] = useLocation();
  const wayBack = useWayBack();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(
    (path) => {
      if (isShown.current) navigate(wayBack(path) ?? path);
    },
    [navigate, wayBack],
  );
}
