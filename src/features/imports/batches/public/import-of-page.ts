/**
 * An import whose page was left while it ran goes on, and whoever comes back finds it, with what came of each row. Beside
 * it, the same file would be sent a second time.
 */
import { useEffect, useState } from 'react';
import { useAuthStore } from '@/common/session/session';

const userId = () => useAuthStore.getState().user?.id ?? null;

/** Makes the hook of one kind of import. */
export function importOfPage<Import>(isRunning: (one: Import) => boolean) {
  let left: { one: Import; userId: string | null } | null = null;
  return function useImportOfPage(create: () => Import): Import {
    const [one] = useState(() => (left?.userId === userId() ? left.one : create()));
    useEffect(() => {
      left = null;
      return () => {
        if (isRunning(one)) left = { one, userId: userId() };
      };
    }, [one]);
    return one;
  };
}
