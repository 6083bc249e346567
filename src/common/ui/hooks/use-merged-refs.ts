/** One reference callback that fills several references, for components that need the element themselves too. */
import { useCallback, type Ref } from 'react';

export function useMergedRefs<T>(own: Ref<T> | undefined, given: Ref<T> | undefined) {
  return useCallback(
    (element: T | null) => {
      for (const ref of [own, given]) {
        if (typeof ref === 'function') ref(element);
        else if (ref) ref.current = element;
      }
    },
    [own, given],
  );
}
