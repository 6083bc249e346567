/** How many proposed songs wait for a review, beside the sidebar's "Rockola". */
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { countOf } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { usePendingRequests } from '../client/jukebox-queries';

interface JukeboxPendingBadgeProps {
  /** The sidebar shows icons alone. */
  collapsed: boolean;
  /** The jukebox is the page shown. */
  active: boolean;
}

export function JukeboxPendingBadge({ collapsed, active }: JukeboxPendingBadgeProps) {
  const { hasAccess } = usePermissionGuard({ access: 'jukebox.requests' });
  const { data, error } = usePendingRequests(hasAccess);
  // No right, a failed read and an unread count all become 0, which draws nothing. An error hides
  // even a number that was read earlier, so an old count is not shown as current.
  const count = hasAccess && !error ? (data?.meta?.pendingCount ?? 0) : 0;
  if (count === 0) return null;
  const label = countOf(count, 'canción por revisar', 'canciones por revisar');
  // Collapsed, the badge is a bare dot, so the count survives only in the label, as accessible
  // name and tooltip. With 3 waiting, the open sidebar also shows the 3.
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={mergeClassNames(
        collapsed
          ? 'absolute top-1 right-1 size-2 rounded-full'
          : 'ml-auto flex h-5 min-w-5 items-center justify-center rounded-full px-1.5 text-xs font-semibold tabular-nums',
        active ? 'bg-on-accent text-accent' : 'bg-accent text-on-accent',
      )}
    >
      {!collapsed && count}
    </span>
  );
}
