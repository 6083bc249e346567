/** A link of the menu. While a role is edited in its preview, it shows and decides whether the role sees that screen. */
import type { ReactNode } from 'react';
import { routeNodeKey } from '@/common/access/session-access';
import { EditHereToggle, useEditHereActive, useIsWithheld } from '@/common/preview/edit-here';
import { mergeClassNames } from '@/common/ui/class-names';

/** The chip takes half of a submenu's line, so the label wraps. */
const BESIDE_CHIP = 'text-sm leading-3.5 [&_.truncate]:whitespace-normal [&_a]:pr-0';

export function EditableLine({ path, children }: { path: string; children: ReactNode }) {
  const key = routeNodeKey(path);
  const isWithheld = useIsWithheld(key);
  const isEditing = useEditHereActive();
  return (
    <div className="flex items-center gap-1">
      <div
        className={mergeClassNames('min-w-0 flex-1', isEditing && BESIDE_CHIP, isWithheld && 'line-through opacity-50')}
      >
        {children}
      </div>
      <EditHereToggle k={key} />
    </div>
  );
}
