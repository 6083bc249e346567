/**
 * An import whose page was left while it ran goes on, and whoever comes back finds it, with what came of each row. Beside
 * it, the same file would be sent a second time.
 */
import { useEffect, useState } from 'react';
import { signedInUserId } from '@/common/session/session';

/** Makes the hook of one kind of import. */
export function importOfPage<Import>(isRunning: (one: Import) => boolean) {
  // By user: a colleague may open the page at this computer before they come back.
  const left = new Map<string | null, Import>();
  return function useImportOfPage(create: () => Import): Import {
    const [user] = useState(signedInUserId);
    const [one] = useState(() => left.get(user) ?? create());
    useEffect(() => {
      left.delete(user);
      return () => {
        if (isRunning(one)) left.set(user, one);
      };
    }, [one, user]);
    return one;
  };
}
