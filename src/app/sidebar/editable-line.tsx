/** A link of the menu. While a role is edited in its preview, it shows and decides whether the role sees that screen. */
import type { ReactNode } from 'react';
import { routeNodeKey } from '@/common/access/session-access';
import { EditHereToggle, useIsWithheld } from '@/common/preview/edit-here';
import { mergeClassNames } from '@/common/ui/class-names';

export function EditableLine({ path, children }: { path: string; children: ReactNode }) {
  const key = routeNodeKey(path);
  const isWithheld = useIsWithheld(key);
  return (
    <div className="flex items-center gap-1">
      <div className={mergeClassNames('min-w-0 flex-1', isWithheld && 'line-through opacity-50')}>{children}</div>
      <EditHereToggle k={key} />
    </div>
  );
}
