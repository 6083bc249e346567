/** A function that keeps its identity and calls the handler of the last render: for the props of memoized components. */
import { useCallback } from 'react';
import { useLatestRef } from './use-latest-ref';

export function useStableCallback<Args extends unknown[], Result>(handler: (...args: Args) => Result) {
  const latest = useLatestRef(handler);
  return useCallback((...args: Args) => latest.current(...args), [latest]);
}
